/*
 * Answers a panel's questions about its items, either through two callbacks or through a class in
 * hot code. Each call first checks that its target is still alive, so a panel can outlast the code
 * that supplied the data.
 */
#include "host/interaction/scrolling/scroll_data_source.h"

#include "engine/hot/scene_adaptors.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

int32_t ScrollDataSource::DataLength() const {
  return _dataLengthFunc && _dataLengthFunc.IsAlive() ? _dataLengthFunc() : 1;
}

void ScrollDataSource::SetData(const Ref<SceneObject>& scrollItem, int32_t index) {
  // Without a living callback the object keeps whatever it showed before.
  if (_setDataAction && _setDataAction.IsAlive()) _setDataAction(scrollItem, index);
}

void ScrollDataSource::SetScrollData(Delegate<int32_t()> dataLengthFunc,
                                     Action<Ref<SceneObject>, int32_t> setDataAction) {
  // Both callbacks are replaced together; an empty one drops its predecessor.
  _dataLengthFunc = std::move(dataLengthFunc);
  _setDataAction = std::move(setDataAction);
}

namespace {

/// A data source whose class is hot code. It is empty once its domain has gone.
class DataSourceAdaptor final : public Hot::DataAssetAdaptor<ScrollDataSourceBase> {
 public:
  int32_t DataLength() const override { return IsAlive() ? Ask<int32_t>("get_DataLength") : 0; }
  void SetData(const Ref<SceneObject>& scrollItem, int32_t index) override {
    // Dropped silently once the domain has gone, in step with the length of 0.
    if (IsAlive()) Ask("SetData", scrollItem, index);
  }
};
const Hot::CommonAdaptor dataSourceAdaptor(Hot::AdaptorKind::Of<DataSourceAdaptor, ScrollDataSourceBase>());

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
