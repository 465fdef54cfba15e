/*
 * Times a thousand requests from C# through OpenProtocol.Invoke against as many rounds of plain
 * JSON work. The C# source is compiled when the benchmark starts and loaded as a Guest, whose two
 * static methods return how many rounds succeeded. The Shell is installed before that and answers
 * with a fixed text, so the same reply is read on both sides.
 */
#include "compare.h"
#include "engine/hot/guest.h"
#include "engine/native/native.h"
#include "support/console_log.h"

/// A request to the native shell from C#, beside the mere writing and reading of its JSON in the same C#. The shell
/// answers at once.
namespace {

using namespace Engine;

constexpr int kRequests = 1000;

constexpr const char* kSource = R"(
  using System.Collections.Generic;
  using Lumora.Corla;
  using Lumora.Nimbra.Product;

  static class Asking {
    static readonly Dictionary<string, object> Payload = new Dictionary<string, object> {
      { "sceneid", "painter" }, { "isOpenNetworkValidation", true }, { "isOpenTrafficValidation", false } };

    public static int Invoke(int requests) {
      int answered = 0;
      for (int i = 0; i < requests; ++i) if (OpenProtocol.Invoke("business/isPlayInspireVideo", Payload).success) ++answered;
      return answered;
    }
    public static int WriteAndRead(int requests, string reply, string data) {
      int answered = 0;
      for (int i = 0; i < requests; ++i) {
        string json = LMJson.Serialize(Payload);
        if (json != null && LMJson.Deserialize(reply) != null && LMJson.Deserialize(data) != null) ++answered;
      }
      return answered;
    }
  })";

constexpr const char* kData = R"({"isLoaded":true,"place":"painter","reward":3})";
// Data is itself a string of JSON, kData with its quotes escaped, so a full reading takes two
// passes. That is why WriteAndRead gets both texts.
constexpr const char* kReply =
    R"({"Status":1,"Message":"","Data":"{\"isLoaded\":true,\"place\":\"painter\",\"reward\":3}"})";

// One object serves as class, as activity and as receiver of the calls. It has to be held by a
// shared_ptr, or shared_from_this throws.
struct Shell : Native::IShell, NativeObject, std::enable_shared_from_this<Shell> {
  NativeObjectPtr FindClass(const Text&) override { return shared_from_this(); }
  NativeObjectPtr Activity() override { return shared_from_this(); }
  Value Call(const Text&, const Array<Value>&) override { return reply; }
  Text reply = kReply;
};

void OpenProtocol(benchmark::State& state) {
  ConsoleLog::Register();
  Pivra::Log::GetLogger("openProtocol")->SetLogLevel(Pivra::Log::LogLevel::Error);
  Native::Install(std::make_shared<Shell>());
  Guest guest(CompileSource(kSource, "-target:library -optimize+ " + ReferenceOption()));
  const auto count = [&](const char* method, std::vector<Value> arguments) {
    // The guest returns the number of successes, so a single failed request out of the thousand is
    // enough to mark the measurement as an error.
    const int answered = guest.Call("Asking", method, std::move(arguments)).As<int32_t>();
    if (answered != kRequests) state.SkipWithError("Requests have failed.");
    return answered;
  };
  Compare(
      state, [&] { return count("Invoke", {kRequests}); },
      [&] { return count("WriteAndRead", {kRequests, kReply, kData}); });
}
BENCHMARK(OpenProtocol)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
