/*
 * Holds the extension methods that need more than `Add` or `Take`: one clears the relays of an
 * object, the others hand their arguments to `UIEventHandleManager`.
 */
#include "host/hotcode/relays/scene_object_relay_extensions.h"

namespace Brannock {

void SceneObjectRelayExtensions::UnHandleAllMonoEvents(Object obj) {
  if (!obj) return;
  // Clears the listeners of every party, not just the caller's. The relays stay attached, so later
  // `Handle` calls find them again.
  for (const auto& relay : obj->GetComponents<MonoEventHandler>()) relay->UnHandleAll();
}

void SceneObjectRelayExtensions::HandleUIEvent(Object obj, const UIEventHandleDataPtr& data) {
  UIEventHandleManager::RegisterHandler(obj, data);
}
void SceneObjectRelayExtensions::HandleUIEvents(Object obj, const std::vector<UIEventHandleDataPtr>& dataList) {
  UIEventHandleManager::RegisterHandlers(obj, dataList);
}
void SceneObjectRelayExtensions::UnHandleUIEvent(Object obj, const UIEventHandleDataPtr& data) {
  UIEventHandleManager::UnRegisterHandler(obj, data);
}
void SceneObjectRelayExtensions::UnHandleUIEvents(Object obj, const std::vector<UIEventHandleDataPtr>& dataList) {
  UIEventHandleManager::UnRegisterHandlers(obj, dataList);
}

}  // namespace Brannock
