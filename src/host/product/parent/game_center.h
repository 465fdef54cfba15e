#pragma once

#include "engine/core/reflect.h"

namespace Lumora::Nimbra::Product {

/// Opens the native shell's screens for parents: their centre, the privacy agreement, the account and music videos.
class GameCenter {
  REFLECT()
 public:
  /// Whether the app shows the parents' centre. It does so only where it is published for the mainland alone.
  PROPERTY static bool CommonNeedShowParentCenter();
  static void ShowParentCenter();
  PROPERTY static bool NeedShowPrivacyAgreement() { return true; }
  static void ShowPrivacyAgreement();
  static bool IsLogin();
  static bool CanShowMv();
  static void GoPlayMv();
};

}  // namespace Lumora::Nimbra::Product
