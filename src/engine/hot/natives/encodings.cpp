#include "engine/hot/natives/natives.h"
#include "engine/hot/natives/strings.h"

/// Texts as bytes and back. Each way is gone twice, first to count.
namespace Engine::Hot {
namespace {

using Bytes = std::span<const uint8_t>;

// clang-format off
enum class Form : int32_t { Utf16 = 1200, Utf16Big, Utf32 = 12000, Utf32Big, Ascii = 20127, Latin1 = 28591, Utf8 = 65001 };
// clang-format on

constexpr char32_t kInvalid = 0x110000;

bool IsSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xE000; }
bool IsPair(char32_t lead, char32_t trail) { return lead >> 10 == 0xD800 >> 10 && trail >> 10 == 0xDC00 >> 10; }
char32_t Paired(char32_t lead, char32_t trail) { return (lead - 0xD7C0) << 10 | (trail & 0x3FF); }
bool IsBig(Form form) { return form == Form::Utf16Big || form == Form::Utf32Big; }
size_t WidthOf(Form form) { return form <= Form::Utf16Big ? 2 : form <= Form::Utf32Big ? 4 : 1; }
char32_t LimitOf(Form form) { return form == Form::Ascii ? 0x80 : form == Form::Latin1 ? 0x100 : kInvalid; }
char32_t ReplacementOf(Form form) { return LimitOf(form) < kInvalid ? '?' : 0xFFFD; }

template <class Put>
void PutUtf16(char32_t character, Put&& put) {
  if (character < 0x10000) return put(character);
  put(0xD7C0 + (character >> 10));
  put(0xDC00 | (character & 0x3FF));
}

template <class Put>
void PutBytes(Form form, char32_t character, Put&& put) {
  const size_t width = WidthOf(form);
  const auto putUnit = [&](char32_t unit) {
    for (size_t i = 0; i < width; ++i) put(unit >> 8 * (IsBig(form) ? width - 1 - i : i));
  };
  if (width == 2) return PutUtf16(character, putUnit);
  if (form != Form::Utf8 || character < 0x80) return putUnit(character);
  int tails = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  put(0xFF80u >> tails | character >> 6 * tails);
  while (tails-- > 0) put(0x80 | (character >> 6 * tails & 0x3F));
}

/// A sequence that breaks off counts as one invalid character, and the byte that broke it is read anew.
char32_t TakeUtf8(char32_t first, Bytes& bytes) {
  if (first < 0xC2 || first > 0xF4) return kInvalid;
  const int tails = first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
  uint8_t lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
  uint8_t highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
  char32_t character = first & 0x3F >> tails;
  for (int i = 0; i < tails; ++i, lowest = 0x80, highest = 0xBF) {
    if (bytes.empty() || bytes[0] < lowest || bytes[0] > highest) return kInvalid;
    character = character << 6 | (bytes[0] & 0x3F);
    bytes = bytes.subspan(1);
  }
  return character;
}

char32_t TakeUnit(Form form, Bytes& bytes) {
  const size_t width = WidthOf(form);
  const Bytes taken = bytes.first(std::min(width, bytes.size()));
  bytes = bytes.subspan(taken.size());
  if (taken.size() < width) return kInvalid;
  char32_t unit = 0;
  for (size_t i = 0; i < width; ++i) unit = unit << 8 | taken[IsBig(form) ? i : width - 1 - i];
  return unit;
}

char32_t Take(Form form, Bytes& bytes) {
  const char32_t unit = TakeUnit(form, bytes);
  if (form == Form::Utf8 && unit >= 0x80) return TakeUtf8(unit, bytes);
  if (WidthOf(form) != 2 || !IsSurrogate(unit)) return unit;
  Bytes rest = bytes;
  const char32_t trail = TakeUnit(form, rest);
  if (!IsPair(unit, trail)) return unit;
  bytes = rest;
  return Paired(unit, trail);
}

char32_t Take(Form, std::u16string_view& text) {
  const bool isPair = text.size() > 1 && IsPair(text[0], text[1]);
  const char32_t character = isPair ? Paired(text[0], text[1]) : text[0];
  text.remove_prefix(1 + isPair);
  return character;
}

/// Hands `put` the characters of `source`, mended; false when one needed that.
template <class Source, class Put>
bool Walk(Form form, Source source, Put&& put) {
  bool isValid = true;
  while (!source.empty()) {
    const char32_t character = Take(form, source);
    const bool isGood = character < LimitOf(form) && !IsSurrogate(character);
    put(isGood ? character : ReplacementOf(form));
    isValid &= isGood;
  }
  return isValid;
}

ArrayObject* Encode(Thread& thread, Method& method, Form form, bool isStrict, Object* units, int32_t start,
                    int32_t count) {
  const auto write = [&](auto put) {
    return Walk(form, Units(units, start, count), [&](char32_t character) { PutBytes(form, character, put); });
  };
  int64_t length = 0;
  if (!write([&](char32_t) { ++length; }) && isStrict) return nullptr;
  ArrayObject* bytes = thread.runtime.heap->NewArray(*method.GetSignature().result, length);
  uint8_t* out = bytes->Data<uint8_t>();
  write([&](char32_t byte) { *out++ = static_cast<uint8_t>(byte); });
  return bytes;
}

StringObject* Decode(Thread& thread, Form form, bool isStrict, ArrayObject* bytes, int32_t start, int32_t count) {
  const Bytes source = Slice(bytes->Items<uint8_t>(), start, count);
  const auto write = [&](auto put) {
    return Walk(form, source, [&](char32_t character) { PutUtf16(character, put); });
  };
  int64_t length = 0;
  if (!write([&](char32_t) { ++length; }) && isStrict) return nullptr;
  StringObject* text = thread.runtime.heap->NewString(length);
  char16_t* out = text->Data();
  write([&](char32_t unit) { *out++ = static_cast<char16_t>(unit); });
  return text;
}

const Natives encodings("System.Text.Encoding", {{"Encode", Native<Encode>}, {"Decode", Native<Decode>}});

}  // namespace
}  // namespace Engine::Hot
