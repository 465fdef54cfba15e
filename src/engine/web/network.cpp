#include "engine/web/network.h"

#include <thread>

#include "engine/core/guarded.h"
#include "engine/files/lasting_crypto.h"

namespace Engine {
namespace {

// Transfers beyond these wait for a connection.
constexpr long kMostConnections = 256;
constexpr long kMostConnectionsToOneHost = 64;

constexpr long kKeptConnections = 32;

}  // namespace

Network& Network::Get() {
  static Network& network = *new Network();  // its thread runs until the process ends
  return network;
}

Network::Network() {
  std::thread([this] { Run(); }).detach();
}

/// Takes milliseconds, which the first request's caller needn't spend.
void Network::SetUp() {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  CURLM* loop = curl_multi_init();
  curl_multi_setopt(loop, CURLMOPT_MAX_TOTAL_CONNECTIONS, kMostConnections);
  curl_multi_setopt(loop, CURLMOPT_MAX_HOST_CONNECTIONS, kMostConnectionsToOneHost);
  curl_multi_setopt(loop, CURLMOPT_MAXCONNECTS, kKeptConnections);
  _loop = loop;
}

void Network::Post(Action<> action) {
  {
    std::lock_guard lock(_mutex);
    _posted.push_back(std::move(action));
    if (!std::exchange(_isAsleep, false)) return;
  }
  curl_multi_wakeup(_loop);
}

void Network::Add(CURL* transfer, Action<CURLcode> onEnd) {
  if (curl_multi_add_handle(_loop, transfer) == CURLM_OK) _running.emplace(transfer, std::move(onEnd));
  else onEnd(CURLE_FAILED_INIT);
}

void Network::Remove(CURL* transfer) {
  if (auto removed = _running.extract(transfer)) curl_multi_remove_handle(_loop, transfer);
}

void Network::Run() {
  SetUp();
  while (true) {
    RunPosted();
    int running = 0;
    curl_multi_perform(_loop, &running);
    EndFinished();
    Sleep();
  }
}

/// Until a connection or a post has something to do. Only meanwhile does a post pay for waking the thread.
void Network::Sleep() {
  std::unique_lock lock(_mutex);
  if (!_posted.empty()) return;
  _isAsleep = true;
  lock.unlock();
  curl_multi_poll(_loop, nullptr, 0, 60'000, nullptr);
  lock.lock();
  _isAsleep = false;
}

void Network::RunPosted() {
  std::vector<Action<>> turn;
  {
    std::lock_guard lock(_mutex);
    turn.swap(_posted);
  }
  for (const Action<>& action : turn) GuardedWork(action);
}

void Network::EndFinished() {
  int left = 0;
  while (const CURLMsg* message = curl_multi_info_read(_loop, &left)) {
    const CURLcode result = message->data.result;
    Action<CURLcode> onEnd = _running.at(message->easy_handle);
    Remove(message->easy_handle);
    GuardedWork([&] { onEnd(result); });
  }
}

}  // namespace Engine
