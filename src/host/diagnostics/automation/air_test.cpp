/*
 * Lets an outside test tool run the game's cheats: the commands that a VantorManager receives are
 * passed on to Cheat. At startup this happens only if airtest.json is among the streaming assets.
 */
#include "host/diagnostics/automation/air_test.h"

#include "engine/scene/scene_object.h"
#include "host/services/cheat/cheat.h"
#include "host/services/fidi/fidi.h"

namespace App::Main {

using namespace Engine;
using Pivra::Cheat;
using Pivra::FiDi;
using Vantor::VantorManager;

void AirTest::Startup() {
  if (FiDi::Exists("airtest.json", FiDi::PathType::StreamingAssets)) Initialize(false);
}

void AirTest::Initialize(bool force) {
  // Without force, an existing instance is kept and the call does nothing.
  if (instance && force) DestroyNow(instance->Owner());
  if (instance) return;
  const Ref<SceneObject> object = SceneObject::Create("[VantorManager]");
  instance = object->AddComponent<VantorManager>();
  instance->OnCommandReceived += &AirTest::OnCommandReceived;
  object->KeepAcrossLoads();
}

void AirTest::OnCommandReceived(const Text& groupName, const Text& buttonName, const Text& arg) {
  // A command without an argument presses a button; one with an argument sets a value.
  if (arg.IsEmpty()) Cheat::Invoke(groupName, buttonName);
  else Cheat::SetValue(groupName, buttonName, arg);
}

}  // namespace App::Main
