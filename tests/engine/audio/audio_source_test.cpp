#include "engine/audio/audio_source.h"

#include <gtest/gtest.h>

#include "engine/scene/scene.h"

namespace Engine {
namespace {

TEST(AudioClip, LastsAsLongAsItsSamples) {
  EXPECT_FLOAT_EQ(AudioClip(2, 4, std::vector<float>(12)).Length(), 1.5f);
  EXPECT_FLOAT_EQ(AudioClip(0, 0, {}).Length(), 0);
}

TEST(AudioSource, KeepsItsClip) {
  auto source = SceneObject::Create("speaker")->AddComponent<AudioSource>();
  source->clip = std::make_shared<AudioClip>(1, 4, std::vector<float>(8));
  EXPECT_EQ(source->clip->Length(), 2);
}

TEST(AudioSource, StandsInTheTypeTable) {
  auto source = SceneObject::Create("speaker")->AddComponent(TypeOf<AudioSource>()).As<AudioSource>();
  ASSERT_TRUE(source);
  EXPECT_EQ(TypeOf<AudioSource>().FindProperty("maxDistance")->Get(source), Value(500.f));
}

}  // namespace
}  // namespace Engine
