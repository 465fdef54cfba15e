/*
 * Lays out widgets on a screen of 100 by 60 pixels, draws frames and checks pixels, sizes and what
 * a finger hits. The fixture gives the tests a canvas, a camera and Add, which makes a widget from
 * x, y, width and height below a parent. Changes to widgets show up in the next Frame::Step, so
 * nearly all tests change something, step and then read a pixel. Steps of 0 draw without moving
 * time on. Places are counted from the lower left corner.
 */
#include "engine/ui/canvas.h"

#include "engine/drawing/renderer.h"
#include "engine/drawing/stock.h"
#include "engine/gpu/graphics.h"
#include "engine/gpu/screen_picture.h"
#include "engine/ui/canvas_painter.h"
#include "engine/ui/controls.h"
#include "engine/ui/layout.h"
#include "engine/ui/mask.h"
#include "engine/ui/ui_fixture.h"
#include "support/pixels.h"

namespace Engine {
namespace {

std::vector<Color32> ScreenPixels() {
  std::vector<Color32> pixels;
  EXPECT_TRUE(ScreenPicture::Read(pixels));
  return pixels;
}

TEST_F(Ui, RectanglesHangOnTheirAnchors) {
  Ref<Image> image = Add({10, 10, 20, 20});
  Ref<UiTransform> rectangle = image->GetRectangle();
  EXPECT_EQ(rectangle->Position(), (Vector3{10, 10, 0})) << "a unit of an overlay is a pixel";
  // Anchors in opposite corners tie the edges to those of the parent. Offsets of 5 and -10 then
  // leave 100 - 5 - 10 = 85 by 60 - 5 - 10 = 45, with the upper right corner at 90, 50.
  rectangle->SetAnchors({0, 0}, {1, 1});
  rectangle->SetOffsetMin({5, 5});
  rectangle->SetOffsetMax({-10, -10});
  EXPECT_EQ(rectangle->GetRect().Size(), (Vector2{85, 45}));
  EXPECT_EQ(rectangle->WorldCorners()[2], (Vector3{90, 50, 0}));
  rectangle->SetPivot({0.5f, 0.5f});
  rectangle->SetSize({10, 10});
  // The rectangle is measured from the pivot, which now lies in the middle, so it begins at minus
  // half of its size.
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
  image->SetKind(ImageKind::Filled);
  image->SetFillAmount(0.5f);
  // An image without a sprite must be filled like one with a sprite. Half of it reaches from 10 to
  // 30, so 12 is covered and 48 isn't.
  for (const auto& sprite : {std::shared_ptr<Sprite>(), Sprite::Create(PictureOf({1, 1, 1, 1}))}) {
    image->SetSprite(sprite);
    Frame::Step(0);
    EXPECT_EQ(PixelOf(nullptr, 12, 12), kRed);
    EXPECT_EQ(PixelOf(nullptr, 48, 12), kBlack);
  }
  image->SetFillMethod(FillMethod::Radial360);
  Frame::Step(0);
  EXPECT_NE(PixelOf(nullptr, 12, 30), PixelOf(nullptr, 48, 30)) << "one half of the circle";

  Ref<Image> window = Add({60, 10, 20, 20});
  window->Owner()->AddComponent<Mask>()->SetShowsGraphic(false);
  // Within the window this image covers 50 to 150 across and 0 to 20 upwards, while the mask lets
  // through 60 to 80 and 10 to 30. Pixel 55 fails by the mask, and height 25 by the image itself
  // until it is moved up by 10.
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
  outer->Owner()->AddComponent<Mask>()->SetShowsGraphic(false);
  inner->Owner()->AddComponent<Mask>()->SetShowsGraphic(false);
  // The inner mask now covers 20 to 60 and the outer one 0 to 40, so just 20 to 40 stays visible
  // in both directions.
  inner->GetRectangle()->SetAnchoredPosition({20, 20});
  Add({-40, -40, 100, 100}, inner->Owner())->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 30, 30), kRed);
  EXPECT_EQ(PixelOf(nullptr, 10, 10), kBlack) << "outside of the inner one";
  EXPECT_EQ(PixelOf(nullptr, 50, 50), kBlack) << "outside of the outer one";
}

/// A white disc with a border, so that a large frame of it has small round corners.
std::shared_ptr<Sprite> RoundCorners() {
  constexpr int32_t kSize = 16;
  const auto texture = std::make_shared<Texture>(kSize, kSize);
  for (int32_t y = 0; y < kSize; ++y) {
    for (int32_t x = 0; x < kSize; ++x) {
      // Pixels 0 to 15 have their middle at 7.5. A corner pixel is about 10.6 away from it and
      // stays clear; the middle of an edge is about 7.5 away and is filled.
      const Vector2 fromCentre{static_cast<float>(x) - 7.5f, static_cast<float>(y) - 7.5f};
      texture->SetPixel(x, y, {1, 1, 1, fromCentre.Length() < 8 ? 1.f : 0.f});
    }
  }
  texture->Apply();
  // Borders of 8 on each side use up the 16 pixels, so the sliced picture keeps its round corners
  // and stretches what is between them.
  return Sprite::Create(texture, {0, 0, kSize, kSize}, {0.5f, 0.5f}, 100, {8, 8, 8, 8});
}

TEST_F(Ui, MasksHaveTheShapeOfTheirGraphic) {
  const Ref<Image> window = Add({0, 0, 80, 60});
  const Ref<Mask> mask = window->Owner()->AddComponent<Mask>();
  mask->SetShowsGraphic(false);
  Add({-10, -10, 200, 200}, window->Owner())->SetColor({1, 0, 0, 1});
  // Draws a frame and writes one sign per point: # where the red content shows through the mask, a
  // dot elsewhere.
  const auto seen = [](std::initializer_list<Vector2Int> points) {
    Frame::Step(0);
    std::string all;
    for (const Vector2Int& point : points) all += PixelOf(nullptr, point.x, point.y) == kRed ? '#' : '.';
    return all;
  };
  window->SetSprite(RoundCorners());
  window->SetKind(ImageKind::Sliced);
  // The dots are two opposite corners of the window and a point to the right of it. Red lies
  // behind them all, so the mask alone decides.
  EXPECT_EQ(seen({{1, 1}, {6, 6}, {12, 2}, {2, 30}, {78, 58}, {90, 30}}), ".###..");
  window->SetKind(ImageKind::Filled);
  window->SetFillAmount(0.5f);
  // A filled image stretches the whole disc instead of its borders. Half of it ends at 40, so 30
  // is seen and 50 isn't.
  EXPECT_EQ(seen({{1, 1}, {30, 30}, {50, 30}}), ".#.");
  window->SetFillMethod(FillMethod::Radial90);
  // The two points lie on different sides of the window's diagonal, which is where half of a
  // quarter turn ends.
  EXPECT_EQ(seen({{20, 45}, {60, 15}}), "#.");
  window->SetSprite(nullptr);
  window->SetKind(ImageKind::Simple);
  EXPECT_EQ(seen({{1, 1}, {78, 58}}), "##");
  // A mask without any width has to hide its content, and not be treated as if there were no mask.
  window->GetRectangle()->SetSizeDelta({0, 60});
  EXPECT_EQ(seen({{1, 1}, {30, 30}}), "..") << "a closed curtain";
}

TEST_F(Ui, MasksClipWidgetsWithMaterialsOfTheirOwn) {
  const Ref<Image> window = Add({10, 10, 20, 20});
  window->Owner()->AddComponent<Mask>();
  const Ref<Image> inside = Add({0, 0, 60, 10}, window->Owner());
  // This shader knows nothing of masks and paints all it covers, so the clipping has to come from
  // the canvas.
  inside->SetMaterial(std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Red"
pass colour cull=off depth-test=always depth-write=off
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0, 0.0, 0.0, 1.0); }
)")));
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 15, 15), kRed);
  EXPECT_EQ(PixelOf(nullptr, 40, 15), kBlack);
  // The widget now begins at 20. Pixel 15 shows the window's own graphic, and the right edge is
  // still cut off at 30.
  inside->GetRectangle()->SetAnchoredPosition({10, 0});
  Frame::Step(0);
  EXPECT_NE(PixelOf(nullptr, 15, 15), kRed);
  EXPECT_EQ(PixelOf(nullptr, 25, 15), kRed);
  EXPECT_EQ(PixelOf(nullptr, 40, 15), kBlack);
  // At 30 the widget begins at 40, entirely outside of the window, which ends at 30. Coming back,
  // it has to be drawn anew.
  for (const float x : {30.f, 0.f}) {
    inside->GetRectangle()->SetAnchoredPosition({x, 0});
    Frame::Step(0);
  }
  EXPECT_EQ(PixelOf(nullptr, 15, 15), kRed) << "it was scrolled away and back";
}

TEST_F(Ui, CanvasesFollowTheirSettings) {
  const Ref<Canvas> other = SceneObject::Create("Other")->AddComponent<Canvas>();
  for (const Ref<Canvas>& each : {canvas, other}) {
    each->SetMode(CanvasMode::BeforeCamera);
    each->camera = camera;
    Add({0, 0, 50, 60}, each->Owner())->SetColor(each == canvas ? Color{1, 0, 0, 1} : Color{0, 0, 1, 1});
  }
  const auto seen = [](int32_t x) {
    Frame::Step(0);
    return PixelOf(nullptr, x, 30);
  };
  // The other canvas was made later, but the higher order puts this one in front, until the other
  // gets a higher one still.
  canvas->sortingOrder = 1;
  Frame::Step(0);
  EXPECT_EQ(seen(20), kRed);
  other->sortingOrder = 2;
  EXPECT_EQ(seen(20), kBlue);
  Destroy(other->Owner());

  // An overlay is a hundred units wide, so a camera would show its part that lies near the origin.
  camera->orthographic = true;
  camera->orthographicSize = 30;
  camera->GetTransform()->SetPosition({0, 30, -10});
  EXPECT_EQ(seen(20), kRed);
  // The first round is an overlay that still has a camera, the second a canvas for a camera that
  // has none. Both must be drawn straight onto the screen.
  for (const Ref<Camera>& none : {camera, Ref<Camera>()}) {
    canvas->camera = none;
    canvas->SetMode(none ? CanvasMode::Overlay : CanvasMode::BeforeCamera);
    Frame::Step(0);
    EXPECT_EQ(seen(20), kRed);
    // The camera sees -50 to 50, so it would show the widget's unit 20 at pixel 70.
    EXPECT_EQ(seen(70), kBlack) << "no camera shows it";
  }
}

TEST_F(Ui, ACanvasInTheWorldIsHitWhereTheMainCameraShowsIt) {
  camera->isMain = true;
  camera->orthographic = true;
  camera->orthographicSize = 30;
  camera->GetTransform()->SetPosition({0, 0, -10});
  canvas->SetMode(CanvasMode::World);
  int clicks = 0;
  Add({50, 50, 20, 10})->Owner()->AddComponent<Button>()->onClick->AddListener([&] { ++clicks; });
  canvas->GetTransform()->SetPosition({0, 0, 0});
  Frame::Step(0);
  const Ref<UiTransform> button = canvas->Owner()->GetChild(0)->GetTransform().As<UiTransform>();
  // Corners 0 and 2 lie opposite each other, so half of their sum is the middle of the button.
  const Vector3 centre = (button->WorldCorners()[0] + button->WorldCorners()[2]) / 2;
  // The finger needs a pixel, so the place in the world goes through the main camera. The canvas
  // has no camera of its own here.
  Tap(camera->WorldToScreen(centre).XY());
  EXPECT_EQ(clicks, 1);
  Tap(centre.XY());
  EXPECT_EQ(clicks, 1) << "its units are no pixels";
}

TEST_F(Ui, ACanvasThatBecomesOneOfTheWorldStandsWhereItsObjectDid) {
  const Ref<SceneObject> sign = SceneObject::Create("Sign");
  sign->GetTransform()->SetPosition({1, 2, 3});
  const Ref<Canvas> added = sign->AddComponent<Canvas>();
  // An overlay takes over its object's transform and puts it into the middle of the screen. The
  // place from before is remembered and comes back with the world mode.
  EXPECT_EQ(sign->GetTransform()->Position(), (Vector3{50, 30, 0}));
  added->SetMode(CanvasMode::World);
  EXPECT_EQ(sign->GetTransform()->Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(sign->GetTransform().As<UiTransform>()->SizeDelta(), (Vector2{100, 100}));

  added->SetMode(CanvasMode::Overlay);
  Frame::Step(0);
  sign->GetTransform()->SetPosition({4, 5, 6});
  added->SetMode(CanvasMode::World);
  EXPECT_EQ(sign->GetTransform()->Position(), (Vector3{4, 5, 6})) << "code has just put it there";
  EXPECT_EQ(sign->GetTransform().As<UiTransform>()->SizeDelta(), (Vector2{100, 100})) << "but has left the size";

  added->SetMode(CanvasMode::Overlay);
  Frame::Step(0);
  // Copies are made while the canvas is an overlay, so its transform shows the middle of the
  // screen. The remembered place has to be copied with it, or be the one that CopyTo is given.
  const Ref<Canvas> copy = sign->Copy()->GetComponent<Canvas>(),
                    moved = sign->CopyTo({7, 8, 9}, {})->GetComponent<Canvas>();
  Frame::Step(0);
  for (const auto& [canvas, position] : {std::pair(copy, Vector3{4, 5, 6}), {moved, {7, 8, 9}}}) {
    EXPECT_EQ(canvas->GetTransform()->Position(), (Vector3{50, 30, 0}));
    canvas->SetMode(CanvasMode::World);
    EXPECT_EQ(canvas->GetTransform()->Position(), position);
    EXPECT_EQ(canvas->GetTransform().As<UiTransform>()->SizeDelta(), (Vector2{100, 100}));
  }
}

TEST_F(Ui, WhatStandsBeforeACanvasHidesIt) {
  camera->orthographic = true;
  camera->orthographicSize = 30;
  camera->GetTransform()->SetPosition({0, 0, -10});
  canvas->camera = camera;
  const Ref<Image> red = Add({-200, -200, 400, 400});
  red->SetColor({1, 0, 0, 1});
  const Ref<SceneObject> box = SceneObject::Create("Box");
  box->GetTransform()->SetLocalScale({10, 10, 1});
  box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
  box->AddComponent<MeshRenderer>()->SetSharedMaterial(Stock::Unlit());
  for (const auto& [mode, distance] :
       {std::pair(CanvasMode::World, 5.f),
        {CanvasMode::World, -5.f},
        {CanvasMode::BeforeCamera, 5.f},
        {CanvasMode::BeforeCamera, -5.f}}) {
    canvas->SetMode(mode);
    // The camera stands at -10, so planes 15 and 5 away from it lie at 5 and -5, the same depths
    // as those of the canvas in the world. At 5 the box at the origin hides the middle pixel;
    // pixel 70 lies beside the box, which reaches from 45 to 55.
    canvas->planeDistance = distance + 10;
    if (mode == CanvasMode::World) canvas->GetTransform()->SetPosition({0, 0, distance});
    Frame::Step(0);
    EXPECT_EQ(PixelOf(nullptr, 50, 30) == kRed, distance < 0) << distance;
    EXPECT_EQ(PixelOf(nullptr, 70, 30), kRed);
    // A canvas that sorts itself is drawn on its own, but the box must still hide it. It is
    // destroyed at once, so that the next mode begins without it.
    red->Owner()->AddComponent<Canvas>()->SetOverridesSorting(true);
    Frame::Step(0);
    EXPECT_EQ(PixelOf(nullptr, 50, 30) == kRed, distance < 0) << "on a canvas below it, too";
    DestroyNow(red->Owner()->GetComponent<Canvas>());
  }
}

TEST_F(Ui, ACamerasPictureLooksAsWithoutTheDetour) {
  const Ref<Camera> painter = SceneObject::Create("Painter")->AddComponent<Camera>();
  painter->orthographic = true;
  painter->orthographicSize = 1;
  painter->clear = CameraClear::Color;
  painter->target = std::make_shared<RenderTexture>(16, 16, 24);
  const Ref<SpriteRenderer> pane = SceneObject::Create("Pane")->AddComponent<SpriteRenderer>();
  pane->sprite = Sprite::Create(PictureOf({1, 1, 1, 1}), {0, 0, 4, 4}, {0, 0.5f}, 1);  // covers the right half
  pane->GetTransform()->SetPosition({0, 0, 5});
  pane->color = {0, 0, 1, 0.5f};
  // The screen's camera draws nothing of the world, so the pane reaches the screen just by way of
  // the painter's picture.
  camera->layers = 0;
  Add({0, 0, 100, 60})->SetColor({1, 1, 0, 1});
  const Ref<RawImage> shown = Add<RawImage>({0, 0, 100, 60});
  shown->SetTexture(painter->target);
  // A background with no opacity must leave the yellow behind it as it is, also when its colour is
  // white.
  for (const Color& background : {Color{1, 1, 1, 0}, Color{0, 0, 0, 0}}) {
    painter->background = background;
    Frame::Step(0);
    EXPECT_EQ(PixelOf(nullptr, 10, 30), (Color32{255, 255, 0, 255})) << "transparent, whatever its colour";
  }
  const Color32 seen = PixelOf(nullptr, 90, 30);
  // Half of the blue over yellow gives half of the red and half of the blue, 128 each. Multiplying
  // by the opacity twice would make the blue darker.
  EXPECT_NEAR(seen.r, 128, 2);
  EXPECT_NEAR(seen.b, 128, 2);

  const auto copy = RenderTexture::Borrow(16, 16);
  shown->SetTexture(copy);
  Graphics::Blit(painter->target, copy);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 90, 30), seen) << "a copy of it, too";
  RenderTexture::Return(copy);
  // The pool hands out the same texture again. It last held a camera's picture, and that must not
  // influence how the next content is shown.
  ASSERT_EQ(RenderTexture::Borrow(16, 16), copy);
  Graphics::Blit(PictureOf({0, 0, 0.5f, 0.5f}), copy);
  Frame::Step(0);
  // This blue of 0.5 still has to be weighed by its opacity of 0.5, which gives a quarter of 255,
  // about 64.
  EXPECT_NEAR(PixelOf(nullptr, 90, 30).b, 64, 2) << "no camera has drawn that";
}

TEST_F(Ui, CanvasesBelowOthersCanSortThemselvesAndBeSwitchedOff) {
  const Ref<Image> panel = Add({0, 0, 50, 60});
  const Ref<Canvas> popup = panel->Owner()->AddComponent<Canvas>();
  const Ref<Image> red = Add({0, 0, 50, 60}, panel->Owner()), blue = Add({0, 0, 50, 60});
  red->SetColor({1, 0, 0, 1});
  blue->SetColor({0, 0, 1, 1});
  int clicks = 0;
  red->Owner()->AddComponent<Button>()->onClick->AddListener([&] { ++clicks; });
  const auto seen = [] {
    Frame::Step(0);
    return PixelOf(nullptr, 20, 30);
  };
  // The order has no effect until the canvas overrides the sorting, so the blue image that was
  // added later still covers it.
  popup->sortingOrder = 10;
  EXPECT_EQ(seen(), kBlue);
  popup->SetOverridesSorting(true);
  EXPECT_EQ(seen(), kRed);
  Tap({20, 30});
  EXPECT_EQ(clicks, 1);
  const Ref<OpacityGroup> group = canvas->Owner()->AddComponent<OpacityGroup>();
  group->SetAlpha(0);
  EXPECT_EQ(seen(), kBlack) << "it fades with the canvas around it";
  group->SetAlpha(1);
  canvas->SetEnabled(false);
  EXPECT_EQ(seen(), kBlack);
  canvas->SetEnabled(true);
  // A canvas that is off hides its widgets altogether; they don't fall back to the canvas around
  // it, and fingers miss them, too.
  popup->SetEnabled(false);
  EXPECT_EQ(seen(), kBlue);
  popup->SetOverridesSorting(false);
  blue->Owner()->SetActive(false);
  EXPECT_EQ(seen(), kBlack) << "nor is it shown in its old place";
  Tap({20, 30});
  EXPECT_EQ(clicks, 1);
  popup->SetEnabled(true);
  EXPECT_EQ(seen(), kRed);
  popup->SetOverridesSorting(true);
  EXPECT_EQ(seen(), kRed);
  // The canvas is removed once while it is on and once while it is off. Its widgets are seen again
  // in either case, after one more frame if it was off.
  for (const bool isOn : {true, false}) {
    const Ref<Canvas> going = isOn ? popup : panel->Owner()->AddComponent<Canvas>();
    going->SetEnabled(isOn);
    EXPECT_EQ(seen(), isOn ? kRed : kBlack);
    Destroy(going);
    if (!isOn) Frame::Step(0);
    EXPECT_EQ(seen(), kRed) << "the canvas around it shows what was on it";
  }
}

/// A widget that is seen at a place of the screen is also what a finger hits there.
void ExpectInFront(const Ref<Image>& widget, int32_t x, int32_t y, const char* when) {
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, x, y), ToColor32(widget->GetColor())) << when;
  const auto hits = PointerHits::At({static_cast<float>(x), static_cast<float>(y)});
  // An empty list ends this check before its first entry is read. The hits are sorted with the one
  // in front first.
  ASSERT_FALSE(hits.empty()) << when;
  EXPECT_EQ(hits.front().object, widget->Owner()) << when;
}

TEST_F(Ui, CanvasesOfOneOrderLieAsTheirObjectsDo) {
  // A tilted camera keeps depths from being round numbers, so tiny differences between the
  // canvases must not decide their order.
  camera->GetTransform()->SetEulerAngles({13, 27, 41});
  for (const CanvasMode mode : {CanvasMode::Overlay, CanvasMode::BeforeCamera, CanvasMode::World}) {
    canvas->SetMode(mode);
    canvas->camera = camera;
    if (mode == CanvasMode::World) {
      const Ref<UiTransform> board = canvas->GetTransform().As<UiTransform>();
      board->SetSizeDelta({100, 60});
      // The board stands in the middle of the view, 60 away, and is turned by 30 degrees against
      // the camera, so its points differ in depth.
      board->SetPosition(camera->ScreenToWorld({50, 30, 60}));
      board->SetRotation(camera->GetTransform()->Rotation() * Quaternion::Euler(0, 30, 0));
    }
    const Ref<Image> red = Add({10, 10, 30, 30}), blue = Add({5, 5, 40, 40});
    red->SetColor({1, 0, 0, 1});
    blue->SetColor({0, 0, 1, 1});
    for (const Ref<Image>& image : {red, blue}) image->Owner()->AddComponent<Canvas>()->SetOverridesSorting(true);
    const auto expect = [](const Ref<Image>& front, const char* when) { ExpectInFront(front, 35, 25, when); };
    expect(blue, "at first");
    // Switching an object off and on makes it register anew. Its place among its siblings has to
    // count, and not the order of registration.
    red->Owner()->SetActive(false);
    red->Owner()->SetActive(true);
    expect(blue, "after the one behind was switched off and on");
    canvas->SetEnabled(false);
    canvas->SetEnabled(true);
    expect(blue, "after the canvas around them was switched off and on");
    blue->Owner()->SetSiblingIndex(0);
    expect(red, "after they changed places");
    DestroyNow(red->Owner());
    DestroyNow(blue->Owner());
  }
}

TEST_F(Ui, FingersHitTheCanvasThatIsSeenInFront) {
  camera->orthographic = true;
  camera->orthographicSize = 30;
  camera->GetTransform()->SetPosition({0, 0, -10});
  // The canvas is copied after the first image has been added, so the copy holds an image of that
  // kind as well, below the green one.
  const Ref<Image> red = Add({0, 0, 100, 60}), green = Add({0, 0, 100, 60}, canvas->Owner()->Copy());
  red->SetColor({1, 0, 0, 1});
  green->SetColor({0, 1, 0, 1});
  for (const Ref<Image>& image : {red, green}) image->GetCanvas()->SetMode(CanvasMode::World);
  green->GetCanvas()->GetTransform()->SetPosition({40, 0, 0});
  ExpectInFront(
      green, 70, 30, "of two at one depth the one that came last, though its middle is farther from the camera");

  const Ref<Camera> last = SceneObject::Create("Last")->AddComponent<Camera>();
  // This camera draws after the first and clears the depth alone, so the world stays visible below
  // it. Layer 5 on the canvas matches the one bit in its mask.
  last->depth = 1;
  last->clear = CameraClear::Depth;
  last->layers = 1 << 5;
  canvas->camera = last;
  canvas->SetMode(CanvasMode::BeforeCamera);
  canvas->Owner()->layer = 5;
  ExpectInFront(red, 70, 30, "what another camera draws over the world, though its plane is farther away");
}

TEST_F(Ui, CamerasShowWidgetsWhereTheyAre) {
  canvas->SetMode(CanvasMode::BeforeCamera);
  canvas->camera = camera;
  const Ref<Image> image = Add({0, 0, 20, 20});
  image->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  const Ref<Recorder> mover = AddRecorder(log);
  // The widget moves in a late callback of the frame, after others have had their updates, and the
  // picture of that same frame must already have it.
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
  // A width of one and a half words has room for one of them, so the text takes two lines; nine
  // widths hold both in one.
  EXPECT_NEAR(label->Measure("hello hello", {word * 1.5f, 0}).y, line * 2, 0.1f);
  EXPECT_NEAR(label->Measure("hello hello", {word * 9, 0}).y, line, 0.1f);
  EXPECT_GT(label->Measure("\xE4\xBD\xA0\xE5\xA5\xBD\xE4\xBD\xA0\xE5\xA5\xBD", {20, 0}).y, line)
      << "Chinese breaks anywhere";
  label->SetText("\xE2\x96\x88");  // a full block
  // In the lower right corner the block covers pixel 96, 8 and leaves the upper left one black.
  label->SetAlignment(TextAnchor::LowerRight);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 96, 8), (Color32{255, 255, 255, 255}));
  EXPECT_EQ(PixelOf(nullptr, 5, 50), kBlack);
}

TEST_F(Ui, LettersStayWhenOthersNeedMoreRoom) {
  auto seen = [] {
    Frame::Step(0);
    return ScreenPixels();
  };
  const auto empty = seen();
  Add<Label>({0, 0, 100, 60})->SetText("seen");
  const auto before = seen();
  EXPECT_NE(before, empty);
  // This label lies far above the screen. If the picture changes, it is because its large letters
  // have disturbed the small ones already drawn.
  Ref<Label> large = Add<Label>({0, 1000, 10000, 1000});
  large->SetFontSize(250);
  large->SetText("ABCDEFGHIJKLMNOPQRSTUVWXYZ");
  EXPECT_EQ(seen(), before);
}

TEST_F(Ui, OnlyAChangedPictureIsDrawn) {
  const Ref<Image> window = Add({0, 0, 60, 40}), inside = Add({5, 5, 80, 20}, window->Owner());
  const Ref<Mask> mask = window->Owner()->AddComponent<Mask>();
  const Ref<OpacityGroup> group = window->Owner()->AddComponent<OpacityGroup>();
  const auto picture = PictureOf({0, 1, 0, 1});
  inside->SetSprite(Sprite::Create(picture));
  const Ref<Label> label = Add<Label>({50, 0, 50, 60});
  const Ref<Canvas> second = SceneObject::Create("Second")->AddComponent<Canvas>();
  Add({0, 20, 100, 20}, second->Owner())->SetColor({1, 0, 0, 0.5f});

  const std::pair<const char*, std::function<void()>> changes[] = {
      {"a colour", [&] { window->SetColor({0, 0, 1, 1}); }},
      {"a place", [&] { inside->GetRectangle()->SetAnchoredPosition({10, 10}); }},
      {"a place above", [&] { window->GetRectangle()->SetAnchoredPosition({3, 3}); }},
      {"a text", [&] { label->SetText("seen"); }},
      {"the pixels of a picture",
       [&] {
         picture->SetPixels(0, 0, 4, 4, Array<Color>(std::vector<Color>(16, {1, 1, 0, 1})));
         picture->Apply();
       }},
      {"a mask", [&] { mask->SetShowsGraphic(false); }},
      {"an opacity", [&] { group->SetAlpha(0.5f); }},
      {"the order of canvases", [&] { second->sortingOrder = -1; }},
      {"a canvas that goes", [&] { second->SetEnabled(false); }},
      {"the background", [&] { camera->background = {1, 1, 1, 1}; }},
      {"a camera's part of the screen", [&] { camera->viewport = {0.5f, 0, 0.5f, 1}; }},
      {"the size of the screen", [&] { Screen::SetSize(120, 60); }},
      {"what is drawn by hand", [&] { Graphics::Blit(picture, nullptr); }},
  };
  // The changes add up in the order of the list. A few frames let the last one settle, then a
  // frame at rest must keep the version of the picture, and the next change must alter the pixels.
  // Drawing by hand is the exception: the following frame has to bring the old picture back.
  for (const auto& [name, change] : changes) {
    for (int i = 0; i < 3; ++i) Frame::Step(0.01f);
    const auto before = ScreenPixels();
    const uint64_t version = ScreenPicture::Version();
    Frame::Step(0.01f);
    EXPECT_EQ(ScreenPicture::Version(), version) << "before " << name;
    change();
    Frame::Step(0.01f);
    // The names are plain pointers; the string_view makes this compare their text instead of their
    // addresses.
    if (name != std::string_view("what is drawn by hand")) EXPECT_NE(ScreenPixels(), before) << name;
    else EXPECT_EQ(ScreenPixels(), before) << name;
  }
}

/// Looks at its rectangle as soon as the screen has another width, as games do.
class Watcher : public Component {
 public:
  int32_t width = Screen::Width();
  Vector2 seen;
  void Look() {
    // The exchange stores the new width and returns the old one, so the size is read once for each
    // change.
    if (std::exchange(width, Screen::Width()) != Screen::Width())
      seen = GetTransform().As<UiTransform>()->GetRect().Size();
  }
  void OnUpdate() override { Look(); }
  void OnPause(bool) override { Look(); }
};

TEST_F(Ui, HasItsSizeBeforeAGameLooksAtANewScreen) {
  const Ref<Image> page = Add({0, 0, 0, 0}), first = Add({0, 0, 5, 5}, page->Owner());
  page->GetRectangle()->SetAnchors({0, 0}, {1, 1});
  page->Owner()->AddComponent<HorizontalLayout>();
  const Ref<Watcher> watchers[] = {page->Owner()->AddComponent<Watcher>(), first->Owner()->AddComponent<Watcher>()};
  const Ref<CanvasScaler> scaler = canvas->Owner()->AddComponent<CanvasScaler>();
  scaler->scaleMode = CanvasScaleMode::ScaleWithScreen;
  scaler->referenceResolution = {100, 60};
  Frame::Step(0.01f);
  Screen::SetSize(200, 400);
  Frame::Step(0.01f);
  // At a width of 200 the scaler doubles the reference of 100, and the height becomes 400 / 2 =
  // 200 units. The page fills the canvas, and its layout gives its one child all of the room.
  for (const Ref<Watcher>& watcher : watchers) EXPECT_EQ(watcher->seen, (Vector2{100, 200}));
  Frame::Pause(true);
  // The screen changes during a pause, so the watchers look when the pause ends, before any
  // update. The layout has to be done by then.
  Screen::SetSize(100, 50);
  Frame::Pause(false);
  for (const Ref<Watcher>& watcher : watchers) EXPECT_EQ(watcher->seen, (Vector2{100, 50}));
}

TEST_F(Ui, ATapPressesTheButtonInFront) {
  int clicks = 0;
  Ref<Image> behind = Add({0, 0, 100, 60}), front = Add({10, 10, 20, 20});
  // The button behind counts in hundreds and the one in front in ones, so the sum tells which was
  // pressed.
  behind->Owner()->AddComponent<Button>()->onClick->AddListener([&] { clicks += 100; });
  Ref<Button> button = front->Owner()->AddComponent<Button>();
  button->onClick->AddListener([&] { ++clicks; });
  Ref<Label> caption = Add<Label>({0, 0, 20, 20}, front->Owner());
  caption->SetText("x");
  Tap({15, 15});
  EXPECT_EQ(clicks, 1) << "also through the label on it";
  Tap({50, 50});
  EXPECT_EQ(clicks, 101);
  // A button that can't be used still catches the finger. The one behind is reached after both the
  // front image and its label stop being targets.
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
  // The finger is still down when the object goes off. The pressed look must not survive that, and
  // the mark must show that the toggle is off.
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
  // Three pixels are below the threshold. The next move goes from 18 to 40, and the delta of 22
  // counts from the last frame and not from where the finger came down. The release is told before
  // the end of the drag, while dragging is still set.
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

TEST_F(Ui, OthersAreDrawnInTheFrameInWhichACanvasGoes) {
  Add({10, 10, 20, 20})->SetColor({1, 0, 0, 1});
  // The canvas is made and marked for destruction before any frame, so the frame has to cope with
  // one that is about to go.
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
  // A hundred widgets with several textures share one batch. The large picture then gets one of
  // its own, and the small image after it needs a third, since it must lie on top.
  EXPECT_EQ(CanvasPainter::BatchCount(*canvas), 1);
  Add({0, 0, 100, 100})->SetSprite(picture);
  Add({0, 0, 10, 10});
  Frame::Step(0);
  EXPECT_EQ(CanvasPainter::BatchCount(*canvas), 3) << "choosing among textures costs a large picture more than a call";
}

TEST_F(Ui, PicturesAreSharpInTheirOwnSizeAndMeltWhereTheyAreSmaller) {
  const Ref<Image> image = Add({0, 0, 16, 16});
  image->SetSprite(Stripes());
  // At a quarter of the size one pixel stands for four columns, of which one is red: 255 / 4 is
  // about 64. Going back to 16 shows that the sharp picture returns.
  for (const auto& [size, red] : {std::pair(16.f, 255), {4.f, 64}, {16.f, 255}}) {
    image->GetTransform().As<UiTransform>()->SetSizeDelta({size, size});
    Frame::Step(0);
    EXPECT_NEAR(PixelOf(nullptr).r, red, 1) << size;
  }
  Add({20, 0, 4, 4})->SetSprite(Stripes());
  Frame::Step(0);
  EXPECT_EQ(CanvasPainter::BatchCount(*canvas), 1);
  EXPECT_NEAR(PixelOf(nullptr, 20).r, 64, 1) << "drawn together with one in its own size";

  const auto picture = std::make_shared<Texture>(4, 4, PixelFormat::RGBA8, true);
  Add<RawImage>({40, 0, 4, 4})->SetTexture(picture);
  // The texture is drawn once in its first size, so whatever was prepared for that has to be
  // renewed when the larger image is loaded.
  Frame::Step(0);
  picture->LoadImage(Stripes()->GetTexture()->ToPng());
  Frame::Step(0);
  EXPECT_NEAR(PixelOf(nullptr, 40).r, 64, 1) << "a larger picture has come into the texture";

  const auto bars = std::make_shared<Texture>(16, 16, PixelFormat::RGBA8, true);
  // One column in four is opaque, so the mask, shown at a quarter of its size, lets a quarter of
  // the red through.
  for (int32_t i = 0; i < 16 * 16; ++i) bars->SetPixel(i % 16, i / 16, {1, 1, 1, i % 4 == 0 ? 1.f : 0.f});
  const Ref<Image> window = Add({60, 0, 4, 4});
  window->SetSprite(Sprite::Create(bars));
  window->Owner()->AddComponent<Mask>()->SetShowsGraphic(false);
  Add({0, 0, 4, 4}, window->Owner())->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_NEAR(PixelOf(nullptr, 60).r, 64, 1) << "the shape of a mask melts, too";
}

class CountedImage : public Image {
 public:
  int built = 0;

 protected:
  void BuildGeometry(const std::shared_ptr<UiGeometry>& geometry) override {
    // Counts how often the canvas asks for the shape; the image itself is built as usual.
    ++built;
    Image::BuildGeometry(geometry);
  }
};

TEST_F(Ui, WidgetsAreOnlyMadeAnewWhenTheirCanvasChanges) {
  for (const CanvasMode mode : {CanvasMode::Overlay, CanvasMode::BeforeCamera}) {
    canvas->SetMode(mode);
    canvas->camera = camera;
    const Ref<CountedImage> image = Add<CountedImage>({10, 10, 20, 20});
    image->SetColor({1, 0, 0, 1});
    for (int i = 0; i < 3; ++i) Frame::Step(0.02f);
    EXPECT_EQ(image->built, 1);
    // In these modes the canvas sets its own place, so it undoes this move in the next frame.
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
  // The new parent comes after red among the siblings, and the widget keeps its place on the
  // screen, so it is in front again.
  blue->Owner()->SetParent(window->Owner());
  EXPECT_EQ(seen(), kBlue);

  const Ref<Mask> mask = window->Owner()->AddComponent<Mask>();
  // The window begins at 50, so its mask cuts off the widget at 15, unless that isn't maskable.
  EXPECT_EQ(seen(), kRed);
  blue->SetMaskable(false);
  EXPECT_EQ(seen(), kBlue);
  blue->SetMaskable(true);
  EXPECT_EQ(seen(), kRed);
  mask->SetEnabled(false);
  EXPECT_EQ(seen(), kBlue);

  const Ref<OpacityGroup> group = window->Owner()->AddComponent<OpacityGroup>();
  group->SetAlpha(0);
  EXPECT_EQ(seen(), kRed);
  const Ref<OpacityGroup> own = blue->Owner()->AddComponent<OpacityGroup>();
  // The widget's own group leaves the parent's opacity of 0 out of account.
  own->SetIgnoresParents(true);
  EXPECT_EQ(seen(), kBlue);
  own->SetIgnoresParents(false);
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
  // The screen is half as large as the reference in both directions: 100 / 200 and 60 / 120. The
  // image from unit 100 on therefore begins at pixel 50.
  EXPECT_NEAR(canvas->ScaleFactor(), 0.5f, 1e-5f);
  EXPECT_NEAR(canvas->GetTransform().As<UiTransform>()->GetRect().width, 200, 1e-2f);
  Ref<Image> image = Add({100, 60, 100, 60});
  image->SetColor({1, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 52, 32), kRed);
  EXPECT_EQ(PixelOf(nullptr, 48, 32), kBlack);
  scaler->referenceResolution = {400, 240};
  // This applies the new reference without drawing a frame: 100 / 400 = 0.25.
  Canvas::UpdateAll();
  EXPECT_NEAR(canvas->ScaleFactor(), 0.25f, 1e-5f) << "the next picture has it";
}

}  // namespace
}  // namespace Engine
