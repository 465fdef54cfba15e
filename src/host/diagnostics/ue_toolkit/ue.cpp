/*
 * Decides by the project code whether this is a build for testing with people, keeps the questions
 * for it, and leads to the sub-app that asks them. Startup hands over the questions and shows the
 * statistics; until then Config gives a stand-by text. GoToReviewScene counts the end of the game
 * and then starts the sub-app.
 */
#include "host/diagnostics/ue_toolkit/ue.h"

#include "engine/core/unicode.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/base/package/scene_file_ending.h"
#include "host/diagnostics/ue_toolkit/statistics.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/simple_scene_switch_animation.h"

namespace Lumora::Nimbra::UEToolkit {

using namespace ::App::Main;
using namespace Engine;

std::shared_ptr<Config> Config::LoadFromJson(const Text& jsonStr) {
  const auto json = Corla::LMJson::DeserializeSafeMode(jsonStr);
  // Valid JSON isn't enough: a list such as ["Was it fun?"] gives none, too.
  return json && json->IsDictionary() ? json->To<std::shared_ptr<Config>>() : nullptr;
}

bool UE::Enabled() { return Unicode::EqualsIgnoreCase(Corla::CorlaCfg::App().GetString("project_code"), "ue"); }

std::shared_ptr<Config> UE::Config() {
  if (!Enabled()) return nullptr;
  if (_config) return _config;
  constexpr const char* kMissing = "资源加载失败";
  // Made anew for each call and not kept in `_config`, so that a later Startup can still set the
  // real one.
  auto config = std::make_shared<UEToolkit::Config>();
  config->title = kMissing;
  config->questions = {kMissing};
  return config;
}

void UE::Startup(const std::shared_ptr<UEToolkit::Config>& config) {
  // The exchange comes first, so even a call in another build uses up the only start.
  if (std::exchange(_initialized, true) || !Enabled()) return;
  _config = config;
  StatisticsDisplay::Ins()->UpdateData();
}

void UE::DoEnd() { Statistics::Count("完成次数", Statistics::DisplayType::EntranceScene, false); }

// Nobody waits for the task: the caller goes on while the sub-app is still being prepared.
void UE::GoToReviewScene() { Forget(Review()); }

Task<> UE::Review() {
  DoEnd();
  const SubAppPtr questions = co_await SubAppSystem::CreateAsync(SUBAPP_ID, SubAppLaunchMode::Single);
  if (!questions) throw InvalidOperationException("The sub-app with the questions isn't installed.");
  const auto& entries = questions->LaunchArgs()->Entries;
  // The last entry is the one to open, index 2 of three for example. Without entries the key stays
  // as it is. It has to be set before StartupAsync.
  if (entries && entries.Length() > 0) questions->LaunchArgs()->EntryResKey = entries[entries.Length() - 1]->resKey;
  co_await questions->StartupAsync(std::make_shared<Pivra::Impl::Scene::Nimbra::SimpleSceneSwitchAnimation>());
}

// Keys that end in "_ue" and the scene file ending are passed over. If all do, or there are no
// entries, the result is null.
Text UEUtil::GetNormalSceneResKey(const Array<SubAppEntryDataPtr>& entries) {
  const std::string ending = "_ue" + std::string(Corla::kSceneFileEnding);
  for (const SubAppEntryDataPtr& entry : entries) {
    if (!entry->resKey.View().ends_with(ending)) return entry->resKey;
  }
  return nullptr;
}

}  // namespace Lumora::Nimbra::UEToolkit
