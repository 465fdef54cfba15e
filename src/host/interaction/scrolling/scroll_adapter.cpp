/*
 * Passes a length callback and a fill callback on to the data source of the panel on the same
 * object. A missing panel is only logged, but an unsuitable source throws.
 */
#include "host/interaction/scrolling/scroll_adapter.h"

#include "engine/core/console.h"
#include "host/interaction/scrolling/scroll_panel.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void ScrollAdapter::SetScrollData(Delegate<int32_t()> dataLengthFunc, Action<Ref<SceneObject>, int32_t> setDataAction) {
  const Ref<ScrollPanel> panel = Owner()->GetComponent<ScrollPanel>();
  if (!panel) {
    Console::Error(fmt::format("ERROR! ScrollAdapter对应游戏物体上没有ScrollPanel组件！！{}", Name()));
    return;
  }
  const auto source = std::dynamic_pointer_cast<ScrollDataSource>(panel->DataSource());
  // The cast also yields null when the panel has no source.
  if (!source) throw NullReferenceException("The panel's data source is no ScrollDataSource.");
  source->SetScrollData(std::move(dataLengthFunc), std::move(setDataAction));
}

}  // namespace Lumora::Nimbra::Interaction
