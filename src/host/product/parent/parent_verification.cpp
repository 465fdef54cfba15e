#include "host/product/parent/parent_verification.h"

#include "engine/native/native.h"
#include "host/product/native/open_protocol.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

void ParentVerification::Show(Type type, const Action<>& onComplete, const Action<>& onCancel) {
  if (_isVerifyShown) {
    if (onCancel) onCancel();
    return;
  }
  _lastMessageBefore = Native::SentMessages();
  ShowNativeVerify(static_cast<int32_t>(type));
  // Only now, so that a request that throws leaves nothing behind which a stray answer could run.
  _onComplete = onComplete;
  _onCancel = onCancel;
  _isVerifyShown = true;
}

void ParentVerification::ShowNativeVerify(int32_t type) {
  OpenProtocol::Invoke("lumora://business/showVerify", Dictionary<Text, Value>{{"kind", type}, {"place", "0"}});
}

void ParentVerification::VerifyCallbackNative(const Text& answer) {
  // A second answer to the gate before this one must not open it.
  const uint64_t message = Native::CurrentMessage();
  if (message && message <= _lastMessageBefore) return;
  VerifyCallback(answer == "1");
}

void ParentVerification::VerifyCallback(bool success) {
  _isVerifyShown = false;
  const Action<> onComplete = std::exchange(_onComplete, nullptr);
  const Action<> onCancel = std::exchange(_onCancel, nullptr);
  if (const Action<>& callback = success ? onComplete : onCancel) callback();
}

}  // namespace Lumora::Nimbra::Product
