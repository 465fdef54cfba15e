#pragma once

#include <mutex>
#include <unordered_map>

#include <curl/curl.h>

#include "engine/core/delegate.h"

namespace Engine {

/// The one thread on which all transfers run, and which keeps their connections. Not for use outside this folder.
class Network {
 public:
  static Network& Get();

  void Post(Action<> action);  ///< From any thread; runs on this one, in order.

  // On this thread only.
  /// Starts a transfer. `onEnd` also keeps what the transfer needs, and is dropped at its end.
  void Add(CURL* transfer, Action<CURLcode> onEnd);
  void Remove(CURL* transfer);  ///< Ends a transfer without calling `onEnd`. Does nothing after its end.

 private:
  Network();
  [[noreturn]] void Run();
  void SetUp();
  void RunPosted();
  void EndFinished();
  void Sleep();

  CURLM* _loop = nullptr;
  std::unordered_map<CURL*, Action<CURLcode>> _running;
  std::mutex _mutex;
  std::vector<Action<>> _posted;
  bool _isAsleep = false;
};

}  // namespace Engine
