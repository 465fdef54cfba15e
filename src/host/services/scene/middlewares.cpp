#include "host/services/scene/middlewares.h"

namespace Pivra {

using namespace Engine;

// A switch may end the sub-app that asked for it, and with it the callbacks that this one has added.
void Scene::ActionMiddleware::Process(const ISwitchSessionPtr& session) {
  if (!_action.IsAlive() || !_action1.IsAlive()) return;
  if (_action) _action();
  else if (_action1) _action1(session);
}
Task<> Scene::ActionMiddleware::ProcessAsync(ISwitchSessionPtr) { throw NotSupportedException(); }

void Scene::AsyncActionMiddleware::Process(const ISwitchSessionPtr&) { throw NotSupportedException(); }
Task<> Scene::AsyncActionMiddleware::ProcessAsync(ISwitchSessionPtr session) {
  if (!_func.IsAlive() || !_func1.IsAlive()) return Task<>::Completed();
  if (_func) return _func();
  return _func1 ? _func1(std::move(session)) : Task<>::Completed();
}

Task<> Scene::DestroyAddedScenesMiddleware::ProcessAsync(ISwitchSessionPtr) { throw NotImplementedException(); }

}  // namespace Pivra
