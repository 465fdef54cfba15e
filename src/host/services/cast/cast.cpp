/*
 * Keeps the table of named casters behind the static facade and completes answers. `Get` looks a
 * name up and, if asked to, has the installed factory make the missing caster; the `Try` functions
 * go through `Existing` and never create one. The module's lock covers the table alone: factories,
 * purges, listeners and processors are called by this code without it, so they may come back into
 * the facade.
 */
#include "host/services/cast/cast.h"

#include <mutex>

#include "engine/core/guarded.h"
#include "engine/core/stand_in.h"
#include "host/base/json/lm_json.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonObjectPtr;

namespace {

struct CastModule : Module {
  CastModule() : Module("Cast") {}
  Replaceable<Cast::ICasterFactory> casterFactory;
  mutable std::recursive_mutex mutex;  // guards what follows; games may cast on any thread
  Dictionary<Text, Cast::ICasterPtr> casters;
  void CheckFields() const override { CheckNull(casterFactory, "_casterFactory"); }

  /// Casters that a game's own factory has made go with that game.
  Cast::ICasterPtr Find(const Text& name) const {
    const std::lock_guard lock(mutex);
    auto caster = casters.Get(name);
    // A caster that is no longer alive counts as missing although its entry stays; `Get` then
    // makes a new one and overwrites the entry.
    return IsAlive(caster) ? caster : nullptr;
  }
  std::vector<Text> Names() const {
    const std::lock_guard lock(mutex);
    return casters.Keys();
  }
};

// Gives null both when the module can't be initialised and when no caster has the name.
Cast::ICasterPtr Existing(const Text& casterName) {
  auto& module = ModuleOf<CastModule>();
  return module.CheckInit() ? module.Find(casterName) : nullptr;
}

}  // namespace

void Cast::SetInstance(std::shared_ptr<ICasterFactory> casterFactory) {
  Install(&CastModule::casterFactory, std::move(casterFactory));
}

Cast::ICasterPtr Cast::Default() { return Get(DEFAULT_CASTER_NAME, true); }

Cast::ICasterPtr Cast::Get(const Text& name, bool autoCreate) {
  if (name == nullptr) throw ArgumentNullException("name");
  auto& module = Touched<CastModule>();
  ICasterPtr caster = module.Find(name);
  if (caster || !autoCreate) return caster;
  // A module that was registered after the first use gets its chance here.
  auto factory = module.casterFactory.Get();
  if (!factory) factory = Use(&CastModule::casterFactory);
  if (factory) caster = factory->CreateInstance();
  if (!caster) return nullptr;
  // `Find` locks the same mutex again below, which is why it must be recursive.
  const std::lock_guard lock(module.mutex);
  // The factory ran without the lock, so two threads may both miss "shop" and make a caster. The
  // first one to get here stores its own; the second finds that one, returns it and drops its own,
  // so both share one caster.
  if (auto others = module.Find(name)) return others;  // another thread has made one meanwhile
  module.casters.Set(name, caster);
  return caster;
}

void Cast::Kill(const Text& name) {
  auto& module = Touched<CastModule>();
  // Emptied before it is forgotten, because others may still hold the pointer and would otherwise
  // go on reaching the old listeners.
  if (ICasterPtr caster = module.Find(name)) caster->Purge();
  const std::lock_guard lock(module.mutex);
  module.casters.Remove(name);
}
void Cast::Kill(const ICasterPtr& caster) {
  auto& module = Touched<CastModule>();
  // `Names` gives a copy of the keys, so `Kill` can remove entries during the loop. A null caster
  // matches nothing.
  for (const Text& name : module.Names()) {
    if (caster && module.Find(name) == caster) Kill(name);
  }
}

// Without such a caster the listener is dropped, not kept for one that is made later.
void Cast::TryAdd(const Text& casterName, const Text& key, const Action<>& listener) {
  if (auto caster = Existing(casterName)) caster->Add(key, listener);
}
void Cast::TryAdd(const Text& casterName, const Enum& key, const Action<>& listener) {
  if (auto caster = Existing(casterName)) caster->Add(key, listener);
}
void Cast::TryAdd(const Text& casterName, const Text& key, const Action<Value>& listener) {
  if (auto caster = Existing(casterName)) caster->Add(key, listener);
}
void Cast::TryAdd(const Text& casterName, const Enum& key, const Action<Value>& listener) {
  if (auto caster = Existing(casterName)) caster->Add(key, listener);
}
void Cast::TryRemove(const Text& casterName, const Text& key, const Action<>& listener) {
  if (auto caster = Existing(casterName)) caster->Remove(key, listener);
}
void Cast::TryRemove(const Text& casterName, const Enum& key, const Action<>& listener) {
  if (auto caster = Existing(casterName)) caster->Remove(key, listener);
}
void Cast::TryRemove(const Text& casterName, const Text& key, const Action<Value>& listener) {
  if (auto caster = Existing(casterName)) caster->Remove(key, listener);
}
void Cast::TryRemove(const Text& casterName, const Enum& key, const Action<Value>& listener) {
  if (auto caster = Existing(casterName)) caster->Remove(key, listener);
}
void Cast::TryRemove(const Text& casterName, const Text& key) {
  if (auto caster = Existing(casterName)) caster->Remove(key);
}
bool Cast::TrySend(const Text& casterName, const Text& key, const Value& data) {
  auto caster = Existing(casterName);
  // False means either that there is no caster or that the key has no listener left after the
  // message.
  return caster && caster->Send(key, data);
}
bool Cast::TrySend(const Text& casterName, const Enum& key, const Value& data) {
  auto caster = Existing(casterName);
  return caster && caster->Send(key, data);
}

LMJsonObjectPtr Cast::ToJson(const Value& data) {
  // An object that is JSON already is passed on as it is, so sender and receiver share it.
  // Everything else makes a round trip through text.
  if (data.Is<LMJsonObjectPtr>()) return data.As<LMJsonObjectPtr>();
  return LMJson::Deserialize(LMJson::Serialize(data));
}

void Cast::Answer::SetResult(std::shared_ptr<AnswerResult> data) {
  auto alive = weak_from_this().lock();  // a callback may drop the last reference
  _rawResult = std::move(data);
  _isDone = true;
  // Taken only after the flag is true: a callback added before this is called below, and whoever
  // adds one later can already see `IsDone`.
  const auto callbacks = _complete.Take();
  if (!callbacks) return;
  for (const Action<>& callback : *callbacks) {
    if (callback.IsAlive()) Guarded(callback);
  }
}

}  // namespace Pivra
