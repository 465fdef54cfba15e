#pragma once

#include "host/lifecycle/sub_app_version_info.h"

namespace App::Main {

/// The folder of the sub-app that the app begins with: the copy on the device, or else the app package's.
class MainSubAppFolder {
 public:
  static constexpr const char* FOLDER_NAME = "app-launch";
  static constexpr const char* SUBAPP_ID = "main";

  /// Whether the app is one product. That lies in this folder then, and all other sub-apps only in the app package.
  static bool IsOfProduct();
  static Engine::Text Owner();  ///< The id of the sub-app that lies here: the product, or else "main".

  static Engine::Text ResourceRoot();
  static bool IsBuiltIn() { return _isBuiltIn; }
  static void SetIsBuiltIn(bool value) { _isBuiltIn = value; }
  static SubAppVersionInfoPtr Version();  ///< The version in the folder, even when the folder is incomplete.

 private:
  static inline bool _isBuiltIn = true;
};

}  // namespace App::Main
