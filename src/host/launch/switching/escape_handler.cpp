/*
 * Turns a press of the device's back key into one action. The script component polls the key and
 * drops presses that come too close together. The trigger then deals with a running scene switch,
 * asks the registered handlers from newest to oldest, and turns to the default handler when none
 * of them returns true.
 */
#include "host/launch/switching/escape_handler.h"

#include <limits>

#include "engine/content/built_in.h"
#include "engine/content/data_asset.h"
#include "engine/core/clock.h"
#include "engine/core/unicode.h"
#include "engine/input/touch_input.h"
#include "host/base/json/lm_json.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/startup/product_global.h"
#include "host/services/log/log.h"
#include "host/services/request/request.h"
#include "host/services/save/save.h"
#include "host/services/scene/overdue_switch.h"
#include "host/services/scene/scene.h"
#include "host/services/sys/sys.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Nimbra::Product;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonDictionary;
using Pivra::Cheat;
using Pivra::Log;
using Pivra::Request;
using Pivra::Save;
using Pivra::Sys;

Ref<EscapeHandlingScript> EscapeHandler::_handlingScript;

namespace {

constexpr const char* kCheatGroup = "NIMBRA";
constexpr double kBetweenPresses = 0.75;
constexpr double kToLeave = 2.5;
constexpr double kPatience = 10;  // a switch that takes longer may never end
std::optional<double> lastPressToLeave;

double SecondsSince(const std::optional<double>& press) {
  // No press yet counts as infinitely long ago, so the first one is accepted by ClickExit and
  // brings the toast in GoogleEscape.
  return press ? Clock::Seconds() - *press : std::numeric_limits<double>::infinity();
}

void SaveAll() {
  // Blocks until the save is done, because the app may be left right afterwards.
  if (const auto provider = Save::Provider()) provider->Save(true).Wait();
}

}  // namespace

void EscapeHandler::RegisterHandler(const Handler& handler) {
  if (!handler) throw ArgumentNullException("handler");
  // Handlers whose target is gone are swept out here, at the next registration; until then
  // __Trigger__ skips them.
  std::erase_if(_handlers, [](const Handler& each) { return !each.IsAlive(); });
  // A handler that is already in the list keeps its place, so registering it again doesn't make it
  // the first to be asked.
  if (std::ranges::find(_handlers, handler) == _handlers.end()) _handlers.push_back(handler);
}
void EscapeHandler::UnRegisterHandler(const Handler& handler) { std::erase(_handlers, handler); }

void EscapeHandler::__Startup__() {
  if (!_handlingScript) _handlingScript = ProductGlobal::RootObject()->AddComponent<EscapeHandlingScript>();
}

void EscapeHandler::__Trigger__() {
  // This must stand before the session check, which ignores the key during a switch and would
  // leave no way out of one that hangs.
  if (Pivra::OverdueSwitch::Seconds() > kPatience) return SubAppSystem::GotStuck()(nullptr);
  if (Pivra::Scene::HasSession()) return Log::Info("当前正在场景跳转，忽略此次返回键请求。");
  const std::vector<Handler> handlers = _handlers;  // they may come and go meanwhile
  for (size_t i = handlers.size(); i-- > 0;) {
    try {
      // IsAlive is asked right before the call, since an earlier handler in this loop may have
      // ended this one. A handler that throws is logged and counts as one that declined, so the
      // next gets its turn.
      if (handlers[i].IsAlive() && handlers[i]()) return;
    } catch (...) {
      Log::Exception();
    }
  }
  try {
    if (const Action<> handler = _defaultHandler.Get()) handler();
    else DefaultHandler();
  } catch (...) {
    Log::Exception();
  }
}

void EscapeHandler::DefaultHandler() {
  const auto info = Sys::Info();
  if (!info || !info->IsAndroidPlatform()) return;
  const auto channel = info->ChannelInfo();
  if (channel && channel->IsForeignChannel()) return GoogleEscape();
  SaveAll();
  LegacyFunctions::ShowClosingAdvertisement();
}

void EscapeHandler::GoogleEscape() {
  const auto manager = Pivra::Scene::GoBackManager();
  if (manager && manager->Peek(Pivra::Scene::Tag::Module)) return Pivra::Scene::GoBack();
  // A press at 10 s shows the toast. A second one at 12 s comes 2 seconds later and leaves the
  // app, while one at 13 s is too late and shows the toast again.
  if (SecondsSince(lastPressToLeave) > kToLeave) {
    // Noted before the toast, so that a toast that throws doesn't keep the second press from
    // leaving.
    lastPressToLeave = Clock::Seconds();
    return ShowToast();
  }
  SaveAll();
  Request::OpenProtocol("base/exit");
}

void EscapeHandler::ShowToast() {
  static std::shared_ptr<LMJsonDictionary> texts;
  // The texts are parsed once and kept. If the file yields no dictionary, the two built-in
  // wordings serve and the next toast tries the file again.
  if (!texts) {
    const auto file = BuiltIn::Load<TextAsset>("android_escape_toast");
    if (!file) throw NullReferenceException("There is no text resource \"android_escape_toast\".");
    const auto json = LMJson::DeserializeSafeMode(file->GetText());
    texts = json ? json->AsDictionary() : nullptr;
  }
  const Text language = Unicode::ToLower(Sys::Info()->Language());
  Text text = language == "zh" ? "再按一次退出" : "Press again to exit";
  if (texts) {
    // A language that the file lacks falls back to "en", which the file must therefore have.
    const auto known = texts->Get(language) ? texts->Get(language) : texts->Get("en");
    if (!known) throw NullReferenceException("\"android_escape_toast\" has no text for \"en\".");
    text = known->AsString();
  }
  Request::OpenProtocol("util/showToast", Value(Dictionary<Text, Value>{{"toastStr", text}, {"isForce", true}}));
}

void EscapeHandlingScript::ClickExit() {
  // Only accepted presses move _lastPress: of taps at 0, 0.5 and 0.8 seconds, the first and the
  // third go through.
  if (SecondsSince(_lastPress) < kBetweenPresses) return;
  _lastPress = Clock::Seconds();
  EscapeHandler::__Trigger__();
}

void EscapeHandlingScript::OnStart() {
  const auto group = Cheat::GetGroup(kCheatGroup);
  if (!group) return;
  // The button goes through ClickExit as the key does, so the same pause between presses holds for
  // it.
  _cheat = Cheat::Entry::Button("模拟设备返回键", {Ref<EscapeHandlingScript>(this), &EscapeHandlingScript::ClickExit});
  group->AddCheat(_cheat);
}
void EscapeHandlingScript::OnUpdate() {
  if (Input::IsKeyDown(Key::Escape)) ClickExit();
}
void EscapeHandlingScript::OnDestroy() {
  const auto group = _cheat ? Cheat::GetGroup(kCheatGroup, false) : nullptr;
  if (group) group->RemoveCheat(_cheat);
}

}  // namespace App::Main
