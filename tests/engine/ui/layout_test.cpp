/*
 * Checks how layouts, fitters and layout elements size and place rectangles, and when they do it
 * again. The tests build small trees of widgets, change something, step a frame, and compare sizes
 * and corners. In one test Layout::RebuildNow does the work without a frame; elsewhere the frame
 * step has to notice the change by itself. Several numbers depend on Image widgets without a
 * sprite wishing for no width, and on layouts stretching their children unless told otherwise.
 */
#include "engine/ui/layout.h"

#include "engine/ui/ui_fixture.h"

namespace Engine {
namespace {

using LayoutTest = Ui;

TEST_F(LayoutTest, LayoutsPlaceTheirChildren) {
  Ref<Image> panel = Add({0, 0, 100, 60});
  panel->Owner()->AddComponent<HorizontalLayout>()->spacing = 10;
  Ref<Image> first = Add({0, 0, 1, 1}, panel->Owner()), second = Add({0, 0, 1, 1}, panel->Owner());
  second->Owner()->AddComponent<LayoutElement>()->preferredWidth = 50;
  Layout::RebuildNow(panel->GetRectangle());
  EXPECT_EQ(first->GetRectangle()->WorldCorners()[0], (Vector3{0, 0, 0}));
  // The spacing takes 10 of 100, and the second child wishes for 50. The remaining 40 are shared
  // equally, which gives 0 + 20 and 50 + 20.
  EXPECT_EQ(first->GetRectangle()->GetRect().Size(), (Vector2{20, 60}));
  EXPECT_EQ(second->GetRectangle()->GetRect().Size(), (Vector2{70, 60}));
  // The wish of the panel is 0 + 50 for the children and 10 for the space between them.
  EXPECT_EQ(Layout::PreferredSize(panel->GetRectangle()).x, 60);
}

TEST_F(LayoutTest, LayoutsFollowTheirChildren) {
  Ref<Image> panel = Add({0, 0, 100, 60});
  panel->Owner()->AddComponent<HorizontalLayout>();
  Ref<Image> first = Add({0, 0, 1, 1}, panel->Owner()), second = Add({0, 0, 1, 1}, panel->Owner());
  // Steps a frame before it measures, because nothing here asks for a rebuild. Two visible
  // children get 50 each, and one alone gets 100.
  const auto widthOfFirst = [&] {
    Frame::Step(0);
    return first->GetRectangle()->GetRect().width;
  };
  EXPECT_EQ(widthOfFirst(), 50);
  second->Owner()->SetActive(false);
  EXPECT_EQ(widthOfFirst(), 100) << "one was hidden";
  second->Owner()->SetActive(true);
  EXPECT_EQ(widthOfFirst(), 50) << "one was shown";
  second->Owner()->SetParent(canvas->Owner());
  EXPECT_EQ(widthOfFirst(), 100) << "one has moved away";
  second->Owner()->SetParent(panel->Owner());
  EXPECT_EQ(widthOfFirst(), 50) << "one was added";
  second->Owner()->SetSiblingIndex(0);
  EXPECT_EQ(widthOfFirst(), 50);
  // The width can't show a new order, since both are equally wide, but the first child now starts
  // behind the second.
  EXPECT_EQ(first->GetRectangle()->WorldCorners()[0].x, 50) << "their order has changed";
  Destroy(second->Owner());
  EXPECT_EQ(widthOfFirst(), 100) << "one was destroyed";
}

// The bubble has a fixed width of 80, so the label's height can be known only once that width has
// reached it. The label that stands alone has no such limit and fits its text in both directions.
TEST_F(LayoutTest, HeightsFollowFromWidths) {
  const Text text = "A long text that takes several lines";
  const Ref<Image> bubble = Add({0, 0, 80, 10});
  bubble->Owner()->AddComponent<VerticalLayout>()->expandsChildren = false;
  bubble->Owner()->AddComponent<ContentSizeFitter>()->fitsHeight = true;
  const Ref<Label> inside = Add<Label>({0, 0, 1, 1}, bubble->Owner()), alone = Add<Label>({0, 0, 1, 1});
  inside->SetText(text);
  alone->SetText("Hi");
  const Ref<ContentSizeFitter> fitter = alone->Owner()->AddComponent<ContentSizeFitter>();
  fitter->fitsWidth = fitter->fitsHeight = true;
  Frame::Step(0);
  EXPECT_EQ(bubble->GetRectangle()->GetRect().Size(), (Vector2{80, inside->Measure(text, {80, 0}).y}));
  // The fitter has to follow a new text too, and not keep the size it found for an earlier one.
  alone->SetText(text);
  Frame::Step(0);
  EXPECT_EQ(alone->GetRectangle()->GetRect().Size(), alone->Measure(text));
}

// A photo shrinks with its bubble but doesn't grow beyond its own size. At a width of 60 it is
// halved to 60 by 40, and at 200 it stays 120 by 80. Without `expandsChildren = false` the layout
// could stretch it.
TEST_F(LayoutTest, PhotosKeepTheirShape) {
  const Ref<Image> bubble = Add({0, 0, 60, 10});
  bubble->Owner()->AddComponent<VerticalLayout>()->expandsChildren = false;
  const Ref<Image> photo = Add({0, 0, 1, 1}, bubble->Owner());
  photo->SetSprite(Sprite::Create(std::make_shared<Texture>(120, 80)));
  photo->SetPreserveAspect(true);
  for (const float width : {60.f, 200.f}) {
    bubble->GetRectangle()->SetSizeDelta({width, 100});
    Frame::Step(0);
    const float part = std::min(width / 120, 1.f);
    EXPECT_EQ(photo->GetRectangle()->GetRect().Size(), (Vector2{120 * part, 80 * part}));
  }
}

TEST_F(LayoutTest, WhateverChangesIsSeen) {
  const Ref<UiTransform> around = Add({0, 0, 100, 60})->GetRectangle();
  const Ref<Image> panel = Add({0, 0, 0, 0}, around->Owner());
  // Stretched between the corners of its parent with no size of its own, so the panel changes when
  // the rectangle around it does.
  panel->GetRectangle()->SetAnchors({0, 0}, {1, 1});
  const Ref<HorizontalLayout> layout = panel->Owner()->AddComponent<HorizontalLayout>();
  const Ref<Image> first = Add({0, 0, 1, 1}, panel->Owner()), second = Add({0, 0, 1, 1}, panel->Owner());
  // The sprite gives the second child a wish of its own, which the change of the picture's kind
  // needs in order to show.
  second->SetSprite(Sprite::Create(std::make_shared<Texture>(8, 8)));
  const Ref<LayoutElement> element = first->Owner()->AddComponent<LayoutElement>();
  const Ref<ContentSizeFitter> fitter = panel->Owner()->AddComponent<ContentSizeFitter>();
  const auto places = [&] {
    Frame::Step(0);
    std::vector<Vector3> corners;
    for (const Ref<Image>& child : {first, second}) {
      for (const Vector3& corner : child->GetRectangle()->WorldCorners()) corners.push_back(corner);
    }
    return corners;
  };
  // The changes add up, so their order matters. A child's own size, for example, counts only after
  // "control" has stopped the layout from setting it. A new entry must move at least one corner
  // from where the entries before it left them.
  const std::pair<std::string_view, std::function<void()>> changes[] = {
      {"the rectangle around", [&] { around->SetSizeDelta({90, 50}); }},
      {"the spacing", [&] { layout->spacing = 10; }},
      {"the padding", [&] { layout->padding = {1, 2, 3, 4}; }},
      {"a child's wish", [&] { element->preferredWidth = 30; }},
      {"expansion", [&] { layout->expandsChildren = false; }},
      {"the alignment", [&] { layout->childAlignment = TextAnchor::LowerRight; }},
      {"a picture's kind", [&] { second->SetKind(ImageKind::Sliced); }},
      {"a fitter", [&] { fitter->fitsWidth = true; }},
      {"control",
       [&] {
         first->GetRectangle()->SetSizeDelta({25, 5});
         layout->controlsChildren = false;
       }},
      {"a child's own size", [&] { first->GetRectangle()->SetSizeDelta({30, 5}); }},
      {"a child that leaves the line", [&] { element->ignoreLayout = true; }},
      {"the layout itself", [&] {
         layout->SetEnabled(false);
         panel->Owner()->AddComponent<VerticalLayout>();
       }}};
  auto before = places();
  for (const auto& [what, change] : changes) {
    change();
    const auto after = places();
    EXPECT_NE(after, before) << what;
    // A second frame without a change must move nothing, so a layout may not need two frames to
    // come to rest.
    EXPECT_EQ(places(), after) << what << " is settled at once";
    before = after;
  }
}

TEST_F(LayoutTest, AChildGrowsInTheFrameInWhichItsLayoutDoes) {
  const Ref<Image> panel = Add({0, 0, 80, 10}), child = Add({0, 0, 20, 5}, panel->Owner());
  panel->Owner()->AddComponent<HorizontalLayout>()->controlsChildren = false;
  panel->Owner()->AddComponent<ContentSizeFitter>()->fitsWidth = true;
  Frame::Step(0);
  // The width of 20 is overruled by the fitter, which must already see the child's new 50 in this
  // same frame. The height of 30 isn't fitted and stays.
  panel->GetRectangle()->SetSizeDelta({20, 30});
  child->GetRectangle()->SetSizeDelta({50, 5});
  Frame::Step(0);
  EXPECT_EQ(panel->GetRectangle()->GetRect().Size(), (Vector2{50, 30}));
}

TEST_F(LayoutTest, PaddingLeavesNoRoomBelowZero) {
  const Ref<Image> panel = Add({0, 0, 80, 10}), child = Add({0, 0, 20, 5}, panel->Owner());
  panel->Owner()->AddComponent<HorizontalLayout>()->padding = {8, 8, 8, 8};
  Frame::Step(0);
  // Across, 80 less twice 8 leaves 64. Upwards, 10 less 16 would be -6 and becomes 0.
  EXPECT_EQ(child->GetRectangle()->GetRect().Size(), (Vector2{64, 0}));
}

// Counts how often a layout asks for its preferred size, and sorts the questions by the width at
// that time. This works only on an object made with a width of 1 that is given another width
// later.
class Asked : public Component, public ILayoutElement {
 public:
  // Mutable, since the const PreferredSize counts here.
  mutable int widths = 0, heights = 0;
  Vector2 MinSize() const override { return {-1, -1}; }
  Vector2 PreferredSize() const override {
    // The width is asked for while the rectangle still has the size that it was made with.
    ++(GetTransform().As<UiTransform>()->GetRect().width == 1 ? widths : heights);
    return {10, 10};
  }
  Vector2 FlexibleSize() const override { return {-1, -1}; }
  int32_t LayoutPriority() const override { return 5; }
};

TEST_F(LayoutTest, NestedRectanglesAreAskedOnce) {
  std::vector<Ref<Asked>> leaves;
  std::vector<Ref<SceneObject>> level{Add({0, 0, 100, 60})->Owner()};
  // Four rounds of two children each give 2, 4, 8 and at last 16 leaves, with rows and columns
  // taking turns.
  for (int depth = 0; depth < 4; ++depth) {
    std::vector<Ref<SceneObject>> next;
    for (const Ref<SceneObject>& object : level) {
      if (depth % 2 == 0) object->AddComponent<HorizontalLayout>();
      else object->AddComponent<VerticalLayout>();
      for (int child = 0; child < 2; ++child) next.push_back(Add({0, 0, 1, 1}, object)->Owner());
    }
    level = next;
  }
  for (const Ref<SceneObject>& object : level) leaves.push_back(object->AddComponent<Asked>());
  Frame::Step(0);
  // Each leaf is asked once for its width and once for its height, however many layouts are above
  // it.
  for (const Ref<Asked>& leaf : leaves) EXPECT_EQ(std::pair(leaf->widths, leaf->heights), std::pair(1, 1));
  Layout::MarkForRebuild(leaves[0]->GetTransform().As<UiTransform>());
  Frame::Step(0);
  // The leaf is 25 wide by now, as 100 is halved in two rows, so both new questions are counted as
  // heights: 1 + 2. Its neighbour in the same layout isn't asked again.
  EXPECT_EQ(leaves[0]->heights, 3) << "it has its width now, and was asked for both";
  EXPECT_EQ(leaves[1]->heights, 1) << "nothing has changed there";
}

TEST_F(LayoutTest, LongTextsWrapInAFlow) {
  const Ref<Image> flow = Add({0, 0, 80, 60});
  flow->Owner()->AddComponent<FlowLayout>();
  const Ref<Label> text = Add<Label>({0, 0, 1, 1}, flow->Owner()), next = Add<Label>({0, 0, 1, 1}, flow->Owner());
  text->SetText("A long text that takes several lines");
  next->SetText("next");
  Frame::Step(0);
  const Rect place = text->GetRectangle()->GetRect();
  // The text would be wider than the flow, so it gets the full 80 and wraps, and its height must
  // follow from that width.
  EXPECT_EQ(place.width, 80);
  EXPECT_EQ(place.height, text->PreferredHeight());
  // Corner 1 is the upper left one. The next label begins a new line below the text, with a gap of
  // 5 between them although the test sets no spacing.
  EXPECT_NEAR(next->GetRectangle()->WorldCorners()[1].y, 60 - place.height - 5, 1e-3f);
}

}  // namespace
}  // namespace Engine
