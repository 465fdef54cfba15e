/*
 * Turns the leaves of a book on the canvas that `Desk` provides. `Open` puts the page into a book
 * with numbered pictures, which lets the tests read the visible pictures as short texts. `Next`
 * and `Last` change the spread at once, while `Filp` and `InvFlip` start a turn that goes on with
 * the frames and changes the index at its end. The tests watch the pictures, the index and a
 * corner of the turning leaf.
 */
#include "host/gameplay/book/desk.h"

namespace Lumora::GamePlay {
namespace {

class Book : public Desk {
 protected:
  /// A book with so many pictures, which have their number as a name.
  void Open(int count, bool hasTwoPages = true) {
    book = Add("Book", canvas->Owner())->AddComponent<BookMgr>();
    page->Owner()->SetParent(book->Owner(), false);
    // Moves the page to the right half, so that its left edge lies on the middle of the book.
    NodeOf(page->Owner())->SetAnchoredPosition({kWidth / 2, 0});
    // The page was set up on the canvas before; this repeats it for its new parent.
    page->Setup();
    book->Papers = Array<std::shared_ptr<Sprite>>(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i) {
      book->Papers.Set(static_cast<size_t>(i), Sprite::Create(Texture::White()));
      book->Papers[static_cast<size_t>(i)]->SetName(std::to_string(i));
    }
    book->Paper0 = page;
    if (hasTwoPages) book->CreatePaperX();
    // Adding the component without pictures writes an error, as the last test shows, and it is
    // dropped here.
    console.Take();
    Frame::Step(0.02f);
  }

  // Lists the front, the back and the picture beneath, with "-" for an image that is switched off.
  static std::string Names(const Ref<FlippedPaper>& paper) {
    std::string names;
    for (const Ref<Image>& image : {paper->Top, paper->TopBack, paper->Bottom})
      names += (image->Enabled() ? std::string(image->GetSprite()->Name()) : "-") + " ";
    return names;
  }
  std::string Shown() const { return Names(book->Paper0) + Names(book->Paper1); }
  // Gives up after 1000, so a turn that never ends shows as a wrong number instead of hanging the
  // test.
  int StepsUntilStill() {
    int steps = 0;
    while (book->Flipping() && ++steps < 1000) Frame::Step(0.0167f);
    return steps;
  }

  Ref<BookMgr> book;
};

TEST_F(Book, ShowsThePicturesOfItsLeaves) {
  Open(6);
  // Right page first, then left. At index 1 the right one has 2, 3 and 4, and the left one 1, then
  // 0 and nothing beneath. Six pictures make three leaves and so four spreads, and steps beyond
  // either end are ignored.
  const char* spreads[] = {"0 1 2 - - - ", "2 3 4 1 0 - ", "4 5 - 3 2 1 ", "- - - 5 4 3 "};
  for (int i = 0; i < 4; ++i, book->Next()) {
    EXPECT_EQ(book->Index(), i);
    EXPECT_EQ(Shown(), spreads[i]);
  }
  EXPECT_EQ(book->Index(), 3);
  for (int i = 0; i < 5; ++i) book->Last();
  EXPECT_EQ(Shown(), spreads[0]);
}

TEST_F(Book, TurnsALeafOverInSteps) {
  Open(6);
  book->InvFlip();
  EXPECT_FALSE(book->Flipping());
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {kWidth / 2, -kHeight / 2, 0}, 0.1f);  // it lies flat
  // Calls during a turn are ignored, so the index goes up by just one.
  book->Filp();
  book->Filp();
  book->InvFlip();
  EXPECT_TRUE(book->Flipping());
  EXPECT_TRUE(book->Paper0->Shadow());
  // The turning page becomes the later sibling and is therefore drawn over the other.
  EXPECT_EQ(book->Paper0->Owner()->SiblingIndex(), 1);
  for (int i = 0; i < 30; ++i) Frame::Step(0.0167f);
  // After 30 of 62 frames, nearly halfway, the corner is close to the top of the book's middle
  // line.
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {-kWidth / 2, kHeight / 2, 0}, 5);
  EXPECT_EQ(30 + StepsUntilStill(), 62);
  EXPECT_EQ(book->Index(), 1);
  EXPECT_FALSE(book->Paper0->Shadow());
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {kWidth / 2, -kHeight / 2, 0}, 0.1f);

  // Even a turn without duration takes one frame.
  book->FlipTime = 0;
  book->InvFlip();
  EXPECT_EQ(book->Paper1->Owner()->SiblingIndex(), 1);
  EXPECT_EQ(StepsUntilStill(), 1);
  EXPECT_EQ(book->Index(), 0);
  // Three turns reach the end, and the other two find no leaf to turn.
  for (int i = 0; i < 5; ++i) {
    book->Filp();
    StepsUntilStill();
  }
  EXPECT_EQ(book->Index(), 3);
}

TEST_F(Book, HasALeftPageThatMirrorsTheRightOne) {
  Open(4);
  const Ref<FlippedPaper> left = book->Paper1;
  EXPECT_EQ(left->Name(), "Page_Other");
  EXPECT_EQ(left->FlipTrack->Owner(), left->Owner());
  // At index 1 both pages have a leaf. Turned equally far, their corners must differ only in the
  // sign of x, as seen from the book.
  book->Next();
  left->FlipByTrack(0.4f);
  page->FlipByTrack(0.4f);
  const auto corner = [&](const Ref<FlippedPaper>& paper) {
    const Rect rect = paper->TopBackCover->GetRectangle()->GetRect();
    return book->GetTransform()->PointToLocal(
        paper->TopBackCover->GetTransform()->PointToWorld({rect.Max().x, rect.Max().y, 0}));
  };
  ExpectNear(corner(left), Vector3::Multiply(corner(page), {-1, 1, 1}), 0.1f);
  // The page is mirrored, but its pictures must not be, so their x axis still points to the right.
  const Vector3 right = left->Top->GetTransform()->VectorToWorld({1, 0, 0});
  EXPECT_GT(right.x, 0) << "its pictures can be read";
}

TEST_F(Book, TurnsALeafAsQuicklyOnASlowDevice) {
  Open(4);
  book->Filp();
  float seconds = 0;
  for (; book->Flipping() && seconds < 10; seconds += 0.1f) Frame::Step(0.1f);
  // Allows for two frames of 0.1 seconds.
  EXPECT_NEAR(seconds, book->FlipTime, 0.21f);
}

TEST_F(Book, BeginsAnewAfterItWasHidden) {
  Open(4);
  book->Filp();
  for (int i = 0; i < 20; ++i) Frame::Step(0.0167f);
  // Hiding ends the turn halfway without counting it, and no other can start until the book is
  // shown again. The leaf then lies flat at the old index.
  canvas->Owner()->SetActive(false);
  Frame::Step(0.0167f);
  book->Filp();
  EXPECT_FALSE(book->Flipping());
  canvas->Owner()->SetActive(true);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {kWidth / 2, -kHeight / 2, 0}, 0.1f);
  EXPECT_EQ(book->Index(), 0);
  book->Filp();
  StepsUntilStill();
  EXPECT_EQ(book->Index(), 1);
}

TEST_F(Book, MayHaveOnePage) {
  Open(5, false);
  ExpectNear(Seen(page->TopBackCover, {1, 1}), {kWidth / 2, -kHeight / 2, 0}, 0.1f);  // flat, wherever its track begins
  book->InvFlip();
  book->Filp();
  StepsUntilStill();
  EXPECT_EQ(book->Index(), 1);
  EXPECT_EQ(Names(page), "2 3 4 ");
  // Without a track there is no path to follow, so the turn does not start.
  book->Paper0->FlipTrack = nullptr;
  book->Filp();
  EXPECT_FALSE(book->Flipping());
}

TEST_F(Book, SaysWhatIsMissing) {
  Add("Empty", canvas->Owner())->AddComponent<BookMgr>();
  EXPECT_THAT(console.Take(), ElementsAre("Error: Papers can not be null!"));
  // A book without pictures must also get through a frame.
  Frame::Step(0.02f);
}

}  // namespace
}  // namespace Lumora::GamePlay
