#pragma once

#include "engine/hot/border/host/host_types.h"
#include "engine/hot/border/scratch.h"
#include "engine/hot/border/values/proxy.h"
#include "engine/hot/natives/natives.h"

/// The functions that the border's sources share. To *export* is to make a host's value of a hot one, for a slot of the
/// `wanted` storage or, without one, for any; to *import* is the other way. All of it may run hot code. Who exports an
/// object keeps it on the stack meanwhile, and who imports one puts it there before anything else runs.
namespace Engine::Hot {

/// Whether what `storage` loads is a copy of the slot's.
inline bool IsByValue(const Storage& storage) { return &storage == storage.type->value; }
/// Whether it is a `Value`, which takes whatever it is given. Types that are made at run time keep all theirs in such.
inline bool TakesAnything(const Storage* wanted) {
  return !wanted || wanted->type->kind == TypeKind::Object ||
         !(IsByValue(*wanted) || wanted->isPointer || wanted->isTrivial);
}
inline Sharing SharingOf(const Storage& storage) {
  const bool isReference = storage.isPointer || storage.type->kind == TypeKind::Array;
  return TakesAnything(&storage) || isReference ? Sharing::Shared : Sharing::Sole;
}
Value Loaded(const Storage& storage, const void* slot);
/// Loads what lies in a container or struct. It is moved out of one that is given, so that the holders of a `shared_ptr`
/// tell whether somebody else has it.
Value Unpacked(const Storage& storage, void* slot, Sharing whole);
/// How hot code gets what was unpacked.
inline Sharing SharingOf(const Storage& storage, const Value& unpacked, Sharing whole) {
  if (whole != Sharing::Given) return SharingOf(storage);
  return unpacked.Shared().use_count() == 2 ? Sharing::Given : Sharing::Shared;  // `unpacked`, and the one that counts
}

/// Imports a value to any place, in the heap or outside. When the conversion fails, the place stays as it was.
void Import(Thread& thread, Class& type, const Value& value, void* place, Sharing sharing);
/// The same for the result of a native method.
void ImportResult(Thread& thread, Class& type, const Value& value, void* result, Sharing sharing);

/// The one proxy of an object, which is of its own class unless `type` is given. Null once it is destroyed.
Object* ProxyFor(Runtime& runtime, const Value& value, Class* type = nullptr);

/// The class of the library that a class is or derives from, by the name of its definition; null when there is none.
Class* StandardBase(Class& type, std::string_view name);
/// A method of `library/border`.
Method& Glue(Runtime& runtime, std::string_view className, std::string_view name, std::vector<Class*> arguments = {});

/// The host's object behind `this`: a proxy's, or the adaptor object of a hot one.
class Receiver {
 public:
  /// Where a class's objects have their part of a base: the same for all of them.
  struct Shortcut {
    const TypeInfo* from = nullptr;
    ptrdiff_t offset = 0;
  };
  Receiver(Thread& thread, Object* self, const TypeInfo& as, Shortcut& shortcut) {
    _proxy = self && self->type->layout.holdsProxy ? static_cast<HostObject*>(self)->proxy : nullptr;
    if (_proxy && _proxy->value.Type() == shortcut.from && !_proxy->IsDestroyed()) [[likely]]
      _instance = static_cast<std::byte*>(_proxy->instance) + shortcut.offset;
    else Find(thread, self, as, shortcut);
  }

  void* Instance() const { return _instance; }
  const Value& Whole() const { return _proxy ? _proxy->value : _adaptor; }
  bool IsGuest() const { return !_proxy; }

 private:
  void Find(Thread& thread, Object* self, const TypeInfo& as, Shortcut& shortcut);

  const Proxy* _proxy;
  Value _adaptor;
  void* _instance;
};

/// Engine objects belong to the main thread, which works on them while hot code runs elsewhere.
inline bool IsEngineObject(const TypeInfo& type) { return Engine::TypeOf<Engine::Object>().Accepts(type); }
[[noreturn]] void RefuseOutsideMainThread(Thread& thread, std::string_view member);
/// For a call on another thread. If the caller needs nothing back, the main thread makes it in its next turn; otherwise it
/// is refused.
void LeaveToMainThread(Thread& thread, Method& method, std::byte* arguments);

void BindCall(Runtime& runtime, Method& method, const Binding& binding);
void BindData(Runtime& runtime, Method& method, const Binding& binding);

Value ExportArray(Thread& thread, ArrayObject& array, const Storage* wanted);
Object* ImportArray(Thread& thread, const Value& container, Class& type, Sharing sharing);
/// For arrays that both sides have with items of different kinds: copies the changes of each to the other. Call this
/// before and after the host's code runs, if there are changes.
void SettleArrays(Thread& thread);
/// For lists and dictionaries that the host was given as a `Value`, and so could keep: call this after the host's code
/// has run.
void SettleLoans(Thread& thread);

/// Runs `work` and then `after`, whatever happens; only a disposed domain needs nothing more.
template <class Work, class After>
void Surely(const Work& work, const After& after) {
  try {
    work();
  } catch (const Aborted&) {
    throw;
  } catch (...) {
    after();
    throw;
  }
  after();
}

/// A native method after which the host may have kept what it was given.
template <auto body>
void Settling(Thread& thread, Method& method, std::byte* arguments, void* result) {
  Surely([&] { body(thread, method, arguments, result); },
         [&] {
           if (thread.runtime.border->hasLoans) [[unlikely]]
             SettleLoans(thread);
         });
}

/// Runs the host's code for hot code.
template <class Work>
void InHost(Thread& thread, const Work& work) {
  auto settle = [&] {
    if (thread.runtime.border->arrayChanges->HasAny()) [[unlikely]]
      SettleArrays(thread);
  };
  settle();
  Surely([&] { Unlocked(thread, work); }, settle);
}

/// `standard` is the `List<T>` or `Dictionary<K, V>` that it is.
Value ExportCollection(Thread& thread, Object& collection, Class& standard, const Storage* wanted);
/// A list of the host with the items of any other sequence.
Value ExportSequence(Thread& thread, Object& sequence, const TypeInfo& list);
/// Converts the items where `wanted` is a container of others.
Object* ImportContainer(Thread& thread, const Value& container, Class& wanted, Sharing sharing);

/// The host's delegate type of this name, if hot code may make one; else null.
const TypeInfo* RegisteredDelegate(Runtime& runtime, std::string_view fullName);
Value ExportDelegate(Thread& thread, DelegateObject& delegate, const TypeInfo& type);
Object* ImportDelegate(Thread& thread, const Value& delegate);

/// The host's task type for tasks of this result, or of none.
const TypeInfo& TaskTypeFor(const TypeInfo* result);
Value ExportTask(Thread& thread, Object& task, const Storage* wanted);
Object* ImportTask(Thread& thread, const Value& task);
Value ExportToken(Thread& thread, const void* place);
void ImportToken(Thread& thread, const Value& token, void* place);

/// These two give nothing for what is no stream, or needn't be converted.
std::optional<Value> ExportStream(Runtime& runtime, Object& stream, const Storage* wanted);
Object* ImportStream(Runtime& runtime, const Value& stream);

/// Gives a new exception what the error says. One of the host's own classes becomes the error's proxy.
void FillException(Thread& thread, Object& exception, const ErrorPtr& error);

}  // namespace Engine::Hot
