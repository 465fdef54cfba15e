/*
 * Draws small scenes into a 64 by 32 picture and reads single pixels back, to hold cameras,
 * sprites, meshes, lights, lines, image effects and scene settings to exact results. A test builds
 * objects in a fresh fixture, calls Frame::Step(0) to draw without time passing, and then asks
 * PixelOf, where a null texture means the screen. Changes made between two steps show up in the
 * second picture, so the order of steps and checks matters. Two tests also put a counting function
 * in front of an OpenGL call, to measure work that the picture can't show.
 */
#include "engine/drawing/camera.h"

#include <cmath>

#include <epoxy/gl.h>
#include <gmock/gmock.h>

#include "engine/content/asset_archive.h"
#include "engine/content/scene_loading.h"
#include "engine/drawing/light.h"
#include "engine/drawing/lines.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/rendering.h"
#include "engine/drawing/stock.h"
#include "engine/files/temporary_folder.h"
#include "engine/gpu/graphics.h"
#include "engine/scene/world.h"
#include "support/console_lines.h"
#include "support/make_archive.h"
#include "support/near.h"
#include "support/pixels.h"

namespace Engine {
namespace {

// With a half height of 16 units on 32 rows, the world's origin lands on pixel (32, 16), and a
// world position (x, y) on (32 + x, 16 + y). The pixel numbers in the tests rest on this, so a
// change to the screen size, the camera's place or its size shifts them.
class Drawing : public World {
 protected:
  Drawing() {
    Screen::SetSize(64, 32);
    camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->GetTransform()->SetPosition({0, 0, -10});
    camera->orthographic = true;
    camera->orthographicSize = 16;  // a unit is a pixel
    camera->background = {0, 0, 0, 1};
  }

  // The picture is 4 by 4 pixels at one pixel per unit with its pivot in the middle, so a scale of
  // size / 4 makes the sprite size units wide. The standard 8 therefore covers 4 pixels to either
  // side of its position.
  Ref<SpriteRenderer> AddSprite(const Color& color, const Vector3& position, float size = 8) {
    Ref<SpriteRenderer> sprite = SceneObject::Create("Sprite")->AddComponent<SpriteRenderer>();
    sprite->sprite = Sprite::Create(PictureOf(color), {0, 0, 4, 4}, {0.5f, 0.5f}, 1);
    sprite->GetTransform()->SetPosition(position);
    sprite->GetTransform()->SetLocalScale({size / 4, size / 4, 1});
    return sprite;
  }

  Ref<Camera> camera;
};

TEST_F(Drawing, PointsOfTheScreenAndOfTheWorldLeadToEachOther) {
  ExpectNear(camera->WorldToScreen({0, 0, 0}), {32, 16, 10});
  ExpectNear(camera->WorldToScreen({10, 5, 0}), {42, 21, 10});
  camera->orthographic = false;
  // Turned by 90 degrees about y, the camera looks along x. The point (7, 1, -9) is then 7 units
  // ahead of a camera at x = 0, which is the depth expected in seen.z.
  camera->GetTransform()->SetEulerAngles({0, 90, 0});
  const Vector3 point{7, 1, -9};
  const Vector3 seen = camera->WorldToScreen(point);
  EXPECT_NEAR(seen.z, 7, 1e-3);
  ExpectNear(camera->ScreenToWorld(seen), point);
  const Ray ray = camera->ScreenRay(seen);
  // The cross product with the ray's direction grows with the point's distance from the ray, so a
  // value near zero means that the ray passes through the point, wherever on it the origin lies.
  EXPECT_LT(Vector3::Cross(point - ray.origin, ray.direction).Length(), 1e-2f);
  // The middle of the viewport at depth 3 lies straight ahead: 3 along x from the camera's own (0,
  // 0, -10).
  ExpectNear(camera->ViewportToWorld({0.5f, 0.5f, 3}), {3, 0, -10});
}

TEST_F(Drawing, AnotherMainCameraTakesOverAtOnce) {
  const Ref<Camera> next = SceneObject::Create("Next")->AddComponent<Camera>();
  EXPECT_EQ(Camera::Main(), camera);
  // No frame runs between this and the next check, so the main camera has to change as soon as its
  // owner is marked for destruction, not when the object is finally removed.
  Destroy(camera->Owner());
  EXPECT_EQ(Camera::Main(), next);
}

TEST_F(Drawing, WhereNoCameraDrawsTheScreenIsBlack) {
  camera->background = {1, 0, 0, 1};
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 2, 16), kRed);
  // The camera now fills just the right half, columns 32 to 63. Column 2 was red in the frame
  // before, so finding it black shows that the old picture doesn't linger where no camera draws.
  camera->viewport = {0.5f, 0, 0.5f, 1};
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 2, 16), kBlack);
  EXPECT_EQ(PixelOf(nullptr, 62, 16), kRed);
}

// Red covers columns 28 to 35 and green 32 to 39, so column 34 lies under both, 29 under red alone
// and 10 under neither. The camera looks along z from -10, which makes green at z = 0 nearer than
// red at z = 5.
TEST_F(Drawing, SpritesLieInTheirOrder) {
  Ref<SpriteRenderer> red = AddSprite({1, 0, 0, 1}, {0, 0, 5});
  Ref<SpriteRenderer> green = AddSprite({0, 1, 0, 1}, {4, 0, 0});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 34, 16), kGreen) << "the nearer one covers the other";
  EXPECT_EQ(PixelOf(nullptr, 29, 16), kRed);
  EXPECT_EQ(PixelOf(nullptr, 10, 16), kBlack);
  EXPECT_TRUE(red->IsVisible());
  // A sorting order counts before distance: red is still 5 units behind green, but now covers it.
  red->sortingOrder = 1;
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 34, 16), kRed);
  green->Owner()->layer = 3;
  // The tint multiplies the red picture, so half its alpha over black leaves 0.5 * 255, about 128.
  // With green's layer taken out of the camera's mask, no green may shine through.
  red->color = {1, 1, 1, 0.5f};
  camera->layers = ~(1 << 3);
  Frame::Step(0);
  const Color32 half = PixelOf(nullptr, 34, 16);
  EXPECT_NEAR(half.r, 128, 1);
  EXPECT_EQ(half.g, 0) << "its layer isn't shown";
  EXPECT_FALSE(green->IsVisible());
  Destroy(green->Owner());
  red->color = {1, 1, 1, 1};
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 34, 16), kRed) << "the frame in which another one goes is drawn, too";
}

// Sprites at equal distance are drawn in the order they were made. The first of three goes, and
// green must still follow red; a removal that filled the gap with the last entry would put green
// before red and turn the pixel red.
TEST_F(Drawing, SpritesAtOneDistanceKeepTheirOrderWhenAnotherOneGoes) {
  const Ref<SpriteRenderer> other = AddSprite({1, 1, 1, 1}, {});
  AddSprite({1, 0, 0, 1}, {});
  AddSprite({0, 1, 0, 1}, {});
  DestroyNow(other->Owner());
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kGreen) << "the one that came last lies in front";
}

TEST_F(Drawing, SpritesAreSharpInTheirOwnSizeAndMeltWhereTheyAreSmaller) {
  const Ref<SpriteRenderer> sprite = SceneObject::Create("Sprite")->AddComponent<SpriteRenderer>();
  sprite->sprite = Stripes();
  // What counts is the size on the screen, scale times zoom: 0.5 * 2 is 1 again and stays sharp at
  // 255, while 1 * 0.25 melts to 64, a quarter of 255. Shrinking a single axis is enough to melt
  // the picture. The last case repeats the first, so the small ones before it must leave nothing
  // behind.
  const struct {
    Vector3 scale;
    float zoom;
    int32_t red;
  } kCases[] = {{{1, 1, 1}, 1, 255},    {{0.25f, 0.25f, 1}, 1, 64}, {{0.25f, 1, 1}, 1, 64}, {{1, 0.25f, 1}, 1, 64},
                {{1, 1, 1}, 0.25f, 64}, {{0.5f, 0.5f, 1}, 2, 255},  {{1, 1, 1}, 1, 255}};
  for (const auto& [scale, zoom, red] : kCases) {
    camera->orthographicSize = 16 / zoom;
    sprite->GetTransform()->SetLocalScale(scale);
    Frame::Step(0);
    EXPECT_NEAR(PixelOf(nullptr, 32, 16).r, red, 1) << scale.x << " by " << scale.y << ", zoomed " << zoom;
  }
  // Scale and zoom are back at 1 here, but four repeats of the picture now share the space of one.
  // That shrinks it as much as a scale of 0.25 does, hence 64 again.
  sprite->GetMaterial()->SetTextureScale("_MainTex", {4, 4});
  Frame::Step(0);
  EXPECT_NEAR(PixelOf(nullptr, 32, 16).r, 64, 1) << "a material may show a picture smaller";
}

TEST_F(Drawing, CamerasDrawOneAfterAnotherAndIntoTextures) {
  AddSprite({1, 0, 0, 1}, {0, 0, 0}, 64);
  Ref<Camera> inset = SceneObject::Create("Inset")->AddComponent<Camera>();
  inset->depth = 1;
  // The inset covers a quarter of 64 columns and half of 32 rows, so 16 by 16 pixels in the lower
  // left corner. Its higher depth draws it after the main camera, and with no layers it shows
  // nothing but its blue background.
  inset->viewport = {0, 0, 0.25f, 0.5f};
  inset->background = {0, 0, 1, 1};
  inset->layers = 0;
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 5, 5), kBlue);
  EXPECT_EQ(PixelOf(nullptr, 40, 20), kRed);

  inset->SetEnabled(false);
  inset->viewport = {0, 0, 1, 1};
  // A direct call to Render draws at once and doesn't depend on the camera being enabled, which is
  // how a picture can be made on demand.
  inset->target = std::make_shared<RenderTexture>(8, 8, 24);
  inset->Render();
  EXPECT_EQ(PixelOf(inset->target, 7, 7), kBlue) << "also while it is disabled";
}

TEST_F(Drawing, NobodyDrawsIntoADestroyedTexture) {
  AddSprite({1, 0, 0, 1}, {0, 0, 0}, 64);
  camera->Render();
  const auto gone = std::make_shared<RenderTexture>(8, 8);
  camera->target = gone;
  // With no layers the camera would draw nothing but its black background. If it fell back on the
  // screen once its target is gone, the red from the first Render would be wiped out.
  camera->layers = 0;
  RenderTexture::SetActive(gone);
  DestroyNow(gone.get());
  ConsoleLines console;
  camera->Render();
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kRed);
}

TEST_F(Drawing, ARendererGetsItsStandardMaterialBack) {
  const auto sprite = AddSprite({1, 0, 0, 1}, {0, 0, 0});
  const auto before = sprite->SharedMaterial();
  // A material made without a shader draws nothing, so the pixel turns black. Handing back the
  // material that SharedMaterial gave before must restore the first picture, even if the caller
  // never chose that material.
  sprite->SetSharedMaterial(std::make_shared<Material>());
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kBlack);
  sprite->SetSharedMaterial(before);
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kRed);
}

TEST_F(Drawing, NothingHidesWhatIsDrawnFirstIntoATexture) {
  const Ref<SceneObject> box = SceneObject::Create("Box");
  box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
  box->AddComponent<MeshRenderer>()->SetSharedMaterial(Stock::Standard());
  box->GetTransform()->SetLocalScale({16, 16, 16});
  // The camera clears nothing, so the depth that a new texture starts with decides whether the box
  // passes the depth test. It has to start out as far away as possible.
  camera->clear = CameraClear::Nothing;
  // The front of the box is 2 units from the camera, roughly a tenth of the way to 20, so its
  // copied depth is a visible value. With a far plane of 1000 it would be about 0.002, less than
  // one step of 255.
  camera->farPlane = 20;
  const auto seen = std::make_shared<RenderTexture>(64, 32);
  for (const PixelFormat format : {PixelFormat::RGBA8, PixelFormat::Depth32Float}) {
    camera->target = std::make_shared<RenderTexture>(64, 32, 24, format);
    camera->Render();
    Graphics::Blit(camera->target, seen);
    EXPECT_GT(PixelOf(seen, 32, 16).r, 0) << "its colour, or its depth";
  }
}

/// Chips load a target from memory when it is bound, and store it when another one is.
TEST_F(Drawing, AFrameBindsEachTargetOnce) {
  const Ref<Camera> mirror = SceneObject::Create("Mirror")->AddComponent<Camera>();
  mirror->depth = -1;
  mirror->target = std::make_shared<RenderTexture>(16, 16, 24);
  AddSprite({1, 0, 0, 1}, {});
  // The first frame does whatever is needed just once, such as setting up the targets, so that the
  // counted frame shows the steady cost.
  Frame::Step(0);

  static int32_t binds = 0;
  // A lambda without captures is needed to fit a plain function pointer, so the counter and the
  // real function are static. The call is passed on, or the frame would be drawn into the wrong
  // target. Two binds are expected: the mirror's texture and the screen.
  static const auto bind = epoxy_glBindFramebuffer;
  epoxy_glBindFramebuffer = [](GLenum use, GLuint name) {
    ++binds;
    bind(use, name);
  };
  Frame::Step(0);
  EXPECT_EQ(binds, 2);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kRed);
}

TEST_F(Drawing, LightFallsOnMeshes) {
  Ref<SceneObject> box = SceneObject::Create("Box");
  box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
  Ref<MeshRenderer> renderer = box->AddComponent<MeshRenderer>();
  renderer->SetSharedMaterial(Stock::Standard());
  box->GetTransform()->SetLocalScale({16, 16, 16});
  Rendering::SetAmbientColor({0, 0, 0, 1});
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kBlack);
  Ref<Light> sun = SceneObject::Create("Sun")->AddComponent<Light>();
  sun->color = {0, 1, 0, 1};
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kGreen);
  // GetMaterial gives the renderer a copy of its own on first use. Without it, SetMainColor would
  // change the stock material that other renderers share.
  const auto own = renderer->GetMaterial();
  EXPECT_NE(own, Stock::Standard());
  own->SetMainColor({0, 0.5f, 0, 1});
  EXPECT_EQ(renderer->SharedMaterial(), own) << "from now on the shared one is its own";
  Frame::Step(0);
  // White light isn't needed here: the sun's green of 1 times the material's 0.5 gives 0.5 * 255,
  // about 128.
  EXPECT_NEAR(PixelOf(nullptr, 32, 16).g, 128, 1);
}

// The slope is the plane z = y, and light along z meets it with the cosine y / sqrt(y² + z²) of
// the scales. Scale (8, 8, 8) gives 0.707 * 255 = 180, and (8, 2, 8) gives 0.243 * 255 = 62.
// Normals turned by the plain scale instead of its inverse would swap the two axes and make the
// nearly upright slope dark. A scale of 0 has no inverse and must still give full light.
TEST_F(Drawing, MeshesAreLitAsTheyLookWhateverTheirScale) {
  Rendering::SetAmbientColor({0, 0, 0, 1});
  const Ref<Light> sun = SceneObject::Create("Sun")->AddComponent<Light>();  // shines along z
  const auto slope = std::make_shared<Mesh>();
  slope->SetVertices({{-1, -1, -1}, {-1, 1, 1}, {1, 1, 1}, {1, -1, -1}});
  slope->SetTriangles({0, 1, 2, 0, 2, 3});
  slope->RecalculateNormals();
  const Ref<SceneObject> thing = SceneObject::Create("Slope");
  thing->AddComponent<MeshFilter>()->SetSharedMesh(slope);
  thing->AddComponent<MeshRenderer>()->SetSharedMaterial(Stock::Standard());
  const std::pair<Vector3, int32_t> cases[] = {
      {{8, 8, 8}, 180},                       // half a right angle
      {{8, 8, 0.8f}, 254},                    // nearly upright
      {{8, 8, 0}, 255},     {{8, 2, 8}, 62},  // nearly flat
      {{-8, 8, 0.8f}, 254},                   // mirrored, it still shows its front
      {{8, 8, -0.8f}, 0}};                    // now its back is in front
  for (const auto& [scale, brightness] : cases) {
    thing->GetTransform()->SetLocalScale(scale);
    Frame::Step(0);
    EXPECT_NEAR(PixelOf(nullptr, 32, 16).g, brightness, 2) << scale.x << " " << scale.y << " " << scale.z;
  }
}

TEST_F(Drawing, TheLampsNearThePictureShine) {
  Rendering::SetAmbientColor({0, 0, 0, 1});
  const Ref<SceneObject> wall = SceneObject::Create("Wall");
  wall->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Quad());
  wall->AddComponent<MeshRenderer>()->SetSharedMaterial(Stock::Standard());
  // One wall runs behind all six lamps, at x from 0 to 300, so nearness to the object can't tell
  // them apart. Lamps have to be chosen by what the camera sees, whose picture is 64 units wide.
  wall->GetTransform()->SetLocalScale({1000, 32, 1});
  for (int32_t i = 0; i < 6; ++i) {
    const Ref<Light> lamp = SceneObject::Create("Lamp")->AddComponent<Light>();
    lamp->kind = LightKind::Point;
    lamp->GetTransform()->SetPosition({static_cast<float>(i) * 60, 0, -4});
  }
  for (int32_t i = 0; i < 6; ++i) {
    camera->GetTransform()->SetPosition({static_cast<float>(i) * 60, 0, -10});
    Frame::Step(0);
    EXPECT_GT(PixelOf(nullptr, 32, 16).g, 150) << i;
  }
}

TEST_F(Drawing, MaterialsSayHowTheyBlend) {
  const Ref<SceneObject> box = SceneObject::Create("Box");
  box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
  const Ref<MeshRenderer> renderer = box->AddComponent<MeshRenderer>();
  renderer->SetSharedMaterial(Stock::Unlit());
  box->GetTransform()->SetLocalScale({16, 16, 16});
  const auto material = renderer->GetMaterial();
  material->SetMainColor({0, 1, 0, 0.25f});
  Frame::Step(0);
  // Until the material asks for blending, its alpha of 0.25 has no effect and the green is full.
  EXPECT_EQ(PixelOf(nullptr, 32, 16).g, 255);
  material->SetInt("_SrcBlend", 5);
  material->SetInt("_DstBlend", 10);
  material->SetInt("_ZWrite", 0);
  material->SetRenderQueue(3000);
  Frame::Step(0);
  // Now the colour is mixed by its alpha over black: 0.25 * 255 is about 64. The far side of the
  // box adds nothing, since back faces aren't drawn.
  EXPECT_NEAR(PixelOf(nullptr, 32, 16).g, 64, 1);
  // From inside, the camera meets just the backs of faces, which are left out until the material
  // is double-sided. Then a single face lies ahead, so the result is 64 once more.
  camera->GetTransform()->SetPosition({});  // inside the box
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16).g, 0);
  material->SetInt("_DoubleSided", 1);
  Frame::Step(0);
  EXPECT_NEAR(PixelOf(nullptr, 32, 16).g, 64, 1);
  material->EnableKeyword("_ALPHATEST_ON");
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16).g, 0) << "it is too thin to be seen";
}

// Turns each colour into its opposite and sets alpha to 1. The material is static, so the shader
// is parsed once however many of these components a camera has. Its pass ignores depth and facing,
// so nothing left in the target can keep the full picture from being covered.
class Negative : public Component, public IImageEffect {
 public:
  void OnRenderImage(const std::shared_ptr<RenderTexture>& source,
                     const std::shared_ptr<RenderTexture>& target) override {
    static const auto material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Negative"
pass negative cull=off depth-test=always depth-write=off
  fragment
    uniform sampler2D _MainTex; in vec2 uv; out vec4 pixel;
    void main() { pixel = vec4(1.0 - texture(_MainTex, uv).rgb, 1.0); }
)"));
    Graphics::Blit(source, target, material);
  }
};
// Writes down the visibility calls in the order they come. Camera::Current() is read inside
// OnWillBeDrawn, so it has to name the drawing camera at that moment.
class Witness : public Component, public IVisibilityReceiver {
 public:
  std::string seen;
  void OnBecameVisible() override { seen += "visible;"; }
  void OnWillBeDrawn() override { seen += "drawn by " + Camera::Current()->Name().String() + ";"; }
  void OnBecameInvisible() override { seen += "gone;"; }
};

TEST_F(Drawing, EffectsChangeThePictureAndComponentsHearThatTheyAreSeen) {
  Ref<SpriteRenderer> sprite = AddSprite({1, 1, 0, 1}, {0, 0, 0});
  Ref<Witness> witness = sprite->Owner()->AddComponent<Witness>();
  camera->Owner()->AddComponent<Negative>();
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kBlue);
  EXPECT_EQ(PixelOf(nullptr, 2, 2), (Color32{255, 255, 255, 255}));
  // A second effect takes the first one's result as its source: yellow becomes blue and then
  // yellow again. If both read the camera's own picture, it would stay blue.
  camera->Owner()->AddComponent<Negative>();
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), (Color32{255, 255, 0, 255}));
  sprite->GetTransform()->SetPosition({1000, 0, 0});
  Frame::Step(0);
  // The sprite becomes visible once, is announced in the first two frames, and in the third, out
  // of sight at x = 1000, hears just that it is gone.
  EXPECT_EQ(witness->seen, "visible;drawn by Camera;drawn by Camera;gone;");
}

// Throws before it writes anything to its target, so whatever the target holds isn't a picture to
// show.
class Broken : public Component, public IImageEffect {
 public:
  void OnRenderImage(const std::shared_ptr<RenderTexture>&, const std::shared_ptr<RenderTexture>&) override {
    throw InvalidOperationException("broken");
  }
};

// Negative runs first and turns yellow into blue. Broken then fails, and its source has to be
// shown in place of its result.
TEST_F(Drawing, AnEffectThatFailsLeavesThePictureAsItIs) {
  AddSprite({1, 1, 0, 1}, {0, 0, 0});
  camera->Owner()->AddComponent<Negative>();
  camera->Owner()->AddComponent<Broken>();
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kBlue);
}

TEST_F(Drawing, MeshesWithBonesMoveWhenCodeCanNoLongerReadThem) {
  const auto mesh = Mesh::Cube()->Copy();
  const auto count = static_cast<size_t>(mesh->VertexCount());
  // An identity bind pose and a full weight on bone 0 make the vertices follow that bone's matrix
  // alone, so moving the bone by 7 moves the middle of the mesh by 7.
  mesh->SetBindPoses({Matrix4x4::Identity()});
  mesh->SetBoneWeights(
      Bytes(std::vector<uint8_t>(count, 1)), Array<BoneWeight>(std::vector<BoneWeight>(count, {0, 1})));
  // This gives up the copy that code can read, as the throw from Vertices shows. Bake still has to
  // find the vertex data afterwards.
  mesh->Apply(true);
  EXPECT_THROW(mesh->Vertices(), InvalidOperationException);
  const auto skin = SceneObject::Create("Skin")->AddComponent<SkinnedMeshRenderer>();
  const auto bone = SceneObject::Create("Bone")->GetTransform();
  bone->SetPosition({0, 7, 0});
  skin->SetSharedMesh(mesh);
  skin->SetBones({bone});
  const auto baked = std::make_shared<Mesh>();
  skin->Bake(baked);
  ExpectNear(baked->Bounds().center, {0, 7, 0});
  skin->GetTransform()->SetPosition({100, 0, 0});
  EXPECT_EQ(skin->Bounds().center, (Vector3{0, 7, 0})) << "only its bones say where it is";
  // A negative width mirrors the mesh and reverses the turn of its triangles. Bake has to turn
  // them back, or the recalculated normal would point to +z. The -2 shows that the sign counts and
  // not the size, and the final 1 that the order returns to normal in the reused mesh.
  for (const float width : {-1.f, -2.f, 1.f}) {
    bone->SetLocalScale({width, 1, 1});
    skin->Bake(baked);
    baked->RecalculateNormals();
    EXPECT_EQ(baked->Normals()[0], (Vector3{0, 0, -1})) << "mirrored or not, it isn't inside out";
  }
}

// The second witness arrives while the sprite is already visible, so it hears of being drawn but
// not of becoming visible. A list of receivers that is renewed just when the number of components
// changes would miss it.
TEST_F(Drawing, ReceiversMayTakeEachOthersPlace) {
  Ref<SceneObject> owner = AddSprite({1, 1, 0, 1}, {0, 0, 0})->Owner();
  Ref<Witness> first = owner->AddComponent<Witness>();
  Frame::Step(0);
  DestroyNow(first);
  Ref<Witness> second = owner->AddComponent<Witness>();  // as many components as before
  Frame::Step(0);
  EXPECT_EQ(second->seen, "drawn by Camera;");
}

/// Stands first, so that the device is chosen before anything is drawn.
struct ReversedDepth {
  ReversedDepth() { setenv("NIMBRA_GPU", "d3d-class", 1); }
};
// C++ constructs base classes in the order they are listed, so the variable is set before World's
// constructor runs. Swapping the two would set it too late.
class DrawingWithReversedDepth : public ReversedDepth, public Drawing {};

TEST_F(DrawingWithReversedDepth, TheSkyLiesBehindEverything) {
  // Stops here if the wanted device isn't in use, since the colours below would then prove nothing
  // about it.
  ASSERT_TRUE(Graphics::IsTopLeft());
  auto box = SceneObject::Create("Box");
  box->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Cube());
  box->AddComponent<MeshRenderer>()->SetSharedMaterial(std::make_shared<Material>(Shader::Parse(R"(
shader "Test/Red"
pass red
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(1.0, 0.0, 0.0, 1.0); }
)")));
  box->GetTransform()->SetLocalScale({16, 16, 16});
  camera->clear = CameraClear::Skybox;
  camera->Owner()->AddComponent<Skybox>()->material = std::make_shared<Material>(Shader::Parse(R"(
shader "Test/BlueSky"
pass sky
  vertex fullscreen
  fragment
    out vec4 pixel;
    void main() { pixel = vec4(0.0, 0.0, 1.0, 1.0); }
)"));
  Frame::Step(0);
  EXPECT_EQ(PixelOf(nullptr, 32, 16), kRed);
  EXPECT_EQ(PixelOf(nullptr, 2, 16), kBlue);
}

// A width of 4 around y = 0 fills rows 14 to 17, and the points from -20 to 20 fill columns 12 to
// 51. The pixels checked lie just inside the edges or clearly outside them.
TEST_F(Drawing, LinesAreAsWideAsTheySay) {
  Ref<LineRenderer> line = SceneObject::Create("Line")->AddComponent<LineRenderer>();
  line->widthMultiplier = 4;
  line->SetPoints({{-20, 0, 0}, {20, 0, 0}});
  Frame::Step(0);
  const Color32 white{255, 255, 255, 255};
  EXPECT_EQ(PixelOf(nullptr, 32, 17), white);
  EXPECT_EQ(PixelOf(nullptr, 32, 14), white);
  EXPECT_EQ(PixelOf(nullptr, 32, 19), kBlack);
  EXPECT_EQ(PixelOf(nullptr, 5, 16), kBlack);
  line->capVertices = 4;
  auto mesh = std::make_shared<Mesh>();
  line->Bake(mesh);
  // The line is 40 long and each round end adds 2. Four cap vertices just approximate a half
  // circle, hence the tolerance.
  EXPECT_NEAR(mesh->Bounds().size.x, 44, 0.2f) << "round ends reach half the width further";
}

TEST_F(Drawing, LinesKeepTheirWidthAtCorners) {
  Ref<LineRenderer> line = SceneObject::Create("Line")->AddComponent<LineRenderer>();
  line->widthMultiplier = 4;
  line->colors = std::make_shared<Gradient>();
  // Half alpha makes overlaps visible: one layer of white over black gives about 128, two would
  // give about 191, so the limit of 140 tells them apart.
  line->colors->SetAlphaKeys({{0.5f, 0}});
  line->SetPoints({{-10, 12, 0}, {0, -8, 0}, {10, 12, 0}});
  for (int32_t corners : {0, 4}) {
    line->cornerVertices = corners;
    Frame::Step(0);
    for (int32_t y = 10; y < 26; ++y) {
      int32_t covered = 0;
      for (int32_t x = 0; x < 32; ++x) {
        const Color32 pixel = PixelOf(nullptr, x, y);
        covered += pixel.r > 0;
        EXPECT_LT(pixel.r, 140) << "nothing is covered twice, at " << x << ", " << y;
      }
      // Across, a piece is wider than its width by the slope's cosine.
      const double expected = std::min(4 * std::sqrt(1.25), (y - 3) / 2.);
      EXPECT_NEAR(covered, expected, 1) << "with " << corners << " corners, in row " << y;
    }
  }
}

TEST_F(Drawing, ALineIsMadeAnewOnlyWhenItHasChanged) {
  const Ref<LineRenderer> line = SceneObject::Create("Line")->AddComponent<LineRenderer>();
  line->widthCurve = std::make_shared<AnimationCurve>(AnimationCurve::Constant(0, 1, 4));
  line->colors = std::make_shared<Gradient>();
  line->SetPoints({{-20, 0, 0}, {20, 0, 0}});
  Frame::Step(0);

  static int32_t uploads = 0;
  static const auto upload = epoxy_glBufferData;
  epoxy_glBufferData = [](GLenum target, GLsizeiptr size, const void* data, GLenum use) {
    // Index uploads stand for rebuilding the line's mesh; other buffers may be filled in a frame
    // for other reasons and aren't counted.
    uploads += target == GL_ELEMENT_ARRAY_BUFFER;
    upload(target, size, data, use);
  };
  // The curve and the gradient are changed in place, so comparing pointers wouldn't notice it. The
  // camera counts as well, because the line's shape depends on where it is seen from.
  const std::function<void()> changes[] = {
      [&] { line->SetPoint(0, {-20, 5, 0}); }, [&] { line->widthCurve->AddKey(0.5f, 8); },
      [&] { line->colors->SetColorKeys({{{1, 0, 0, 1}, 0}}); }, [&] { camera->orthographic = false; },
      [&] { camera->GetTransform()->SetPosition({0, 1, -10}); }};
  for (const auto& change : changes) {
    change();
    // The frame after a change rebuilds the line once, and the next one, with nothing changed, not
    // at all.
    for (const int32_t expected : {1, 0}) {
      uploads = 0;
      Frame::Step(0);
      EXPECT_EQ(uploads, expected) << "after change " << &change - changes;
    }
  }
}

TEST_F(Drawing, ASceneBeginsWithoutTheFogOfTheLastOne) {
  const TemporaryFolder folder;
  MakeArchive(folder / "base.apk",
              {{"assets/builtin/scenes/Map.scene", R"({"objects": [{"name": "Map"}]})"},
               {"assets/builtin/scenes/Lake.scene",
                R"({"objects": [{"name": "Mist", "components": [{"type": "Toys.Mist", "end": 7}]}]})"}});
  AssetArchives::SetPackage(folder / "base.apk");
  Rendering::SetFog(true);
  Rendering::SetLightmaps({PictureOf({1, 1, 1, 1})});
  Rendering::SetPixelLightCount(2);
  // An additive scene joins the current one and leaves its fog alone. A single one replaces it,
  // and resets fog and lightmaps but not the pixel light count.
  SceneLoading::LoadAsync("Map", LoadSceneMode::Additive)->Finish();
  EXPECT_TRUE(Rendering::Fog());
  SceneLoading::LoadAsync("Lake", LoadSceneMode::Single)->Finish();
  EXPECT_FALSE(Rendering::Fog());
  EXPECT_EQ(Rendering::Lightmaps().Length(), 0);
  // Mist sets this in OnCreate, so the reset has to come before the new scene's components are
  // created, or it would wipe out the 7.
  EXPECT_EQ(Rendering::FogEnd(), 7) << "its own settings count";
  EXPECT_EQ(Rendering::PixelLightCount(), 2);
  // The package is shared by the whole program, so it is put back before the temporary folder goes
  // out of scope.
  AssetArchives::SetPackage(nullptr);
}

}  // namespace
}  // namespace Engine
