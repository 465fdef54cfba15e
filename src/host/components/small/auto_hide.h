#pragma once

#include "engine/scene/component.h"

namespace Hotfix {

/// Deactivates its object a while after that has become active: each time anew.
class AutoHide : public Engine::Component {
  REFLECT()
 public:
  MARK(Label("多久隐藏")) float Time = 1;  ///< In seconds.

  void StartHide();  ///< Begins to wait anew.
  void StopHide();
  void Hide();

 protected:
  void OnEnable() override { StartHide(); }
};

/// Destroys its object after a while.
class AutoDestroy : public Engine::Component {
  REFLECT()
 public:
  MARK(Label("销毁时间")) float _time = 1;  ///< In seconds.

 protected:
  void OnStart() override;
};

}  // namespace Hotfix
