#include "engine/ui/text_layout.h"
#include "support/fuzzing.h"
#include "support/test_fonts.h"

/// Fontconfig keeps 288 bytes until the program ends.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig.so"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }

/// Any change of a font leaves one that shows texts, or is refused. The first byte chooses the font; the others come in
/// fours, a place and what stands there.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Engine;
  static const TestFonts made;
  static const Bytes fonts[] = {made.Read("bitmaps.ttf"), made.Read("emoji.ttf"),
                                Files::ReadAll("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")};
  if (size == 0) return 0;
  const auto font = Font::Decode(Damage(fonts[data[0] % std::size(fonts)], {data + 1, size - 1}));
  if (!font) return 0;
  const Font::Face& face = font->GetFace();
  const ShapedText text("a \u0628\u0628 12 e\u0301\n\U0001F600 fi", face);
  for (const float pixels : {14.f, 200.f}) {
    const TextLayout layout(text, face, pixels, 1, 100);
    UiGeometry geometry;
    layout.AddTo(geometry, {0, 0, 100, 100}, TextAnchor::MiddleCenter, {}, 1, FontStyle::BoldItalic);
    Require(layout.lines.size() >= 2, "a line is missing");
  }
  return 0;
}
