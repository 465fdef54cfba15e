/*
 * Tests the pool of scene objects that sounds are played on, first through a channel and then
 * directly. An object is taken with Get and given back with Set, but is not handed out again
 * before the next frame, so the tests let a short time pass between the two. Idle objects are
 * children of the pool's own object, which lets the tests count them.
 */
#include <gmock/gmock.h>

#include "sounds.h"
#include "support/heard_on_card.h"

namespace Pivra {
namespace {

using Impl::Aud::Master::AudioMonitor;
using Impl::Aud::Master::SimpleAudioObjectPool;
using testing::ElementsAre;

struct PoolTest : SoundTest {
  static int32_t Sources() { return static_cast<int32_t>(Engine::Scene::FindComponents<AudioSource>(true).size()); }
};

TEST_F(PoolTest, ShortSoundsShareFewObjects) {
  for (int i = 0; i < 200; ++i) {
    channel->Play("0.1 drop");
    heard.Run(0.04);
  }
  // A 0.1 s sound started every 0.04 s overlaps at most two others at one moment, so far fewer
  // than 200 objects are needed. After another 0.2 s all of them are idle.
  heard.Run(0.2);
  EXPECT_LE(Sources(), 5);
  const auto idle = SceneObject::Find("[AudioMasterGlobalPool]");
  EXPECT_EQ(idle->ChildCount(), Sources());
  // An idle object must not hold on to its clip, or the pool would keep clips in memory.
  EXPECT_FALSE(idle->GetChild(0)->GetComponent<AudioSource>()->Clip());
}

TEST_F(PoolTest, ShortSoundsAreHeardOnASoundCard) {
  HeardOnCard card;
  for (int i = 0; i < 10; ++i) {
    channel->Play("0.04 tick");
    card.Run(0.1);
    EXPECT_NEAR(
        std::ranges::count_if(card.left, [](float sample) { return sample != 0; }), 0.04 * Heard::kFrequency, 100);
  }
}

TEST_F(PoolTest, AnEndedSoundStaysSilentWhenItsTargetIsShownAgain) {
  const auto bird = SceneObject::Create("bird");
  const auto options = Options();
  options->SpacialSettings.Target = bird->GetTransform();
  const Sound song = channel->Play("1 song", options);
  EXPECT_GT(heard.Run(0.1).Loudness(0.04), 0);
  song->Dispose();
  bird->SetActive(false);
  // The song would have lasted 1 s, so the silence below is not just its natural end.
  heard.Run(0.1);
  bird->SetActive(true);
  EXPECT_EQ(heard.Run(0.1).Loudness(0.04), 0);
}

TEST_F(PoolTest, GivesTheNewestObjectThatTheFilterAccepts) {
  SimpleAudioObjectPool pool("drums");
  EXPECT_TRUE(SceneObject::Find("[SimpleAudioObjectPool(drums)]"));
  const auto first = pool.Get(), second = pool.Get();
  EXPECT_TRUE(first->GetComponent<AudioSource>());
  EXPECT_TRUE(first->GetComponent<AudioMonitor>());
  pool.Set(first);
  pool.Set(second);
  EXPECT_NE(pool.Get(), second);  // not before the next frame
  heard.Run(0.02);
  // The second object was given back last and would come first, but the filter rejects it, so the
  // search goes on to the first.
  EXPECT_EQ(pool.Get([&](auto object) { return object != second; }), first);
  EXPECT_EQ(pool.Get(), second);
  EXPECT_FALSE(second->Parent());

  pool.Set(first);
  heard.Run(0.02);
  // The only idle object is rejected, so the pool gives a new one and warns, rather than returning
  // null.
  EXPECT_TRUE(pool.Get([](auto) { return false; })->GetComponent<AudioMonitor>());
  EXPECT_THAT(console.Take(), ElementsAre("Warning: 无法从池中选中适合的对象，可能需要检查itemFilter参数是否过于苛刻"));
}

TEST_F(PoolTest, KeepsNoMoreThanItMay) {
  const auto parent = SceneObject::Create("parent");
  SimpleAudioObjectPool pool(parent, 1, 3);
  for (const bool expands : {true, false}) {
    pool.AutoExpand = expands;
    std::vector<Ref<SceneObject>> objects;
    for (int i = 0; i < 4; ++i) objects.push_back(pool.Get());
    for (const auto& object : objects) pool.Set(object);
    heard.Run(0.04);
    // Of the four objects given back, the pool keeps 3 while it may expand and 1 while it may not.
    EXPECT_EQ(parent->ChildCount(), expands ? 3 : 1);
    EXPECT_EQ(console.Take().size(), expands ? 1u : 0u);
    pool.Purge();
    heard.Run(0.02);
    EXPECT_EQ(parent->ChildCount(), 0);
  }
}

TEST_F(PoolTest, RefusesWorkOnceItIsDisposed) {
  EXPECT_THROW(SimpleAudioObjectPool(Ref<SceneObject>()), ArgumentNullException);
  SimpleAudioObjectPool pool("drums");
  const auto object = pool.Get();
  pool.Dispose();
  pool.Dispose();
  heard.Run(0.02);
  EXPECT_FALSE(SceneObject::Find("[SimpleAudioObjectPool(drums)]"));
  EXPECT_THROW(pool.Get(), ObjectDisposedException);
  EXPECT_THROW(pool.Set(object), ObjectDisposedException);
  EXPECT_THROW(pool.Purge(), ObjectDisposedException);
}

TEST_F(PoolTest, AChannelWithoutAPoolMakesAndDestroysItsObjects) {
  const auto apart = std::make_shared<Impl::Aud::Master::AudioChannel>("apart", tones, Policy::Multiple);
  const Sound sound = apart->Play("0.1 drop");
  EXPECT_TRUE(sound->IsPlaying());
  heard.Run(0.2);
  EXPECT_EQ(Sources(), 0);
}

}  // namespace
}  // namespace Pivra
