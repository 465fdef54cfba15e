/*
 * Loads the inspector's template, keeps a hidden copy of it across scene loads and adds a cheat
 * button that shows it. A second call returns early once _manager is set.
 */
#include "host/diagnostics/pages/inspector_initializer.h"

#include "engine/content/built_in.h"
#include "host/diagnostics/panel/object_inspector.h"
#include "host/services/cheat/cheat.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"

namespace App::Main {

using namespace Engine;
using Lumora::Nimbra::Debugging::ObjectInspector;
using Pivra::Cheat;

void InspectorInitializer::Initialize() {
  if (_manager || !Pivra::Device::IsDebugBuild()) return;
  const auto made = BuiltIn::Load<SceneObject>("ObjectInspector/ObjectInspector");
  if (!made) return Pivra::Log::Warning("The inspector manager wasn't found.");
  const Ref<SceneObject> inspector = made->Copy();
  inspector->KeepAcrossLoads();
  inspector->SetActive(false);
  _manager = inspector->GetComponent<ObjectInspector>();
  // Without the group there is no button, but the copy and _manager remain.
  if (const auto group = Cheat::GetGroup("NIMBRA")) {
    group->AddCheat(Cheat::Entry::Button("层级检视器", [] {
      // The cheat panel is hidden after the inspector is shown, so that the two don't overlap.
      _manager->Show();
      Cheat::Hide();
    }));
  }
}

}  // namespace App::Main
