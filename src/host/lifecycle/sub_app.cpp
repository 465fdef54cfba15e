/*
 * Builds the record of a sub-app and answers questions about its id and entries. The constructor
 * copies the global stage handlers, so AddStageHandler extends this record's list only. Unloading
 * is handed to SubAppSystem.
 */
#include "host/lifecycle/sub_app.h"

#include <algorithm>

#include "engine/core/unicode.h"
#include "host/base/config/corla_cfg.h"
#include "host/lifecycle/sub_app_system.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using Pivra::Cast;

SubApp::SubApp(const Text& id, SubAppLaunchMode launchMode, const SubAppLaunchArgsPtr& launchArgs,
               const SubAppVersionInfoPtr& versionInfo) {
  if (id.IsEmpty()) throw ArgumentNullException("id");
  if (!launchArgs) throw ArgumentNullException("launchArgs");
  _id = id;
  _launchMode = launchMode;
  _launchArgs = launchArgs;
  _ioc = std::make_shared<Pellix>();
  _caster = Cast::Get(id, true);
  _versionInfo = versionInfo;
  _stageHandlers = SubAppSystem::GlobalStageHandlers();
}

bool SubApp::IsRoot(const Text& id) {
  const auto configuration = CorlaCfg::App();
  const bool isStandalone = configuration["project_code"] == "x";
  // The configured code_name counts only when project_code is "x"; otherwise just the two fixed
  // ids are roots.
  return id == "main" || id == "__dev__" || (isStandalone && id == configuration["code_name"]);
}

SubAppEntryDataPtr SubApp::GetEntry(const Text& resKey) const {
  const auto& entries = _launchArgs->Entries;
  for (const auto& entry : entries) {
    if (!entry) continue;  // the file or hot code may have left one out
    // With a blank key, the entries null, A, B give A.
    if (resKey.IsBlank() || Unicode::EqualsIgnoreCase(resKey, entry->resKey)) return entry;
  }
  return nullptr;
}

void SubApp::AddStageHandler(const ISubAppStageHandlerPtr& handler) {
  if (!handler) throw ArgumentNullException("handler");
  if (std::ranges::find(_stageHandlers, handler) == _stageHandlers.end()) _stageHandlers.push_back(handler);
}

// The record must already be owned by a shared_ptr, or shared_from_this throws.
Task<> SubApp::UnloadAsync() { return SubAppSystem::UnloadAsync(shared_from_this()); }

}  // namespace App::Main
