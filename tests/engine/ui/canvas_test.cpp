#include "engine/ui/canvas.h"

#include "engine/drawing/camera.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/controls.h"
#include "engine/ui/event_system.h"
#include "engine/ui/layout.h"
#include "support/pixels.h"

namespace Engine {
namespace {

constexpr Color32 kRed{255, 0, 0, 255}, kBlack{0, 0, 0, 255}, kBlue{0, 0, 255, 255};

class Ui : public World {
 protected:
  Ui() {
    Screen::SetSize(100, 60);
    camera->background = {0, 0, 0, 1};
    canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    SceneObject::Create("Events")->AddComponent<EventSystem>();
  }

  template <class T = Image>
  Ref<T> Add(const Rect& place, Ref<SceneObject> parent = nullptr) {
    Ref<SceneObject> object = SceneObject::Create("Widget");
    object->SetParent(parent ? parent : canvas->Owner(), false);
    Ref<T> widget = object->AddComponent<T>();
    Ref<UiTransform> rectangle = object->GetTransform().As<UiTransform>();
    rectangle->SetAnchors({0, 0}, {0, 0});
    rectangle->SetPivot({0, 0});
    rectangle->SetAnchoredPosition({place.x, place.y});
    rectangle->SetSizeDelta({place.width, place.height});
    return widget;
  }
  static void Tap(const Vector2& point) {
    Hands::Touch(0, point);
    Hands::Lift(0);
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
  }

  Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  Ref<Canvas> canvas;
};

TEST_F(Ui, RectanglesHangOnTheirAnchors) {
  Ref<Image> image = Add({10, 10, 20, 20});
  Ref<UiTransform> rectangle = image->GetRectangle();
  EXPECT_EQ(rectangle->Position(), (Vector3{10, 10, 0})) << "a unit of an overlay is a pixel";
  rectangle->SetAnchors({0, 0}, {1, 1});
  rectangle->SetOffsetMin({5, 5});
  rectangle->SetOffsetMax({-10, -10});
  EXPECT_EQ(rectangle->GetRect().Size(), (Vector2{85, 45}));
  EXPECT_EQ(rectangle->WorldCorners()[2], (Vector3{90, 50, 0}));
  rectangle->SetPivot({0.5f, 0.5f});
  rectangle->SetSize({10, 10});
  EXPECT_EQ(rectangle->GetRect(), (Rect{-5, -5, 10, 10}));
  Vector2 local;
  EXPECT_TRUE(rectangle->ScreenToLocal({rectangle->Position().x + 3, rectangle->Position().y}, nullptr, local));
  EXPECT_NEAR(local.x, 3, 1e-3f);
}

TEST_F(Ui, ImagesAndMasksShowWhatTheySay) {
  Ref<Image> image = Add({10, 10, 40, 40});
  image->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 12, 12), kRed);
  EXPECT_EQ(PixelOf(nullptr, 8, 12), kBlack);
  image->SetSprite(Sprite::Create(PictureOf({1, 1, 1, 1})));
  image->SetKind(ImageKind::Filled);
  image->SetFillAmount(0.5f);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 12, 12), kRed);
  EXPECT_EQ(PixelOf(nullptr, 48, 12), kBlack);
  image->SetFillMethod(FillMethod::Radial360);
  Frame::Step(0);
  EXPECT_NE(PixelOf(nullptr, 12, 30), PixelOf(nullptr, 48, 30)) << "one half of the circle";

  Ref<Image> window = Add({60, 10, 20, 20});
  window->Owner()->AddComponent<Mask>()->showsGraphic = false;
  Ref<Image> inside = Add({-10, -10, 100, 20}, window->Owner());
  inside->SetColor({0, 0, 1, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 65, 15), kBlue);
  EXPECT_EQ(PixelOf(nullptr, 55, 15), kBlack);
  EXPECT_EQ(PixelOf(nullptr, 65, 25), kBlack);
  inside->GetRectangle()->SetAnchoredPosition({-10, 0});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 65, 25), kBlue) << "what only moved is drawn at its new place";
}

TEST_F(Ui, MasksClipWithinMasks) {
  const Ref<Image> outer = Add({0, 0, 40, 40}), inner = Add({0, 0, 40, 40}, outer->Owner());
  outer->Owner()->AddComponent<Mask>()->showsGraphic = false;
  inner->Owner()->AddComponent<Mask>()->showsGraphic = false;
  inner->GetRectangle()->SetAnchoredPosition({20, 20});
  Add({-40, -40, 100, 100}, inner->Owner())->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 30, 30), kRed);
  EXPECT_EQ(PixelOf(nullptr, 10, 10), kBlack) << "outside of the inner one";
  EXPECT_EQ(PixelOf(nullptr, 50, 50), kBlack) << "outside of the outer one";
}

TEST_F(Ui, CamerasShowWidgetsWhereTheyAre) {
  canvas->mode = CanvasMode::BeforeCamera;
  canvas->camera = camera;
  const Ref<Image> image = Add({0, 0, 20, 20});
  image->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  const Ref<Recorder> mover = AddRecorder(log);
  mover->then = [&](std::string_view callback) {
    if (callback == "late") image->GetRectangle()->SetAnchoredPosition({50, 30});
  };
  mover->Owner()->SetActive(true);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 10, 10), kBlack);
  EXPECT_EQ(PixelOf(nullptr, 60, 40), kRed);

  canvas->Owner()->Copy();
  Destroy(canvas->Owner());
  Frame::Step(0);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 60, 40), kRed) << "a copy is drawn like the original";
}

TEST_F(Ui, LabelsWrapAndAlign) {
  Ref<Label> label = Add<Label>({0, 0, 100, 60});
  label->SetFontSize(16);
  label->SetText("hello");
  const float word = label->PreferredWidth(), line = label->PreferredHeight();
  EXPECT_GT(word, 20);
  label->SetText("hello hello hello hello");
  EXPECT_NEAR(label->Measure("hello hello", {word * 1.5f, 0}).y, line * 2, 0.1f);
  EXPECT_NEAR(label->Measure("hello hello", {word * 9, 0}).y, line, 0.1f);
  EXPECT_GT(label->Measure("\xE4\xBD\xA0\xE5\xA5\xBD\xE4\xBD\xA0\xE5\xA5\xBD", {20, 0}).y, line)
      << "Chinese breaks anywhere";
  label->SetText("\xE2\x96\x88");  // a full block
  label->SetAlignment(TextAnchor::LowerRight);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 96, 8), (Color32{255, 255, 255, 255}));
  EXPECT_EQ(PixelOf(nullptr, 5, 50), kBlack);
}

TEST_F(Ui, LettersStayWhenOthersNeedMoreRoom) {
  auto seen = [] {
    Frame::Step(0);
    std::vector<uint32_t> pixels;
    EXPECT_TRUE(ScreenPicture::Read(pixels));
    return pixels;
  };
  const auto empty = seen();
  Add<Label>({0, 0, 100, 60})->SetText("seen");
  const auto before = seen();
  EXPECT_NE(before, empty);
  Ref<Label> large = Add<Label>({0, 1000, 10000, 1000});
  large->SetFontSize(250);
  large->SetText("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
  EXPECT_EQ(seen(), before);
}

TEST_F(Ui, ATapPressesTheButtonInFront) {
  int clicks = 0;
  Ref<Image> behind = Add({0, 0, 100, 60}), front = Add({10, 10, 20, 20});
  behind->Owner()->AddComponent<Button>()->onClick->AddListener([&] { clicks += 100; });
  Ref<Button> button = front->Owner()->AddComponent<Button>();
  button->onClick->AddListener([&] { ++clicks; });
  Ref<Label> caption = Add<Label>({0, 0, 20, 20}, front->Owner());
  caption->SetText("x");
  Tap({15, 15});
  EXPECT_EQ(clicks, 1) << "also through the label on it";
  Tap({50, 50});
  EXPECT_EQ(clicks, 101);
  button->SetInteractable(false);
  Tap({15, 15});
  EXPECT_EQ(clicks, 101);
  front->raycastTarget = caption->raycastTarget = false;
  Tap({15, 15});
  EXPECT_EQ(clicks, 201);
}

TEST_F(Ui, ControlsShowTheirStateWheneverTheyAppear) {
  Ref<Image> box = Add({0, 0, 20, 20}), mark = Add({5, 5, 10, 10}, box->Owner());
  Ref<Toggle> toggle = box->Owner()->AddComponent<Toggle>();
  toggle->checkmark = mark;
  Hands::Touch(0, {10, 10});
  Frame::Step(0.02f);
  EXPECT_EQ(box->Tint(), toggle->pressedColor);
  box->Owner()->SetActive(false);
  box->Owner()->SetActive(true);
  EXPECT_EQ(box->Tint(), (Color{1, 1, 1, 1}));
  EXPECT_FALSE(mark->Enabled());
}

class Dragged
    : public Component,
      public IBeginDragReceiver,
      public IDragReceiver,
      public IEndDragReceiver,
      public IPointerUpReceiver {
 public:
  std::string heard;
  void OnBeginDrag(const PointerEventDataPtr&) override { heard += "begin;"; }
  void OnDrag(const PointerEventDataPtr& data) override { heard += fmt::format("drag {};", data->delta.x); }
  void OnEndDrag(const PointerEventDataPtr&) override { heard += "end;"; }
  void OnPointerUp(const PointerEventDataPtr& data) override { heard += data->dragging ? "up dragging;" : "up;"; }
};

TEST_F(Ui, ADragBeginsBeyondItsThreshold) {
  Ref<Dragged> dragged = Add({10, 10, 20, 20})->Owner()->AddComponent<Dragged>();
  Hands::Touch(0, {15, 15});
  Frame::Step(0.02f);
  Hands::Move(0, {18, 15});
  Frame::Step(0.02f);
  EXPECT_EQ(dragged->heard, "");
  Hands::Move(0, {40, 15});
  Frame::Step(0.02f);
  Hands::Lift(0);
  Frame::Step(0.02f);
  EXPECT_EQ(dragged->heard, "begin;drag 22;up dragging;end;");
  Frame::Step(0.02f);
}

TEST_F(Ui, LayoutsPlaceTheirChildren) {
  Ref<Image> panel = Add({0, 0, 100, 60});
  panel->Owner()->AddComponent<HorizontalLayout>()->spacing = 10;
  Ref<Image> first = Add({0, 0, 1, 1}, panel->Owner()), second = Add({0, 0, 1, 1}, panel->Owner());
  second->Owner()->AddComponent<LayoutElement>()->preferredWidth = 50;
  Layout::RebuildNow(panel->GetRectangle());
  EXPECT_EQ(first->GetRectangle()->WorldCorners()[0], (Vector3{0, 0, 0}));
  EXPECT_EQ(first->GetRectangle()->GetRect().Size(), (Vector2{20, 60}));
  EXPECT_EQ(second->GetRectangle()->GetRect().Size(), (Vector2{70, 60}));
  EXPECT_EQ(Layout::PreferredSize(panel->GetRectangle()).x, 60);
}

TEST_F(Ui, LayoutsFollowTheirChildren) {
  Ref<Image> panel = Add({0, 0, 100, 60});
  panel->Owner()->AddComponent<HorizontalLayout>();
  Ref<Image> first = Add({0, 0, 1, 1}, panel->Owner()), second = Add({0, 0, 1, 1}, panel->Owner());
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
  EXPECT_EQ(first->GetRectangle()->WorldCorners()[0].x, 50) << "their order has changed";
  Destroy(second->Owner());
  EXPECT_EQ(widthOfFirst(), 100) << "one was destroyed";
}

TEST_F(Ui, OthersAreDrawnInTheFrameInWhichACanvasGoes) {
  Add({10, 10, 20, 20})->SetColor({1, 0, 0, 1});
  Destroy(SceneObject::Create("Going")->AddComponent<Canvas>()->Owner());
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 15, 15), kRed);
}

TEST_F(Ui, ManyWidgetsAreDrawnTogetherAndKeptAtRest) {
  auto picture = Sprite::Create(PictureOf({1, 1, 1, 1}));
  for (int i = 0; i < 50; ++i) {
    Add({0, 0, 10, 10})->SetSprite(i % 2 ? picture : nullptr);
    Add<Label>({0, 0, 50, 20})->SetText("text");
  }
  Frame::Step(0);
  EXPECT_EQ(CanvasPainter::BatchCount(*canvas), 1);
}

class CountedImage : public Image {
 public:
  int built = 0;

 protected:
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override {
    ++built;
    Image::BuildGeometry(geometry);
  }
};

TEST_F(Ui, WidgetsAreOnlyMadeAnewWhenTheirCanvasChanges) {
  for (const CanvasMode mode : {CanvasMode::Overlay, CanvasMode::BeforeCamera}) {
    canvas->mode = mode;
    canvas->camera = camera;
    const Ref<CountedImage> image = Add<CountedImage>({10, 10, 20, 20});
    image->SetColor({1, 0, 0, 1});
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
    EXPECT_EQ(image->built, 1);
    canvas->GetTransform()->SetPosition({500, 500, 0});
    Frame::Step(0.02f);
    EXPECT_EQ(PixelOf(nullptr, 15, 15), kRed) << "the canvas went back to its place";
  }
}

TEST_F(Ui, EveryChangeIsSeenAtOnce) {
  const Ref<Image> red = Add({10, 10, 20, 20}), window = Add({50, 10, 20, 20}), blue = Add({10, 10, 20, 20});
  red->SetColor({1, 0, 0, 1});
  blue->SetColor({0, 0, 1, 1});
  const auto seen = [] {
    Frame::Step(0);
    return PixelOf(nullptr, 15, 15);
  };
  EXPECT_EQ(seen(), kBlue);
  blue->Owner()->SetSiblingIndex(0);
  EXPECT_EQ(seen(), kRed);
  blue->Owner()->SetParent(window->Owner());
  EXPECT_EQ(seen(), kBlue);

  const Ref<Mask> mask = window->Owner()->AddComponent<Mask>();
  EXPECT_EQ(seen(), kRed);
  blue->maskable = false;
  EXPECT_EQ(seen(), kBlue);
  blue->maskable = true;
  EXPECT_EQ(seen(), kRed);
  mask->SetEnabled(false);
  EXPECT_EQ(seen(), kBlue);

  const Ref<OpacityGroup> group = window->Owner()->AddComponent<OpacityGroup>();
  group->SetAlpha(0);
  EXPECT_EQ(seen(), kRed);
  const Ref<OpacityGroup> own = blue->Owner()->AddComponent<OpacityGroup>();
  own->ignoresParents = true;
  EXPECT_EQ(seen(), kBlue);
  own->ignoresParents = false;
  EXPECT_EQ(seen(), kRed);
  group->SetEnabled(false);
  EXPECT_EQ(seen(), kBlue);
  Destroy(blue);
  EXPECT_EQ(seen(), kRed);
}

TEST_F(Ui, AScalerKeepsTheReferenceSize) {
  Ref<CanvasScaler> scaler = canvas->Owner()->AddComponent<CanvasScaler>();
  scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
  scaler->referenceResolution = {200, 120};
  Frame::Step(0);
  EXPECT_NEAR(canvas->ScaleFactor(), 0.5f, 1e-5f);
  EXPECT_NEAR(canvas->GetTransform().As<UiTransform>()->GetRect().width, 200, 1e-2f);
  Ref<Image> image = Add({100, 60, 100, 60});
  image->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 52, 32), kRed);
  EXPECT_EQ(PixelOf(nullptr, 48, 32), kBlack);
}

}  // namespace
}  // namespace Engine
