/*
 * Loads clips from a small game on disk and tells by its open bundles which clips are still
 * loaded. The fixture writes one wave file, packs it into bundles, describes them in a catalog and
 * loads that, so a test only has to name an asset. Since each sound has a bundle of its own, the
 * list of open bundles shows what a loader has released.
 */
#include "host/audio/audio_loaders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sndfile.h>

#include "host/assets/game.h"
#include "host/audio/bootstrapper.h"
#include "support/heard.h"

namespace Lumora::Nimbra::Assets {
namespace {

using ClipPtr = std::shared_ptr<AudioClip>;
using Pivra::Aud;
using Pivra::Impl::Aud::Default::DefaultAudioLoader;
using Pivra::Impl::Aud::Default::SmartAudioLoader;
using namespace std::string_literals;
using testing::ElementsAre;

/// A game with sounds, each in a bundle of its own, which is open as long as the sound is loaded.
struct AudioLoadersTest : GameTest {
  AudioLoadersTest() {
    const Text file = folder + "/bell.wav";
    SF_INFO info{.samplerate = 8000, .channels = 1, .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16};
    SNDFILE* sound = sf_open(file.CString(), SFM_WRITE, &info);
    sf_write_short(sound, Tone(0.5, 400, 0.5f, 8000)->Samples().data(), 4000);
    sf_close(sound);
    // The file is read back only after sf_close, which completes the header with the final length.
    // 4000 samples at 8000 Hz give the 0.5 s that the tests expect.
    const Text bell = Content(file);
    std::string bundles, assets;
    for (const char* name : {"a", "b", "broken"}) {
      MakeArchive(folder + "/" + name, {{Text(name) + ".wav", name == "broken"s ? Text("RIFF") : bell}});
      // The first pass finds bundles empty and adds no comma. The same comma serves assets, which
      // grows in step with bundles.
      const char* comma = bundles.empty() ? "" : ", ";
      bundles += fmt::format(R"({0}"{1}": {{"path": "#island#/{1}"}})", comma, name);
      assets += fmt::format(R"({0}"{1}.wav": {{"bundle": "{1}", "types": ["Engine.AudioClip"]}})", comma, name);
    }
    Put(folder + "/catalog.json", R"({"id": "island", "bundles": {)" + bundles + R"(}, "assets": {)" + assets + "}}");
    LoadCatalog();
    console.Take();
  }
};

TEST_F(AudioLoadersTest, LoadsClipsOfTheGame) {
  DefaultAudioLoader loader, other;
  const ClipPtr bell = loader.Load("a.wav", "en", false);
  ASSERT_TRUE(bell);
  EXPECT_EQ(bell->Length(), 0.5f);
  // Comparing the shared pointers demands the very same clip object, even from another loader and
  // for another language.
  EXPECT_EQ(other.Load("a.wav", "fr", false), bell);
  EXPECT_EQ(Await(loader.LoadAsync("a.wav", "en", false)), bell);
  EXPECT_FALSE(loader.Load("none.wav", "en", false));
  EXPECT_FALSE(loader.Load("broken.wav", "en", false));
  const auto lines = console.Take();
  EXPECT_EQ(std::ranges::count(lines, "Error: 音频加载失败：none.wav"), 1);
  EXPECT_EQ(std::ranges::count(lines, "Error: 音频加载失败：broken.wav"), 1);
}

TEST_F(AudioLoadersTest, KeepsMarkedClipsThroughSceneChanges) {
  DefaultAudioLoader loader;
  loader.Load("a.wav", "en", false);
  loader.Load("b.wav", "en", false);
  loader.MarkCrossScene("a.wav");
  EXPECT_THAT(OpenBundles(), ElementsAre("a", "b"));
  Engine::Scene::SetActive(Engine::Scene::Create("next"));
  EXPECT_THAT(OpenBundles(), ElementsAre("a"));
  loader.UnmarkCrossScene("a.wav");
  EXPECT_THAT(OpenBundles(), ElementsAre());
}

TEST_F(AudioLoadersTest, ReleasesClipsByPolicy) {
  SmartAudioLoader loader(1, 2);
  loader.Load("a.wav", "en", false);
  loader.Load("b.wav", "en", false);
  DefaultAudioLoader().HandleReleasePolicy("a.wav", Aud::ReleasePolicy::Smart);
  loader.HandleReleasePolicy("a.wav", Aud::ReleasePolicy::None);
  loader.HandleReleasePolicy("a.wav", Aud::ReleasePolicy::Auto);
  EXPECT_THAT(OpenBundles(), ElementsAre("a", "b"));
  // Releasing b closes a instead: the loader keeps the clip that was released last.
  loader.HandleReleasePolicy("b.wav", Aud::ReleasePolicy::Auto);
  EXPECT_THAT(OpenBundles(), ElementsAre("b"));

  // b stays open throughout, so 1 means that a was closed again and 2 that it was kept, which is
  // expected from the third round on.
  for (const size_t open : {1, 1, 2, 2}) {
    loader.Load("a.wav", "en", false);
    loader.HandleReleasePolicy("a.wav", Aud::ReleasePolicy::Smart);
    EXPECT_EQ(OpenBundles().size(), open);
  }
}

TEST_F(AudioLoadersTest, AClipThatIsUnloadedIsHeardToItsEnd) {
  Pivra::Bootstrapper::AddBootstrapper("Aud", std::make_shared<Pivra::Impl::Aud::Bootstrapper>());
  const auto loader = std::make_shared<SmartAudioLoader>();
  const auto sound = Aud::GetChannel("voice", true, loader)->Play("a.wav");
  loader->HandleReleasePolicy("a.wav", Aud::ReleasePolicy::Smart);
  Heard heard;
  // The clip lasts 0.5 s, so at 0.4 s it must still sound although it was released right after it
  // began.
  heard.Run(0.4);
  EXPECT_TRUE(sound->IsPlaying());
  EXPECT_GT(heard.Loudness(0.3), 0.3f);
}

}  // namespace
}  // namespace Lumora::Nimbra::Assets
