#pragma once

#include "host/diagnostics/automation/vantor_manager.h"

namespace App::Main {

/// Opens the app to the UI automation when its package holds "airtest.json", and has the tool's commands press the buttons
/// of `Cheat`. Everybody on the network can connect then, so no package for the public has this file.
class AirTest {
  REFLECT()
 public:
  static void Startup();
  /// Starts the server whether the file is there or not. With `force` a running one is replaced.
  static void Initialize(bool force);
  /// Without an argument it presses the button, otherwise it gives the entry this value.
  static void OnCommandReceived(const Engine::Text& groupName, const Engine::Text& buttonName, const Engine::Text& arg);

 private:
  inline static Engine::Ref<Vantor::VantorManager> instance;
};

}  // namespace App::Main
