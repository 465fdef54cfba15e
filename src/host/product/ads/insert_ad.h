#pragma once

#include "engine/tasks/cancellation.h"

namespace Lumora::Nimbra::Product {

/// An ad that takes the whole screen for a while.
class InsertAD {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<InsertAD>& Instance();
  PROPERTY bool IsAbleToShow() const;  ///< Whether the shell has an ad ready.
  void Show() { Show(false); }
  void Show(bool withLoading);
  void ShowOld();
  /// Shows the ad in the first frame that has time to spare, after `waitTime` seconds at the latest. 0 sets no limit.
  void ShowAsync(bool withLoading, Engine::CancelToken token, float waitTime);
};

/// The older name of `InsertAD`.
class NativeAD {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<NativeAD>& Instance();
  void Show() { InsertAD::Instance()->Show(); }
};

}  // namespace Lumora::Nimbra::Product
