#pragma once

#include <cstdint>

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Engine {

struct Color {  ///< Each part from 0 to 1.
  REFLECT(struct)
  float r = 0, g = 0, b = 0, a = 0;

  friend bool operator==(const Color&, const Color&) = default;
  friend Color operator+(const Color& x, const Color& y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
  friend Color operator-(const Color& x, const Color& y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
  friend Color operator*(const Color& x, const Color& y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
  friend Color operator*(const Color& x, float s) { return {x.r * s, x.g * s, x.b * s, x.a * s}; }

  PROPERTY static Color White() { return {1, 1, 1, 1}; }
  PROPERTY static Color Black() { return {0, 0, 0, 1}; }
  PROPERTY static Color Clear() { return {}; }

  /// Blends the two colours. `t` is limited to 0 to 1.
  static Color Lerp(const Color& from, const Color& to, float t);
  /// Makes a colour of hue, saturation and value, each from 0 to 1.
  static Color FromHsv(float hue, float saturation, float value);
  void ToHsv(MARK(Out) float& hue, MARK(Out) float& saturation, MARK(Out) float& value) const;
  /// Reads "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a name such as "red". For any other text it returns false and
  /// leaves `color` as it is.
  static bool TryParseHtml(std::string_view text, Color& color);
  Text ToHtml() const;  ///< The colour in the form "RRGGBBAA".
};

struct Color32 {
  REFLECT(struct)
  uint8_t r = 0, g = 0, b = 0, a = 0;
  friend bool operator==(const Color32&, const Color32&) = default;
};

Color32 ToColor32(const Color& color);
Color ToColor(const Color32& color);

}  // namespace Engine
