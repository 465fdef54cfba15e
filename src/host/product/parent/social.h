#pragma once

#include "engine/native/native.h"

namespace Lumora::Nimbra::Product {

/// Shares a picture or an address in one of the social networks, through the native shell.
///
///     Social::DirectShare(Social::Platform::WEIXIN, "Look!", picture, "My painting", url, nullptr);
///
/// Without a callback, an error is shown to the user.
class Social {
  REFLECT()
 public:
  enum class Platform { SINA = 1, QZONE = 6, FACEBOOK = 10, TWITTER, WEIXIN = 22, WEIXIN_CIRCLE, QQ };
  /// Gets the network, the status and the error's message.
  using ShareDelegate = Engine::Action<Platform, int32_t, Engine::Text>;

  static constexpr int32_t SUCCESS = 200;

  /// What the shell tells the outcome to, on a thread of its own. The callback runs on the main thread.
  class AndroidShareListener : public Engine::NativeListener {
    REFLECT()
   public:
    explicit AndroidShareListener(ShareDelegate callback)
        : NativeListener("com.lumora.listeners.ShareListener"), _callback(std::move(callback)) {}
    void onShare(int32_t platform, int32_t stCode, const Engine::Text& errorMsg);

   private:
    ShareDelegate _callback;
  };

  static void DirectShare(Platform platform, const Engine::Text& text, const Engine::Text& imagePath,
                          const Engine::Text& title, const Engine::Text& targeturl, const ShareDelegate& callback);
  static void DirectShare(const Engine::Text& text, const Engine::Text& imagePath, const Engine::Text& title,
                          const Engine::Text& targeturl, int32_t platform,
                          const std::shared_ptr<AndroidShareListener>& listener);
  static void Run(const Engine::Action<>& action);  ///< Runs `action` on the thread of the shell's screens.
  static void DefaultShareCallbak(Platform platform, int32_t stCode, const Engine::Text& errorMsg);
  static void ShareCallback(Platform platform, int32_t stCode, const Engine::Text& errorMsg);

 private:
  inline static ShareDelegate _shareDelegate;
};

}  // namespace Lumora::Nimbra::Product
