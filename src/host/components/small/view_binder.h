#pragma once

#include "engine/scene/component.h"
#include "engine/timeline/director.h"

namespace App::Common {

/// Tells a game's code when its view is destroyed, and holds what the back key does while the view is open. To have it
/// asked, the game registers it: `EscapeHandler.RegisterHandler(binder.OnKeyboardBack)`.
class ViewBinder : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) Engine::Action<> OnViewDestroy;
  MARK(Unsaved) Engine::Delegate<bool()> OnKeyEventBack;  ///< Returns true when it has dealt with the key.

  bool OnKeyboardBack() const { return OnKeyEventBack && OnKeyEventBack.IsAlive() && OnKeyEventBack(); }

 protected:
  void OnDestroy() override {
    if (OnViewDestroy && OnViewDestroy.IsAlive()) OnViewDestroy();
  }
};

/// Tells a game's code of the markers that the director beside it passes.
class SequenceNotifier : public Engine::Component, public Engine::ITimelineReceiver {
  REFLECT()
 public:
  PROPERTY Engine::Ref<Engine::Director> director() const { return _director; }
  /// Gets the node of the marker's track, the marker, and the director.
  MARK(Unsaved)
  Engine::Action<Engine::TimelineNodePtr, Engine::TimelineMarkerPtr, Engine::Ref<Engine::Object>> OnSequenceNotify;

  void OnNotify(const Engine::TimelineNodePtr& origin, const Engine::TimelineMarkerPtr& notification,
                const Engine::Ref<Engine::Object>& context) override {
    if (OnSequenceNotify) OnSequenceNotify(origin, notification, context);
  }

 protected:
  void OnCreate() override;

 private:
  HIDDEN Engine::Ref<Engine::Director> _director;
};

}  // namespace App::Common
