#include "host/hotcode/designer_data/s_entity_ref.h"

#include "host/base/callbacks/destroyable.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/domains/il_reflect_cache.h"

namespace Brannock {

void SEntityRef::BreakRef(const Engine::Ref<Engine::SceneObject>& go, bool destroyRefScriptImmediately) {
  for (const auto& entity : go->GetComponentsInChildren<SEntityRef>()) {
    if (destroyRefScriptImmediately) Engine::Destroy(entity);
    else entity->SetTarget(nullptr);
  }
}

void SEntityRef::OnDestroy() {
  const Engine::Value target = std::exchange(_target, {});
  if (HalvUtil::CheckObjectDestroyed(target)) return;
  const auto shell = target.Or(IObjectShellPtr());
  if (shell) ILReflectCache::Invoke(shell->Type(), shell, "Dispose");
  else target.As<Lumora::Corla::IDestroyablePtr>()->Dispose();
}

}  // namespace Brannock
