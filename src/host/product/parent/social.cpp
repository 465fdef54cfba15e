/*
 * Hands a share request to the thread of the shell's screens and brings the outcome back to the
 * main thread. The first overload picks a callback, wraps it in a listener and passes it to the
 * second, which makes the native call. The listener then posts the result to the callback.
 */
#include "host/product/parent/social.h"

#include "engine/core/console.h"
#include "engine/tasks/main_thread.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/sys/activity.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Impl::Sys::Info::Activity;

void Social::AndroidShareListener::onShare(int32_t platform, int32_t stCode, const Text& errorMsg) {
  // Captures a copy of the callback instead of `this`, because the listener may be gone before the
  // task runs.
  MainThread::Post([callback = _callback, platform, stCode, errorMsg] {
    if (callback) callback(static_cast<Platform>(platform), stCode, errorMsg);
  });
}

void Social::DirectShare(Platform platform, const Text& text, const Text& imagePath, const Text& title,
                         const Text& targeturl, const ShareDelegate& callback) {
  Console::Info(fmt::format("platform = {}, text = {}, imagePath = {}, title = {}, targeturl = {}",
                            Value(platform).ToText(), text, imagePath, title, targeturl));
  // Without a shell nothing is shared, and the callback isn't called.
  if (!Native::HasShell()) return;
  const ShareDelegate outcome = callback ? callback : ShareDelegate(&DefaultShareCallbak);
  try {
    Run([=] {
      // The text comes first here, so this picks the overload with the listener and doesn't
      // recurse.
      DirectShare(text, imagePath, title, targeturl, static_cast<int32_t>(platform),
                  std::make_shared<AndroidShareListener>(outcome));
    });
  } catch (const NativeException& error) {
    Console::Error(error.Message());
  }
}

void Social::DirectShare(const Text& text, const Text& imagePath, const Text& title, const Text& targeturl,
                         int32_t platform, const std::shared_ptr<AndroidShareListener>& listener) {
  LegacyFunctions::CallStatic("directShare", {text, imagePath, title, targeturl, platform, listener});
}

void Social::Run(const Action<>& action) { Activity::RunOnUiThread(action); }

void Social::DefaultShareCallbak(Platform platform, int32_t stCode, const Text& errorMsg) {
  Console::Info(
      fmt::format("DefaultShareCallbak platform={} stCode={} errorMsg={}", Value(platform).ToText(), stCode, errorMsg));
  // 200 is success; any other code shows the shell's message as a toast.
  if (stCode == SUCCESS) Console::Info("分享成功");
  else LegacyFunctions::ShowToast(errorMsg);
}

void Social::ShareCallback(Platform platform, int32_t stCode, const Text& errorMsg) {
  if (_shareDelegate) _shareDelegate(platform, stCode, errorMsg);
}

}  // namespace Lumora::Nimbra::Product
