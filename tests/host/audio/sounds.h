#pragma once

#include <gtest/gtest.h>

#include "engine/core/numbers.h"
#include "engine/scene/scene.h"
#include "host/audio/audio_channel.h"
#include "host/audio/audio_master.h"
#include "host/audio/bootstrapper.h"
#include "host/services/aud/ease_evaluator.h"
#include "support/console_lines.h"
#include "support/heard.h"
#include "support/modules.h"

namespace Pivra {

using namespace Engine;
using Policy = Aud::PlayPolicy;
using Sound = Aud::IAudioPlaybackInfoPtr;

/// Makes a tone for each key that begins with its length: "1.5 rain". An optional last word is the pitch: "2 bass 200".
struct Tones : Aud::IAudioLoader {
  std::shared_ptr<AudioClip> Load(const Text& key, const Text&, bool) override {
    const std::string_view name = key;
    const auto length = Numbers::TryDouble(name.substr(0, name.find(' ')));
    const auto pitch = Numbers::TryDouble(name.substr(name.rfind(' ') + 1));
    return length ? Tone(*length, pitch && name.find(' ') != name.npos ? *pitch : 480) : nullptr;
  }
  Task<std::shared_ptr<AudioClip>> LoadAsync(Text key, Text lang, bool crossScene) override {
    co_await Engine::Yield();
    co_return Load(key, lang, crossScene);
  }
  void HandleReleasePolicy(const Text& key, Aud::ReleasePolicy policy) override {
    released.push_back(fmt::format("{} {}", key, static_cast<int>(policy)));
  }
  std::vector<std::string> released;
};

/// The service as the app has it, with tones for clips.
struct SoundTest : testing::Test {
  SoundTest() {
    Bootstrapper::AddBootstrapper("Aud", std::make_shared<Impl::Aud::Bootstrapper>());
    RegisterModule("Res");
    RegisterModule("Sys");
    channel = Aud::GetChannel("test", true, tones, Policy::Multiple);
    Aud::SetInstance(Aud::IAudioLoaderPtr(tones));
    console.Take();
  }

  static Aud::PlayOptionsPtr Options(Policy policy = Policy::Default) {
    auto options = std::make_shared<Aud::PlayOptions>();
    options->PlayPolicy = policy;
    return options;
  }
  /// The keys of the channel's sounds, with a star for the current one.
  std::string Keys() const {
    std::string keys;
    for (const Sound& sound : channel->AudioList()) {
      keys += (keys.empty() ? "" : ", ") + sound->Key().String() + (sound == channel->CurrentAudio() ? "*" : "");
    }
    return keys;
  }
  /// Counts how often the sound completes.
  std::shared_ptr<int> CountEnds(const Sound& sound) {
    auto count = std::make_shared<int>();
    sound->PlaybackComplete() += [count](const Sound&) { ++*count; };
    return count;
  }

  ConsoleLines console;
  const std::shared_ptr<Tones> tones = std::make_shared<Tones>();
  Aud::IAudioChannelPtr channel;
  Heard heard;
};

}  // namespace Pivra
