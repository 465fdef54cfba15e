#pragma once

#include "engine/content/data_asset.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

/// Tells a `ScrollPanel` how many items there are, and fills the object that shows one of them. Games derive their own:
///
///     class Songs : ScrollDataSourceBase {
///       public override int DataLength => songs.Count;
///       public override void SetData(SceneObject scrollItem, int index) =>
///         scrollItem.GetComponent<Label>().Text = songs[index].title;
///     }
class ScrollDataSourceBase : public Engine::DataAsset {
  REFLECT()
 public:
  float itemSize = 0;  ///< The size of one item along the way of scrolling, in units of the panel's container.
  std::shared_ptr<Engine::SceneObject> templatePrefab;  ///< What the panel copies for each item that it shows.

  PROPERTY virtual int32_t DataLength() const = 0;
  /// Called whenever `scrollItem` is placed anew, even when it shows this index already.
  virtual void SetData(const Engine::Ref<Engine::SceneObject>& scrollItem, int32_t index) = 0;
};

/// A data source made of two callbacks.
class ScrollDataSource : public ScrollDataSourceBase {
  REFLECT()
 public:
  PROPERTY int32_t DataLength() const override;  ///< 1 when no callback tells it.
  void SetData(const Engine::Ref<Engine::SceneObject>& scrollItem, int32_t index) override;
  void SetScrollData(Engine::Delegate<int32_t()> dataLengthFunc,
                     Engine::Action<Engine::Ref<Engine::SceneObject>, int32_t> setDataAction);

 private:
  HIDDEN Engine::Delegate<int32_t()> _dataLengthFunc;
  HIDDEN Engine::Action<Engine::Ref<Engine::SceneObject>, int32_t> _setDataAction;
};

}  // namespace Lumora::Nimbra::Interaction
