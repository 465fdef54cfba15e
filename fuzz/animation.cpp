/*
 * Loads the input as an animation library, then plays the names "a" and "b" from it on a fresh
 * object, each with and without looping. An input fails if one of these four rounds takes two
 * seconds or more.
 */
#include "engine/core/clock.h"
#include "engine/scene/frame.h"
#include "host/animation/keyframes/simple_animation.h"
#include "host/animation/keyframes/simple_animation_database.h"
#include "support/console_log.h"
#include "support/fuzzing.h"

using namespace Engine;
using namespace Lumora::Nimbra::SimpleAnim;

/// Whatever numbers a library has, its animations are played or refused, and no frame takes long.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const auto silence = Console::SetHandler([](const Console::Line&) {});
  // The comma makes the registration part of a static's initialization, so it runs once per
  // process and not for each input.
  static const bool hasLog = (ConsoleLog::Register(), true);
  static_cast<void>(hasLog);
  Try([&] {
    SimpleAnimationDatabase::Load(
        std::string_view(data, size), "fuzz", SimpleAnimationDatabase::LoadStrategy::ClearBeforeLoad);
  });
  const Ref<SceneObject> object = SceneObject::Create("fuzz");
  const Ref<SimpleAnimation> animator = object->AddComponent<SimpleAnimation>();
  for (const char* name : {"a", "b"}) {
    for (const bool loop : {false, true}) {
      animator->loop = loop;
      // The time covers Play and both frames after it.
      const double begin = Clock::Milliseconds();
      Try([&] { animator->Play(name, "fuzz"); });
      for (const float seconds : {0.02f, 0.1f}) Frame::Step(seconds);
      Require(Clock::Milliseconds() - begin < 2000, "An animation has held up the app.");
    }
  }
  DestroyNow(object);
  return 0;
}
