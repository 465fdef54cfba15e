#pragma once

#include "engine/core/reflect.h"
#include "engine/core/text.h"

namespace App::Main {

/// Lets a tester write another version into the installed main sub-app, to see what an update does with it.
class SubAppVersionModifier {
  REFLECT()
 public:
  static void Init();  ///< Adds it to the cheats. For debug builds.
  static void DoModify();
  static void DoModify(const Engine::Text& version);
  static void ShowToast(const Engine::Text& message);
};

}  // namespace App::Main
