/*
 * Common ground for the FiDi tests: the fixture registers the bootstrapper and installs a provider
 * that tests can watch and hinder. Finish turns the main thread until a task ends, then hands on
 * its result or error.
 */
#pragma once

#include <gtest/gtest.h>

#include "host/base/installation.h"
#include "host/services/fidi/bootstrapper.h"
#include "host/services/fidi/file_directory_provider.h"
#include "support/console_lines.h"
#include "support/turns.h"

/// Remembers on which thread files are opened.
struct WatchedProvider : Pivra::Impl::FiDi::Default::FileDirectoryProvider {
  Engine::StreamPtr Open(const Engine::Text& path, Engine::Files::Mode mode, Engine::Files::Access access) override {
    // Holds only the latest open, so check it before the next file call.
    openedOnMain = Engine::MainThread::IsCurrent();
    return FileDirectoryProvider::Open(path, mode, access);
  }
  void Delete(const Engine::Text& path) override {
    // A refused delete is silent, so callers have to notice the leftover themselves.
    if (canDelete) FileDirectoryProvider::Delete(path);
  }
  // Atomic because Open may run on a worker while the test reads this.
  std::atomic<bool> openedOnMain{false};
  bool canDelete = true;
};

struct FiDiTest : testing::Test {
  FiDiTest() {
    Pivra::Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Pivra::Impl::FiDi::Bootstrapper>());
    Pivra::FiDi::SetInstance(provider);
    console.Take();
  }

  Engine::Text At(const char* name) const { return Engine::App::PersistentDataPath() + "/" + name; }

  // Declared first, so it is built before the console and provider and destroyed after them.
  Installation app;
  ConsoleLines console;
  std::shared_ptr<WatchedProvider> provider = std::make_shared<WatchedProvider>();
};

/// Lets the main thread turn until the task has finished.
template <class T>
auto Finish(Engine::Task<T> task) {
  task.Then([] { Engine::MainThread::Post([] {}); });  // may end without a word to the main thread
  EXPECT_TRUE(Engine::RunUntil([&] { return task.IsCompleted(); }));
  if constexpr (std::is_void_v<T>) task.Wait();
  else return task.Result();
}

inline std::vector<Engine::Text> ListOf(const Pivra::FiDi::Texts& texts) { return {texts.begin(), texts.end()}; }
