/*
 * Checks the static Aud functions against mocks of the interfaces behind them. AudTest installs a
 * strict mock manager, so a test states the calls it expects, makes them through Aud and compares
 * the pointers that come back. The other tests cover easing, fade and spatial options, exception
 * texts and the global play event. Manager, loader, evaluators and event listeners are shared
 * through static functions, so what one test sets can reach the next unless it is reset.
 */
#include "host/services/aud/aud.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/services/aud/ease_evaluator.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/modules.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;
using testing::Return;

namespace {

using ClipPtr = std::shared_ptr<AudioClip>;

// Holds the four mocks that TempoSound and Preloaded would otherwise repeat. Contract has to
// declare these members as virtual with the same signatures, or override doesn't compile.
template <class Contract>
struct Loaded : Contract {
  MOCK_METHOD(bool, IsLoaded, (), (const, override));
  MOCK_METHOD(ErrorPtr, Exception, (), (const, override));
  MOCK_METHOD(bool, Disposed, (), (const, override));
  MOCK_METHOD(void, Dispose, (), (override));
};

// PlaybackComplete and OnTempo return references, for which gMock has no default value, so a test
// that lets them be called has to give an action such as ReturnRef. The event test below just
// passes the mock on and compares its address.
struct TempoSound : Loaded<Aud::ITempoAudioPlaybackInfo> {
  MOCK_METHOD(float, Volume, (), (const, override));
  MOCK_METHOD(void, SetVolume, (float), (override));
  MOCK_METHOD(bool, Mute, (), (const, override));
  MOCK_METHOD(void, SetMute, (bool), (override));
  MOCK_METHOD(bool, Loop, (), (const, override));
  MOCK_METHOD(void, SetLoop, (bool), (override));
  MOCK_METHOD(bool, IsPlaying, (), (const, override));
  MOCK_METHOD(void, Play, (float), (override));
  MOCK_METHOD(void, Pause, (bool), (override));
  MOCK_METHOD(void, UnPause, (), (override));
  MOCK_METHOD(void, Stop, (bool, bool), (override));
  MOCK_METHOD(void, Restart, (float), (override));
  MOCK_METHOD(Text, Key, (), (const, override));
  MOCK_METHOD(Event<Aud::IAudioPlaybackInfoPtr>&, PlaybackComplete, (), (override));
  MOCK_METHOD(Aud::IAudioChannelPtr, Channel, (), (const, override));
  MOCK_METHOD(float, Length, (), (const, override));
  MOCK_METHOD(Engine::Ref<AudioSource>, Source, (), (const, override));
  MOCK_METHOD(int32_t, Priority, (), (const, override));
  MOCK_METHOD(bool, AutoDispose, (), (const, override));
  MOCK_METHOD(void, SetAutoDispose, (bool), (override));
  MOCK_METHOD(void, MarkAsCrossSceneAudio, (), (override));
  MOCK_METHOD(Aud::ReleasePolicy, ReleasePolicy, (), (const, override));
  MOCK_METHOD(void, SetReleasePolicy, (Aud::ReleasePolicy), (override));
  MOCK_METHOD(Event<int32_t>&, OnTempo, (), (override));
  MOCK_METHOD(void, SyncTempo, (float), (override));
  MOCK_METHOD(void, Goto, (int32_t, Aud::TempoType), (override));
};

// Serves as the object that the mock manager returns from PreloadAudio; the test compares its
// address alone.
struct Preloaded : Loaded<Aud::IPreloadAudioInfo> {
  MOCK_METHOD(Text, Key, (), (const, override));
  MOCK_METHOD(ClipPtr, Clip, (), (const, override));
  MOCK_METHOD(Engine::Ref<AudioSource>, Source, (), (const, override));
};

// Implements the loader and the cross-scene marker in one object, while the test hands it over as
// an IAudioLoaderPtr and looks at its identity.
struct Loader : Aud::IAudioLoader, Aud::IAudioCrossSceneMarker {
  MOCK_METHOD(ClipPtr, Load, (const Text&, const Text&, bool), (override));
  MOCK_METHOD(Task<ClipPtr>, LoadAsync, (Text, Text, bool), (override));
  MOCK_METHOD(void, HandleReleasePolicy, (const Text&, Aud::ReleasePolicy), (override));
  MOCK_METHOD(void, MarkCrossScene, (const Text&), (override));
  MOCK_METHOD(void, UnmarkCrossScene, (const Text&), (override));
};

struct Channel : Aud::IAudioChannel {
  using Sound = Aud::IAudioPlaybackInfoPtr;
  using Tempo = Aud::ITempoAudioPlaybackInfoPtr;
  using Preload = Aud::IPreloadAudioInfoPtr;
  using Options = Aud::PlayOptionsPtr;
  using TrackOptions = Aud::MultiTrackOptionsPtr;
  MOCK_METHOD(Text, Name, (), (const, override));
  MOCK_METHOD(bool, Mute, (), (const, override));
  MOCK_METHOD(void, SetMute, (bool), (override));
  MOCK_METHOD(float, Volume, (), (const, override));
  MOCK_METHOD(void, SetVolume, (float), (override));
  MOCK_METHOD(Aud::PlayPolicy, DefaultPlayPolicy, (), (const, override));
  MOCK_METHOD(void, SetDefaultPlayPolicy, (Aud::PlayPolicy), (override));
  MOCK_METHOD(bool, IsPaused, (), (const, override));
  MOCK_METHOD(std::shared_ptr<Aud::IAudioObjectPool>, Pool, (), (const, override));
  MOCK_METHOD(Sound, CurrentAudio, (), (const, override));
  MOCK_METHOD(Array<Sound>, AudioList, (), (const, override));
  MOCK_METHOD(Aud::IAudioLoaderPtr, Loader, (), (const, override));
  MOCK_METHOD(Sound, Play, (const Text&, bool), (override));
  // This overload and the next take the same number of arguments, so an expectation with bare
  // wildcards is ambiguous. A typed matcher such as An<Aud::PlayPolicy>() tells them apart.
  MOCK_METHOD(Sound, Play, (const Text&, Aud::PlayPolicy, bool), (override));
  MOCK_METHOD(Sound, Play, (const Text&, Aud::ReleasePolicy, bool), (override));
  MOCK_METHOD(Sound, Play, (const Text&, const Options&), (override));
  MOCK_METHOD(Sound, Play, (const Text&, const ClipPtr&, const Options&), (override));
  MOCK_METHOD(Sound, Play, (const Preload&, const Options&), (override));
  MOCK_METHOD(Aud::IAudioMultiTrackPtr, PlayMultiTrack, (const std::vector<Aud::KeySound>&, const TrackOptions&),
              (override));
  MOCK_METHOD(Aud::IAudioMultiTrackPtr, PlayMultiTrack, (const std::vector<Aud::PreloadedSound>&, const TrackOptions&),
              (override));
  MOCK_METHOD(Aud::IAudioMultiTrackPtr, PlayMultiTrack, (const std::vector<Aud::ClipSound>&, const TrackOptions&),
              (override));
  MOCK_METHOD(Aud::ISequencePlaybackInfoPtr, PlaySequence, (const std::vector<Aud::KeySound>&), (override));
  MOCK_METHOD(Aud::ISequencePlaybackInfoPtr, PlaySequence, (const std::vector<Aud::PreloadedSound>&), (override));
  MOCK_METHOD(Aud::ISequencePlaybackInfoPtr, PlaySequence, (const std::vector<Aud::ClipSound>&), (override));
  MOCK_METHOD(Tempo, PlayWithTempo, (const Text&, const Options&, float, int32_t, Aud::TempoType), (override));
  MOCK_METHOD(Tempo, PlayWithTempo, (const Preload&, const Options&, float, int32_t, Aud::TempoType), (override));
  MOCK_METHOD(Tempo, PlayWithTempo, (const Text&, const ClipPtr&, const Options&, float, int32_t, Aud::TempoType),
              (override));
  MOCK_METHOD(void, Pause, (bool), (override));
  MOCK_METHOD(void, UnPause, (), (override));
  MOCK_METHOD(void, StopAll, (bool, bool), (override));
  MOCK_METHOD(Sound, GetInfo, (const Text&), (const, override));
  MOCK_METHOD(void, Purge, (), (override));
  MOCK_METHOD(Task<Sound>, PlayAsync, (Text, bool), (override));
  MOCK_METHOD(Task<Sound>, PlayAsync, (Text, Options), (override));
  MOCK_METHOD(Task<Sound>, PlayAsync, (Text, Aud::ReleasePolicy, bool), (override));
};

struct ChannelManager : Aud::IAudioChannelManager {
  MOCK_METHOD(Array<Aud::IAudioChannelPtr>, Channels, (), (const, override));
  // A plain GetChannel("music") arrives here with true, a null loader and IgnoreFromSameKey, which
  // is why the expectations below spell out four arguments.
  MOCK_METHOD(Aud::IAudioChannelPtr, Get, (const Text&, bool, const Aud::IAudioLoaderPtr&, Aud::PlayPolicy),
              (override));
  MOCK_METHOD(bool, Has, (const Text&), (const, override));
  MOCK_METHOD(Aud::IPreloadAudioInfoPtr, PreloadAudio, (const Text&, bool, const Aud::IAudioLoaderPtr&), (override));
  MOCK_METHOD(void, Remove, (const Aud::IAudioChannelPtr&), (override));
};

struct AudTest : testing::Test {
  AudTest() {
    RegisterModule("Aud");
    // Lives until the constructor ends, so lines written while the manager is set don't show up in
    // a console that a test makes later.
    ConsoleLines console;
    // The pointer type picks the overload for managers, since SetInstance also takes loaders.
    Aud::SetInstance(std::shared_ptr<Aud::IAudioChannelManager>(manager));
  }
  // Drops the share that Aud holds. gMock checks expectations when the mock is destroyed, so a
  // share left behind would put that check off beyond the test.
  ~AudTest() override { Aud::SetInstance(std::shared_ptr<Aud::IAudioChannelManager>()); }
  // Initialized before the constructor body, although it stands below it. Being strict, it fails
  // the test on a call that has no expectation.
  std::shared_ptr<testing::StrictMock<ChannelManager>> manager =
      std::make_shared<testing::StrictMock<ChannelManager>>();
};

}  // namespace

// Without a manager the lookups give null or false, and removing a channel does nothing. The ease
// isn't clamped here: from 0 to 10 at 1.5 gives 15, where the same call under AudTest gives 10.
TEST(AudWithoutModule, GivesNothingAndFadesInAStraightLine) {
  ConsoleLines console;
  EXPECT_FALSE(Aud::GetChannel("music"));
  EXPECT_FALSE(Aud::Channels());
  EXPECT_FALSE(Aud::HasChannel("music"));
  EXPECT_FALSE(Aud::PreloadAudio("rain"));
  EXPECT_FALSE(Aud::DefaultAudioLoader());
  Aud::RemoveChannel("music");
  EXPECT_EQ(Aud::EvaluteEase(nullptr, 0, 10, 1.5f), 15);
}

TEST_F(AudTest, ChannelsComeFromTheManager) {
  auto channel = std::make_shared<Channel>();
  const Aud::IAudioLoaderPtr none, loader = std::make_shared<Loader>();
  // The default loader is set, read back and cleared again, since the setting is static and would
  // otherwise outlast the test.
  Aud::SetInstance(loader);
  EXPECT_EQ(Aud::DefaultAudioLoader(), loader);
  Aud::SetInstance(none);

  // GetChannel asks with true, RemoveChannel with false. The lookup of "gone" gives null, so
  // Remove may run just once, for the channel of "music"; a call with null would match no
  // expectation and fail.
  EXPECT_CALL(*manager, Get(Text("music"), true, none, Aud::PlayPolicy::IgnoreFromSameKey)).WillOnce(Return(channel));
  EXPECT_CALL(*manager, Get(Text("gone"), false, none, Aud::PlayPolicy::IgnoreFromSameKey)).WillOnce(Return(nullptr));
  EXPECT_CALL(*manager, Get(Text("music"), false, none, Aud::PlayPolicy::IgnoreFromSameKey)).WillOnce(Return(channel));
  EXPECT_CALL(*manager, Remove(Aud::IAudioChannelPtr(channel)));
  EXPECT_EQ(Aud::GetChannel("music"), channel);
  Aud::RemoveChannel("gone");
  Aud::RemoveChannel("music");

  auto preloaded = std::make_shared<Preloaded>();
  // The flag and the loader have to reach the manager as they were passed.
  EXPECT_CALL(*manager, PreloadAudio(Text("rain"), true, loader)).WillOnce(Return(preloaded));
  EXPECT_EQ(Aud::PreloadAudio("rain", true, loader), preloaded);
}

TEST_F(AudTest, TheFirstEvaluatorThatKnowsAnEaseIsAsked) {
  // Squares the time and leaves out the start value, so its results differ from a straight line:
  // 10 * 0.5 * 0.5 is 2.5, where linear easing gives 5.
  struct Evaluator : IEaseEvaluator {
    explicit Evaluator(Text name) : name(std::move(name)) {}
    bool CanEvaluate(const Value& ease) override { return ease == Value(name) || ease == Value("any"); }
    float Evaluate(const Value&, float, float to, float t) override {
      if (name == "broken") throw InvalidOperationException("broken ease");
      return to * t * t;
    }
    Text name;
  };
  ConsoleLog::Register();
  // The order matters: both evaluators accept "any", and the one that throws has to be asked
  // first.
  for (const char* name : {"broken", "square"}) EaseEvaluatorManager::Add(std::make_shared<Evaluator>(name));

  ConsoleLines console;
  // Null and unknown eases fall back to a straight line held between 0 and 10: a time of 0.25
  // gives 2.5, 1.5 gives 10 and -1 gives 0. For "square" a time of 2 gives 10 rather than 40, so
  // going past the end is limited there too.
  struct {
    Value ease;
    float t, expected;
  } cases[] = {{nullptr, 0.25f, 2.5f}, {nullptr, 1.5f, 10},    {nullptr, -1, 0},
               {"unknown", 0.5f, 5},   {"square", 0.5f, 2.5f}, {"square", 2, 10}};
  for (auto& [ease, t, expected] : cases) EXPECT_EQ(Aud::EvaluteEase(ease, 0, 10, t), expected);
  // Falling back to the straight line isn't reported, not even for an unknown ease.
  EXPECT_THAT(console.Take(), testing::IsEmpty());

  // The first evaluator throws, its error is logged and the next one answers, which 2.5 instead of
  // 5 shows. The second round proves that a failing evaluator stays in the list and is asked
  // again.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(Aud::EvaluteEase("any", 0, 10, 0.5f), 2.5f);
    EXPECT_THAT(console.Take(), ElementsAre("Exception: broken ease"));
  }
}

TEST(AudOptions, AFadeInAloneHasNoFadeOut) {
  // The type of the second argument decides its meaning: a number is the fade-out time, a text the
  // ease of the fade-in. The fade-in volume is 1 unless it is given.
  Aud::FadeOptions nothing, in(1), eased(1, "soft", 0.5f);
  EXPECT_EQ(nothing.FadeInTime(), 0);
  EXPECT_EQ(in.FadeInTime(), 1);
  EXPECT_EQ(in.FadeInVolume(), 1);
  EXPECT_EQ(in.FadeOutTime(), 0);
  EXPECT_EQ(Aud::FadeOptions(1, 2, 0.5f).FadeOutTime(), 2);
  EXPECT_EQ(eased.FadeInOption(), Value("soft"));
  EXPECT_EQ(eased.FadeInVolume(), 0.5f);
  EXPECT_EQ(eased.FadeOutTime(), 0);
}

TEST(AudOptions, SpatialSettingsReachTheSource) {
  auto object = SceneObject::Create("sound");
  auto source = object->AddComponent<AudioSource>();
  // The numbers all differ, so two swapped fields would show.
  Aud::SpatialSettings{nullptr, 1, 2, 3, AudioRolloffMode::Linear, 4, 5}.ApplyTo(source);
  EXPECT_EQ(source->spatialBlend, 1);
  EXPECT_EQ(source->dopplerLevel, 2);
  EXPECT_EQ(source->spread, 3);
  EXPECT_EQ(source->rolloffMode, AudioRolloffMode::Linear);
  EXPECT_EQ(source->minDistance, 4);
  EXPECT_EQ(source->maxDistance, 5);
  Destroy(object);
}

TEST(AudExceptions, NameTheKey) {
  // A reason follows the key after a space; without one, the text ends at the bracket.
  EXPECT_EQ(Aud::AudioNotFoundException("rain").Message(), "[rain]");
  EXPECT_EQ(Aud::AudioNotFoundException("rain", "no file").Message(), "[rain] no file");
}

TEST(AudGlobalEvents, TellEverySoundThatStarts) {
  Aud::IAudioPlaybackInfoPtr heard, sound = std::make_shared<TempoSound>();
  // Raising the event before it has a listener of this test must do no harm.
  Aud::GlobalEvents::OnAudioPlays(sound);
  Action<Aud::IAudioPlaybackInfoPtr> listener = [&](Aud::IAudioPlaybackInfoPtr started) { heard = started; };
  Action<Aud::IAudioPlaybackInfoPtr> broken = [](auto) { throw InvalidOperationException("no subtitle"); };
  // The failing listener is added first, so that the second one shows that an error doesn't stop
  // the remaining calls.
  Aud::GlobalEvents::AudioPlays() += broken;
  Aud::GlobalEvents::AudioPlays() += listener;
  ConsoleLines console;
  Aud::GlobalEvents::OnAudioPlays(sound);
  EXPECT_EQ(heard, sound);
  EXPECT_THAT(console.Take(), ElementsAre("Exception: no subtitle"));
  // The event is static and listener refers to the local heard, so it has to be emptied before the
  // test returns.
  Aud::GlobalEvents::AudioPlays() = nullptr;
}
