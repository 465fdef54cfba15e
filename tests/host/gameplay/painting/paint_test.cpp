/*
 * Paints on canvases of a known size and reads single pixels and covered shares back. A painter is
 * a shared instance: `Init` gives it a brush, a picture and a canvas, strokes arrive as texture
 * coordinates or as places on the screen, and `Destroy` ends it, after which `Instance` gives a
 * new one. Beside the canvas, a painter keeps a progress texture that records where it has
 * painted, and the shares are counted there. Places on the screen are first turned into texture
 * coordinates, through a collider or a picture of the UI.
 */
#include "engine/physics/collider.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/graphic.h"
#include "host/gameplay/painting/blend_paint_manager.h"
#include "host/gameplay/painting/easel.h"
#include "host/gameplay/painting/paint_managers.h"

namespace Lumora::Nimbra::Paint {
namespace {

class Painters : public Easel {
 protected:
  // The canvas is 100 pixels wide, so a coordinate of 0.01 is one pixel and a brush of that many
  // pixels is drawn at its own size. Calling this again starts a fresh canvas on the same
  // instance.
  static const std::shared_ptr<NoAlphaCoverPaintManager>& Begin(int32_t brushSize, bool isNegative = false) {
    const auto& painter = NoAlphaCoverPaintManager::Instance();
    painter->progressAntiColor = isNegative;
    painter->Init("Wall", Brush(brushSize), TwoColors(), nullptr, 1, nullptr, 100);
    return painter;
  }
  Ref<Camera> AddCamera() {
    Screen::SetSize(100, 100);
    const auto camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->orthographic = true;
    camera->GetTransform()->SetPosition({0, 0, -10});
    return camera;
  }
  /// Fills the screen. Its texture coordinates are those of the screen, but from right to left.
  static void AddWall(const char* name, float z) {
    const auto mesh = Mesh::Quad()->Copy();
    const Array<Vector2> uv = mesh->Uv();
    // Mirrored coordinates tell a painter that reads the model from one that just uses the place
    // on the screen: 25 pixels from the left must become 0.75.
    for (Vector2& place : uv) place.x = 1 - place.x;
    mesh->SetUv(uv);
    const auto wall = SceneObject::Create(name);
    wall->GetTransform()->SetLocalScale({10, 10, 1});
    wall->GetTransform()->SetPosition({0, 0, z});
    wall->AddComponent<MeshCollider>()->SetSharedMesh(mesh);
  }
};

TEST_F(Painters, BrushesShowThePictureInItsPlace) {
  EXPECT_THROW(NoAlphaCoverPaintManager::Instance()->ResetProgressTexture(), NullReferenceException) << "too early";
  // This is a copy of the pointer, so the painter can still be used after `Destroy` has taken it
  // out of `Instance`.
  const auto painter = Begin(20);
  painter->PaintingByUV({0.5f, 0.5f}, true, false);
  // The textures are fetched once; later strokes and a new paint colour must go into these same
  // objects.
  const auto canvas = painter->GetRenderTexture(), progress = painter->GetProgressTexture();
  EXPECT_EQ(PixelOf(canvas, 41, 50), kRed);
  EXPECT_EQ(PixelOf(canvas, 58, 50), kGreen);
  // The stamp covers 40 to 59 in both directions, so these four points lie just outside.
  for (const auto& [x, y] : {std::pair(38, 50), {61, 50}, {50, 38}, {50, 61}}) {
    EXPECT_EQ(PixelOf(canvas, x, y), kBlack);
    EXPECT_EQ(PixelOf(progress, x, y), kBlack);
  }
  EXPECT_EQ(PixelOf(progress, 41, 50), kWhite);
  // 20 by 20 of 100 by 100 pixels is 0.04.
  EXPECT_FLOAT_EQ(painter->GetProgress(0.5f), 0.04f);
  painter->PaintingByUV({0.5f, 0.5f}, true, false);
  EXPECT_FLOAT_EQ(painter->GetProgress(0.5f), 0.04f) << "painted twice";
  painter->SetPaintColor(Brush(20), {0, 0, 1, 1}, true);
  painter->PaintingByUV({0.5f, 0.5f}, true, false);
  EXPECT_EQ(PixelOf(canvas, 50, 50), kBlue);
  painter->Destroy();
  painter->PaintingByUV({0.5f, 0.5f}, true, false);
  EXPECT_EQ(painter->GetProgress(0.5f), 0);
  EXPECT_NE(NoAlphaCoverPaintManager::Instance(), painter);
}

TEST_F(Painters, TellHowMuchOfAPartIsCovered) {
  // The answers must be the same whichever way `progressAntiColor` is set.
  for (const bool isNegative : {false, true}) {
    const auto painter = Begin(20, isNegative);
    EXPECT_EQ(painter->GetProgress(0.5f), 0);
    painter->AreaPaint({0, 0}, {0.5f, 1}, true);
    EXPECT_EQ(PixelOf(painter->GetRenderTexture(), 20, 80), kRed);
    // Parts are a start and a size. Whatever reaches beyond the canvas is cut off, and a start of
    // -2 counts as 0, so that the last part lies wholly in the painted half.
    const struct {
      float x, y, width, height, covered;
    } parts[] = {{0, 0, 1, 1, 0.5f},    {0, 0, 1, 0.5f, 0.5f}, {0, 0, 0.5f, 1, 1},
                 {0.5f, 0, 0.5f, 1, 0}, {0, 0.5f, 3, 3, 0.5f}, {-2, 0, 0.5f, 0.2f, 1}};
    for (const auto& part : parts) {
      EXPECT_FLOAT_EQ(painter->GetProgress(part.x, part.y, part.width, part.height, 0.5f), part.covered)
          << part.x << " " << part.y << " " << part.width << " " << part.height;
    }
    // No pixel lies in a part that starts at the right edge, and the share of nothing is NaN,
    // unlike in an empty canvas.
    EXPECT_TRUE(std::isnan(painter->GetProgress(1, 0, 0.5f, 1, 0.5f)));
    // The limit is opaque in the lower half. Painted pixels count just where it is opaque, but the
    // share is still taken of the whole canvas: half of one half is 0.25.
    const auto limit = PictureOf({1, 1, 1, 1}, 100, 100);
    for (int32_t y = 50; y < 100; ++y) {
      for (int32_t x = 0; x < 100; ++x) limit->SetPixel(x, y, {});
    }
    EXPECT_NEAR(painter->GetProgress(0, 0, 1, 1, limit, 0.5f), 0.25f, 0.006f);
    painter->ResetProgressTexture();
    EXPECT_EQ(painter->GetProgress(0.5f), 0);
  }
}

TEST_F(Painters, FillTheGapsOfAFastFinger) {
  // A way of 0.5 is divided into three steps of about 17 pixels and one of 0.39 into two, while
  // 0.19 is left as it is. A stroke that starts off the canvas leaves no mark, and no line is
  // drawn from there.
  const struct {
    Vector2 from, to;
    std::vector<int32_t> stamps;
  } cases[] = {{{0.1f, 0.5f}, {0.6f, 0.5f}, {10, 26, 43, 60}},
               {{0.1f, 0.5f}, {0.49f, 0.5f}, {10, 29, 49}},
               {{0.25f, 0.5f}, {0.44f, 0.5f}, {25, 44}},
               {{1.2f, 0.5f}, {0.5f, 0.5f}, {50}}};
  for (const auto& [from, to, stamps] : cases) {
    const auto painter = Begin(4);
    painter->PaintingByUV(from, true, true);
    painter->PaintingByUV(to, true, true);
    std::vector<int32_t> found;  // the middle of each painted piece
    // `begin` is the first white pixel of a piece, or -1 between pieces. A stamp from 8 to 11 is
    // closed at 12 and gives (8 + 12) / 2 = 10. A piece that touched the right edge would never be
    // closed, but the cases stay away from it.
    for (int32_t x = 0, begin = -1; x < 100; ++x) {
      const bool isWhite = PixelOf(painter->GetProgressTexture(), x, 50).r > 200;
      if (isWhite && begin < 0) begin = x;
      if (!isWhite && begin >= 0) found.push_back((begin + x) / 2), begin = -1;
    }
    EXPECT_EQ(found.size(), stamps.size());
    // The shorter length keeps the loop inside both lists when their sizes differ, which has been
    // reported by then.
    for (size_t i = 0; i < std::min(found.size(), stamps.size()); ++i) EXPECT_NEAR(found[i], stamps[i], 1);
  }
  const auto painter = Begin(4);
  // A distance of zero must neither divide by zero nor step for ever, and the line has to be
  // closed, as its middle shows.
  painter->PaintMaxDistance = 0;
  painter->PaintingByUV({0, 0}, true, true);
  painter->PaintingByUV({1, 1}, true, true);
  EXPECT_EQ(painter->GetProgressTextureRValue({0.5f, 0.5f}), 1);
}

TEST_F(Painters, FindThePlaceOnAModel) {
  AddCamera();
  // The glass is nearer to the camera but doesn't have "Wall" in its name, so the stroke has to
  // pass it. The other name merely contains the word, and that is enough.
  AddWall("Glass", -1);
  AddWall("Old Wall 3", 1);
  const auto painter = Begin(20);
  int32_t hits = 0;
  painter->SetPaintSuccessAction([&] { ++hits; });
  painter->Painting({25, 75}, true, true);
  EXPECT_LT((painter->TextureCoord() - Vector2{0.75f, 0.75f}).Length(), 0.01f);
  EXPECT_EQ(PixelOf(painter->GetRenderTexture(), 75, 75), kGreen);
  EXPECT_EQ(PixelOf(painter->GetRenderTexture(), 25, 75), kBlack);
  // This place is off the wall: the coordinate becomes (-1, -1) and the action isn't called a
  // second time.
  painter->Painting({400, 75}, true, true);
  EXPECT_EQ(painter->TextureCoord(), Vector2(-1, -1));
  EXPECT_EQ(hits, 1);

  const auto& simple = PaintManager::Instance();
  simple->Init("Wall", Brush(100), {1, 1, 1, 1}, 100, nullptr);
  simple->SetBrushColor({0, 0, 1, 1});
  // The stamp is about 10 pixels wide here, from 70 to 79, so 65 remains white. It takes 100 of
  // 10000 pixels, which leaves the white share of 0.99 below.
  simple->OldPainting({25, 75});
  EXPECT_EQ(PixelOf(simple->GetRenderTexture(), 75, 75), kBlue);
  EXPECT_EQ(PixelOf(simple->GetRenderTexture(), 65, 75), kWhite);
  float white = 0;
  simple->SetWhiteProgressAction([&](float share) { white = share; });
  simple->UseSHV(false, 0);
  // The action gets its number during this call.
  simple->SaveTexture(simple->GetRenderTexture(), nullptr, true, false, nullptr);
  EXPECT_NEAR(white, 0.99f, 0.003f);
  simple->Destroy();
}

TEST_F(Painters, FindThePlaceOnAPictureOfTheUi) {
  AddCamera();
  SceneObject::Create("events")->AddComponent<EventSystem>();
  const auto canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
  const auto photo = SceneObject::Create("Photo");
  const auto place = photo->AddComponent<UiTransform>();
  photo->SetParent(canvas->Owner(), false);
  place->SetSizeDelta({50, 50});
  photo->AddComponent<Image>();
  Frame::Step(0.02f);
  const auto& painter = UIPaintManager::Instance();
  painter->Init("Photo", Brush(10), TwoColors(), nullptr, 1, nullptr, 100);
  // The photo covers 25 to 75 of the screen: (35 - 25) / 50 = 0.2 and (65 - 25) / 50 = 0.8.
  EXPECT_LT((painter->ScreenPosToUV({35, 65}) - Vector2{0.2f, 0.8f}).Length(), 0.01f);
  EXPECT_EQ(painter->ScreenPosToUV({10, 10}), Vector2(-1, -1));
  painter->Painting({35, 65}, true, false);
  EXPECT_EQ(PixelOf(painter->GetRenderTexture(), 20, 80), kRed);

  const auto own = AddCamera();
  // This camera looks elsewhere and isn't the main one. The answer remains the same only if the
  // painter uses the camera of the canvas.
  own->GetTransform()->SetPosition({50, 0, -10});
  own->isMain = false;
  canvas->camera = own;
  canvas->SetMode(CanvasMode::BeforeCamera);
  Frame::Step(0.02f);
  EXPECT_LT((painter->ScreenPosToUV({35, 65}) - Vector2{0.2f, 0.8f}).Length(), 0.01f) << "before another camera";
  painter->Destroy();
}

TEST_F(Painters, RoundBrushesLeaveWhatIsTransparent) {
  const auto& painter = WithAlphaCoverPaintManager::Instance();
  const auto picture = TwoColors();
  // One row of the picture has a colour but no opacity; the brush must leave the white background
  // there and not bring in the blue.
  for (int32_t x = 0; x < 100; ++x) picture->SetPixel(x, 50, {0, 0, 1, 0});
  painter->Init("Wall", Brush(40), picture, PictureOf({1, 1, 1, 1}), 1, nullptr, 100);
  painter->PaintingByUV({0.5f, 0.5f}, true, false);
  const auto canvas = painter->GetRenderTexture();
  EXPECT_EQ(PixelOf(canvas, 40, 60), kRed);
  EXPECT_EQ(PixelOf(canvas, 40, 50), kWhite);
  // The brush has a radius of 20. This point is 18 aside and 18 up, about 25 from the middle,
  // while the next is just 18 away.
  EXPECT_EQ(PixelOf(canvas, 32, 68), kWhite) << "the corner of the square";
  EXPECT_EQ(PixelOf(canvas, 50, 68), kGreen);
  painter->Destroy();
}

TEST_F(Painters, LayersKeepWhatWasPaintedBefore) {
  const auto painter = WithAlphaBlendPaintManager::Instance();
  const auto origin = PictureOf({}, 100, 100);
  for (int32_t x = 0; x < 100; ++x) origin->SetPixel(x, 5, {0, 0, 1, 1});
  painter->Init("Wall", Brush(20), TwoColors(), origin, {1, 1, 0, 1}, 1, nullptr, 100);
  const auto result = painter->GetResultRenderTexture();
  // The colour is the yellow from `Init`, but the opacity is that of the origin, which is
  // transparent here.
  EXPECT_EQ(PixelOf(result, 50, 50), (Color32{255, 255, 0, 0}));
  EXPECT_EQ(PixelOf(result, 50, 5), kBlue);
  painter->PaintingByUV({0.3f, 0.5f}, false);
  EXPECT_EQ(PixelOf(result, 30, 50), kRed);
  EXPECT_FLOAT_EQ(painter->GetProgress(0.1f), 0.04f);
  // A new paint begins a new layer: its progress starts at 0, while the red below it stays.
  painter->SetPaintColor(Brush(20), {0, 0, 1, 1}, true);
  EXPECT_EQ(painter->GetProgress(0.5f), 0);
  painter->PaintingByUV({0.4f, 0.5f}, false);
  // The red stamp covers 20 to 39 and the blue one 30 to 49, so 25 shows the old layer and 35 the
  // new one on top.
  EXPECT_EQ(PixelOf(result, 25, 50), kRed);
  EXPECT_EQ(PixelOf(result, 35, 50), kBlue);
  EXPECT_EQ(PixelOf(result, 80, 80), (Color32{255, 255, 0, 0}));
  painter->ResetPaint(nullptr);
  EXPECT_EQ(PixelOf(result, 25, 50), (Color32{255, 255, 0, 0}));
  painter->Destroy();
}

/// What lies below shows through a soft brush: the background, or nothing at all. No other colour gets in between.
TEST_F(Painters, SoftEdgesFadeIntoWhatIsSeenBelow) {
  const auto soft = PictureOf({1, 1, 1, 0.5f});
  const auto& cover = NoAlphaCoverPaintManager::Instance();
  cover->Init("Wall", soft, PictureOf({1, 1, 0, 1}), PictureOf({}), 10, nullptr, 100);
  cover->PaintingByUV({0.5f, 0.5f}, true, false);
  // Half a stroke over nothing keeps the full yellow and has half the opacity; the transparent
  // background must not darken it.
  EXPECT_EQ(PixelOf(cover->GetRenderTexture(), 50, 50), (Color32{255, 255, 0, 128}));
  cover->SetPaintColor(soft, {1, 0, 0, 1}, false);
  cover->PaintingByUV({0.5f, 0.5f}, true, false);
  // The opacity is 0.5 + 0.5 * 0.5 = 0.75, or 192. Yellow has 0.25 of these 0.75, a third, so
  // green is 255 / 3 = 85.
  EXPECT_EQ(PixelOf(cover->GetRenderTexture(), 50, 50), (Color32{255, 85, 0, 192})) << "red over yellow";
  cover->Init("Wall", PictureOf({1, 1, 1, 1}), PictureOf({1, 1, 0, 1}), PictureOf({}), 10, nullptr, 100);
  // The corners come in reverse order and still mean the area from 0.2 to 0.8.
  cover->AreaPaint({0.8f, 0.8f}, {0.2f, 0.2f}, false);
  EXPECT_EQ(PixelOf(cover->GetRenderTexture(), 20, 50), (Color32{255, 255, 0, 255}));
  EXPECT_EQ(PixelOf(cover->GetRenderTexture(), 19, 50), (Color32{255, 255, 0, 0})) << "smoothed with its neighbour";

  const auto& layers = WithAlphaBlendPaintManager::Instance();
  layers->Init("Wall", soft, PictureOf({1, 0, 0, 1}), nullptr, {0, 0, 1, 1}, 10, nullptr, 100);
  // A reset has to lead back to the same state as `Init`, so the same stroke must give the same
  // colour both times.
  for (const char* time : {"after Init", "after ResetPaint"}) {
    layers->PaintingByUV({0.5f, 0.5f}, false);
    EXPECT_EQ(PixelOf(layers->GetResultRenderTexture(), 50, 50), (Color32{128, 0, 127, 128})) << time;
    layers->ResetPaint(nullptr);
  }
  layers->Destroy();
}

/// With NIMBRA_PICTURES set, the picture stays there for somebody to look at.
TEST_F(Painters, SaveTheCanvas) {
  const TemporaryFolder folder;
  const char* pictures = std::getenv("NIMBRA_PICTURES");
  const std::string path = pictures ? std::string(pictures) + "/canvas.png" : (folder / "canvas.png").String();
  const auto soft = PictureOf({}, 64, 64);
  for (int32_t y = 0; y < 64; ++y) {
    for (int32_t x = 0; x < 64; ++x) {
      // The middle of 64 pixels lies between 31 and 32. The brush is opaque up to 16 pixels from
      // there and fades to nothing at 32; at 24 it is at one half.
      const float distance = Vector2{static_cast<float>(x) - 31.5f, static_cast<float>(y) - 31.5f}.Length();
      soft->SetPixel(x, y, {1, 1, 1, std::clamp(2 - distance / 16, 0.f, 1.f)});
    }
  }
  const auto& painter = NoAlphaCoverPaintManager::Instance();
  painter->Init("Wall", soft, TwoColors(), PictureOf({1, 1, 1, 1}), 0.5f, nullptr, 256);
  // On a canvas of 256 pixels this is a step of about 5, far less than the width of the brush, so
  // the stamps merge into a line.
  painter->PaintMaxDistance = 0.02f;
  for (const Vector2 place : {Vector2{0.1f, 0.2f}, {0.9f, 0.3f}, {0.2f, 0.8f}}) {
    painter->PaintingByUV(place, true, true);
  }
  const auto canvas = painter->SaveTexture(painter->GetRenderTexture(), nullptr, false, true, path);
  const auto saved = Texture::Decode(Files::ReadAll(path));
  ASSERT_TRUE(saved);
  // PNG loses nothing, so the file has to match the returned texture exactly.
  EXPECT_EQ(saved->Pixels(), canvas->Pixels());
  // This is the second place, 0.9 * 256 = 230 and 0.3 * 256 = 77, in the green half of the
  // picture.
  EXPECT_EQ(ToColor32(saved->GetPixel(230, 77)), kGreen);
}

}  // namespace
}  // namespace Lumora::Nimbra::Paint
