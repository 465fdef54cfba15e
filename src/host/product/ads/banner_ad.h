#pragma once

#include "engine/scene/scene_object.h"
#include "engine/tasks/cancellation.h"

namespace Lumora::Nimbra::Product {

enum class ADPosition { NONE, TOP_LEFT, TOP_CENTER, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_CENTER, BOTTOM_RIGHT };

/// A strip with an ad that the native shell lays over the app. It appears in the first frame that has time to spare,
/// after one and a half seconds at the latest. Another `Show` or a `Hide` before that cancels it.
///
/// `IsShown` tells whether the app wants the banner. A banner that is wanted while it is suppressed appears when that
/// ends.
class BannerAD {
  REFLECT()
 public:
  HIDDEN BannerAD() = default;  ///< For `Ads`, which never lets go of it: a waiting banner needs it.

  void Show(ADPosition position);
  Engine::Task<> ShowAsync(ADPosition position);
  void ShowCallback(const Engine::Action<bool>& onShown, ADPosition position);
  /// Shows the banner. Without `changeFlag`, `IsShown` doesn't change.
  Engine::Task<> Show(ADPosition position, bool changeFlag);
  void Hide() { Hide(true); }
  void Hide(bool changeFlag);
  /// Keeps the banner from appearing, or lets it appear again. A banner that is on the screen already stays there.
  void SuppressADFromShowing(bool enable);

  PROPERTY bool IsShown = false;
  PROPERTY bool IsSuppressed = false;

  // A strip at the top of the screen that stands for the banner, in debug builds and release-debug builds.
  void ShowPlacholder();
  void HidePlacholder();
  void InitCanvas();

 private:
  HIDDEN Engine::Task<> ShowThenTell(Engine::Action<bool> onShown, ADPosition position);

  ADPosition lastPosition = ADPosition::NONE;
  HIDDEN Engine::Ref<Engine::SceneObject> _canvas;
  HIDDEN Engine::CancelSource _pendingShow = nullptr;
};

}  // namespace Lumora::Nimbra::Product
