/*
 * Keeps one process-wide table of bootstrappers by module name and runs them on demand.
 * `CheckInit` asks `Execute` for a run, which looks the name up under the lock, runs the
 * bootstrapper after the lock is released, and turns errors into a console message and false.
 */
#include "host/services/bootstrapper.h"

#include "engine/core/console.h"
#include "engine/core/dictionary.h"

namespace Pivra {

using namespace Engine;

namespace {

struct Registry {
  std::mutex mutex;
  Dictionary<Text, std::shared_ptr<IBootstrapper>> bootstrappers;
};

Registry& Registered() {
  // Never deleted, so code that runs during static destruction still finds the table.
  static auto& registered = *new Registry();
  return registered;
}

std::shared_ptr<IBootstrapper> Find(const Text& moduleName) {
  std::lock_guard lock(Registered().mutex);
  return Registered().bootstrappers.Get(moduleName);
}

}  // namespace

void Bootstrapper::AddBootstrapper(Text moduleName, std::shared_ptr<IBootstrapper> bootStrapper) {
  std::lock_guard lock(Registered().mutex);
  Registered().bootstrappers.Set(std::move(moduleName), std::move(bootStrapper));
}

bool Bootstrapper::Has(const Text& moduleName) { return Find(moduleName) != nullptr; }

bool Bootstrapper::Execute(const Text& moduleName) {
  auto bootstrapper = Find(moduleName);
  if (!bootstrapper) {
    Console::Error("无法找到名为" + moduleName + "的bootstrapper!");
    return false;
  }
  try {
    bootstrapper->Execute();
    return true;
  } catch (...) {
    Console::Exception();
    return false;
  }
}

bool InitUtil::CheckInit(std::atomic<bool>& initialized, const Text& moduleName) {
  // A failed run leaves the flag false, so the next call tries again.
  if (!initialized) initialized = Bootstrapper::Execute(moduleName);
  return initialized;
}

void InitUtil::CheckNull(const Value& o, const Text& moduleName, const Text& fieldName) {
  if (o.IsNone()) Console::Error(moduleName + "模块虽已经初始化完毕，但是" + fieldName + "的值依然是Null，请检查!");
}

}  // namespace Pivra
