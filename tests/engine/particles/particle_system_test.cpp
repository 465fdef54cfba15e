/*
 * Runs particle systems frame by frame with Frame::Step and checks how many particles live, how
 * children follow their parent, what is drawn and what is hit. The fixture fixes each lifetime at
 * one second, so that counts can be worked out from the rate, the burst and the time passed.
 * Settings are made before the first step. Pixels are read back from a small screen, and
 * collisions are noted by a component on each object involved.
 */
#include "engine/particles/particle_system.h"

#include "engine/content/stored_document.h"
#include "engine/drawing/camera.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"
#include "support/no_assets.h"
#include "support/pixels.h"

namespace Engine {
namespace {

class Particles : public World {
 protected:
  static Ref<ParticleSystem> Make(const Text& name = "Bubbles") {
    const Ref<ParticleSystem> system = SceneObject::Create(name)->AddComponent<ParticleSystem>();
    system->lifetime = {1, 1};
    return system;
  }
};

TEST_F(Particles, MayBeDestroyedWhileTheyMove) {
  struct Ender : Component {
    // Ends the object during the frame in which its particles are also due to move.
    void OnUpdate() override { Destroy(Owner()); }
  };
  const Ref<ParticleSystem> system = Make();
  Frame::Step(0.5f);
  system->Owner()->AddComponent<Ender>();
  Frame::Step(0.5f);
  EXPECT_FALSE(system);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Particles, ComeAndGo) {
  const Ref<ParticleSystem> system = Make();
  // Half a second emits 4 at this rate, and a round begins with 3 at once. After 1.5 seconds 3 +
  // 12 have come and the first 7 have gone, which leaves 8.
  system->rate = 8;
  system->duration = 2;
  system->burst = 3;
  Frame::Step(0.5f);
  EXPECT_EQ(system->ParticleCount(), 3 + 4);
  Frame::Step(0.5f);
  EXPECT_EQ(system->ParticleCount(), 3 + 8);
  Frame::Step(0.5f);
  EXPECT_EQ(system->ParticleCount(), 8) << "the first ones have lived for their second";
  Frame::Step(0.5f);
  EXPECT_EQ(system->ParticleCount(), 8 + 3) << "the next round begins";
  system->looping = false;
  // These two seconds finish the second round. The last particles then live for one more second,
  // so the system is alive but no longer playing.
  for (int i = 0; i < 4; ++i) Frame::Step(0.5f);
  EXPECT_FALSE(system->IsPlaying());
  EXPECT_TRUE(system->IsAlive());
  for (int i = 0; i < 2; ++i) Frame::Step(0.5f);
  EXPECT_FALSE(system->IsAlive());

  system->maxParticles = 5;
  system->Play();
  Frame::Step(0.5f);
  // Burst and rate would give 3 + 4, but the limit cuts them off at 5.
  EXPECT_EQ(system->ParticleCount(), 5);
  // Nothing is expected of these settings but that each step returns, even with no useful limit on
  // the number of particles.
  for (const float odd : {-1.f, 0.f, HUGE_VALF, NAN}) {
    system->rate = system->duration = odd;
    system->lifetime = system->speed = {odd, odd};
    system->maxParticles = std::numeric_limits<int32_t>::max();
    for (const bool loops : {true, false}) {
      system->looping = loops;
      system->Play();
      Frame::Step(0.5f);
    }
  }
}

TEST_F(Particles, ObeyWithThoseBelow) {
  const Ref<ParticleSystem> system = Make(), below = Make("Foam"), asleep = Make("Asleep");
  below->Owner()->SetParent(system->Owner());
  asleep->Owner()->SetParent(system->Owner());
  // An inactive child takes no part in what its parent is told, and starts by itself when it
  // becomes active.
  asleep->Owner()->SetActive(false);
  Frame::Step(0.5f);
  system->Pause();
  EXPECT_TRUE(below->IsPaused());
  Frame::Step(0.5f);
  // The 5 come from the first half second; the paused step adds none and ages none.
  EXPECT_EQ(below->ParticleCount(), 5);
  // With false the children are left alone, so the one below stays paused.
  system->Play(false);
  EXPECT_TRUE(system->IsPlaying());
  EXPECT_FALSE(below->IsPlaying());
  system->Play();
  system->Stop();
  EXPECT_FALSE(below->IsPlaying());
  EXPECT_EQ(below->ParticleCount(), 5) << "those that live go on";
  system->Stop(true, ParticleStop::StopEmittingAndClear);
  EXPECT_FALSE(below->IsAlive());
  EXPECT_FALSE(asleep->IsAlive());
  asleep->Owner()->SetActive(true);
  EXPECT_TRUE(asleep->IsPlaying());
}

TEST_F(Particles, LookAsTheirRendererSays) {
  Screen::SetSize(32, 32);
  const Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
  camera->GetTransform()->SetPosition({0, 0, -10});
  camera->orthographic = true;
  // Half the height of the view, so one unit is one pixel on this screen of 32.
  camera->orthographicSize = 16;
  camera->background = {0, 0, 0, 1};
  StoredDocument(R"({"objects": [{"name": "Bubbles", "components": [
    {"type": "ParticleSystem", "rate": 0, "burst": 1, "speed": [0, 0], "lifetime": [4, 4], "size": [8, 8],
     "shape": "Sphere", "rotation": [45, 45], "sizeOverLifetime": {"keys": [[0, 1], [1, 2]]},
     "colorOverLifetime": {"colorKeys": [["red", 0], ["blue", 1]], "alphaKeys": [[1, 0]]}}]}]})",
                 "bubbles.scene")
      .AddTo(scene, NoAssets());
  const Ref<SceneObject> bubbles = SceneObject::Find("Bubbles");
  Frame::Step(0.01f);
  // A square of 8 turned by 45 degrees reaches 5.7 pixels up but leaves out (19, 19), which an
  // upright one would cover.
  EXPECT_EQ(PixelOf(nullptr, 16, 16), (Color32{255, 0, 0, 255}));
  EXPECT_EQ(PixelOf(nullptr, 16, 20).r, 255) << "its corner points upwards";
  EXPECT_EQ(PixelOf(nullptr, 19, 19).r, 0);
  // The document names no renderer, so the system has brought its own.
  bubbles->GetComponent<ParticleRenderer>()->sprite = Sprite::Create(PictureOf({1, 1, 1, 0.5f}));
  // At half its life the square has grown to 12 and its colour is half red, half blue. The
  // sprite's alpha of 0.5 halves that again over black: 255 / 4 = 64.
  Frame::Step(2);
  const Color32 half = PixelOf(nullptr, 16, 22);
  EXPECT_NEAR(half.r, 64, 2);
  EXPECT_NEAR(half.b, 64, 2);
  bubbles->GetTransform()->SetPosition({100, 0, 0});
  // No time passes, but what is visible is worked out anew.
  Frame::Step(0);
  EXPECT_FALSE(bubbles->GetComponent<ParticleRenderer>()->IsVisible());
  EXPECT_EQ(PixelOf(nullptr, 16, 16).b, 0);
}

class Ears : public Component, public IParticleCollisionReceiver {
 public:
  void OnParticleCollision(Ref<SceneObject> other) override { heard.push_back(other->Name()); }
  std::vector<Text> heard;
};

TEST_F(Particles, BounceOffWhatTheyHit) {
  const Ref<SceneObject> floor = SceneObject::Create("Floor"), gate = SceneObject::Create("Gate");
  floor->AddComponent<BoxCollider>()->SetSize({10, 1, 10});
  const Ref<BoxCollider> opening = gate->AddComponent<BoxCollider>();
  // The particles pass through this one on their way to the floor, and neither side is told.
  opening->SetIsTrigger(true);
  opening->SetSize({10, 1, 10});
  gate->GetTransform()->SetPosition({0, 2, 0});
  const Ref<ParticleSystem> rain = Make("Rain");
  rain->GetTransform()->SetPosition({0, 4, 0});
  // Turns the direction of the particles from up to down.
  rain->GetTransform()->SetEulerAngles({180, 0, 0});
  rain->rate = 0;
  rain->burst = 2;
  rain->angle = 0;
  rain->speed = {4, 4};
  rain->lifetime = {9, 9};
  rain->collides = true;
  const Ref<Ears> ofRain = rain->Owner()->AddComponent<Ears>(), ofFloor = floor->AddComponent<Ears>(),
                  ofGate = gate->AddComponent<Ears>();
  // From 4 down to the floor's top at 0.5 takes about 0.9 seconds at speed 4. The rest of the 1.5
  // seconds brings them up again, but not as far as they started.
  for (int i = 0; i < 15; ++i) Frame::Step(0.1f);
  const float height = rain->Owner()->GetComponent<ParticleRenderer>()->Bounds().center.y;
  EXPECT_GT(height, 1) << "they fly up again";
  EXPECT_LT(height, 4);
  // Two particles hit, yet each side hears of the other object just once.
  EXPECT_THAT(ofRain->heard, ElementsAre("Floor"));
  EXPECT_THAT(ofFloor->heard, ElementsAre("Rain"));
  EXPECT_TRUE(ofGate->heard.empty());
}

}  // namespace
}  // namespace Engine
