/*
 * Loads effect templates through one shared resource manager, puts copies into the scene, and
 * shows, plays, stops or destroys the effects there. Calls by address go through the identities
 * directly, while calls by holder name collect the holders first and then the identities below
 * each. The `For...` helpers do the searching and take the action as a function, so most public
 * methods just pair a search with an action. A manager has to be set with `Init` or `SetRes`
 * before anything is loaded; handling effects that are already in the scene doesn't need it.
 */
#include "host/assets/effects/effect_manager.h"

#include "engine/scene/scene.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Effects {

using namespace Engine;
using Pivra::Log;
using IResourceManagerPtr = Pivra::Res::IResourceManagerPtr;
using Pivra::Res;
using IdentityRef = EffectManager::IdentityRef;
using HolderRef = EffectManager::HolderRef;
using ObjectRef = EffectManager::ObjectRef;

namespace {

// Shared by all loads here, so that a template is kept under the same rule whichever method asked
// for it.
constexpr auto kPolicy = Res::ReleasePolicy::OnSceneChange;
constexpr const char* kLoadFailed = "加载特效失败：";
constexpr const char* kPreloadFailed = "预加载特效资源失败：";

IResourceManagerPtr& Manager() {
  // Made on first use and never deleted, so it can be used while other static objects are being
  // set up or torn down.
  static auto& manager = *new IResourceManagerPtr();
  return manager;
}

std::shared_ptr<Log::ILogger> Logger() { return Log::GetLogger("EffectManager", Log::LogLevel::Error); }

void LogError(const char* message, const Text& address = "") {
  if (const auto logger = Logger()) logger->Error(Text(message) + address);
}
void LogInfo(const char* message, const Text& address) {
  const auto logger = Logger();
  if (!logger) return;
  // Passing a function instead of a text leaves it to the logger when to format the message and
  // look up the scene.
  logger->TryLog(Log::LogLevel::Info,
                 [&] { return Value(Text(fmt::format("{}{} {}", message, address, Scene::Active()->Path()))); });
}

bool CheckAddress(const Text& address) {
  if (address.IsBlank()) LogError("特效的内容目录地址无效");
  return !address.IsBlank();
}
// Logs one error at most, for the address before the manager. Once this has returned true, the
// loads use `Manager()` without testing it again.
bool CanLoad(const Text& address) {
  if (!CheckAddress(address)) return false;
  if (!Manager()) LogError("资源管理器Pivra.Res.IResourceManager未被初始化，加载失败：", address);
  return Manager() != nullptr;
}

/// None, and an error in the log, when the load has failed.
ObjectRef TemplateOf(const Res::IResPtr& loaded, const char* failure, const Text& address) {
  // A null `loaded` counts as a failure. The asynchronous loads rely on this: a cancelled one
  // arrives here as null and ends with the same error in the log.
  const ObjectRef original = loaded && loaded->IsLoaded() ? loaded->Result().As<ObjectRef>() : nullptr;
  if (!original) LogError(failure, address);
  return original;
}

// `original` must not be null; the callers test it first. The copy keeps the active state it comes
// with, and callers change that where they need to.
ObjectRef Place(const ObjectRef& original, const Ref<Transform>& ancestor, const char* message, const Text& address) {
  LogInfo(message, address);
  return original->Copy(ancestor ? ancestor->Owner() : nullptr);
}

template <class T>
std::vector<Ref<T>> FindAll(const ObjectRef& ancestor) {
  // The result is a separate list, so callers may add or destroy objects while they go through it.
  if (ancestor) return ancestor->GetComponentsInChildren<T>(true);
  if (const auto logger = Logger()) logger->Warning("性能严重警告：当前祖先节点为空，将遍历整个场景!!!");
  std::vector<Ref<T>> all;
  for (const auto& root : Scene::Active()->Roots()) {
    for (auto& found : root->GetComponentsInChildren<T>(true)) all.push_back(std::move(found));
  }
  return all;
}

template <class Do>
void ForIdentities(const Text& address, const ObjectRef& ancestor, const Do& act) {
  for (const IdentityRef& identity : EffectManager::GetIdentities(ancestor)) {
    // The reference is tested when its turn comes, because `act` on an earlier effect may have
    // destroyed this one, for example when it lies below the other.
    if (identity && (address.IsBlank() || identity->address == address)) act(identity);
  }
}

bool HasName(const HolderRef& holder, const Text& name) { return name.IsBlank() || holder->Name() == name; }

template <class Do>
void ForHolders(const Text& holderName, const ObjectRef& ancestor, const Do& act) {
  for (const HolderRef& holder : EffectManager::GetHolders(ancestor)) {
    if (holder && HasName(holder, holderName)) act(holder);
  }
}

/// Calls `act` for each effect of the holders.
template <class Do>
void ForHeld(const Text& holderName, const ObjectRef& ancestor, const Do& act) {
  // The null address is blank and so matches every effect. An effect below two matching holders,
  // one inside the other, is visited once for each, so `act` has to bear repetition.
  ForHolders(holderName, ancestor, [&](const HolderRef& holder) { ForIdentities(nullptr, holder->Owner(), act); });
}

/// The same, and loads an effect first where a holder has none and doesn't load by itself.
template <class Do>
void ForHeldOrLoaded(const Text& holderName, const ObjectRef& ancestor, const Do& act) {
  ForHolders(holderName, ancestor, [&](const HolderRef& holder) {
    // A holder with two effects gets two calls of `act`. An empty one gets none if it has
    // `autoLoad`, and otherwise one call, for the effect loaded here.
    if (holder->Owner()->GetComponentInChildren<EffectIdentity>(true))
      return ForIdentities(nullptr, holder->Owner(), act);
    if (holder->autoLoad) return;
    // The new effect is still inactive at this point; it is `act` that has to activate it, as
    // `Show` and `PlayEffect` do.
    if (const IdentityRef loaded = EffectManager::PreloadHolder(holder)) act(loaded);
  });
}

void Show(const IdentityRef& identity) { identity->Owner()->SetActive(true); }
void Hide(const IdentityRef& identity) { identity->Owner()->SetActive(false); }
void Remove(const IdentityRef& identity) { Destroy(identity->Owner()); }

std::vector<Ref<ParticleSystem>> SystemsOf(const IdentityRef& identity) {
  const ObjectRef object = identity->Owner();
  // This test governs stopping as well as playing: an effect without a particle system on its own
  // object is shown or hidden, but neither played nor stopped.
  if (!object->GetComponent<ParticleSystem>()) return {};
  return object->GetComponentsInChildren<ParticleSystem>(true);
}

}  // namespace

IResourceManagerPtr EffectManager::Res() { return Manager(); }
void EffectManager::SetRes(const IResourceManagerPtr& value) { Manager() = value; }
void EffectManager::Init(const IResourceManagerPtr& res) { SetRes(res); }
// Later loads are refused by `CanLoad` until a manager is set again. Effects already in the scene
// aren't touched.
void EffectManager::ClearUp() { SetRes(nullptr); }

Ref<Transform> EffectManager::Load(const Text& address, const Ref<Transform>& ancestor) {
  if (!CanLoad(address)) return nullptr;
  LogInfo("Load Res: ", address);
  const ObjectRef original = TemplateOf(Manager()->Load<SceneObject>(address, kPolicy), kLoadFailed, address);
  if (!original) return nullptr;
  const ObjectRef placed = Place(original, ancestor, "Load Instantiate: ", address);
  placed->SetActive(true);
  return placed->GetTransform();
}

// The address and the ancestor are taken by value because the coroutine still needs them after its
// wait, when the caller's own variables may be gone.
Task<Ref<Transform>> EffectManager::LoadAsync(Text address, Ref<Transform> ancestor, CancelToken token) {
  if (!CanLoad(address)) co_return nullptr;
  Res::IResPtr loaded;
  // Noted before the wait, since afterwards an ancestor that was destroyed couldn't be told from
  // one that was never given. The first case drops the effect, the second puts it at the top of
  // the scene.
  const bool hasAncestor = ancestor != nullptr;
  // A token that is cancelled beforehand skips the request altogether.
  if (!token.IsCancellationRequested()) {
    LogInfo("LoadAsync Res: ", address);
    loaded = co_await Manager()->LoadAsync<SceneObject>(address, kPolicy);
  }
  // Without its ancestor, the effect would stay at the top of the scene for ever.
  if (token.IsCancellationRequested() || (hasAncestor && !ancestor)) loaded = nullptr;
  const ObjectRef original = TemplateOf(loaded, kLoadFailed, address);
  if (!original) co_return nullptr;
  const ObjectRef placed = Place(original, ancestor, "LoadAsync Instantiate: ", address);
  placed->SetActive(true);
  co_return placed->GetTransform();
}

ObjectRef EffectManager::LoadIdentity(const Text& address, const Ref<Transform>& ancestor) {
  if (!CanLoad(address)) return nullptr;
  const ObjectRef original = TemplateOf(Manager()->Load<SceneObject>(address, kPolicy), kLoadFailed, address);
  // Doesn't activate the copy, unlike `Load`; `PreloadHolder` builds on this.
  return original ? Place(original, ancestor, "LoadIdentity ", address) : nullptr;
}

ObjectRef EffectManager::PreloadIdentity(const Text& address) {
  if (!CanLoad(address)) return nullptr;
  LogInfo("Preload Res: ", address);
  const ObjectRef original = TemplateOf(Manager()->Load<SceneObject>(address, kPolicy), kPreloadFailed, address);
  if (original) LogInfo("PreloadIdentity OK: ", address);
  // This is the very object that `Place` would copy, not an object for the scene, so callers
  // shouldn't change or destroy it.
  return original;
}

Task<ObjectRef> EffectManager::PreloadIdentityAsync(Text address, CancelToken token) {
  if (!CanLoad(address)) co_return nullptr;
  Res::IResPtr loaded;
  // The token is read only before the request. When it is cancelled during the wait, a template
  // that did load is still returned, as nothing has been placed that would have to be undone.
  if (!token.IsCancellationRequested()) {
    LogInfo("Preload Res: ", address);
    loaded = co_await Manager()->LoadAsync<SceneObject>(address, kPolicy);
  }
  const ObjectRef original = TemplateOf(loaded, kPreloadFailed, address);
  if (original) LogInfo("PreloadIdentityAsync OK: ", address);
  co_return original;
}

std::vector<IdentityRef> EffectManager::GetIdentities(const ObjectRef& ancestor) {
  return FindAll<EffectIdentity>(ancestor);
}
std::vector<HolderRef> EffectManager::GetHolders(const ObjectRef& ancestor) { return FindAll<EffectHolder>(ancestor); }

Array<IdentityRef> EffectManager::GetIdentities(const Text& holderName, const ObjectRef& ancestor) {
  return DoGetIdentitiesInactive(holderName, ancestor, false);
}
Array<IdentityRef> EffectManager::GetIdentitiesInactive(const Text& holderName, const ObjectRef& ancestor) {
  return DoGetIdentitiesInactive(holderName, ancestor, true);
}
Array<IdentityRef> EffectManager::DoGetIdentitiesInactive(const Text& holderName, const ObjectRef& ancestor,
                                                          bool includeInactive) {
  const std::vector<HolderRef> holders = GetHolders(ancestor);
  // Only the first match is asked. With two holders named "Sparks", the effects of the second are
  // missing from the result, whereas `PlayHolders` reaches both. Without a match the result is
  // empty.
  const auto holder = std::ranges::find_if(holders, [&](const HolderRef& each) { return HasName(each, holderName); });
  std::vector<IdentityRef> found;
  if (holder != holders.end()) found = (*holder)->Owner()->GetComponentsInChildren<EffectIdentity>(includeInactive);
  return Array<IdentityRef>(found);
}

void EffectManager::ShowIdentities(const Text& address, const ObjectRef& ancestor) {
  // Without this check a blank address would show every effect found, because `ForIdentities`
  // takes it as a match for all.
  if (CheckAddress(address)) ForIdentities(address, ancestor, &Show);
}
void EffectManager::HideIdentities(const Text& address, const ObjectRef& ancestor) {
  if (CheckAddress(address)) ForIdentities(address, ancestor, &Hide);
}
void EffectManager::PlayIdentities(const Text& address, const ObjectRef& ancestor) {
  ForIdentities(address, ancestor, &PlayEffect);
}
void EffectManager::StopIdentities(const Text& address, const ObjectRef& ancestor) {
  ForIdentities(address, ancestor, &StopEffect);
}
void EffectManager::StopIdentitiesForParticle(const Text& address, const ObjectRef& ancestor, bool withChildren,
                                              ParticleStop stopBehavior) {
  ForIdentities(address, ancestor, [=](const auto& each) { StopEffectForParticle(each, withChildren, stopBehavior); });
}
void EffectManager::DestoryIdentities(const Text& address, const ObjectRef& ancestor) {
  ForIdentities(address, ancestor, &Remove);
}

void EffectManager::ShowHolders(const Text& holderName, const ObjectRef& ancestor) {
  ForHeldOrLoaded(holderName, ancestor, &Show);
}
void EffectManager::HideHolders(const Text& holderName, const ObjectRef& ancestor) {
  // Nothing is loaded for an empty holder here, since a new effect would only be hidden again.
  ForHeld(holderName, ancestor, &Hide);
}
void EffectManager::PlayHolders(const Text& holderName, const ObjectRef& ancestor) {
  ForHeldOrLoaded(holderName, ancestor, &PlayEffect);
}
void EffectManager::StopHolders(const Text& holderName, const ObjectRef& ancestor) {
  ForHeld(holderName, ancestor, &StopEffect);
}
void EffectManager::StopHoldersForParticle(const Text& holderName, const ObjectRef& ancestor, bool withChildren,
                                           ParticleStop stopBehavior) {
  ForHeld(holderName, ancestor, [=](const auto& each) { StopEffectForParticle(each, withChildren, stopBehavior); });
}
void EffectManager::DestoryHolders(const Text& holderName, const ObjectRef& ancestor) {
  // Destroys the objects of the effects. A holder on an object above them stays and can be filled
  // again later.
  ForHeld(holderName, ancestor, &Remove);
}
void EffectManager::PreloadHolders(const Text& holderName, const ObjectRef& ancestor) {
  ForHolders(holderName, ancestor, [](const HolderRef& holder) {
    // Ignores `autoLoad`, unlike `ForHeldOrLoaded`, so holders that load by themselves are filled
    // too.
    if (!holder->Owner()->GetComponentInChildren<EffectIdentity>(true)) PreloadHolder(holder);
  });
}
void EffectManager::NewIdentityFromHolder(const Text& holderName, const ObjectRef& ancestor) {
  ForHolders(holderName, ancestor, [](const HolderRef& holder) {
    // Activates the new effect but doesn't call `Play` on its particle systems.
    if (const IdentityRef loaded = PreloadHolder(holder)) Show(loaded);
  });
}

IdentityRef EffectManager::PreloadHolder(const HolderRef& holder) {
  const ObjectRef placed = holder ? LoadIdentity(holder->Address(), holder->GetTransform()) : nullptr;
  // Looks at the top object of the copy alone; an identity further down isn't found, and the
  // result is none.
  const IdentityRef identity = placed ? placed->GetComponent<EffectIdentity>() : nullptr;
  if (!identity) return nullptr;
  holder->ApplyTransformInfo(placed->GetTransform());
  // Comes last, so that the caller decides when the effect appears.
  placed->SetActive(false);
  return identity;
}

void EffectManager::PlayEffect(const IdentityRef& identity) {
  if (!identity) return;
  Show(identity);
  if (!identity) return;  // its own code may have destroyed it
  // The systems are collected after the activation, so those that the effect's own code has just
  // added are played too.
  for (const auto& system : SystemsOf(identity)) system->Play();
}
void EffectManager::StopEffect(const IdentityRef& identity) {
  StopEffectForParticle(identity, true, ParticleStop::StopEmitting);
}
void EffectManager::StopEffectForParticle(const IdentityRef& identity, bool withChildren, ParticleStop stopBehavior) {
  if (!identity) return;
  // The object itself stays active; hiding it is a separate call.
  for (const auto& system : SystemsOf(identity)) system->Stop(withChildren, stopBehavior);
}

}  // namespace Lumora::Nimbra::Effects
