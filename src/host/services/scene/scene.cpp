/*
 * Runs scene switches from one module record, whose `currentSession` holds the switch that may be
 * under way. `GetOrCreateSession` makes a session and hands it the defaults; `Run` begins it and
 * abandons it when it fails, while a middleware at `Complete` clears one that has got through.
 * Going back takes its session from the go-back manager, then follows the same path. Scenes from
 * `AddSceneAsync` stay in the record until a switch that replaces the scenes disposes them.
 */
#include "host/services/scene/scene.h"

#include <list>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/core/original_of.h"
#include "host/services/module.h"
#include "host/services/scene/middlewares.h"
#include "host/services/scene/overdue_switch.h"

namespace Pivra {

using namespace Engine;

namespace {

struct SceneModule : Module {
  SceneModule() : Module("Scene") { middlewares.emplace_back(std::make_shared<Scene::DestroyAddedScenesMiddleware>()); }
  Replaceable<Scene::ISwitchSessionFactory> sessionFactory;
  Replaceable<Scene::ISceneLoader> sceneLoader;
  Replaceable<Scene::ISceneGoBackManager> goBackManager;
  // The go-back manager and the animation are optional and not checked here, so code that uses
  // them has to expect null.
  void CheckFields() const override {
    CheckNull(sessionFactory, "ISwitchSessionFactory");
    CheckNull(sceneLoader, "ISceneLoader");
  }

  float minLoadingSceneStayTime = 1;
  Replaceable<Scene::ISwitchSceneAnimation> animation;
  std::list<Replaceable<Scene::ISwitchSceneMiddleware>> middlewares;  // one that a game has removed comes back
  // A slot can be empty after a removal, so nulls are filtered out: slots A, empty, B give A, B,
  // in the order of adding.
  std::vector<Scene::ISwitchSceneMiddlewarePtr> DefaultMiddlewares() const {
    std::vector<Scene::ISwitchSceneMiddlewarePtr> all;
    for (const auto& each : middlewares) all.push_back(each.Get());
    std::erase(all, nullptr);
    return all;
  }
  // May also hold a session that hasn't begun or has already ended; `IsRunning` tells whether it
  // blocks a new one.
  Scene::ISwitchSessionPtr currentSession;
  double sessionSince = 0;
  std::vector<Res::ISceneResPtr> addedScenes;
};

std::shared_ptr<Scene::ISceneGoBackManager> UsedGoBackManager() {
  auto& module = ModuleOf<SceneModule>();
  return module.CheckInit() ? module.goBackManager.Get() : nullptr;
}

// `SceneLoaded` still counts, since a session with manual leaving waits there for its `End`. A
// `Ready` session doesn't, and so can be replaced.
bool IsRunning(const Scene::ISwitchSessionPtr& session) {
  if (!session) return false;
  auto state = session->State();
  return state == Scene::SwitchSessionState::Started || state == Scene::SwitchSessionState::SceneLoaded;
}

/// The session's animation may throw here, which mustn't prevent the next switch.
void End(Scene::ISwitchSession& session) {
  Guarded([&] { session.Dispose(); });
}

// Relies on the order of the enum: `Ready` and `Started` are left alone, `SceneLoaded` and `Ended`
// are cleared.
void ForgetEndedSession() {
  auto& current = ModuleOf<SceneModule>().currentSession;
  if (!current || current->State() <= Scene::SwitchSessionState::Started) return;
  // The pointer is cleared before the disposal, so that code run by `Dispose` finds no session in
  // its way. The local keeps the object alive meanwhile.
  auto ended = std::exchange(current, nullptr);
  End(*ended);
}

/// A session that stayed `Started` after a failure would keep every later switch from starting.
void Abandon(Scene::ISwitchSessionPtr session) {
  // Another session may have become current while the failed one was awaited, for example after
  // `OverdueSwitch::Drop`; that one must stay. `session` is a copy, so clearing `current` can't
  // empty it.
  auto& current = ModuleOf<SceneModule>().currentSession;
  if (current == session) current = nullptr;
  End(*session);
}

// Serves both `Begin` and `BeginAdditive` through the member pointer. The session is taken by
// value because the coroutine outlives the call, and it must not be null. The caller still gets
// the error after the clean-up.
template <class T>
Task<T> Run(Scene::ISwitchSessionPtr session, Task<T> (Scene::ISwitchSession::*begin)()) {
  try {
    co_return co_await ((*session).*begin)();
  } catch (...) {
    Abandon(session);
    throw;
  }
}

/// Any error arrives through the task.
Task<> Switch(Delegate<Scene::ISwitchSessionPtr()> makeSession) {
  // The session is made inside the coroutine, so that even a `SwitchSceneAlreadyStartedException`
  // ends up in the task. Without a session the task just completes.
  if (auto session = makeSession()) co_await Run(session, &Scene::ISwitchSession::Begin);
}

}  // namespace

void Scene::SetInstance(std::shared_ptr<ISwitchSessionFactory> sessionFactory) {
  Install(&SceneModule::sessionFactory, std::move(sessionFactory));
}
void Scene::SetInstance(ISceneLoaderPtr sceneLoader) { Install(&SceneModule::sceneLoader, std::move(sceneLoader)); }
void Scene::SetInstance(std::shared_ptr<ISceneGoBackManager> gobackManager) {
  Install(&SceneModule::goBackManager, std::move(gobackManager));
}

float Scene::DefaultMinLoadingSceneStayTime() { return Touched<SceneModule>().minLoadingSceneStayTime; }
void Scene::SetDefaultMinLoadingSceneStayTime(float value) { Touched<SceneModule>().minLoadingSceneStayTime = value; }
Scene::ISwitchSceneAnimationPtr Scene::DefaultSwitchSceneAnimation() { return Touched<SceneModule>().animation.Get(); }
void Scene::SetDefaultSwitchSceneAnimation(ISwitchSceneAnimationPtr value) {
  Install(&SceneModule::animation, std::move(value));
}

void Scene::AddDefaultMiddleware(const ISwitchSceneMiddlewarePtr& middleware) {
  auto& module = ModuleOf<SceneModule>();
  if (!module.CheckInit()) return;
  if (!middleware) throw ArgumentNullException("middleware");
  std::erase_if(module.middlewares, [](const auto& each) { return each.IsUnused(); });
  // Compares pointers, not classes: two different objects of one class are both kept.
  if (!std::ranges::count(module.DefaultMiddlewares(), middleware)) module.middlewares.emplace_back().Set(middleware);
}
void Scene::AddDefaultMiddlewares(const std::vector<ISwitchSceneMiddlewarePtr>& middlewares) {
  // A null in the list throws when its turn comes; those before it are already added.
  for (const auto& middleware : middlewares) AddDefaultMiddleware(middleware);
}
void Scene::RemoveDefaultMiddleware(const TypeInfo& t, bool) {
  auto& module = ModuleOf<SceneModule>();
  if (!module.CheckInit() || !TypeOf<ISwitchSceneMiddleware>().Accepts(t)) return;
  for (auto& each : module.middlewares) {
    const ISwitchSceneMiddlewarePtr middleware = each.Get();
    // Empties the slot but leaves it in the list. Sessions that were made earlier keep the
    // middleware.
    if (middleware && t.Accepts(ClassOf(*middleware))) each.Set(nullptr);
  }
}

Scene::ISwitchSessionPtr Scene::CurrentSession() { return Touched<SceneModule>().currentSession; }
bool Scene::HasSession() {
  auto session = CurrentSession();
  return session && session->State() != SwitchSessionState::Ended;
}
// Differs from `HasSession` for a session in `Ready`: that one exists, but doesn't switch yet.
bool Scene::IsSwitching() {
  auto& module = ModuleOf<SceneModule>();
  return module.CheckInit() && IsRunning(module.currentSession);
}

double OverdueSwitch::Seconds() {
  // Counts from the creation of the session, not from its `Begin`: made at 100 and asked at 130,
  // it gives 30, even if it is still `Ready`.
  return Scene::HasSession() ? Clock::Seconds() - ModuleOf<SceneModule>().sessionSince : 0;
}
void OverdueSwitch::Drop() {
  // Takes the session out whatever its state and before disposing it, so the next switch can start
  // even when `Dispose` throws.
  if (const auto session = std::exchange(ModuleOf<SceneModule>().currentSession, nullptr)) End(*session);
}

// Each successful call makes a new session; an existing one is never returned. The result is null
// when the module or its factory is missing.
Scene::ISwitchSessionPtr Scene::GetOrCreateSession(const Text& sceneName, LoadFrom loadFrom, Tag tag,
                                                   const ISwitchSceneAnimationPtr& animation) {
  auto& module = ModuleOf<SceneModule>();
  const auto factory = module.CheckInit() ? module.sessionFactory.Get() : nullptr;
  if (!factory) return nullptr;
  if (IsRunning(module.currentSession)) throw SwitchSceneAlreadyStartedException();
  // The copy keeps the old session alive during `Dispose`, even if code called there changes
  // `currentSession`.
  if (auto previous = module.currentSession) End(*previous);

  auto session = module.currentSession = factory->Create(sceneName, loadFrom, tag);
  module.sessionSince = Clock::Seconds();
  session->SetSceneLoader(module.sceneLoader.Get());
  session->SetMinLoadingSceneStayTime(module.minLoadingSceneStayTime);
  // Null means the default animation here. To play none, call `SetAnimation` with null on the
  // returned session.
  session->SetAnimation(animation ? animation : module.animation.Get());
  // Belongs to the session and not to the defaults, so `RemoveDefaultMiddleware` can't take it
  // away. Without it a finished session would stay current until something else replaced or
  // dropped it.
  session->AddMiddleware(
      std::make_shared<ActionMiddleware>(Action<>(&ForgetEndedSession), MiddlewareProcessPhase::Complete));
  for (const auto& middleware : module.DefaultMiddlewares()) session->AddMiddleware(middleware);
  return session;
}
Task<> Scene::BeginSession(ISwitchSessionPtr session) { return Run(std::move(session), &ISwitchSession::Begin); }
void Scene::SessionRedirect(const ISwitchSessionPtr& session, const Text& sceneName, LoadFrom loadFrom, Tag tag) {
  auto& module = ModuleOf<SceneModule>();
  const auto factory = module.CheckInit() ? module.sessionFactory.Get() : nullptr;
  // The factory does this because a session's own interface has no way to change its target.
  if (factory) factory->Redirect(session, sceneName, loadFrom, tag);
}

void Scene::DirectSwitch(Text sceneName, LoadFrom loadFrom, Tag tag, ISwitchSceneAnimationPtr animation) {
  // The caller gets no task and so can't see a failure; `DirectSwitchAsync` is for those who need
  // to.
  Forget(DirectSwitchAsync(std::move(sceneName), loadFrom, tag, std::move(animation)));
}
Task<> Scene::DirectSwitchAsync(Text sceneName, LoadFrom loadFrom, Tag tag, ISwitchSceneAnimationPtr animation) {
  return Switch([=] { return GetOrCreateSession(sceneName, loadFrom, tag, animation); });
}
Task<Res::ISceneResPtr> Scene::AddSceneAsync(Text sceneName, LoadFrom loadFrom, ISwitchSceneAnimationPtr animation) {
  auto session = GetOrCreateSession(sceneName, loadFrom, Tag::Normal, animation);
  if (!session) co_return nullptr;
  auto added = co_await Run(session, &ISwitchSession::BeginAdditive);
  // Recorded for `DestroyAddedScenesMiddleware`, which finds added scenes only through this list.
  if (added) ModuleOf<SceneModule>().addedScenes.push_back(added);
  co_return added;
}
void Scene::DestroyAddedScenesMiddleware::Process(const ISwitchSessionPtr& session) {
  // Additive sessions get this middleware, too. Without the test, adding B would dispose A, added
  // before; so both stay until a switch to C replaces the scenes.
  if (session->LoadSceneMode() == LoadSceneMode::Additive) return;
  // The list is emptied first, so a scene added while these are disposed goes into a fresh list
  // and doesn't disturb the loop.
  for (const auto& added : std::exchange(ModuleOf<SceneModule>().addedScenes, {})) {
    Guarded([&] { added->Dispose(); });  // the new scene is loaded, and must be entered
  }
}

std::shared_ptr<Scene::ISceneGoBackManager> Scene::GoBackManager() {
  return Touched<SceneModule>().goBackManager.Get();
}
void Scene::TagCurrentScene(Tag tag) {
  if (auto manager = UsedGoBackManager()) manager->TagCurrentScene(tag);
}
void Scene::SetCurrentSceneTag(const Text& key, LoadFrom loadFrom, Tag tag) {
  if (auto manager = UsedGoBackManager()) manager->SetCurrentScene(key, loadFrom, tag);
}

// The session is asked for inside `Switch`, so having no manager or no earlier scene simply ends
// the task.
void Scene::GoBack(ISwitchSceneAnimationPtr switchAnim) {
  Forget(Switch([=] { return GoBackSession(switchAnim); }));
}
void Scene::GoBack(Tag sceneTag, ISwitchSceneAnimationPtr switchAnim) {
  Forget(Switch([=] { return GoBackSession(sceneTag, switchAnim); }));
}
void Scene::GoRoot(ISwitchSceneAnimationPtr switchAnim) {
  Forget(Switch([=] { return GoRootSession(switchAnim); }));
}
// Only obtains the session; the caller has to begin it. `BeginSession` does that with the clean-up
// after a failure.
Scene::ISwitchSessionPtr Scene::GoBackSession(const ISwitchSceneAnimationPtr& switchAnim) {
  auto manager = UsedGoBackManager();
  return manager ? manager->GoBack(switchAnim) : nullptr;
}
Scene::ISwitchSessionPtr Scene::GoBackSession(Tag sceneTag, const ISwitchSceneAnimationPtr& switchAnim) {
  auto manager = UsedGoBackManager();
  return manager ? manager->GoBack(sceneTag, switchAnim) : nullptr;
}
Scene::ISwitchSessionPtr Scene::GoRootSession(const ISwitchSceneAnimationPtr& switchAnim) {
  auto manager = UsedGoBackManager();
  return manager ? manager->GoRoot(switchAnim) : nullptr;
}

}  // namespace Pivra
