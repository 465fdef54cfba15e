#pragma once

#include "engine/scene/scene_object.h"
#include "engine/tasks/cancellation.h"

namespace Lumora::Nimbra::Product {

enum class ADPosition { NONE, TOP_LEFT, TOP_CENTER, TOP_RIGHT, BOTTOM_LEFT, BOTTOM_CENTER, BOTTOM_RIGHT };

/// A strip that the native shell lays over the app. It comes with the first frame that has time to spare, after one and
/// a half seconds at the latest, unless another `Show` or a `Hide` comes before it.
///
/// `IsShown` tells what is wanted. A suppressed banner remembers that, and comes when it may.
class BannerAD {
  REFLECT()
 public:
  HIDDEN BannerAD() = default;  ///< For `Ads`, which never lets go of it: a waiting banner needs it.

  void Show(ADPosition position);
  Engine::Task<> ShowAsync(ADPosition position);
  void ShowCallback(const Engine::Action<bool>& onShown, ADPosition position);
  /// Without `changeFlag`, `IsShown` stays what it is.
  Engine::Task<> Show(ADPosition position, bool changeFlag);
  void Hide() { Hide(true); }
  void Hide(bool changeFlag);
  /// One that is on the screen already stays there.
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
