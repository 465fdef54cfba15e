#pragma once

#include "engine/core/reflect.h"

namespace Lumora::Nimbra::Product {

/// The native shell's screens for parents: their centre, the privacy agreement, the account, music videos.
class GameCenter {
  REFLECT()
 public:
  PROPERTY static bool CommonNeedShowParentCenter();  ///< Only where the app is published for the mainland alone.
  static void ShowParentCenter();
  PROPERTY static bool NeedShowPrivacyAgreement() { return true; }
  static void ShowPrivacyAgreement();
  static bool IsLogin();
  static bool CanShowMv();
  static void GoPlayMv();
};

}  // namespace Lumora::Nimbra::Product
