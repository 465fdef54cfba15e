#pragma once

#include "host/lifecycle/sub_app_version_info.h"

namespace App::Main {

/// Where the main sub-app is read from: the copy on the device, or the app package while there is none.
class MainSubAppFolder {
 public:
  static constexpr const char* FOLDER_NAME = "app-launch";
  static constexpr const char* SUBAPP_ID = "main";

  static Engine::Text ResourceRoot();
  static bool IsBuiltIn() { return _isBuiltIn; }
  static void SetIsBuiltIn(bool value) { _isBuiltIn = value; }
  static SubAppVersionInfoPtr Version();  ///< The version in the folder, even when the folder is incomplete.

 private:
  static inline bool _isBuiltIn = true;
};

}  // namespace App::Main
