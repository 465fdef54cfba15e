/*
 * Drives a water tap through simulated frames and checks how its drops are released, reused, aged,
 * piled up and drawn. The fixture builds the tap with a small, quick setup, and each test changes
 * the settings before the frames or the `ResetGame` that take them up. Time passes only through
 * `Wait`, so counts of flowing drops follow from the number of frames. The last test adds three
 * cameras and two quads, to read the finished picture back pixel by pixel.
 */
#include "engine/scene/scene_object.h"
#include "host/base/global/layer_names.h"
#include "host/gameplay/painting/easel.h"
#include "host/gameplay/painting/water/water_controller.h"

namespace Lumora::Nimbra::Water2D {
namespace {

class Pouring : public Easel {
 protected:
  // `tap` is declared further down, but members are initialised before this body runs, so it can
  // be used here. An interval of 0.1 against frames of 0.05 releases a drop about every second
  // frame, and the tests count on that ratio.
  Pouring() {
    tap->waterPfb = std::make_shared<SceneObject>("drop");  // nobody else has it, as when a scene names a template
    tap->waterPfb->SetActive(false);
    tap->waterPfb->AddComponent<SpriteRenderer>()->sprite = Sprite::Create(Brush(100));
    tap->GetTransform()->SetPosition({0, 4, 0});
    tap->setting->particleCount = 4;
    tap->setting->intervalTime = 0.1f;
    tap->setting->particle->physics->colliderSize = 0.1f;
  }
  // Counts active drops, not entries: `waterList` also holds drops that still wait for their turn
  // or have ended.
  int64_t Flowing() const {
    return std::ranges::count_if(tap->waterList, [](const Ref<Water>& water) { return water->Active(); });
  }
  static void Wait(int32_t frames) {
    for (int32_t i = 0; i < frames; ++i) Frame::Step(0.05f);
  }

  Ref<WaterController> tap = SceneObject::Create("tap")->AddComponent<WaterController>();
};

TEST_F(Pouring, LetsParticlesFallOneAfterAnother) {
  Wait(1);
  EXPECT_EQ(Flowing(), 0);
  Wait(2);
  EXPECT_EQ(Flowing(), 1);
  const Ref<Water> first = tap->waterList[0];
  EXPECT_LT(first->rigidbody->Velocity().y, -3);
  // Three frames have given one drop, and two more, another 0.1 seconds, give the second.
  Wait(2);
  EXPECT_EQ(Flowing(), 2);
  EXPECT_LT(first->GetTransform()->Position().y, 3.8f);
  tap->StopPourWater();
  Wait(10);
  EXPECT_EQ(Flowing(), 2);
  // Continuing lets a drop go at once, without a frame in between. The next 20 frames would have
  // time for ten more, but `particleCount` stops the flow at four.
  tap->ContinuePourWater();
  EXPECT_EQ(Flowing(), 3);
  Wait(20);
  EXPECT_EQ(Flowing(), 4);
  EXPECT_LT(first->GetTransform()->Position().y, -5);
  const Ref<SceneObject> parent = tap->WaterParent();
  Destroy(tap);
  // Destruction takes effect with the next frame. The drops' parent has to go along with the tap,
  // or it would stay behind in the scene.
  Wait(1);
  EXPECT_FALSE(parent);
}

TEST_F(Pouring, KeepsTenParticlesForLater) {
  tap->setting->playOnAwake = false;
  // Takes the template away for one call and keeps it in `drop`, so the same object can be put
  // back.
  const auto drop = std::exchange(tap->waterPfb, nullptr);
  EXPECT_THROW(tap->ResetGame(), NullReferenceException);
  tap->waterPfb = drop;
  tap->setting->particleCount = 20;
  tap->setting->particle->trail->startSize = -1;
  tap->setting->particle->layerStr = "water";
  // The layer name is looked up on reset, and "water" is not known until the next line registers
  // it as layer 8.
  EXPECT_THROW(tap->ResetGame(), ArgumentException);
  App::Main::LayerNames::Set(8, "water");
  tap->ResetGame();
  // A copy, so that it still refers to the first 20 drops after the tap has replaced its own list.
  const auto all = tap->waterList;
  EXPECT_FALSE(Ref<Component>(all[0]->trailRenderer)->Enabled());
  EXPECT_EQ(all[0]->Owner()->layer, 8);
  tap->setting->particleCount = 5;
  tap->ResetGame();
  Wait(1);
  // Going from 20 drops to 5 leaves 15 alive: 5 in use and 10 kept in reserve. The other 5 are
  // destroyed, which turns their references false.
  EXPECT_EQ(std::ranges::count_if(all, [](const Ref<Water>& water) { return bool(water); }), 15);
  EXPECT_EQ(tap->waterList.size(), 5u);
  tap->setting->particleCount = 0;
  tap->loopTime = -1;
  tap->ResetGame();
  Wait(3);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Pouring, EndsOldParticles) {
  tap->setting->particle->lifeTime = 0.2f;
  Wait(4);
  EXPECT_GT(Flowing(), 0);
  tap->ResetGame();
  EXPECT_EQ(tap->waterList[0]->delta, 0);
  // The fourth drop starts after roughly 0.4 seconds and lives for 0.2, so 2 seconds are ample for
  // the last one to end.
  Wait(40);
  EXPECT_EQ(Flowing(), 0);
}

TEST_F(Pouring, SpreadsOnTheGround) {
  SceneObject::Create("ground")->AddComponent<BoxCollider2D>()->SetSize({50, 1});
  tap->setting->particleCount = 12;
  const auto physics = tap->setting->particle->physics;
  physics->colliderSize = 0.2f;
  physics->physicMat = std::make_shared<PhysicsMaterial2D>();
  physics->physicMat->friction = 0;
  Wait(100);
  // The ground is 1 high around the origin, so its top is at 0.5. Twelve drops stacked in a column
  // would reach well above 1.5, so staying below it means that they slid apart.
  for (const Ref<Water>& water : tap->waterList) EXPECT_LT(water->GetTransform()->Position().y, 1.5f);
}

/// With NIMBRA_PICTURES set, the picture stays there for somebody to look at.
TEST_F(Pouring, LooksLikeALiquid) {
  Screen::SetSize(200, 200);
  const auto addCamera = [](int32_t layer) {
    const auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->GetTransform()->SetPosition({0, 0, -10});
    camera->orthographic = true;
    camera->layers = 1 << layer;
    camera->clear = CameraClear::Color;
    camera->background = {};
    camera->isMain = layer == 9;
    return camera;
  };
  const auto addQuad = [](float z, const char* shader) {
    const auto quad = SceneObject::Create("quad");
    quad->layer = 9;
    quad->GetTransform()->SetPosition({0, 0, z});
    quad->AddComponent<MeshFilter>()->SetSharedMesh(Mesh::Quad());
    const auto renderer = quad->AddComponent<MeshRenderer>();
    renderer->SetSharedMaterial(std::make_shared<Material>(Shader::Find(shader)));
    return renderer;
  };
  addCamera(9);
  const Ref<Camera> water = addCamera(8), background = addCamera(0);
  background->background = {1, 0, 0, 1};
  const auto object = SceneObject::Create("images");
  // Kept inactive until its fields are filled in, so that the controller does not start without
  // its cameras and renderers.
  object->SetActive(false);
  const auto images = object->AddComponent<ImageController>();
  images->waterCollection = water->Owner()->AddComponent<CameraCollection>();
  images->backgroundCollection = background->Owner()->AddComponent<CameraCollection>();
  // At z 0 this quad is nearer to the camera at -10 than the background at z 1, so the water is
  // drawn over it.
  images->waterRenderer = addQuad(0, "Lumora/Water2D");
  images->backgroundRenderer = addQuad(1, "Unlit");
  object->SetActive(true);
  tap->imageController = images;
  // A layer may also be given as a number in text; this one matches the camera made for layer 8.
  tap->setting->particle->layerStr = "8";
  tap->setting->particle->physics->gravityScale = 0;
  tap->setting->refracting->tintColor = {0, 0, 1, 1};
  Wait(10);
  EXPECT_FALSE(background->Owner()->ActiveSelf()) << "it draws once";
  EXPECT_EQ(water->target->Width(), 100);
  // With no render texture active, the picture is read from the screen itself.
  RenderTexture::SetActive(nullptr);
  Texture picture(200, 200);
  picture.ReadTarget({0, 0, 200, 200}, 0, 0);
  if (const char* folder = std::getenv("NIMBRA_PICTURES")) {
    Files::WriteAll(std::string(folder) + "/water.png", picture.ToPng().Span());
  }
  EXPECT_GT(picture.GetPixel(100, 160).b, 0.4f);
  EXPECT_EQ(ToColor32(picture.GetPixel(20, 20)), kRed);
  // At the same height as the blue sample but off to the side: the water must not tint the whole
  // picture.
  EXPECT_EQ(ToColor32(picture.GetPixel(180, 160)), kRed);
}

}  // namespace
}  // namespace Lumora::Nimbra::Water2D
