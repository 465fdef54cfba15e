#pragma once

#include "host/interaction/scrolling/scroll_data_source.h"

namespace Lumora::Nimbra::Interaction {

/// Beside a `ScrollPanel` it gives the panel's `ScrollDataSource` its data.
///
///     list.GetComponent<ScrollAdapter>().SetScrollData(() => songs.Count, (item, index) => Show(item, songs[index]));
class ScrollAdapter : public Engine::Component {
  REFLECT()
 public:
  void SetScrollData(Engine::Delegate<int32_t()> dataLengthFunc,
                     Engine::Action<Engine::Ref<Engine::SceneObject>, int32_t> setDataAction);
};

}  // namespace Lumora::Nimbra::Interaction
