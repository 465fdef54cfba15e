/*
 * Keeps the list of named resource managers and forwards work on indexers to the installed
 * `IIndexerManager`. `GetManager` searches the list and asks the factory only when no live manager
 * has the name; `DisposeManager` takes a manager off the list and ends it. The list has no lock,
 * so it relies on the main thread.
 */
#include "host/services/res/res.h"

#include "engine/core/stand_in.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct ResModule : Module {
  ResModule() : Module("Res") {}
  Replaceable<Res::IResourceManagerFactory> managerFactory;
  Replaceable<Res::IIndexerManager> indexerManager;
  std::vector<Res::IResourceManagerPtr> managers;
  void CheckFields() const override {
    CheckNull(managerFactory, "_resManFac");
    CheckNull(indexerManager, "_indexMan");
  }
};

}  // namespace

void Res::SetInstance(std::shared_ptr<IResourceManagerFactory> managerFactory) {
  Install(&ResModule::managerFactory, std::move(managerFactory));
}
void Res::SetInstance(std::shared_ptr<IIndexerManager> indexerManger) {
  Install(&ResModule::indexerManager, std::move(indexerManger));
}

Res::IResourceManagerPtr Res::GetManager(const Text& name, bool createIfNull) {
  auto& module = ModuleOf<ResModule>();
  if (!module.CheckInit()) return nullptr;
  // Ended managers go before the search, so their names are free for new ones. `IsAlive` has to
  // come first, since `Disposed` is a call on the manager.
  std::erase_if(module.managers, [](const auto& manager) { return !IsAlive(manager) || manager->Disposed(); });
  for (const IResourceManagerPtr& manager : module.managers) {
    if (manager->Name() == name) return manager;
  }
  const auto factory = createIfNull ? module.managerFactory.Get() : nullptr;
  if (!factory) return nullptr;
  auto created = factory->Create(name);
  // A null isn't kept, so the next call asks the factory again.
  if (created) module.managers.push_back(created);
  return created;
}

void Res::DisposeManager(const Text& name) {
  // With `false`, an unknown name doesn't create a manager just to dispose it.
  if (auto manager = GetManager(name, false)) DisposeManager(manager);
}
void Res::DisposeManager(const IResourceManagerPtr& manager) {
  auto& module = ModuleOf<ResModule>();
  if (!module.CheckInit() || !manager) return;
  auto disposed = manager;  // the argument may lie in the list
  // Off the list before `Dispose`, so a lookup made during it can't find this manager.
  std::erase(module.managers, disposed);
  disposed->Dispose();
}

Res::IResIndexerPtr Res::AddIndexer(const Value& data) {
  auto manager = Use(&ResModule::indexerManager);
  return manager ? manager->AddIndexer(data) : nullptr;
}
Task<Res::IResIndexerPtr> Res::AddIndexerAsync(Value data) {
  auto manager = Use(&ResModule::indexerManager);
  // As a coroutine, this gives a task with a null result, not a null task. Its frame keeps `data`
  // and `manager` until the awaited work ends.
  if (!manager) co_return nullptr;
  co_return co_await manager->AddIndexerAsync(std::move(data));
}
void Res::RemoveIndexer(const IResIndexerPtr& indexer) {
  if (auto manager = Use(&ResModule::indexerManager)) manager->RemoveIndexer(indexer);
}

}  // namespace Pivra
