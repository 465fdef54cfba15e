/*
 * Opens font files with FreeType, measures them with HarfBuzz and draws single glyphs into pixels.
 * An asset or a system font becomes a Face, which owns the file's bytes and both libraries'
 * handles, and a Font shares it. Measures come as fractions of the letter size and don't depend on
 * the size set for drawing. Draw changes the size and the glyph slot of its FreeType face, so
 * calls on one face must not overlap.
 */
#include "engine/ui/font_face.h"

#include <algorithm>
#include <cmath>

#include <ft2build.h>
#include <hb-ft.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_SYNTHESIS_H

#include "engine/content/asset_format.h"
#include "engine/content/built_in.h"
#include "engine/ui/letter_sheet.h"
#include "engine/ui/system_fonts.h"

namespace Engine {
namespace {

FT_Library Library() {
  // One library serves all faces and isn't closed, so faces may live until the program ends. If
  // the start fails, the next call tries again.
  static const FT_Library library = [] {
    FT_Library made = nullptr;
    if (FT_Init_FreeType(&made) != 0) throw InvalidOperationException("FreeType can't start.");
    return made;
  }();
  return library;
}

AssetFormat::Decoded DecodeFont(const AssetFormat::File& file) {
  // The step holds its own copy of the file record, because it runs after this function has
  // returned.
  return {.finish = [file](const IAssetSource&) -> Value {
    auto font = Font::Decode(file.content);
    if (!font) throw FormatException(fmt::format("{} is no font.", file.key));
    font->SetName(file.key);
    return font;
  }};
}
const AssetFormat::Adder fonts({.type = &TypeOf<Font>(), .endings = {".ttf", ".otf", ".ttc"}, .decode = &DecodeFont});

/// Sets the size of what is loaded next, and returns the factor by which that still has to be scaled.
float SetSize(FT_Face face, int32_t pixels) {
  if (FT_IS_SCALABLE(face)) {
    FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(pixels));
    return 1;
  }
  // Fonts with fixed pictures have no free choice of size, so the largest is taken and shrunk
  // later. y_ppem counts 64ths of a pixel: for a 109 pixel picture it is 6976, and 32 wanted
  // pixels give 32 * 64 / 6976, about 0.29. The list can't be empty, as the constructor of Face
  // refuses such fonts.
  const std::span sizes(face->available_sizes, static_cast<size_t>(face->num_fixed_sizes));
  const auto largest = std::ranges::max_element(sizes, {}, &FT_Bitmap_Size::y_ppem);
  FT_Select_Size(face, static_cast<FT_Int>(largest - sizes.begin()));
  return static_cast<float>(pixels) * 64 / static_cast<float>(largest->y_ppem);
}

/// The mean colour of a block of pixels, counted from the top.
Color MeanOf(const FT_Bitmap& bitmap, int32_t left, int32_t top, int32_t right, int32_t bottom) {
  const bool hasColors = bitmap.pixel_mode == FT_PIXEL_MODE_BGRA;
  float blue = 0, green = 0, red = 0, alpha = 0;
  for (int32_t y = top; y < bottom; ++y) {
    for (int32_t x = left; x < right; ++x) {
      const uint8_t* pixel = bitmap.buffer + y * bitmap.pitch + x * (hasColors ? 4 : 1);
      if (hasColors) {  // each colour was multiplied by alpha
        blue += pixel[0];
        green += pixel[1];
        red += pixel[2];
      }
      alpha += hasColors ? pixel[3] : pixel[0];
    }
  }
  const float whole = 255 * static_cast<float>((right - left) * (bottom - top));
  // Dividing by the summed alpha undoes the multiplication and keeps clear pixels from darkening
  // the edge: one opaque red and one clear pixel give full red with alpha 0.5. Without any alpha
  // that would be 0 / 0, hence white.
  if (!hasColors || alpha == 0) return {1, 1, 1, alpha / whole};
  return {red / alpha, green / alpha, blue / alpha, alpha / whole};
}

}  // namespace

Font::Font(std::shared_ptr<const Face> face) : _face(std::move(face)) {}
Font::~Font() = default;

std::shared_ptr<Font> Font::Decode(const Bytes& file) {
  try {
    return std::shared_ptr<Font>(new Font(std::make_shared<Face>(file)));
  } catch (const FormatException&) {
    // Only a bad file gives null. If FreeType itself can't start, that exception goes on to the
    // caller.
    return nullptr;
  }
}

std::shared_ptr<Font> Font::Default() {
  // Made at the first call and deliberately not destroyed, so its face outlasts other statics at
  // exit.
  static const auto& font = *new std::shared_ptr<Font>([] {
    if (auto face = SystemFonts::Find(U"a", "en")) return std::shared_ptr<Font>(new Font(std::move(face)));
    if (auto shipped = BuiltIn::Load<Font>("Arial")) return shipped;
    throw InvalidOperationException("Neither the system nor the app has a font.");
  }());
  return font;
}

std::string& Font::Language() {
  static auto& language = *new std::string("en");
  return language;
}

Font::Face::Face(Bytes file, int32_t index) : content(std::move(file)) {
  // FreeType reads from these bytes without copying them, so content must stay unchanged until
  // FT_Done_Face.
  if (FT_New_Memory_Face(Library(), content.Data(), static_cast<FT_Long>(content.Length()), index, &face) != 0) {
    throw FormatException("The file is no font.");
  }
  hb_face_t* tables = hb_ft_face_create_referenced(face);
  shaper = hb_font_create(tables);
  // A new HarfBuzz font measures in the font's own units, and this factor turns them into
  // fractions of the letter size.
  unit = 1 / static_cast<float>(hb_face_get_upem(tables));
  const bool hasLetters = hb_face_get_glyph_count(tables) > 0 &&
                          (FT_IS_SCALABLE(face) || (FT_HAS_COLOR(face) && face->num_fixed_sizes > 0));
  // Gives up only this reference; the shaper holds its own.
  hb_face_destroy(tables);
  if (hasLetters) return;
  // A constructor that throws gets no destructor call, so both handles are released by hand.
  hb_font_destroy(shaper);
  FT_Done_Face(face);
  throw FormatException("The font has neither outlines nor coloured pictures.");
}
Font::Face::~Face() {
  // Comes first, while the face that the sheet is to forget is still whole.
  LetterSheet::Forget(*this);
  hb_font_destroy(shaper);
  FT_Done_Face(face);
}

float Font::Face::LineHeight() const {
  hb_font_extents_t extents;
  hb_font_get_h_extents(shaper, &extents);
  // The descender is negative below the baseline, so subtracting adds it: with 1000 units, 800,
  // -200 and a gap of 90 give 1.09.
  return static_cast<float>(extents.ascender - extents.descender + extents.line_gap) * unit;
}
float Font::Face::Ascent() const {
  hb_font_extents_t extents;
  hb_font_get_h_extents(shaper, &extents);
  return static_cast<float>(extents.ascender) * unit;
}

bool Font::Face::Has(std::u32string_view letter) const {
  hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
  const auto has = [&](char32_t part) {
    hb_codepoint_t glyph = 0;
    const bool isVariant = part >= 0xFE00 && part <= 0xFE0F;  // these and joiners aren't seen themselves
    return isVariant || hb_unicode_general_category(unicode, part) == HB_UNICODE_GENERAL_CATEGORY_FORMAT ||
           hb_font_get_nominal_glyph(shaper, part, &glyph);
  };
  if (std::ranges::all_of(letter, has)) return true;
  // Many fonts have é as one letter, and no accent by itself.
  hb_codepoint_t whole = 0;
  // Tried for pairs only: e and U+0301 become U+00E9. A letter with two separate accents needs a
  // glyph for each part.
  return letter.size() == 2 && hb_unicode_compose(unicode, letter[0], letter[1], &whole) && has(whole);
}

LetterPicture Font::Face::Draw(uint32_t glyph, int32_t pixels, FontStyle style) const {
  const float scale = SetSize(face, pixels);
  // Beside their outlines, many Chinese fonts have pictures with one bit a pixel for small sizes. Those aren't wanted.
  const int32_t flags =
      FT_LOAD_NO_HINTING | (FT_HAS_SVG(face) ? 0 : FT_LOAD_COLOR) | (FT_IS_SCALABLE(face) ? FT_LOAD_NO_BITMAP : 0);
  if (FT_Load_Glyph(face, glyph, flags) != 0) return {};
  FT_GlyphSlot slot = face->glyph;
  constexpr FT_Pos kMost = LetterPicture::kLongestSide * 64;
  // Metrics are in 64ths of a pixel, like kMost. Checking before rendering spares the memory for a
  // huge bitmap.
  if (slot->metrics.width > kMost || slot->metrics.height > kMost) return {};
  if (slot->format == FT_GLYPH_FORMAT_OUTLINE) {
    // Styles change outlines only; coloured pictures stay as they are.
    if (style == FontStyle::Bold || style == FontStyle::BoldItalic) FT_GlyphSlot_Embolden(slot);
    if (style == FontStyle::Italic || style == FontStyle::BoldItalic) FT_GlyphSlot_Oblique(slot);
  }
  if (FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) return {};
  const FT_Bitmap& bitmap = slot->bitmap;
  const auto width = static_cast<int32_t>(bitmap.width), height = static_cast<int32_t>(bitmap.rows);
  const bool hasColors = bitmap.pixel_mode == FT_PIXEL_MODE_BGRA;
  // Blank glyphs, such as a space, end here with an empty picture.
  if (width == 0 || height == 0 || (!hasColors && bitmap.pixel_mode != FT_PIXEL_MODE_GRAY)) return {};

  const auto shrink = [&](int32_t length) {
    // Pixels are only ever reduced, and to no less than one. At a scale of 0.29358, 136 become 40;
    // at 2 they stay 136, and only the place grows.
    return std::clamp(static_cast<int32_t>(std::lrint(static_cast<float>(length) * scale)), 1, length);
  };
  LetterPicture picture{.width = shrink(width), .height = shrink(height), .hasColors = hasColors};
  // bitmap_top is the height of the upper edge above the baseline, so taking off the height gives
  // the lower edge: 20 - 26 is 6 below it.
  picture.place = {static_cast<float>(slot->bitmap_left) * scale, static_cast<float>(slot->bitmap_top - height) * scale,
                   static_cast<float>(width) * scale, static_cast<float>(height) * scale};
  picture.pixels = Array<Color>(static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height));
  Color* next = picture.pixels.Data();
  // Rows are written from the bottom up, while FreeType's start at the top. Blocks meet without
  // gaps: from 136 to 40 pixels, the first columns cover 0 to 3, 3 to 6 and 6 to 10. None is
  // empty, since the picture is no larger than the bitmap.
  for (int32_t y = picture.height; y-- > 0;) {
    const int32_t top = y * height / picture.height, bottom = (y + 1) * height / picture.height;
    for (int32_t x = 0; x < picture.width; ++x) {
      *next++ = MeanOf(bitmap, x * width / picture.width, top, (x + 1) * width / picture.width, bottom);
    }
  }
  return picture;
}

}  // namespace Engine
