#pragma once

#include <optional>

#include "engine/core/event.h"
#include "engine/ui/ui_transform.h"
#include "host/interaction/scrolling/scroll_controller.h"
#include "host/interaction/scrolling/scroll_data_source.h"

namespace Lumora::Nimbra::Interaction {

/// Marks the objects that a `ScrollPanel` shows its items with.
class ScrollPanelItem : public Engine::Component {
  REFLECT(Requires(Engine.UiTransform))
 public:
  PROPERTY int32_t DataIndex = 0;  ///< Which item of the data source the object shows at present.
};

/// A list of any length that needs only as many objects as there is room for. Its own rectangle is the window; the
/// `container` below it carries the objects and moves. A data source fills them.
///
///     {"type": "Lumora.Nimbra.Interaction.ScrollPanel", "container": "#Songs/Content", "scrollMode": "Vertical",
///      "scrollDataSourceObject": "lists/songs"},
///     {"type": "Lumora.Nimbra.Interaction.ScrollPanelMouseController"}
///
///     panel.OnItemSelect += item => Play(songs[item.DataIndex]);
///
/// The scroll value is how far the container has moved. It runs from 0 upwards in a vertical list, and from 0 downwards in
/// a horizontal one. Controllers on the panel and below it change the value, see `IScrollController`.
class ScrollPanel : public Engine::Component {
  REFLECT(Requires(Engine.UiTransform))
 public:
  enum class ScrollMode { Horizontal, Vertical };
  enum class ScrollPivot { TopOrLeft, Center, BottomOrRight };
  enum class DataArrangeMode { Ascend, Descend };
  /// How an item is selected: by a tap, by pulling it out of the list sideways, or by a selector of the game.
  enum class ItemSelectionMode { Click, Drag, Custom };
  enum class CoordType { UI, World };  ///< Whether a value counts in the container's units or in those of the world.

  Engine::Event<Engine::Ref<ScrollPanelItem>> OnItemSelect;
  std::optional<float> initScrollVal;  ///< The scroll value to begin with, if it is set before the panel starts.

  PROPERTY const Engine::Ref<Engine::UiTransform>& Container() const { return container; }
  PROPERTY const std::shared_ptr<ScrollDataSourceBase>& DataSource() const;
  PROPERTY ScrollContrllerManagerPtr ScrollManager = std::make_shared<ScrollContrllerManager>();
  PROPERTY float ViewportSize = 0;  ///< The panel's width or height.
  /// While this is set, the panel moves back whatever leaves its range. A `ScrollPanelMouseController` clears it.
  PROPERTY bool HardLimitScrollRange = false;

  PROPERTY ScrollMode ScrollModeValue() const { return scrollMode; }
  void SetScrollModeValue(ScrollMode mode);
  PROPERTY ScrollPivot ScrollPivotValue() const { return scrollPivotMode; }
  void SetScrollPivotValue(ScrollPivot pivot);
  PROPERTY DataArrangeMode DataArrangeModeValue() const { return dataArrangeMode; }
  void SetDataArrangeModeValue(DataArrangeMode mode);
  PROPERTY bool IsInfiniteScroll() const { return isInfiniteScroll; }  ///< Whether the data repeats without an end.
  void SetIsInfiniteScroll(bool value) { isInfiniteScroll = value; }
  PROPERTY bool DoSnapPosition() const { return doSnapPosition; }  ///< Whether glides end at the edge of an item.
  void SetDoSnapPosition(bool value) { doSnapPosition = value; }
  /// How far the content can be pulled beyond its ends, as a part of the panel's size from 0 to 1.
  PROPERTY float ElasticRange() const { return elasticRange; }
  void SetElasticRange(float value);
  PROPERTY bool Elastic() const { return elasticRange > 0; }
  /// Setting it installs no selector; `ChangeItemSelectionMode` does.
  PROPERTY ItemSelectionMode ItemSelectionModeValue() const { return itemSelectionMode; }
  void SetItemSelectionModeValue(ItemSelectionMode mode) { itemSelectionMode = mode; }

  PROPERTY float ItemSize() const;
  PROPERTY int32_t ItemIndex() const;  ///< The index of the item at the panel's pivot.
  PROPERTY float CurrentScrollVal() const;
  PROPERTY float MinScrollVal() const { return isInfiniteScroll ? 0 : _minScrollVal; }
  PROPERTY float MaxScrollVal() const { return isInfiniteScroll ? 0 : _maxScrollVal; }
  /// The ends of the range; with `includeOtherFactors`, how far the content can be pulled beyond them.
  float GetMinScrollVal(bool includeOtherFactors = false) const;
  float GetMaxScrollVal(bool includeOtherFactors = false) const;
  int32_t GetScrollDirectionFlag() const;  ///< 1 for vertical panels and -1 for horizontal ones.

  float GetScrollValue(CoordType type = CoordType::UI) const;
  /// These two do nothing unless `controller` is in charge.
  void SetScrollValue(const IScrollControllerPtr& controller, float val, CoordType type = CoordType::UI);
  void MoveScrollValue(const IScrollControllerPtr& controller, float val, CoordType type = CoordType::UI);
  float ConvertWorld2UIValue(float v) const;
  float ConvertUI2WorldValue(float v) const;
  Engine::Vector2 ConvertWorld2UIValue(const Engine::Vector3& v) const;
  Engine::Vector3 ConvertUI2WorldValue(const Engine::Vector2& v) const;
  /// The nearest scroll value at which an item's edge lies at the panel's pivot.
  float GetSnappedUIValue(float originVal) const;

  /// Brings range and items in line with the panel's size and the data. The number of objects stays as it was.
  void ForceUpdate();
  void UpdateItemPositions();  ///< Within a data source's `SetData`, this waits for the next frame.
  void InvalidateScrollRange(MARK(Out) float& edgeOneSide, MARK(Out) float& edgeOtherSide);
  void RecalculateScrollOffset(float edgeOtherSide);

  /// Installs another selector. Throws for `Custom`, which needs a class.
  void ChangeItemSelectionMode(ItemSelectionMode mode);
  /// Installs a selector of this class in place of the present one.
  template <class T>
  void ChangeItemSelectionMode() {
    ChangeItemSelectionMode(Engine::TypeOf<T>());
  }
  void ChangeItemSelectionMode(const Engine::TypeInfo& type);
  void FireSelectEvent(const Engine::Ref<ScrollPanelItem>& item);  ///< For selectors: raises `OnItemSelect`.

 protected:
  void OnCreate() override;
  void OnStart() override;
  void OnLateUpdate() override;

 private:
  HIDDEN Engine::Vector2 Along(float value) const;
  HIDDEN float SizeOfPanel() const;
  HIDDEN void MakeItems();
  HIDDEN void PlaceAtStart(float edgeOtherSide);
  HIDDEN int32_t DataLength() const { return DataSource() ? _dataSource->DataLength() : 0; }

  MARK(Stored) Engine::Ref<Engine::UiTransform> container;
  MARK(Stored) ScrollMode scrollMode = ScrollMode::Horizontal;
  MARK(Stored) ScrollPivot scrollPivotMode = ScrollPivot::TopOrLeft;
  MARK(Stored) DataArrangeMode dataArrangeMode = DataArrangeMode::Ascend;
  MARK(Stored) bool isInfiniteScroll = false;
  MARK(Stored) bool doSnapPosition = false;
  MARK(Stored) float elasticRange = 0.2f;
  MARK(Stored) ItemSelectionMode itemSelectionMode = ItemSelectionMode::Click;
  MARK(Stored) std::shared_ptr<Engine::DataAsset> scrollDataSourceObject;

  HIDDEN mutable std::shared_ptr<ScrollDataSourceBase> _dataSource;  // once somebody has asked for it
  HIDDEN std::vector<Engine::Ref<ScrollPanelItem>> _items;
  HIDDEN Engine::Vector2 _movingVector;
  HIDDEN float _scrollPivot = 0;
  HIDDEN float _scrollOffset = 0;
  HIDDEN float _minScrollVal = 0;
  HIDDEN float _maxScrollVal = 0;
  HIDDEN bool _customItemSelectionModeSet = false;
  // What the items were last placed for.
  HIDDEN Engine::Vector2 _lastPosition;
  HIDDEN float _lastItemSize = 0;
  HIDDEN int32_t _lastDataLength = 0;
  HIDDEN bool _isFilling = false;   // while the data source sets an item
  HIDDEN bool _isOutdated = false;  // since the data source has asked for another update meanwhile
};

}  // namespace Lumora::Nimbra::Interaction
