#include "engine/hot/border/values/containers.h"

#include <deque>

#include "engine/core/dictionary.h"
#include "engine/core/temporary.h"

/// Lists and dictionaries. They are shared where the host points to them or has them in a field, and copied where it
/// takes or gives them by value.
///
/// Where it takes *any* value it first gets a copy, a loan. If it keeps that, the hot container moves there, so that both
/// go on seeing one; it comes home when the host has let go, since one in the host is slower and hides its items from the
/// collector.
namespace Engine::Hot {
namespace {

constexpr std::string_view kList = "System.Collections.Generic.List`1";
constexpr std::string_view kDictionary = "System.Collections.Generic.Dictionary`2";

struct Loan {
  enum class State : uint8_t {
    New,     ///< No hot code has run since.
    Shared,  ///< The collection has moved to the container.
    Copied,  ///< It can't.
  };
  std::weak_ptr<Peer> collection;
  std::weak_ptr<void> container;
  const TypeInfo* type;
  State state;
};

/// What a call lends may be much, so nobody looks through all loans for one.
struct Loans {
  using Lender = std::pair<const Peer*, const TypeInfo*>;
  struct Hash {
    size_t operator()(const Lender& lender) const { return std::hash<Lender::first_type>()(lender.first); }
  };

  explicit Loans(Runtime&) {}

  std::unordered_map<const void*, Loan> all;     ///< By the container's address.
  Dictionary<Lender, const void*, Hash> latest;  ///< The containers that the host has got since hot code last ran.
  std::deque<const void*> due;                   ///< The containers of those to be settled.
  size_t cycle = 0;                              ///< The collector's cycle after which all were last looked at.
};

void NoteLoan(Runtime& runtime, Object& collection, const Value& container, Loan::State state) {
  runtime.guests->InstanceOf(collection);
  const std::shared_ptr<Peer> peer = runtime.heap->PeerOf(collection);
  Loans& loans = runtime.Part<Loans>();
  loans.all.insert_or_assign(container.Instance(), Loan{peer, container.Shared(), container.Type(), state});
  loans.latest.Set({peer.get(), container.Type()}, container.Instance());
  runtime.border->hasLoans = runtime.border->isLending = true;
}

/// The loan of this container, unless the container has ended and another one lies there.
Loan* LoanOf(Runtime& runtime, const void* container) {
  auto& loans = runtime.Part<Loans>().all;
  const auto found = loans.find(container);
  return found == loans.end() || found->second.container.expired() ? nullptr : &found->second;
}

/// What the host has got of the collection just now, in the same call.
std::shared_ptr<void> NewLoanOf(Runtime& runtime, Object& collection, const TypeInfo& type) {
  if (!runtime.border->hasLoans) return nullptr;
  const std::shared_ptr<Peer> peer = runtime.heap->PeerOf(collection);
  const void** container = runtime.Part<Loans>().latest.Find(Loans::Lender(peer.get(), &type));
  const Loan* loan = container ? LoanOf(runtime, *container) : nullptr;
  return loan && loan->state == Loan::State::New && loan->collection.lock() == peer ? loan->container.lock() : nullptr;
}

/// The collection that the host's container is a copy of, or null.
Object* LenderOf(Runtime& runtime, const Value& container) {
  const Loan* loan = LoanOf(runtime, container.Instance());
  const std::shared_ptr<Peer> peer = loan ? loan->collection.lock() : nullptr;
  return peer ? runtime.heap->ObjectOf(*peer) : nullptr;
}

/// A key as the host's table takes it.
class Key : public Temporary {
 public:
  Key(Thread& thread, const ContainerInfo& table, Class& type, const void* place) {
    Fill(*table.key, thread.runtime.border->ToValue(thread, type, place, table.key));
  }
};

void SetEntry(Thread& thread, const ContainerInfo& container, void* table, std::span<Class* const> types,
              const void* key, const void* value) {
  const Key converted(thread, container, *types[0], key);
  Temporary item;  // one that doesn't fit must leave the table as it was
  const Value given = thread.runtime.border->ToValue(thread, *types[1], value, container.element);
  item.Fill(*container.element, given);
  StoreIn(*container.element, container.add(table, converted.Place()), given);
}

std::shared_ptr<void> CopyOut(Thread& thread, Object& collection, Class& standard, const ContainerInfo& container) {
  auto itemsBy = [&](std::string_view glue, std::string_view name) {
    return Invoke<ArrayObject*>(thread, Glue(thread.runtime, glue, name, standard.arguments), &collection);
  };
  if (!container.key) return ExportItems(thread, *Rooted(thread, itemsBy("Border.Lists`1", "Items")), container);
  const Rooted pairs(thread, itemsBy("Border.Tables`2", "Pairs"));
  const auto fields = pairs->type->element->Fields();
  std::shared_ptr<void> made = container.make(0);
  for (int32_t i = 0; i < pairs->length; ++i) {
    const std::byte* pair = ItemOf(*pairs, i);
    SetEntry(thread, container, made.get(), standard.arguments, pair + fields[0].offset, pair + fields[1].offset);
  }
  return made;
}

Object*& FieldOf(Object& object, Class& type, std::string_view name) {
  return *object.At<Object*>(type.FindField(name)->offset);
}

/// The `HostList<T>` or `HostTable<K, V>` for a container.
Object* NewHost(Runtime& runtime, Class& standard, const Value& container) {
  Object* host = runtime.heap->New(*standard.FindField("_host")->type);
  runtime.Part<Proxies>().Attach(*host, container, container.Instance());
  return host;
}

Object* Share(Thread& thread, const Value& container, Class& standard) {
  Runtime& runtime = thread.runtime;
  Object* known = runtime.Part<Proxies>().Find(container.Instance(), [&](Proxy& proxy, Object& host) {
    return proxy.value == container && FieldOf(host, *host.type, "Owner");
  });
  if (known) return FieldOf(*known, *known->type, "Owner");
  const std::string_view glue = container.Type()->container->key ? "Border.Tables`2" : "Border.Lists`1";
  return Invoke<Object*>(
      thread, Glue(runtime, glue, "Over", standard.arguments), NewHost(runtime, standard, container));
}

/// The keys or the items. All are read before any is converted, for that may run code that changes the container.
std::vector<Value> Contents(const Value& container, bool areKeys, Sharing sharing) {
  const ContainerInfo& info = *container.Type()->container;
  std::vector<Value> values;
  const void* key = nullptr;
  for (size_t cursor = 0; void* item = info.next(container.Instance(), cursor, key);)
    values.push_back(areKeys ? Loaded(*info.key, key) : Unpacked(*info.element, item, sharing));
  return values;
}

void FillItems(Thread& thread, ArrayObject& array, std::span<const Value> values, const Storage& storage,
               Sharing sharing) {
  for (size_t i = 0; i < std::min<size_t>(values.size(), array.length); ++i)
    Import(thread, *array.type->element, values[i], ItemOf(array, i), SharingOf(storage, values[i], sharing));
}

Object* CopyIn(Thread& thread, const Value& container, Class& type, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  const ContainerInfo& info = *container.Type()->container;
  const auto count = static_cast<int64_t>(info.count(container.Instance()));
  auto arrayOf = [&](Class& element) { return runtime.heap->NewArray(runtime.loader->ArrayOf(element), count); };
  if (!info.key) {
    const bool isArray = type.form == Class::Form::Array;
    const Rooted items(thread, arrayOf(isArray ? *type.element : *type.arguments[0]));
    ImportItems(thread, *items, container, sharing);
    return isArray ? items.Get()
                   : Invoke<Object*>(thread, Glue(runtime, "Border.Lists`1", "Of", type.arguments), items.Get());
  }
  const Rooted keys(thread, arrayOf(*type.arguments[0])), items(thread, arrayOf(*type.arguments[1]));
  const std::vector<Value> names = Contents(container, true, sharing), given = Contents(container, false, sharing);
  FillItems(thread, *keys, names, *info.key, Sharing::Sole);
  FillItems(thread, *items, given, *info.element, sharing);
  return Invoke<Object*>(thread, Glue(runtime, "Border.Tables`2", "Of", type.arguments), keys.Get(), items.Get());
}

/// The host compares keys in its own way, which for these is the same as hot code's.
bool HasPlainKeys(Runtime& runtime, Class& standard) {
  Class& key = *standard.arguments[0];
  return &key == &runtime.loader->Known().string || key.form == Class::Form::Primitive || key.form == Class::Form::Enum;
}

bool IsOfKind(Class& type, TypeKind kind) {
  if (kind == TypeKind::Array) return type.form == Class::Form::Array && type.rank == 0;
  return StandardBase(type, kind == TypeKind::List ? kList : kDictionary) == &type;
}

/// The container behind a `HostList<T>` or a `HostTable<K, V>`.
struct Hosted {
  Hosted(Thread& thread, Object* host)
      : value(Proxy::Of(*thread.runtime.heap, *host)->value),
        info(*value.Type()->container),
        types(host->type->arguments) {}

  void* At(int32_t index) const {
    if (static_cast<size_t>(index) >= info.count(value.Instance())) throw ArgumentOutOfRangeException("index");
    return info.at(value.Instance(), index);
  }
  void Give(Thread& thread, const Value& item, void* place) const {
    Import(thread, *types.back(), item, place, SharingOf(*info.element));
  }

  const Value& value;
  const ContainerInfo& info;
  std::span<Class* const> types;
};

int32_t Count(Thread& thread, Object* self) {
  const Hosted hosted(thread, self);
  return static_cast<int32_t>(hosted.info.count(hosted.value.Instance()));
}

void LoadItem(Thread& thread, Object* self, int32_t index, void* item) {
  const Hosted list(thread, self);
  list.Give(thread, Loaded(*list.info.element, list.At(index)), item);
}

void StoreItem(Thread& thread, Object* self, int32_t index, void* item) {
  const Hosted list(thread, self);
  const Value value = thread.runtime.border->ToValue(thread, *list.types[0], item, list.info.element);
  StoreIn(*list.info.element, list.At(index), value);
  if (thread.runtime.border->hasLoans) SettleLoans(thread);
}

void Resize(Thread& thread, Object* self, int32_t count) {
  const Hosted list(thread, self);
  if (count < 0) throw ArgumentOutOfRangeException("count");
  if (size_t{list.info.element->size} * count > thread.runtime.options.heapLimit) throw OutOfMemoryException();
  list.info.resize(list.value.Instance(), count);
}

bool Find(Thread& thread, Object* self, void* key, void* item) {
  const Hosted table(thread, self);
  const void* found = table.info.find(table.value.Instance(), Key(thread, table.info, *table.types[0], key).Place());
  if (found) table.Give(thread, Loaded(*table.info.element, found), item);
  return found;
}

void StoreEntry(Thread& thread, Object* self, void* key, void* item) {
  const Hosted table(thread, self);
  SetEntry(thread, table.info, table.value.Instance(), table.types, key, item);
  if (thread.runtime.border->hasLoans) SettleLoans(thread);
}

bool Erase(Thread& thread, Object* self, void* key) {
  const Hosted table(thread, self);
  return table.info.remove(table.value.Instance(), Key(thread, table.info, *table.types[0], key).Place());
}

bool Next(Thread& thread, Object* self, size_t* cursor, void* key, void* item) {
  const Hosted table(thread, self);
  const void* foundKey = nullptr;
  const void* found = table.info.next(table.value.Instance(), *cursor, foundKey);
  if (!found) return false;
  const Value value = Loaded(*table.info.element, found);
  Import(thread, *table.types[0], Loaded(*table.info.key, foundKey), key, Sharing::Shared);
  table.Give(thread, value, item);
  return true;
}

const Natives lists("System.Collections.Generic.HostList`1",
                    {{"get_Count", Native<Count>},
                     {"Load", Native<LoadItem>},
                     {"Store", Native<StoreItem>},
                     {"Resize", Native<Resize>}});
const Natives tables("System.Collections.Generic.HostTable`2",
                     {{"get_Count", Native<Count>},
                      {"Find", Native<Find>},
                      {"Store", Native<StoreEntry>},
                      {"Erase", Native<Erase>},
                      {"Next", Native<Next>}});

}  // namespace

std::shared_ptr<void> ExportItems(Thread& thread, ArrayObject& items, const ContainerInfo& container) {
  std::shared_ptr<void> made = container.make(items.length);
  const Storage& storage = *container.element;
  Class& type = *items.type->element;
  if (LiesAlike(thread.runtime, storage, type)) {
    if (items.length > 0) std::memcpy(container.at(made.get(), 0), items.Data(), size_t{storage.size} * items.length);
    return made;
  }
  for (int32_t i = 0; i < items.length; ++i)
    StoreIn(
        storage, container.at(made.get(), i), thread.runtime.border->ToValue(thread, type, ItemOf(items, i), &storage));
  return made;
}

void ImportItems(Thread& thread, ArrayObject& array, const Value& container, Sharing sharing) {
  const ContainerInfo& info = *container.Type()->container;
  if (!LiesAlike(thread.runtime, *info.element, *array.type->element))
    return FillItems(thread, array, Contents(container, false, sharing), *info.element, sharing);
  const size_t count = std::min<size_t>(info.count(container.Instance()), array.length);
  if (count > 0) std::memcpy(array.Data(), info.at(container.Instance(), 0), count * info.element->size);
}

Value ExportSequence(Thread& thread, Object& sequence, const TypeInfo& list) {
  Runtime& runtime = thread.runtime;
  Class& item = runtime.border->ClassOf(*list.container->element->type);
  Method& itemsOf = Glue(runtime, "Border.Lists`1", "ItemsOf", {&item});
  const Rooted items(thread, Invoke<ArrayObject*>(thread, itemsOf, &sequence));
  return Hold(list, ExportItems(thread, *items, *list.container));
}

Value ExportCollection(Thread& thread, Object& collection, Class& standard, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  const bool isAsked = wanted && wanted->type->container && wanted->type->kind != TypeKind::Array &&
                       IsOfKind(standard, wanted->type->kind);
  Object* host = FieldOf(collection, standard, "_host");
  if (host) {
    const Value& shared = Proxy::Of(*runtime.heap, *host)->value;
    if (!isAsked || shared.Type() == wanted->type) return shared;
  }
  const TypeInfo* type = isAsked ? wanted->type : &runtime.border->TypeOf(standard);
  if (!host && isAsked && wanted->isPointer) {
    const Value shared = type->Create();
    const std::string_view glue = type->container->key ? "Border.Tables`2" : "Border.Lists`1";
    Invoke(thread, Glue(runtime, glue, "Move", standard.arguments), &collection, NewHost(runtime, standard, shared));
    NoteLoan(runtime, collection, shared, Loan::State::Shared);
    return shared;
  }
  const bool isLoan = !host && TakesAnything(wanted);
  if (auto known = isLoan ? NewLoanOf(runtime, collection, *type) : nullptr) return Hold(*type, std::move(known));
  const Value copy = Hold(*type, CopyOut(thread, collection, standard, *type->container));
  if (isLoan) NoteLoan(runtime, collection, copy, Loan::State::New);
  return copy;
}

namespace {

/// Moves a collection to the host when that has kept its loan, and home again when the host has let go. False when there is
/// nothing left to do for the loan.
bool Settle(Thread& thread, Loan& loan) {
  Runtime& runtime = thread.runtime;
  const std::shared_ptr<Peer> peer = loan.collection.lock();
  std::shared_ptr<void> container = loan.container.lock();
  const Rooted collection(thread, peer ? runtime.heap->ObjectOf(*peer) : nullptr);
  if (!container || !collection.Get()) return false;
  const bool isTable = loan.type->container->key;
  Class& standard = *StandardBase(*collection->type, isTable ? kDictionary : kList);
  const std::string_view glue = isTable ? "Border.Tables`2" : "Border.Lists`1";
  if (loan.state == Loan::State::New) {
    loan.state = Loan::State::Copied;
    if (isTable && !HasPlainKeys(runtime, standard)) return true;
    Object* host = NewHost(runtime, standard, Hold(*loan.type, container));
    if (Invoke<int32_t>(thread, Glue(runtime, glue, "Join", standard.arguments), collection.Get(), host) != 0)
      loan.state = Loan::State::Shared;
  } else if (loan.state == Loan::State::Shared && container.use_count() == 2) {  // this one, and the proxy's
    Invoke(thread, Glue(runtime, glue, "ComeHome", standard.arguments), collection.Get());
    return false;
  }
  return true;
}

}  // namespace

void SettleLoans(Thread& thread) {
  Border& border = *thread.runtime.border;
  Loans& loans = thread.runtime.Part<Loans>();
  border.hasLoans = false;
  for (const auto& [lender, container] : std::exchange(loans.latest, {})) loans.due.push_back(container);
  const size_t cycle = thread.runtime.heap->GetFigures().cycles;
  if (std::exchange(loans.cycle, cycle) != cycle) {
    for (const auto& [container, loan] : loans.all) loans.due.push_back(container);
  }
  // The calls may note and settle more loans, and may fail: the others stay due in any case.
  while (!loans.due.empty()) {
    const void* container = loans.due.front();
    loans.due.pop_front();
    const auto found = loans.all.find(container);
    if (found != loans.all.end() && !Settle(thread, found->second)) loans.all.erase(container);
  }
  border.isLending = !loans.all.empty();
}

Object* ImportContainer(Thread& thread, const Value& container, Class& wanted, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  const TypeKind kind = container.Type()->kind;
  Class& own = runtime.border->ClassOf(*container.Type());
  const bool isOther = !wanted.Accepts(own) && IsOfKind(wanted, kind);
  if (kind == TypeKind::Array && !isOther) return ImportArray(thread, container, own, sharing);
  if (Object* lender = LenderOf(runtime, container)) return lender;
  if (isOther) return CopyIn(thread, container, wanted, sharing);
  return sharing == Sharing::Shared ? Share(thread, container, own) : CopyIn(thread, container, own, sharing);
}

}  // namespace Engine::Hot
