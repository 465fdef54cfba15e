#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

/// Reports events, durations and page views to the maker's own service. The first value that is absent ends the list of
/// an event's values.
class TalvaneAnalytics {
  REFLECT()
 public:
  HIDDEN TalvaneAnalytics();  ///< For `Analytics`, which never lets go of it: it listens to the app's pauses.

  void Event(const Engine::Text& str1, const Engine::Text& str2 = nullptr, const Engine::Text& str3 = nullptr,
             const Engine::Text& str4 = nullptr);
  void StartEvent(const Engine::Text& str1, const Engine::Text& str2 = nullptr, const Engine::Text& str3 = nullptr);
  void EndEvent(const Engine::Text& str1);
  void EndEvent(const Engine::Text& str1, const Engine::Text& str2, const Engine::Text& str3);
  void StartTrackMapAnd(const Engine::Text& str1, const Engine::Text& json, const Engine::Text& value = nullptr);
  MARK(Obsolete)
  void StartTrackMapIOS(const Engine::Text& str1, const Engine::Text& appKey, const Engine::Text& value) const;

  /// Reports that a view is shown. It never fails. The last view that was reported without an element is reported again
  /// when the app comes back from the background.
  void ActivateView(const Engine::Text& sceneName, const Engine::Text& elementName = nullptr);
  void ReSubmitActivateView();

 private:
  HIDDEN void OnApplicationPause(bool paused);

  Engine::Text _lastView;
};

}  // namespace Lumora::Nimbra::Product
