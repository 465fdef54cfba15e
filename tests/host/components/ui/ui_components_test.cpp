/*
 * Draws mirrored pictures and a polygon on an 80 by 40 screen and checks pixels, vertices, sizes
 * and hits. Show replaces the canvas with one that has a picture and a Mirror, then steps a frame
 * so that it is drawn; Row turns screen pixels into letters to compare. The fixture is also the
 * asset source, so "four.png" leads to the picture made in Load.
 */
#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "host/components/ui/mirror.h"
#include "host/components/ui/ui_polygon.h"
#include "support/pixels.h"

namespace Engine {
namespace {

using App::Common::Mirror;
using App::Main::UIPolygon;
using Type = Mirror::MirrorType;

/// A canvas of 80 by 40 pixels, on which a picture has four colours: red and green above, blue and white below.
struct UiComponents : World, IAssetSource {
  UiComponents() {
    Screen::SetSize(80, 40);
    SceneObject::Create("Camera")->AddComponent<Camera>()->background = {0, 0, 0, 1};
  }

  Value Load(std::string_view, const TypeInfo&, std::string_view) const override {
    const auto picture = std::make_shared<Texture>(20, 20);
    for (int32_t y = 0; y < 20; ++y) {
      for (int32_t x = 0; x < 20; ++x) {
        // y grows upwards, so the rows below 10 are the blue and white half.
        picture->SetPixel(x, y,
                          y < 10   ? x < 10 ? Color{0, 0, 1, 1} : Color{1, 1, 1, 1}
                            : x < 10 ? Color{1, 0, 0, 1}
                                   : Color{0, 1, 0, 1});
      }
    }
    // Point filtering keeps the colours from blending at their borders when the picture is
    // stretched, so Row reads pure ones. The sprite's border of 4 on each side matters for the
    // sliced kind.
    picture->SetFilter(FilterMode::Point);
    return Sprite::Create(picture, {0, 0, 20, 20}, {0.5f, 0.5f}, 100, {4, 4, 4, 4});
  }

  Ref<Mirror> Show(std::string_view kind, Type type) {
    DestroyNow(SceneObject::Find("Canvas"));
    const std::string json = fmt::format(R"({{"objects": [{{"name": "Canvas", "components": [{{"type": "Canvas"}}],
        "children": [{{"name": "Picture", "transform": {{"type": "UiTransform", "sizeDelta": [80, 40]}}, "components": [
          {{"type": "Image", "sprite": "four.png", "kind": "{}"}},
          {{"type": "App.Common.Mirror", "m_MirrorType": {}}}]}}]}}]}})",
                                         kind, static_cast<int>(type));
    StoredDocument(json, "mirror.scene").AddTo(scene, *this);
    // A step of no time draws the new canvas without moving the clock on.
    Frame::Step(0);
    return SceneObject::Find("Picture")->GetComponent<Mirror>();
  }
  /// The letters of the colours in a row of the screen, at the middle of each eighth.
  static std::string Row(int32_t y) {
    std::string row;
    for (int32_t x = 5; x < 80; x += 10) {
      const Color32 color = PixelOf(nullptr, x, y);
      // White must be tried first, since it also has the red and green that the later tests look
      // for. The black background gives '-'.
      row += color.r && color.g ? 'W' : color.r ? 'R' : color.g ? 'G' : color.b ? 'B' : '-';
    }
    return row;
  }
};

TEST_F(UiComponents, AMirrorFillsTheRest) {
  // Horizontally the picture fills the left half and its reflection the right, so RRGG is followed
  // by GGRR. Vertically it fills the lower half, so both the top and bottom rows show its blue and
  // white edge. A filled picture stays unmirrored. Tiles are 20 pixels wide and every second one
  // is flipped: RG, GR, RG, GR.
  const struct {
    const char* kind;
    Type type;
    const char *top, *bottom;
  } cases[] = {
      {"Simple", Type::Horizontal, "RRGGGGRR", "BBWWWWBB"}, {"Simple", Type::Vertical, "BBBBWWWW", "BBBBWWWW"},
      {"Simple", Type::Quarter, "BBWWWWBB", "BBWWWWBB"},    {"Filled", Type::Quarter, "RRRRGGGG", "BBBBWWWW"},
      {"Tiled", Type::Horizontal, "RGGRRGGR", "BWWBBWWB"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("{} {}", c.kind, static_cast<int>(c.type)));
    Show(c.kind, c.type);
    EXPECT_EQ(Row(37), c.top);
    EXPECT_EQ(Row(2), c.bottom);
  }
  const Ref<Mirror> mirror = Show("Simple", Type::Horizontal);
  mirror->SetmirrorType(Type::Vertical);
  Frame::Step(0);
  // The change of type must reach the screen by the next frame, without the canvas being built
  // again.
  EXPECT_EQ(Row(37), "BBBBWWWW");
  mirror->SetEnabled(false);
  Frame::Step(0);
  EXPECT_EQ(Row(37), "RRRRGGGG");
}

TEST_F(UiComponents, AMirroredFrameKeepsItsBorders) {
  const Ref<Mirror> mirror = Show("Sliced", Type::Horizontal);
  const auto frame = std::make_shared<UiGeometry>();
  frame->AddQuad({-40, -20, 4, 40}, {}, {});
  frame->AddQuad({-36, -20, 72, 40}, {}, {});
  frame->AddQuad({40, -20, 0, 40}, {}, {});  // without an area
  mirror->Modify(frame);
  // The quad without an area is dropped. The other two become 2 × 2 × 3 = 12 vertices, and their
  // reflections add 12 more.
  EXPECT_EQ(frame->vertices.size(), 24u);
  EXPECT_EQ(frame->vertices[0].position.x, -40);
  // The left border keeps its width of 4, as its inner edge stays at -36.
  EXPECT_EQ(frame->vertices[2].position.x, -36);
  // The inner edge of the right border moves from 36 to (36 - 40) / 2 = -2.
  EXPECT_EQ(frame->vertices[8].position.x, -2) << "half of the way from the left side";
  // Reflections start at vertex 12, which is vertex 0 turned from -40 to 40.
  EXPECT_EQ(frame->vertices[12].position.x, 40);
}

TEST_F(UiComponents, AMirrorKnowsItsNativeSize) {
  const Ref<Mirror> mirror = Show("Simple", Type::Quarter);
  const Ref<UiTransform> rectangle = mirror->GetTransform().As<UiTransform>();
  for (const auto& [type, size] : {std::pair(Type::Horizontal, Vector2{40, 20}),
                                   {Type::Vertical, Vector2{20, 40}},
                                   {Type::Quarter, Vector2{40, 40}}}) {
    mirror->SetmirrorType(type);
    mirror->SetNativeSize();
    // The sprite is 20 by 20, and each mirrored axis doubles its side.
    EXPECT_EQ(rectangle->GetRect().Size(), size);
  }
}

TEST_F(UiComponents, APolygonIsHitInsideItsShape) {
  StoredDocument(R"({"objects": [{"name": "Canvas", "components": [{"type": "Canvas"}],
      "children": [{"name": "Hill", "transform": {"type": "UiTransform", "sizeDelta": [80, 40]}, "components": [
        {"type": "App.Main.UIPolygon"}, {"type": "PolygonCollider2D", "points": [[-40, -20], [0, 20], [40, -20]]}]}]}]})",
                 "hill.scene")
      .AddTo(scene, *this);
  const Ref<UIPolygon> hill = SceneObject::Find("Hill")->GetComponent<UIPolygon>();
  Frame::Step(0);
  EXPECT_TRUE(hill->IsHit({40, 30}, nullptr));
  // On the canvas this is (-35, 10): inside the rectangle, but at that height the triangle reaches
  // just 10 to either side of the middle.
  EXPECT_FALSE(hill->IsHit({5, 30}, nullptr));
  // The polygon takes hits yet draws nothing, so the background shows.
  EXPECT_EQ(Row(10), "--------");
}

}  // namespace
}  // namespace Engine
