#include "host/product/sys/activity.h"

#include "engine/core/console.h"

namespace Pivra::Impl::Sys::Info {

using namespace Engine;

namespace {

/// The first system that asks for permissions while an app runs.
constexpr int32_t kFirstLevelThatAsks = 23;

NativeObjectPtr& Current() {
  static auto& activity = *new NativeObjectPtr();
  if (!activity && Native::HasShell()) activity = Native::Activity();
  return activity;
}

bool AsksForPermissions() {
  if (!Native::HasShell()) return false;
  static const auto level = Native::Activity()->Call("getSystemLevel").As<int32_t>();
  return level >= kFirstLevelThatAsks;
}

Value Call(const Text& method, const Array<Value>& arguments = {}) {
  if (!Current()) throw NativeException("The app runs without a native shell.");
  return Current()->Call(method, arguments);
}

}  // namespace

NativeObjectPtr Activity::CurrentActivity() { return Current(); }
void Activity::SetCurrentActivity(NativeObjectPtr value) { Current() = std::move(value); }

void Activity::RunOnUiThread(const Action<>& action) {
  if (Native::HasShell()) Call("runOnUiThread", {action});
}

int32_t Activity::CheckSelfPermission(const Text& permission) {
  if (!AsksForPermissions()) return PackageManager::PERMISSION_GRANTED;
  return Call("checkSelfPermission", {permission}).As<int32_t>();
}

void Activity::RequestPermission(const Text& permission, int32_t requestCode) {
  RequestPermissions({permission}, requestCode);
}

void Activity::RequestPermissions(const Array<Text>& permissions, int32_t requestCode) {
  if (!AsksForPermissions()) return;
  std::vector<Text> missing;
  for (const Text& permission : permissions) {
    if (CheckSelfPermission(permission) != PackageManager::PERMISSION_GRANTED) missing.push_back(permission);
  }
  if (!missing.empty()) Call("requestPermissions", {Array<Text>(std::span<const Text>(missing)), requestCode});
}

bool Activity::ShouldShowRequestPermissionRationale(const Text& permission) {
  return AsksForPermissions() && Call("shouldShowRequestPermissionRationale", {permission}).As<bool>();
}

void Activity::BackPressed() { Call("onBackPressed"); }

void Activity::StartActivity(const Text& action) {
  try {
    Call("startActivity", {action});
  } catch (const Exception& error) {
    Console::Error(error.ToText());
  }
}

void Activity::StartActivityForResult(const Text& action, int32_t requestCode) {
  Call("startActivityForResult", {action, requestCode});
}

}  // namespace Pivra::Impl::Sys::Info
