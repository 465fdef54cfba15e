#pragma once

#include <vector>

#include "engine/scene/component.h"

namespace Lumora::Nimbra::Interaction {

class ScrollPanel;

/// Moves a `ScrollPanel`: a finger does that, its glide afterwards, or the code of a game. Only a controller that is in
/// charge can move the panel.
class IScrollController {
  REFLECT(interface)
 public:
  virtual ~IScrollController() = default;
  PROPERTY virtual int32_t Priority() const = 0;  ///< The lower the number, the stronger the claim.
  virtual void SetScroll(const Engine::Ref<ScrollPanel>& scroll) = 0;  ///< The panel calls it at its start.
};
using IScrollControllerPtr = std::shared_ptr<IScrollController>;

/// Decides which controllers may move a panel: normally one, and whoever asks last among equals.
///
///     if (panel.ScrollManager.TryTakeControll(this)) panel.MoveScrollValue(this, 10);
///
/// Nobody tells a controller that another one has taken over. It sees that in `IsInCharge`.
class ScrollContrllerManager {
  REFLECT()
 public:
  /// Two classes whose controllers may be in charge together.
  struct CompatibleRule {
    REFLECT(struct)
    const Engine::TypeInfo* one = nullptr;
    const Engine::TypeInfo* other = nullptr;
  };
  const std::shared_ptr<std::vector<CompatibleRule>> CompatibleRules = std::make_shared<std::vector<CompatibleRule>>();

  PROPERTY int32_t CurrentControllerCount() const { return static_cast<int32_t>(_curControllers.size()); }
  bool IsInCharge(const IScrollControllerPtr& controller) const;
  /// Puts the controller in charge, and returns false when a stronger one is.
  bool TryTakeControll(const IScrollControllerPtr& controller);
  bool IsCompatibleWithCurrent(const IScrollControllerPtr& controller) const;
  void EndControll(const IScrollControllerPtr& controller);

 private:
  HIDDEN std::vector<IScrollControllerPtr> _curControllers;
};
using ScrollContrllerManagerPtr = std::shared_ptr<ScrollContrllerManager>;

}  // namespace Lumora::Nimbra::Interaction
