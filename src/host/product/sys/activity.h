#pragma once

#include "engine/native/native.h"

namespace Pivra::Impl::Sys::Info {

/// Answers to `Activity::CheckSelfPermission`.
struct PackageManager {
  REFLECT()
  static constexpr int32_t PERMISSION_GRANTED = 0;
  static constexpr int32_t PERMISSION_DENIED = -1;
};

/// The app as the device's system knows it: its permissions, and other apps' screens. What the shell can't do is a
/// `NativeException`.
///
///     if (Activity::CheckSelfPermission(camera) != PackageManager::PERMISSION_GRANTED) {
///       Activity::RequestPermission(camera, 7);
///     }
///
/// Old systems grant everything when the app is installed.
class Activity {
  REFLECT()
 public:
  PROPERTY static Engine::NativeObjectPtr CurrentActivity();
  static void SetCurrentActivity(Engine::NativeObjectPtr value);

  static void RunOnUiThread(const Engine::Action<>& action);
  static int32_t CheckSelfPermission(const Engine::Text& permission);
  static void RequestPermission(const Engine::Text& permission, int32_t requestCode);
  /// Asks the user for the permissions that aren't granted yet.
  static void RequestPermissions(const Engine::Array<Engine::Text>& permissions, int32_t requestCode);
  static bool ShouldShowRequestPermissionRationale(const Engine::Text& permission);
  static void BackPressed();
  /// Opens a screen of the system or of another app. An error is only written to the console.
  static void StartActivity(const Engine::Text& action);
  static void StartActivityForResult(const Engine::Text& action, int32_t requestCode);
};

}  // namespace Pivra::Impl::Sys::Info
