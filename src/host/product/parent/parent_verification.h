#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Product {

/// Asks a question that only an adult can answer, before the app shows something for adults. The native shell asks it,
/// and its answer leads to one of the two callbacks.
///
///     ParentVerification::Show(ParentVerification::Type::ParentVerify, OpenShop, nullptr);
///
/// Only one question is shown at a time: a second one is cancelled at once. It stays until the shell answers. Only the
/// answer "1", sent after the question was shown, counts as passed. Use it on the main thread only.
class ParentVerification {
  REFLECT()
 public:
  enum class Type { ParentVerify = 1, ParentCenterVerify, WifiVerify, KidVerify, WelcomeRe, WifiVerifyNoSound };

  PROPERTY static bool IsVerifyShown() { return _isVerifyShown; }
  static void SetIsVerifyShown(bool value) { _isVerifyShown = value; }

  static void Show(Type type, const Engine::Action<>& onComplete, const Engine::Action<>& onCancel);
  static void ShowNativeVerify(int32_t type);  ///< Shows the shell's question without waiting for the answer.
  MARK(HandleNativeMessage("VERIFY_CALLBACK")) static void VerifyCallbackNative(const Engine::Text& answer);
  static void VerifyCallback(bool success);

 private:
  HIDDEN inline static bool _isVerifyShown = false;
  HIDDEN inline static uint64_t _lastMessageBefore = 0;  // the shell's latest when the gate was shown
  HIDDEN inline static Engine::Action<> _onComplete;
  HIDDEN inline static Engine::Action<> _onCancel;
};

}  // namespace Lumora::Nimbra::Product
