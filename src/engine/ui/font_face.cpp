#include "engine/ui/font_face.h"

#include <algorithm>
#include <cmath>
#include <map>

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H

#include "engine/content/asset_format.h"
#include "engine/content/built_in.h"
#include "engine/core/console.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"

namespace Engine {
namespace {

constexpr float kUnits = 64;  // FreeType counts in 64ths of a pixel

FT_Library Library() {
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made) != 0) throw InvalidOperationException("FreeType can't start.");
    return made;
  }();
  return library;
}

/// Letters between which a line may break: those of Chinese, Japanese and Korean.
bool IsIdeograph(char32_t letter) {
  return (letter >= 0x2E80 && letter < 0xA4D0) || (letter >= 0xAC00 && letter < 0xD7B0) ||
         (letter >= 0xF900 && letter < 0xFB00) || (letter >= 0xFF00 && letter < 0xFFF0) ||
         (letter >= 0x20000 && letter < 0x32000);
}
bool IsBlank(char32_t letter) { return letter == ' ' || letter == '\t' || letter == 0x3000; }
/// What must not begin a line, such as a full stop.
bool IsClosing(char32_t letter) {
  constexpr std::u32string_view kClosing =
      U",.!?;:)]}\u3001\u3002\uFF0C\uFF01\uFF1F\uFF1B\uFF1A\uFF09\u300B\u300D\u201D\u2019";
  return kClosing.find(letter) != kClosing.npos;
}

std::vector<char32_t> LettersOf(std::string_view text) {
  std::vector<char32_t> letters;
  while (!text.empty()) letters.push_back(Unicode::Next(text));
  return letters;
}

/// The file of the system's best font that has a letter.
std::string SystemFontFor(char32_t letter) {
  static FcConfig* const config = FcInitLoadConfigAndFonts();
  FcPattern* pattern = FcPatternCreate();
  FcCharSet* letters = FcCharSetCreate();
  FcCharSetAddChar(letters, letter);
  FcPatternAddCharSet(pattern, FC_CHARSET, letters);
  FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
  FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>("sans-serif"));
  FcConfigSubstitute(config, pattern, FcMatchPattern);
  FcDefaultSubstitute(pattern);
  FcResult result = FcResultNoMatch;
  FcPattern* match = FcFontMatch(config, pattern, &result);
  FcChar8* file = nullptr;
  std::string path;
  if (match && FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch)
    path = reinterpret_cast<const char*>(file);
  if (match) FcPatternDestroy(match);
  FcCharSetDestroy(letters);
  FcPatternDestroy(pattern);
  return path;
}

const Font::Face* OpenSystemFont(char32_t letter) {
  static auto& known = *new std::map<std::string, std::unique_ptr<Font::Face>>();
  const std::string path = SystemFontFor(letter);
  if (path.empty()) return nullptr;
  const auto [entry, isNew] = known.try_emplace(path);
  if (isNew) {
    try {
      entry->second = std::make_unique<Font::Face>(Files::ReadAll(path));
    } catch (const Exception& error) {
      Console::Warning(fmt::format("The font {} can't be used. {}", path, error.Message()));
    }
  }
  return entry->second.get();
}

AssetFormat::Decoded DecodeFont(const AssetFormat::File& file) {
  return {.finish = [file](const IAssetSource&) -> Value {
    auto font = Font::Decode(file.content);
    if (!font) throw FormatException(fmt::format("{} is no font.", file.key));
    font->SetName(file.key);
    return font;
  }};
}
const AssetFormat::Adder fonts({.type = &TypeOf<Font>(), .endings = {".ttf", ".otf", ".ttc"}, .decode = &DecodeFont});

}  // namespace

Font::Font(std::unique_ptr<Face> face) : _face(std::move(face)) {}
Font::~Font() = default;

std::shared_ptr<Font> Font::Decode(const Bytes& file) {
  try {
    return std::shared_ptr<Font>(new Font(std::make_unique<Face>(file)));
  } catch (const FormatException&) {
    return nullptr;
  }
}

std::shared_ptr<Font> Font::Default() {
  static auto& font = *new std::shared_ptr<Font>();
  if (!font) {
    const std::string path = SystemFontFor(U'a');
    if (path.empty()) throw InvalidOperationException("The system has no font.");
    font = Decode(Files::ReadAll(path));
  }
  return font;
}

Font::Face::Face(Bytes file) : content(std::move(file)) {
  if (FT_New_Memory_Face(Library(), content.Data(), static_cast<FT_Long>(content.Length()), 0, &face) != 0) {
    throw FormatException("The file is no font.");
  }
  if (!FT_IS_SCALABLE(face)) {
    FT_Done_Face(face);
    throw FormatException("The font has no outlines.");
  }
  FT_Set_Pixel_Sizes(face, 0, 64);
  shaper = hb_ft_font_create_referenced(face);
}
float Font::Face::LineHeight(float size) const {
  return static_cast<float>(face->height) / static_cast<float>(face->units_per_EM) * size;
}
float Font::Face::Ascent(float size) const {
  return static_cast<float>(face->ascender) / static_cast<float>(face->units_per_EM) * size;
}
bool Font::Face::Has(char32_t letter) const { return FT_Get_Char_Index(face, letter) != 0; }

const Font::Face& Font::Face::For(char32_t letter) const {
  if (letter < 0x20 || IsBlank(letter) || Has(letter)) return *this;
  static auto& known = *new std::map<char32_t, const Face*>();
  const auto [entry, isNew] = known.try_emplace(letter);
  if (isNew) entry->second = OpenSystemFont(letter);
  return entry->second && entry->second->Has(letter) ? *entry->second : *this;
}

std::vector<ShapedText> Font::Face::Shape(std::string_view text, float size, FontStyle style) const {
  std::vector<ShapedText> paragraphs;
  for (size_t start = 0; start <= text.size();) {
    const size_t end = std::min(text.find('\n', start), text.size());
    const std::vector<char32_t> letters = LettersOf(text.substr(start, end - start));
    ShapedText& paragraph = paragraphs.emplace_back();
    // Runs of letters that one font has are shaped together, so that Arabic joins and accents sit where they belong.
    for (size_t begin = 0; begin < letters.size();) {
      const Face& used = For(letters[begin]);
      size_t next = begin + 1;
      while (next < letters.size() && &For(letters[next]) == &used) ++next;
      used.ShapeRun(letters, begin, next, size, style, paragraph);
      begin = next;
    }
    start = end + 1;
  }
  return paragraphs;
}

void Font::Face::ShapeRun(const std::vector<char32_t>& letters, size_t begin, size_t end, float size, FontStyle style,
                          ShapedText& into) const {
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(letters.data()), static_cast<int>(letters.size()),
                      static_cast<unsigned>(begin), static_cast<int>(end - begin));
  hb_buffer_guess_segment_properties(buffer);
  FT_Set_Pixel_Sizes(face, 0, 64);
  hb_ft_font_changed(shaper);
  hb_shape(shaper, buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  const float scale = size / 64 / kUnits;
  for (unsigned i = 0; i < count; ++i) {
    const size_t cluster = infos[i].cluster;
    const char32_t letter = letters[cluster];
    const bool isLast = cluster + 1 >= letters.size();
    const char32_t next = isLast ? 0 : letters[cluster + 1];
    const bool breaks = IsBlank(letter) || letter == '-' || IsIdeograph(letter) || IsIdeograph(next);
    into.glyphs.push_back(
        {this, infos[i].codepoint, static_cast<float>(positions[i].x_offset) * scale,
         static_cast<float>(positions[i].y_offset) * scale, static_cast<float>(positions[i].x_advance) * scale, size,
         style, IsBlank(letter), breaks && !IsClosing(next) && !(IsBlank(next) && !IsBlank(letter))});
  }
  hb_buffer_destroy(buffer);
}

size_t ShapedText::BreakWithin(size_t begin, float width) const {
  float used = 0;
  size_t lastBreak = begin;
  for (size_t i = begin; i < glyphs.size(); ++i) {
    used += glyphs[i].advance;
    if (used > width + 0.01f && !glyphs[i].isBlank) return lastBreak > begin ? lastBreak : std::max(i, begin + 1);
    if (glyphs[i].breaksAfter) lastBreak = i + 1;
  }
  return glyphs.size();
}

namespace {

/// Rows of letters, filled from the left and from the bottom up. Most apps need few, so the texture begins small.
struct Atlas {
  static constexpr int32_t kLargestSize = 2048;
  int32_t size = 512;
  std::shared_ptr<Texture> texture = std::make_shared<Texture>(size, size);
  int32_t x = 1, y = 1, rowHeight = 0;
  struct Key {
    const Font::Face* face;
    uint32_t index;
    int32_t pixels;
    float size;  // of its place; several sizes may take the same pixels
    FontStyle style;
    auto operator<=>(const Key&) const = default;
  };
  std::map<Key, std::optional<FontAtlas::Entry>> entries;
  int32_t generation = 0;

  /// Once it is full, all labels that are still seen ask for their letters again.
  void Restart() {
    if (size < kLargestSize) {
      size *= 2;
      texture = std::make_shared<Texture>(size, size);
    }
    x = y = 1;
    rowHeight = 0;
    ++generation;
  }
};

Atlas& TheAtlas() {
  static Atlas& atlas = *new Atlas();
  return atlas;
}

std::optional<FontAtlas::Entry> DrawGlyph(const Atlas::Key& key, float size) {
  Atlas& atlas = TheAtlas();
  FT_Face face = key.face->face;
  FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(key.pixels));
  if (FT_Load_Glyph(face, key.index, FT_LOAD_NO_HINTING) != 0) return std::nullopt;
  const bool isBold = key.style == FontStyle::Bold || key.style == FontStyle::BoldItalic;
  const bool isItalic = key.style == FontStyle::Italic || key.style == FontStyle::BoldItalic;
  if (isBold) FT_GlyphSlot_Embolden(face->glyph);
  if (isItalic) FT_GlyphSlot_Oblique(face->glyph);
  if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return std::nullopt;
  const FT_Bitmap& bitmap = face->glyph->bitmap;
  const auto width = static_cast<int32_t>(bitmap.width), height = static_cast<int32_t>(bitmap.rows);
  constexpr int32_t kMost = Atlas::kLargestSize - 2;
  if (width == 0 || height == 0 || width > kMost || height > kMost) return std::nullopt;
  if (atlas.x + width + 1 > atlas.size) {
    atlas.x = 1;
    atlas.y += atlas.rowHeight + 1;
    atlas.rowHeight = 0;
  }
  if (width + 2 > atlas.size || atlas.y + height + 1 > atlas.size) {
    atlas.Restart();
    return std::nullopt;
  }
  for (int32_t row = 0; row < height; ++row) {
    for (int32_t column = 0; column < width; ++column) {
      const uint8_t shade = bitmap.buffer[row * bitmap.pitch + column];
      atlas.texture->SetPixel(atlas.x + column, atlas.y + height - 1 - row, {1, 1, 1, static_cast<float>(shade) / 255});
    }
  }
  atlas.texture->Apply();
  const float scale = size / static_cast<float>(key.pixels);
  const auto whole = static_cast<float>(atlas.size);
  const FontAtlas::Entry entry{
      {static_cast<float>(face->glyph->bitmap_left) * scale,
       static_cast<float>(face->glyph->bitmap_top - height) * scale, static_cast<float>(width) * scale,
       static_cast<float>(height) * scale},
      {static_cast<float>(atlas.x) / whole, static_cast<float>(atlas.y) / whole, static_cast<float>(width) / whole,
       static_cast<float>(height) / whole}};
  atlas.x += width + 1;
  atlas.rowHeight = std::max(atlas.rowHeight, height);
  return entry;
}

}  // namespace

Font::Face::~Face() {
  std::erase_if(TheAtlas().entries, [this](const auto& entry) { return entry.first.face == this; });
  hb_font_destroy(shaper);
  FT_Done_Face(face);
}

const std::shared_ptr<Texture>& FontAtlas::GetTexture() { return TheAtlas().texture; }

const FontAtlas::Entry* FontAtlas::Find(const ShapedGlyph& glyph, float detail) {
  if (glyph.isBlank) return nullptr;
  const int32_t pixels = std::clamp(static_cast<int32_t>(std::lrint(glyph.size * detail)), 4, 256);
  const Atlas::Key key{glyph.face, glyph.index, pixels, glyph.size, glyph.style};
  const int32_t generation = TheAtlas().generation;
  const auto [entry, isNew] = TheAtlas().entries.try_emplace(key);
  if (isNew) entry->second = DrawGlyph(key, glyph.size);
  if (TheAtlas().generation != generation) {
    TheAtlas().entries.clear();
    return nullptr;
  }
  return entry->second ? &*entry->second : nullptr;
}

int32_t FontAtlas::Generation() { return TheAtlas().generation; }

}  // namespace Engine
