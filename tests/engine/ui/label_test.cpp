/*
 * Checks how text becomes lines and pixels: reading order, line breaks, the choice of fonts, and
 * how often a label's triangles are made. The first tests need no scene: they shape a text, lay it
 * out and turn the glyphs back into letters. The others put labels on a canvas over a black
 * background, step a frame, and read pixels from the screen or count vertices through a component
 * beside the label.
 */
#include "engine/ui/label.h"

#include "engine/core/unicode.h"
#include "engine/drawing/camera.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/screen.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/text_layout.h"
#include "support/pixels.h"
#include "support/test_fonts.h"

namespace Engine {
namespace {

/// The lines of a text as they are seen, from left to right. `width` counts Chinese letters.
std::vector<std::string> Seen(const std::string& text, float width = 0) {
  const Font::Face& font = Font::Default()->GetFace();
  // The face is part of the key, because glyph numbers mean something only within one font, and a
  // text may take letters from several.
  std::map<std::pair<const Font::Face*, uint32_t>, std::string> letters;
  const std::string known = text + "()";  // brackets are turned in Hebrew
  // Each letter is shaped alone to learn its glyph. That works only for scripts whose letters look
  // the same alone and in a word. Unicode::Next takes the letter off the front of `rest`, which
  // ends the loop.
  for (std::string_view rest = known; !rest.empty();) {
    std::string letter;
    Unicode::Append(letter, Unicode::Next(rest));
    for (const auto& paragraph : ShapedText(letter, font).paragraphs) {
      for (const ShapedLetter& shaped : *paragraph) letters[{shaped.face, shaped.glyph}] = letter;
    }
  }
  const ShapedText shaped(text, font);
  std::vector<std::string> lines;
  for (const TextLayout::Line& line : TextLayout(shaped, font, 1, 1, width).lines) {
    // Copied, because the letters are put into display order in place.
    std::vector<ShapedLetter> order(line.letters.begin(), line.letters.end());
    ShapedText::OrderForDisplay(order);
    std::string& seen = lines.emplace_back();
    // A glyph that wasn't met above gives an empty string, so it would be missing from the line
    // and fail the comparison.
    for (const ShapedLetter& letter : order) seen += letters[{letter.face, letter.glyph}];
  }
  return lines;
}

TEST(LabelText, LettersStandWhereReadersExpectThem) {
  using Lines = std::vector<std::string>;
  // Hebrew letters don't join, so each keeps its picture.
  EXPECT_EQ(Seen("אבג 125 דה"), Lines{"הד 125 גבא"});
  // The Hebrew beginning makes the whole line run from right to left. "Play" keeps its own
  // direction, and the brackets are mirrored.
  EXPECT_EQ(Seen("אב Play (גד)!"), Lines{"!(דג) Play בא"});
  // Here the line begins in Latin letters and runs from left to right. Only the Hebrew part is
  // turned, together with the number inside it, whose digits keep their order.
  EXPECT_EQ(Seen("Say אב 12 גד now"), Lines{"Say דג 12 בא now"});
  // Lines must be broken before letters are put into display order. The other way round, the first
  // line would hold the end of the text.
  EXPECT_EQ(Seen("אבגד הוזח טיכל", 4), (Lines{"דגבא", "חזוה", "לכיט"})) << "the first line has the beginning";
  // "\r\n" is one break, and so are "\r" and "\n" alone. The last break leaves an empty line
  // behind it.
  EXPECT_EQ(Seen("a\r\nb\rc\n"), (Lines{"a", "b", "c", ""}));
}

TEST(LabelText, OnlyNewParagraphsAreShaped) {
  const Font::Face& font = Font::Default()->GetFace();
  const ShapedText before("one\n骨\ntwo", font);
  const auto& known = before.paragraphs;
  const ShapedText longer("one\nnew\n骨\ntwo\none", font, &before);
  // The paragraphs are compared as pointers, so equal content isn't enough: the old objects must
  // be used again. "one" stands there twice and is shared both times, and only "new" is made, with
  // its three letters.
  EXPECT_THAT(longer.paragraphs,
              testing::ElementsAre(known[0], testing::Pointee(testing::SizeIs(3)), known[1], known[2], known[0]));
  const ShapedText japanese("骨\nの", font, &before);
  EXPECT_NE(japanese.paragraphs[0], known[1]) << "another language may write it in another way";
}

TEST(LabelText, LettersAreFoundWhereNothingTellsOfFonts) {
  const TemporaryFolder folder;
  Files::WriteAll(folder / "fonts.conf", BytesOf("<fontconfig><dir>/none</dir></fontconfig>"));
  // Fontconfig looks at this variable when it loads its settings, so it has to be set before the
  // fonts are asked for.
  setenv("FONTCONFIG_FILE", (folder / "fonts.conf").CString(), 1);
  const Font::Face& font = Font::Default()->GetFace();
  EXPECT_TRUE(font.Has(U"a"));
  EXPECT_FALSE(font.Has(U"好"));
  // The default font lacks this letter, so shaping has to find another face even though the
  // configured folder holds none.
  EXPECT_TRUE(ShapedText("好", font).paragraphs.front()->front().face->Has(U"好"));
}

TEST(LabelText, LinesBreakWhereReadersExpectIt) {
  using Lines = std::vector<std::string>;
  // Four letters would fit, but the fourth is an opening quotation mark. It moves down, and the
  // second line is then exactly four wide.
  EXPECT_EQ(Seen("妈妈说“今天好", 4), (Lines{"妈妈说", "“今天好"})) << "no quotation ends a line before it begins";
  EXPECT_EQ(Seen("他们都（好）", 4), (Lines{"他们都", "（好）"}));
  // The first four letters would fill the line and leave the dots to begin the next one, so the
  // last letter goes down with them.
  EXPECT_EQ(Seen("我不知道……", 4), (Lines{"我不知", "道……"})) << "no line begins with dots";
  EXPECT_EQ(Seen("我不知道。", 4), (Lines{"我不知", "道。"}));
  EXPECT_EQ(Seen("abcdefghijkl", 3).size(), 3) << "a word is only broken when it is wider than the line";
}

class Letters : public World {
 protected:
  Letters() { camera->background = {0, 0, 0, 1}; }

  // Anchors and pivot are all at the lower left, so `place` counts from that corner of the canvas,
  // in pixels while the scale is 1.
  Ref<Label> Add(std::string_view text, int32_t size, const Rect& place = {0, 0, 100, 100}) {
    const Ref<SceneObject> object = SceneObject::Create("Label");
    object->SetParent(canvas->Owner(), false);
    const Ref<Label> label = object->AddComponent<Label>();
    label->GetRectangle()->SetAnchors({0, 0}, {0, 0});
    label->GetRectangle()->SetPivot({0, 0});
    label->GetRectangle()->SetAnchoredPosition({place.x, place.y});
    label->GetRectangle()->SetSizeDelta({place.width, place.height});
    label->SetFontSize(size);
    label->SetText(text);
    return label;
  }

  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<Canvas> canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
};

TEST_F(Letters, FontsAreUsedWithAllThatTheyHold) {
  constexpr Color32 kWhite{255, 255, 255, 255};
  const TestFonts fonts;
  Files::WriteAll(fonts.folder / "fonts.conf",
                  BytesOf(fmt::format("<fontconfig><dir>/usr/share/fonts/truetype/dejavu</dir><dir>{0}</dir>"
                                      "<cachedir>{0}/cache</cachedir></fontconfig>",
                                      fonts.folder.Path())));
  setenv("FONTCONFIG_FILE", (fonts.folder / "fonts.conf").CString(), true);
  Screen::SetSize(100, 100);

  const auto own = Font::Decode(fonts.Read("bitmaps.ttf"));
  Add("a", 14, {0, 0, 20, 20})->SetFont(own);
  Add("\U0001F600", 14, {20, 0, 20, 20});
  Add("\U0001F600", 14, {20, 20, 20, 20})->SetFont(own);
  Add("⚡", 14, {20, 40, 20, 20});
  // U+FE0E asks for the plain text form of the letter before it.
  Add("⚡\uFE0E", 14, {20, 60, 20, 20});
  Add("直", 14, {40, 0, 20, 20});
  Add("直の", 14, {60, 0, 40, 20});
  Frame::Step(0);
  // The labels stand in cells 20 pixels wide and high, and the same point is looked at in the
  // first two columns: 27 is 7 in the second column, and 33 is 13 in the second row.
  EXPECT_EQ(PixelOf(nullptr, 7, 13), kWhite) << "the outline, and no picture with one bit a pixel";
  EXPECT_EQ(PixelOf(nullptr, 27, 13), kRed) << "an emoji has its own colours";
  EXPECT_EQ(PixelOf(nullptr, 27, 33), kRed) << "also in a text whose font has none";
  EXPECT_EQ(PixelOf(nullptr, 27, 53), kRed) << "also one that is older than most, and that the default font has";
  EXPECT_NE(PixelOf(nullptr, 27, 73), kRed) << "unless the text asks for a plain one";
  // The two forms of this letter differ 2 pixels from the left of their cells: at 42 the Chinese
  // one is black, at 62 the Japanese one is white.
  EXPECT_EQ(PixelOf(nullptr, 42, 13), kBlack);
  EXPECT_EQ(PixelOf(nullptr, 51, 13), kWhite) << "a letter has its Chinese form";
  EXPECT_EQ(PixelOf(nullptr, 62, 13), kWhite) << "but the Japanese one in a Japanese text";
}

/// Counts how often the triangles of the widget beside it are made.
class Counter : public Component, public IGeometryModifier {
 public:
  int count = 0;
  // From the latest call. Two triangles with three vertices each make one letter, so 6 means a
  // single letter.
  size_t vertices = 0;
  void Modify(const std::shared_ptr<UiGeometry>& geometry) override {
    ++count;
    vertices = geometry->vertices.size();
  }
};

// Draws 150 different letters of size 200 over three frames. A count above 1 would mean that a
// card's triangles were made again although nothing in the card had changed.
TEST_F(Letters, AnyNumberOfLargeLettersIsDrawnOnce) {
  Screen::SetSize(100, 100);
  std::vector<Ref<Counter>> cards;
  for (char32_t letter = 0x4E00; letter < 0x4E00 + 150; ++letter) {
    std::string text;
    Unicode::Append(text, letter);
    cards.push_back(Add(text, 200, {0, 0, 300, 300})->Owner()->AddComponent<Counter>());
  }
  for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
  for (const Ref<Counter>& card : cards) {
    EXPECT_EQ(card->count, 1);
    EXPECT_EQ(card->vertices, 6);
  }
}

/// The number of pixels between black and white on a line through the middle of the screen.
static int CountSoftPixels() {
  int soft = 0;
  for (int x = 0; x < Screen::Width(); ++x) {
    const uint8_t red = PixelOf(nullptr, x, Screen::Height() / 2).r;
    // Red is enough, as the text is white on black. Nearly black and nearly white pixels aren't
    // counted.
    soft += red > 20 && red < 235;
  }
  return soft;
}

TEST_F(Letters, AreSharpHoweverLargeTheyBecome) {
  Screen::SetSize(400, 400);
  Add("I", 40, {0, 0, 40, 40});
  // Draws the letter small first, so that there is a small picture which must not simply be
  // stretched. Scaled by 10 the label fills the screen, and the middle row crosses the stem's two
  // edges, with at most two soft pixels at each.
  Frame::Step(0);
  canvas->SetScaleFactor(10);
  Frame::Step(0);
  EXPECT_LE(CountSoftPixels(), 4) << "one at each edge, or two";
}

TEST_F(Letters, ALineThatIsTooHighIsShown) {
  const Ref<Label> label = Add("a\nb", 50, {0, 0, 100, 20});
  const Ref<Counter> counter = label->Owner()->AddComponent<Counter>();
  Frame::Step(0);
  // Neither line fits into a height of 20, yet one letter is drawn: a label doesn't become empty,
  // and the other line is left out.
  EXPECT_EQ(counter->vertices, 6);
}

}  // namespace
}  // namespace Engine
