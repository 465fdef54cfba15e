#include "host/lifecycle/sub_app_system.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;

namespace {

const SubAppSystem::IOCShellPtr& Shell() {
  static const auto shell = std::make_shared<SubAppSystem::IOCShell>();
  return shell;
}

}  // namespace

void SubAppSystem::Configure(const Action<IOCShellPtr>& configure) {
  if (configure) configure(Shell());
}

std::shared_ptr<Pellix> SubAppSystem::IOC() { return Shell()->IOC(); }

ISubAppManagerPtr SubAppSystem::Manager() { return IOC()->Resolve<ISubAppManager>(); }

ISubAppManagerPtr SubAppSystem::RequireManager() {
  auto manager = Manager();
  if (!manager) throw NullReferenceException("There is no sub-app manager.");
  return manager;
}

void SubAppSystemIOCExtensions::SetSubAppManager(const SubAppSystem::IOCShellPtr& shell,
                                                 const ISubAppManagerPtr& manager) {
  if (manager) shell->IOC()->Set<ISubAppManager>(nullptr, true).ToSingleInstance(manager);
  else shell->IOC()->Remove<ISubAppManager>();
}

}  // namespace App::Main
