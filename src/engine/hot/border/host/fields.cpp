#include <deque>

#include "engine/hot/border/crossing.h"
#include "engine/hot/border/host/changes.h"
#include "engine/scene/hot_code.h"

/// The host's data, read and written where it lies: fields, and the properties that are nothing else.
namespace Engine::Hot {
namespace {

using Role = Binding::Role;

struct Datum {
  const Binding& binding;
  Class& type;
  bool isPlain;
  bool isInStruct;
  uint32_t valueOffset;  ///< The value's place in the arguments of a store.
  bool isForMainThread;
  bool isShared;              ///< The next game would find it changed.
  uint64_t rememberedAt = 0;  ///< The version of `RememberedMembers` that knows this static member.
  Receiver::Shortcut shortcut = {};
};

class Data {
 public:
  explicit Data(Runtime& runtime) : _runtime(runtime) {}

  Datum& Add(Datum datum) { return _data.emplace_back(datum); }

  /// Keeps an object's memory while a stack may point into it: its proxy knows nothing of such a `ref`.
  void Lend(std::shared_ptr<void> owner, const void* place, size_t size) {
    const auto begin = reinterpret_cast<uintptr_t>(place);
    if (!_loans.empty() && _loans.back().begin == begin && _loans.back().end == begin + size) return;
    if (_loans.size() >= _recallAt) Recall();
    _loans.push_back({begin, begin + size, std::move(owner)});
  }

 private:
  static constexpr size_t kFewestLoans = 64;

  struct Loan {
    uintptr_t begin, end;
    std::shared_ptr<void> owner;
  };

  void Recall() {
    uintptr_t lowest = UINTPTR_MAX, highest = 0;
    for (const Loan& loan : _loans) {
      lowest = std::min(lowest, loan.begin);
      highest = std::max(highest, loan.end);
    }
    std::vector<uintptr_t> pointers;
    size_t scanned = 0;
    _runtime.threads.ForEach([&](Thread& thread) {
      const std::span words(reinterpret_cast<uintptr_t*>(thread.bottom), (thread.top - thread.bottom) / kSlot);
      std::ranges::copy_if(
          words, std::back_inserter(pointers), [&](uintptr_t at) { return at >= lowest && at < highest; });
      scanned += words.size();
    });
    std::ranges::sort(pointers);
    // An owner's end may call hot code, which may borrow.
    std::vector<Loan> all = std::exchange(_loans, {});
    for (Loan& loan : all) {
      const auto first = std::ranges::lower_bound(pointers, loan.begin);
      if (first != pointers.end() && *first < loan.end) _loans.push_back(std::move(loan));
    }
    _recallAt = 2 * _loans.size() + kFewestLoans + scanned / 16;
  }

  Runtime& _runtime;
  std::deque<Datum> _data;
  std::vector<Loan> _loans;
  size_t _recallAt = kFewestLoans;
};

/// Where the data of one access lies.
class Place {
 public:
  Place(Thread& thread, Method& method, std::byte* arguments) : datum(*static_cast<Datum*>(method.nativeContext)) {
    const MemberInfo& member = *datum.binding.data;
    void* instance = member.isStatic ? nullptr : *reinterpret_cast<void**>(arguments);
    if (!member.isStatic && !instance) throw NullReferenceException();
    if (instance && !datum.isInStruct)
      instance =
          _receiver.emplace(thread, static_cast<Object*>(instance), *member.declaringType, datum.shortcut).Instance();
    address = datum.binding.address(instance);
  }

  /// The object that has it; none for static data.
  Value Owner() const { return _receiver ? _receiver->Whole() : Value(); }
  /// A pointer to it that keeps it; null where nothing can.
  std::shared_ptr<void> Shared() const {
    if (datum.binding.isReadOnly) return nullptr;
    if (!_receiver) return {std::shared_ptr<void>(), address};
    std::shared_ptr<void> owner = _receiver->Whole().Shared();
    return owner ? std::shared_ptr<void>(std::move(owner), address) : nullptr;
  }

  Datum& datum;
  void* address;

 private:
  std::optional<Receiver> _receiver;
};

/// Comes before hot code changes a member, or gets it in its hands: the next game should find what was there.
void Remember(Thread& thread, const Place& place) {
  Datum& datum = place.datum;
  const Binding& binding = datum.binding;
  if (!datum.isShared) return;
  const uint64_t now = RememberedMembers::Version();
  if (binding.data->isStatic && std::exchange(datum.rememberedAt, now) == now) return;
  thread.runtime.guest->Remember(
      {binding.data, binding.storage->type, place.Owner(),
       [&binding, at = place.address] { return Loaded(*binding.storage, at); },
       [&binding, at = place.address](const Value& value) { binding.storage->store(at, value); }});
}

void Read(Thread& thread, const Place& place, void* result) {
  const Storage& storage = *place.datum.binding.storage;
  Class& type = place.datum.type;
  if (place.datum.isPlain) {
    std::memmove(result, place.address, storage.size);
    return Widen(type.kind, result);
  }
  // Records and containers are handed out in place, so that changes reach them.
  const TypeKind kind = storage.type->kind;
  const bool isRecord = kind == TypeKind::Class || kind == TypeKind::List || kind == TypeKind::Dictionary;
  if (std::shared_ptr<void> shared = isRecord && !storage.isPointer ? place.Shared() : nullptr) {
    Remember(thread, place);
    Value value;
    value.SetShared(*storage.type, std::move(shared));
    return ImportResult(thread, type, value, result, Sharing::Shared);
  }
  const bool isCopy = isRecord && !storage.isPointer;
  ImportResult(thread, type, Loaded(storage, place.address), result, isCopy ? Sharing::Sole : Sharing::Shared);
}

void Load(Thread& thread, Method& method, std::byte* arguments, void* result) {
  Read(thread, Place(thread, method, arguments), result);
}

void Store(Thread& thread, Method& method, std::byte* arguments, void*) {
  const Datum& datum = *static_cast<Datum*>(method.nativeContext);
  const Storage& storage = *datum.binding.storage;
  if (datum.binding.isReadOnly || !storage.store)
    throw InvalidOperationException(fmt::format("The field '{}' is read-only.", datum.binding.data->name));
  const std::byte* given = arguments + datum.valueOffset;
  if (datum.isPlain && storage.type->kind != TypeKind::Bool) {
    const Place place(thread, method, arguments);
    Remember(thread, place);
    std::memcpy(place.address, given, storage.size);
    return;
  }
  const Value value = thread.runtime.border->ToValue(thread, datum.type, given, &storage);
  const Place place(thread, method, arguments);
  Remember(thread, place);
  storage.store(place.address, value);
}

/// Only plain data can be pointed at. Of another struct it gives a copy, which is all that reading needs.
void Address(Thread& thread, Method& method, std::byte* arguments, void* result) {
  const Place place(thread, method, arguments);
  Class& type = place.datum.type;
  if (std::shared_ptr<void> shared = place.datum.isPlain ? place.Shared() : nullptr) {
    Remember(thread, place);
    thread.runtime.Part<Data>().Lend(std::move(shared), place.address, place.datum.binding.storage->size);
    return WriteSlot(result, place.address);
  }
  if (!type.IsValueType()) {
    throw NotSupportedException(
        fmt::format("The host's field '{}' can't be passed by reference.", place.datum.binding.data->name));
  }
  const Scratch copy(thread, type);
  Read(thread, place, copy.Place());
  // Not a box: that of a nullable would hold the bare value.
  Object* lent = thread.runtime.heap->New(type);
  thread.runtime.heap->Copy(type, lent->Boxed(), copy.Place());
  WriteSlot(result, lent->Boxed());
}

/// A native method of data that may be the main thread's.
template <auto body>
void OnItsThread(Thread& thread, Method& method, std::byte* arguments, void* result) {
  if (static_cast<Datum*>(method.nativeContext)->isForMainThread && !thread.IsMain()) [[unlikely]]
    LeaveToMainThread(thread, method, arguments);
  else body(thread, method, arguments, result);
}

}  // namespace

void BindData(Runtime& runtime, Method& method, const Binding& binding) {
  const Signature& signature = method.GetSignature();
  const uint32_t valueOffset = binding.role == Role::Store ? signature.parameters.back().offset : 0;
  const MemberInfo& member = *binding.data;
  const TypeInfo& type = *binding.storage->type;
  method.nativeContext = &runtime.Part<Data>().Add(
      {binding, runtime.border->ClassOf(type), IsPlain(*binding.storage), method.owner->IsValueType(), valueOffset,
       IsEngineObject(*member.declaringType) || IsEngineObject(type),
       IsShared(member) && !binding.isReadOnly && binding.storage->store});
  method.native = binding.role == Role::Load    ? &OnItsThread<&Load>
                  : binding.role == Role::Store ? &OnItsThread<&Settling<&Store>>
                                                : &OnItsThread<&Address>;
}

Method* Border::Accessor(Field& field, Use use) {
  if (field.owner->origin != Origin::Host || !field.definition->host) return nullptr;
  const Role role = use == Use::Load ? Role::Load : use == Use::Store ? Role::Store : Role::Address;
  for (const Cil::MethodDef& method : field.owner->definition->methods) {
    const Binding& binding = HostType::Behind(method);
    if (binding.data == field.definition->host && binding.role == role) return &field.owner->MethodOf(method);
  }
  return nullptr;
}

bool Border::LendsCopy(Field& field) { return field.type->IsValueType() && !IsPlain(TypeOf(*field.type)); }

}  // namespace Engine::Hot
