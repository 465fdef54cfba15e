/*
 * Runs the code that talks to the native shell against a shell whose replies are the input. One
 * Shell serves the whole process, and its `reply` is set anew before the checks. The same text
 * then comes in as a reply, as the parent gate's answer, as a server's message and as a native
 * callback.
 */
#include "engine/core/console.h"
#include "engine/native/native.h"
#include "host/product/native/legacy_functions.h"
#include "host/product/native/native_callback_interface.h"
#include "host/product/native/open_protocol.h"
#include "host/product/parent/parent_verification.h"
#include "host/product/server/lm_server_data_request.h"
#include "host/product/sys/basic_channel_info.h"
#include "support/fuzzing.h"

using namespace Engine;
using namespace Lumora::Nimbra::Product;

namespace {

/// Answers every path with the same text, and notes the key under which a server's answer is expected.
class Shell : public Native::IShell, public NativeObject, public std::enable_shared_from_this<Shell> {
 public:
  // Classes and the activity are this same object, so calls on them end up in `Call` below.
  NativeObjectPtr FindClass(const Text&) override { return shared_from_this(); }
  NativeObjectPtr Activity() override { return shared_from_this(); }
  Value Call(const Text& method, const Array<Value>& arguments) override {
    if (method != "openProtocol") return reply;
    const std::string url = arguments[0].As<Text>().String();
    const size_t start = url.find("callback_key\":\"");
    if (start == url.npos) return reply;
    // The text searched for has 15 characters, so the key is the 36 characters after it.
    key = url.substr(start + 15, 36);
    return R"({"Status":1})";
  }

  Text reply;
  std::string key;
};

void CheckGate(const Text& answer) {
  int passed = 0, cancelled = 0;
  Try([&] {
    ParentVerification::Show(ParentVerification::Type::ParentVerify, [&] { ++passed; }, [&] { ++cancelled; });
  });
  Require(passed == 0, "the gate has opened by a reply");
  const bool isOpen = ParentVerification::IsVerifyShown();
  ParentVerification::VerifyCallbackNative(answer);
  // The second, equal answer must change nothing: the counts below allow one callback in total.
  ParentVerification::VerifyCallbackNative(answer);
  Require(passed == (isOpen && answer == "1"), "the gate has opened by mistake");
  // As numbers, true is 1 and false is 0. A gate that was shown must have run exactly one of the
  // two callbacks, and one that wasn't shown neither.
  Require(passed + cancelled == isOpen, "a callback is lost");
}

/// "$" in the answer stands for the request's key.
void CheckServerRequest(Shell& shell, std::string_view answer) {
  int called = 0;
  const auto request = LMServerDataRequest::Get(
      "https://maker.test", "entry", [&](const Lumora::Corla::LMJsonObjectPtr&) { ++called; },
      [&](const LMServerRequestFailInfo&) { ++called; }, nullptr, 10, {});
  std::string message;
  // With the key K, the answer "a$b$" becomes "aKbK". This lets an input hit the pending request
  // without knowing its key.
  for (char c : answer) message += c == '$' ? shell.key : std::string(1, c);
  LMServerDataRequest::HandleMessageCallback(message);
  LMServerDataRequest::HandleMessageCallback(message);
  // Both callbacks count into `called`, so it must be 0 while the request is pending and 1 once it
  // is done, although the message came twice.
  Require(called == request->IsDone(), "a request has another number of answers");
  // The callbacks refer to `called`, which is gone after this function, so the request must not
  // stay pending.
  request->Abort();
}

}  // namespace

/// Whatever the native shell says, the app goes on, nobody passes the parent gate, and each request ends once.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  static const auto shell = [] {
    Console::SetOutput([](const Console::Line&) {});
    auto made = std::make_shared<Shell>();
    Native::Install(made);
    return made;
  }();
  const std::string_view said(data, size);
  shell->reply = said;
  CheckGate(said);
  CheckServerRequest(*shell, said);
  Try([&] { NativeCallbackInterface::OnNativeCallback(said); });
  static const Pivra::Impl::Sys::Info::BasicChannelInfo channel("A000");
  Try([] { channel.IsMainlandChannel(); });
  Try([] { LegacyFunctions::GetSDTotalSizeInMB(); });
  return 0;
}
