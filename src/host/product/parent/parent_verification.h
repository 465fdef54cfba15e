#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

/// The gate that only an adult gets through. The native shell asks; here its answer becomes one of two callbacks.
///
///     ParentVerification::Show(ParentVerification::Type::ParentVerify, OpenShop, nullptr);
///
/// Only one gate is open at a time, and another one is cancelled at once. It stays open until the shell answers, and
/// opens the way for nothing but the answer "1" that was sent after it was shown. For the main thread.
class ParentVerification {
  REFLECT()
 public:
  enum class Type { ParentVerify = 1, ParentCenterVerify, WifiVerify, KidVerify, WelcomeRe, WifiVerifyNoSound };

  PROPERTY static bool IsVerifyShown() { return _isVerifyShown; }
  static void SetIsVerifyShown(bool value) { _isVerifyShown = value; }

  static void Show(Type type, const Engine::Action<>& onComplete, const Engine::Action<>& onCancel);
  static void ShowNativeVerify(int32_t type);  ///< Only asks the shell.
  MARK(HandleNativeMessage("VERIFY_CALLBACK")) static void VerifyCallbackNative(const Engine::Text& answer);
  static void VerifyCallback(bool success);

 private:
  HIDDEN inline static bool _isVerifyShown = false;
  HIDDEN inline static uint64_t _lastMessageBefore = 0;  // the shell's latest when the gate was shown
  HIDDEN inline static Engine::Action<> _onComplete;
  HIDDEN inline static Engine::Action<> _onCancel;
};

}  // namespace Lumora::Nimbra::Product
