#include "engine/tasks/main_thread.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "engine/core/guarded.h"

namespace Engine {
namespace {

const std::thread::id mainThread = std::this_thread::get_id();  // static initialisers run on it

struct Queue {
  std::mutex mutex;
  std::condition_variable filled;
  std::vector<Action<>> actions;
};

Queue& Posted() {
  static Queue& queue = *new Queue();  // outlives everything: threads post until the very end
  return queue;
}

}  // namespace

bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

void MainThread::Post(Action<> action) {
  {
    std::lock_guard lock(Posted().mutex);
    Posted().actions.push_back(std::move(action));
  }
  Posted().filled.notify_one();
}

void MainThread::RunOrPost(Action<> action) {
  if (IsCurrent()) action();
  else Post(std::move(action));
}

size_t MainThread::RunPosted() {
  std::vector<Action<>> turn;
  {
    std::lock_guard lock(Posted().mutex);
    turn.swap(Posted().actions);
  }
  for (const Action<>& action : turn) GuardedWork(action);
  return turn.size();
}

void MainThread::WaitForPost(double seconds) {
  std::unique_lock lock(Posted().mutex);
  Posted().filled.wait_for(lock, std::chrono::duration<double>(seconds), [] { return !Posted().actions.empty(); });
}

}  // namespace Engine
