/*
 * Converts colours between floats, bytes, HSV and HTML text, and evaluates gradients. Text is
 * first brought to one packed number with red in the highest byte, which `FromRgba` splits into
 * parts. Gradients keep colour and opacity keys in two lists, each sorted when it is set, because
 * `Between` searches them by halves. The opacity is evaluated separately and then put into the
 * colour.
 */
#include "engine/math/color.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include <fmt/format.h>

#include "engine/math/gradient.h"

namespace Engine {
namespace {

struct NamedColor {
  std::string_view name;
  uint32_t rgba;
};
// The names must be in lower case, since `TryParseHtml` lowers its text before it compares.
constexpr NamedColor kNames[] = {
    {"red", 0xFF0000FF},    {"cyan", 0x00FFFFFF},   {"blue", 0x0000FFFF},  {"darkblue", 0x0000A0FF},
    {"purple", 0x800080FF}, {"yellow", 0xFFFF00FF}, {"lime", 0x00FF00FF},  {"white", 0xFFFFFFFF},
    {"silver", 0xC0C0C0FF}, {"grey", 0x808080FF},   {"black", 0x000000FF}, {"orange", 0xFFA500FF},
    {"brown", 0xA52A2AFF},  {"maroon", 0x800000FF}, {"green", 0x008000FF}, {"olive", 0x808000FF},
    {"navy", 0x000080FF},   {"teal", 0x008080FF},   {"aqua", 0x00FFFFFF},  {"magenta", 0xFF00FFFF}};

Color FromRgba(uint32_t rgba) {
  return ToColor({static_cast<uint8_t>(rgba >> 24), static_cast<uint8_t>(rgba >> 16), static_cast<uint8_t>(rgba >> 8),
                  static_cast<uint8_t>(rgba)});
}

// Mixes one member of the two keys around `time`, and keeps the end values outside them. The keys
// must be sorted and not empty, as `front` needs a first key.
template <class Key, class Part>
Part Between(const std::vector<Key>& keys, float time, Part Key::* part, Part (*mix)(const Part&, const Part&, float)) {
  // The key after `time` is strictly later and the one before is not, so the division below never
  // has a zero divisor.
  auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.front().*part;
  if (next == keys.end()) return keys.back().*part;
  const Key &a = *(next - 1), &b = *next;
  return mix(a.*part, b.*part, (time - a.time) / (b.time - a.time));
}

}  // namespace

Color Color::Lerp(const Color& from, const Color& to, float t) {
  t = std::clamp(t, 0.f, 1.f);
  return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
          from.a + (to.a - from.a) * t};
}

Color Color::FromHsv(float hue, float saturation, float value) {
  // Only the fraction of the hue counts, so 1.25 and -0.75 both act as 0.25.
  const float sector = (hue - std::floor(hue)) * 6;
  auto part = [&](float shift) {
    // Each part is the same trapezoid, shifted round the six sectors. Hue 1/3 gives sector 2 and k
    // = 1, 5 and 3 for red, green and blue; the clamp gives 1, 0 and 1, so at full saturation only
    // green remains.
    const float k = std::fmod(shift + sector, 6.f);
    return value - value * saturation * std::clamp(std::min(k, 4 - k), 0.f, 1.f);
  };
  return {part(5), part(3), part(1), 1};
}

void Color::ToHsv(float& hue, float& saturation, float& value) const {
  value = std::max({r, g, b});
  const float range = value - std::min({r, g, b});
  saturation = value == 0 ? 0 : range / value;
  // Grey has no hue, and the divisions below need a range other than 0.
  if (range == 0) hue = 0;
  else if (value == r) hue = (g - b) / range / 6;
  else if (value == g) hue = ((b - r) / range + 2) / 6;
  else hue = ((r - g) / range + 4) / 6;
  // Reds that lean to blue come out negative: magenta gives -1/6, which becomes 5/6.
  if (hue < 0) hue += 1;
}

bool Color::TryParseHtml(std::string_view text, Color& color) {
  if (!text.starts_with('#')) {
    std::string lower(text);
    // Changes ASCII letters only, so the result doesn't depend on the locale.
    std::ranges::transform(lower, lower.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    const auto* named = std::ranges::find(kNames, lower, &NamedColor::name);
    if (named == std::end(kNames)) return false;
    color = FromRgba(named->rgba);
    return true;
  }
  std::string digits(text.substr(1));
  if (digits.size() == 3 || digits.size() == 4) {
    std::string doubled;
    // Short forms repeat each digit: "F80" becomes "FF8800", and the next step adds "FF" for full
    // opacity.
    for (char digit : digits) doubled.append(2, digit);
    digits = doubled;
  }
  if (digits.size() == 6) digits += "FF";
  uint32_t rgba = 0;
  const char* end = digits.data() + digits.size();
  // Parsing must reach the end, or text such as "12345G78" would pass with only its first digits
  // read. `color` is written only after this check.
  if (digits.size() != 8 || std::from_chars(digits.data(), end, rgba, 16).ptr != end) return false;
  color = FromRgba(rgba);
  return true;
}

Text Color::ToHtml() const {
  const Color32 bytes = ToColor32(*this);
  return fmt::format("{:02X}{:02X}{:02X}{:02X}", bytes.r, bytes.g, bytes.b, bytes.a);
}

Color32 ToColor32(const Color& color) {
  // The clamp keeps the number within a byte. `lrint` rounds to the nearest, where a plain cast
  // would cut 254.9 down to 254.
  auto byte = [](float part) { return static_cast<uint8_t>(std::lrint(std::clamp(part, 0.f, 1.f) * 255)); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}
Color ToColor(const Color32& color) { return {color.r / 255.f, color.g / 255.f, color.b / 255.f, color.a / 255.f}; }

void Gradient::SetColorKeys(std::vector<GradientColorKey> keys) {
  std::ranges::stable_sort(keys, {}, &GradientColorKey::time);
  _colorKeys = std::move(keys);
}
void Gradient::SetAlphaKeys(std::vector<GradientAlphaKey> keys) {
  std::ranges::stable_sort(keys, {}, &GradientAlphaKey::time);
  _alphaKeys = std::move(keys);
}

Color Gradient::Evaluate(float time) const {
  Color color{1, 1, 1, 1};
  if (!_colorKeys.empty()) color = Between(_colorKeys, time, &GradientColorKey::color, &Color::Lerp);
  // This replaces the alpha of the colour keys, which therefore has no effect on the result.
  color.a =
      _alphaKeys.empty()
          ? 1
          : Between<GradientAlphaKey, float>(_alphaKeys, time, &GradientAlphaKey::alpha,
                                             [](const float& a, const float& b, float t) { return a + (b - a) * t; });
  return color;
}

}  // namespace Engine
