#pragma once

#include <unordered_map>

#include "engine/core/value.h"
#include "engine/hot/border/values/array_changes.h"
#include "engine/hot/heap/object.h"

namespace Engine::Hot {

class Runtime;

/// Who in the host can see a container again after hot code has got it. If nobody can, hot code gets one of its own.
enum class Sharing {
  Shared,  ///< Somebody may.
  Sole,    ///< Nobody, but others may have what lies in it.
  Given,   ///< Nobody. What lies in it is given, too, unless somebody else holds that.
};

/// Shows the host to hot code, and converts the values that pass between the two. All functions need the domain's lock.
///
/// Entries of the type table become definitions like those of an assembly, with `extern` methods. A struct of plain data
/// has the host's own layout, so it crosses as it is. Any other host object has one proxy in the heap.
///
/// `host/` has those definitions and what stands behind their members, `guests/` the other direction (see `guests.h`), and
/// `values/` how each kind of value crosses.
class Border {
 public:
  explicit Border(Runtime& runtime) : _runtime(runtime) {}

  /// For the loader: the host's type of this name, or null.
  const Cil::TypeDef* FindType(std::string_view fullName);
  /// Sets `method.native` of one of their methods.
  void Bind(Method& method);
  /// For the translator: fields of host classes, and all static ones of the host, lie outside the heap, and methods
  /// stand for them: `T (owner)`, `void (owner, T)` and `ref T (owner)`, without the owner for static fields. Null for
  /// a field that is used like any other.
  enum class Use { Load, Store, Address };
  Method* Accessor(Field& field, Use use);
  bool LendsCopy(Field& field);  ///< Whether the address that its accessor gives is that of a copy.

  Class& ClassOf(const TypeInfo& type);  ///< `NotSupportedException` for what hot code has no type for.
  const TypeInfo& TypeOf(Class& type);   ///< `Guests::Describe` of it where the host has no entry.
  const TypeInfo& Mention(Class& type);  ///< The same entry, but a hot class needn't have its members yet.
  const TypeInfo* EntryOf(Class& type);  ///< Null where it has none.

  /// The value of `type` at `place`, made fit for a slot of the `wanted` storage where there is a way: delegates, tasks
  /// and containers need to know it. These two may run hot code.
  Value ToValue(Thread& thread, Class& type, const void* place, const Storage* wanted = nullptr);
  /// To a place on the thread's stack, as memory has it. `InvalidCastException` when it isn't a `type`.
  void FromValue(Thread& thread, Class& type, const Value& value, void* place, Sharing sharing = Sharing::Shared);

  /// An exception keeps its class, or the nearest that the other side knows, and comes back as what it was.
  Object* ToHot(Thread& thread, const ErrorPtr& error);
  ErrorPtr ToHost(Thread& thread, Object& exception);

  /// What `Domain` offers under the same names.
  void RegisterDelegate(const TypeInfo& type);
  void RegisterAllDelegates();
  using Redirection = Delegate<Value(const Value& self, std::span<const Value> arguments)>;
  void Redirect(const MethodInfo& method, Redirection handler);

  /// These two are called at the begin and at the end of every call from the host into the domain, to bring containers
  /// up to date that both sides have.
  void Arrive(Thread& thread) {
    if (arrayChanges->HasAny() || hasLoans) [[unlikely]]
      TakeOver(thread);
  }
  void Leave(Thread& thread) noexcept {
    if (arrayChanges->HasAny()) [[unlikely]]
      HandOver(thread);
  }

  const std::shared_ptr<ArrayChanges> arrayChanges = std::make_shared<ArrayChanges>();  ///< For `SettleArrays`.
  bool hasLoans = false;  ///< Whether there is anything to do for `SettleLoans`.
  /// Whether the host has collections of hot code, whose items return to hot code's own collections when the host drops
  /// them. The host doesn't tell when it does, so the collector sets `hasLoans` after each cycle.
  bool isLending = false;

 private:
  void TakeOver(Thread& thread);
  void HandOver(Thread& thread) noexcept;

  Runtime& _runtime;
  std::unordered_map<const TypeInfo*, Class*> _classes;
  std::unordered_map<Class*, const TypeInfo*> _entries;
};

}  // namespace Engine::Hot
