/*
 * Looks up texts through the one current ILocalizable, and shows the id itself when that is
 * missing or no longer alive.
 */
#include "host/launch/switching/localization.h"

#include "engine/core/stand_in.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/label.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Pivra::Log;

Text LocalizationManager::GetText(const Text& id, const Text& language) {
  if (_current && IsAlive(_current)) return _current->GetText(id, language);
  static bool isTold = false;
  // The flag is never reset, so the warning names only the first id that was asked for in vain.
  if (!std::exchange(isTold, true)) Log::Warning("There are no localized texts yet, so their ids show: " + id);
  return id;
}

void LocalizationManager::ClearUp() {
  // Emptied before Dispose, so that whoever asks for a text during the disposal gets the id.
  const ILocalizablePtr texts = std::exchange(_current, nullptr);
  if (texts && IsAlive(texts)) texts->Dispose();
}

void LocalizationText::OnStart() {
  if (const Ref<Label> label = Owner()->GetComponent<Label>()) label->SetText(LocalizationManager::GetText(_key));
}

const std::shared_ptr<PluginInitilizer>& PluginInitilizer::Instance() {
  if (!_instance) _instance = std::make_shared<PluginInitilizer>();
  return _instance;
}

}  // namespace App::Main
