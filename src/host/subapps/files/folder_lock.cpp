#include "host/subapps/files/folder_lock.h"

#include <deque>

#include "engine/core/slow_assert.h"
#include "engine/files/files.h"

namespace App::Main {

using namespace Engine;

namespace {

/// For each folder that is locked, those who wait for it.
auto& Queues() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static auto& queues = *new std::unordered_map<Text, std::deque<TaskSource<>>>();
  return queues;
}

}  // namespace

Task<FolderLock::Ptr> FolderLock::Take(Text folder, CancelToken token) {
  const Text key = Files::Canonical(folder);
  const auto [queue, isFree] = Queues().try_emplace(key);
  if (isFree) co_return std::make_shared<FolderLock>(key);

  const TaskSource<> turn;
  queue->second.push_back(turn);
  const auto registration = token.Register([turn, token] {
    turn.SetError(std::make_shared<OperationCanceledException>(token));  // then its turn goes to the next one
  });
  co_await turn.Get();
  co_return std::make_shared<FolderLock>(key);
}

FolderLock::~FolderLock() {
  MainThread::Post([key = _key] {  // so that the next run doesn't begin inside the end of this one
    auto& waiting = Queues()[key];
    while (!waiting.empty()) {
      const TaskSource<> next = waiting.front();
      waiting.pop_front();
      if (next.SetResult()) return;
    }
    Queues().erase(key);
  });
}

}  // namespace App::Main
