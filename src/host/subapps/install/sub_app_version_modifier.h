#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace App::Main {

/// Lets a tester change the version of the installed main sub-app, to try out an update.
class SubAppVersionModifier {
  REFLECT()
 public:
  static void Init();  ///< Adds this to the cheats in debug builds.
  static void DoModify();
  static void DoModify(const Engine::Text& version);
  static void ShowToast(const Engine::Text& message);
};

}  // namespace App::Main
