#pragma once

#include <atomic>
#include <mutex>

#include "engine/native/native.h"

/// Stands in for the native shell that a device has around the app. It does what a plain shell does: ends the splash,
/// carries requests to the maker's servers, keeps the key chain, and tells what the machine knows. It has no ads, no
/// accounts and no shops, and says so.
///
///     auto shell = std::make_shared<Shell::DeviceShell>();
///     shell->SetRecorder([](const Text& line) { std::cout << line.View() << '\n'; });
///     Native::Install(shell);
///
/// Tests can set the answers. A call with such an answer does nothing else:
///
///     shell->Run("reply business/isInspireOpen true");
///     shell->Run("send END_SPLASH");
namespace Shell {

class DeviceShell : public Engine::Native::IShell, public std::enable_shared_from_this<DeviceShell> {
 public:
  Engine::NativeObjectPtr FindClass(const Engine::Text& name) override;
  Engine::NativeObjectPtr Activity() override;

  /// Sets a function that gets a line of JSON for every call, on the thread of the call. Secrets are masked.
  void SetRecorder(Engine::Action<Engine::Text> recorder);

  /// Runs one of these commands. A text may stand without quotes in place of JSON. Anything else is an
  /// `ArgumentException`.
  ///
  ///     reply NAME [JSON]      a method gives this, or nothing; a path succeeds with it
  ///     refuse PATH            a path fails
  ///     raw PATH [TEXT]        a path answers exactly this, however wrong
  ///     forget                 everything is answered as at first
  ///     send MESSAGE [JSON]    a message to the app
  void Run(std::string_view command);

 private:
  class Target;

  Engine::Value Call(const Target& target, const Engine::Text& method, const Engine::Array<Engine::Value>& arguments);
  Engine::Text OpenProtocol(std::string_view url);
  void Record(const Engine::Text& line);

  std::mutex _mutex;
  Engine::Action<Engine::Text> _recorder;
  Engine::Dictionary<Engine::Text, Engine::Text> _replies;  // as JSON, by method; whole, by path
};

}  // namespace Shell
