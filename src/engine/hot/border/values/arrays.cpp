#include "engine/hot/border/values/containers.h"

/// An array that both sides know is one array. Where its items are plain data, both work in the same memory, which is the
/// heap's. Otherwise each side has items of its own kind, and what one has changed goes to the other whenever control
/// crosses the border: nobody can tell the difference, since only one side runs at a time.
///
/// A crossing looks only at arrays that somebody has written to. The heap tells of hot code's writes and `ArrayBody` of the
/// host's. Only structs and enumerations of hot code, and items that the host may write in place, are written without a
/// word, so arrays of those are looked at every time.
namespace Engine::Hot {
namespace {

struct ArrayPeer final : Peer {
  ~ArrayPeer() override { OnWrite(); }
  bool KeepsMemory() const override { return !lent.expired(); }
  void OnWrite() override {
    if (changes) changes->Note(this);
  }
  std::weak_ptr<void> lent;               ///< The host's array that uses the items in place.
  std::shared_ptr<ArrayChanges> changes;  ///< Set once the host has items of its own kind.
};

std::shared_ptr<ArrayPeer> PeerFor(Heap& heap, ArrayObject& array) {
  auto peer = std::static_pointer_cast<ArrayPeer>(heap.PeerOf(array));
  if (!peer) heap.Attach(array, peer = std::make_shared<ArrayPeer>());
  return peer;
}

/// The owner of the items, for the host's array.
struct LentItems {
  std::shared_ptr<ArrayPeer> array;
  std::shared_ptr<void> memory;
  std::shared_ptr<void> former;  ///< The items before hot code saw the array. Somebody may still point at them.
};

void Lend(Runtime& runtime, ArrayObject& array, const std::shared_ptr<void>& container) {
  auto peer = PeerFor(*runtime.heap, array);
  peer->lent = container;
  auto& body = *static_cast<ArrayBody*>(container.get());
  body.length = array.length;
  body.items = array.Data();
  body.owner = std::make_shared<LentItems>(std::move(peer), runtime.heap->ShareMemory(), std::move(body.owner));
}

/// C++ knows only two truth values.
void Tidy(ArrayObject& array, const Storage& storage) {
  if (storage.type->kind != TypeKind::Bool) return;
  for (uint8_t& item : array.Items<uint8_t>()) item = item != 0;
}

ArrayObject* ArrayOf(Heap& heap, const std::shared_ptr<Peer>& peer) {
  return peer ? static_cast<ArrayObject*>(heap.ObjectOf(*peer)) : nullptr;
}

/// Tells the domains that have copies of a host array's items when one is replaced next, or the array ends.
class Observer final : public ArrayObserver {
 public:
  explicit Observer(const ArrayBody& array) : _array(array) {}
  ~Observer() override { OnChange(); }

  static void Watch(ArrayBody& array, const std::shared_ptr<ArrayChanges>& domain) {
    const std::lock_guard guard(_mutex);
    if (!array.observer) array.observer = std::make_shared<Observer>(array);
    auto& domains = static_cast<Observer&>(*array.observer)._domains;
    if (std::ranges::find(domains, domain) == domains.end()) domains.push_back(domain);
  }

  void OnChange() override {
    const std::lock_guard guard(_mutex);
    for (const auto& domain : _domains) domain->Note(&_array);
    _domains.clear();
  }

 private:
  static inline std::mutex _mutex;
  const ArrayBody& _array;
  std::vector<std::shared_ptr<ArrayChanges>> _domains;
};

/// The two sides of an array whose items lie differently, and what they were when they were last the same.
struct MirroredArray {
  MirroredArray(Heap& heap, ArrayObject& own, const Value& container)
      : array(own),
        arrayBefore(static_cast<ArrayObject&>(*heap.Clone(own))),
        peer(PeerFor(heap, own)),
        peerBefore(PeerFor(heap, arrayBefore)),
        sides{heap.PeerOf(own).get(), container.Instance()},
        type(*container.Type()),
        info(*type.container),
        body(std::static_pointer_cast<ArrayBody>(container.Shared())),
        bodyBefore(std::static_pointer_cast<ArrayBody>(info.make(own.length))) {
    for (int32_t i = 0; i < own.length; ++i)
      StoreIn(*info.element, info.at(bodyBefore.get(), i), Loaded(*info.element, info.at(container.Instance(), i)));
  }

  /// Whether nobody has dropped a side.
  bool IsWhole() const { return !body.expired() && !peer.expired() && Heap::HasObject(*peer.lock()); }
  /// Whether whoever writes to either side tells.
  bool IsTold() const { return array.type->element->kind == Kind::Object && !info.element->isTrivial; }

  ArrayObject &array, &arrayBefore;
  const std::weak_ptr<Peer> peer;
  const std::shared_ptr<Peer> peerBefore;
  const std::array<const void*, 2> sides;  ///< As `ArrayChanges` names them.
  const TypeInfo& type;                    ///< Of the host's side.
  const ContainerInfo& info;
  const std::weak_ptr<ArrayBody> body;
  const std::shared_ptr<ArrayBody> bodyBefore;
};

/// Calls `update(index)` for the items whose bytes differ.
template <class Update>
void ForEachChange(const void* now, const void* before, size_t count, size_t size, const Update& update) {
  for (size_t i = 0; i < count; ++i) {
    if (std::memcmp(
            static_cast<const std::byte*>(now) + i * size, static_cast<const std::byte*>(before) + i * size, size) != 0)
      update(i);
  }
}

/// Brings both sides up to date. Either conversion may run hot code.
void Update(Thread& thread, const MirroredArray& mirrored, ArrayBody& body) {
  Heap& heap = *thread.runtime.heap;
  ArrayObject &array = mirrored.array, &before = mirrored.arrayBefore;
  Class& type = *array.type->element;
  const ContainerInfo& info = mirrored.info;
  const Storage& storage = *info.element;
  bool isWritten = false;
  ForEachChange(array.Data(), before.Data(), array.length, ElementSize(*array.type), [&](size_t i) {
    heap.Copy(type, ItemOf(before, i), ItemOf(array, i));
    const Value value = thread.runtime.border->ToValue(thread, type, ItemOf(before, i), &storage);
    for (ArrayBody* side : {&body, mirrored.bodyBefore.get()}) StoreIn(storage, info.at(side, i), value);
    isWritten = true;
  });
  if (isWritten) body.NoteChange();  // others may have the array, too
  ForEachChange(body.items, mirrored.bodyBefore->items, array.length, storage.size, [&](size_t i) {
    const Value value = Loaded(storage, info.at(&body, i));
    StoreIn(storage, info.at(mirrored.bodyBefore.get(), i), value);
    Import(thread, type, value, ItemOf(array, i), SharingOf(storage));
    heap.Copy(type, ItemOf(before, i), ItemOf(array, i));
  });
}

/// All pairs of a domain.
class MirroredArrays {
 public:
  explicit MirroredArrays(Runtime& runtime) : _heap(*runtime.heap), _changes(runtime.border->arrayChanges) {}

  void Add(ArrayObject& array, const Value& container) {
    const auto mirrored = std::make_shared<MirroredArray>(_heap, array, container);
    for (const void* side : mirrored->sides) _bySide.emplace(side, mirrored);
    PeerFor(_heap, array)->changes = _changes;
    Watch(*mirrored, *static_cast<ArrayBody*>(container.Instance()));
  }

  /// `side` is the peer of hot code's array, or the body of the host's. Null when there is none.
  std::shared_ptr<MirroredArray> Find(const void* side, const TypeInfo& type) const {
    const auto [begin, end] = _bySide.equal_range(side);
    const auto found = std::find_if(
        begin, end, [&](const auto& entry) { return &entry.second->type == &type && entry.second->IsWhole(); });
    return found == end ? nullptr : found->second;
  }

  /// The code that this runs may add pairs, and cross the border itself.
  void Settle(Thread& thread) {
    _changes->MoveTo(_noted);
    for (const void* side : _noted) {
      const auto [begin, end] = _bySide.equal_range(side);
      for (const auto& [_, mirrored] : std::ranges::subrange(begin, end)) _due.push_back(mirrored);
    }
    while (!_due.empty()) {
      const std::shared_ptr<MirroredArray> mirrored = _due.back();
      _due.pop_back();
      const Rooted array(thread, ArrayOf(_heap, mirrored->peer.lock()));
      const std::shared_ptr<ArrayBody> body = mirrored->body.lock();
      if (!array.Get() || !body) {
        Remove(mirrored);
        continue;
      }
      Watch(*mirrored, *body);
      try {
        Update(thread, *mirrored, *body);
      } catch (...) {
        _changes->Note(mirrored->sides[0]);  // for its other items, and for those that are due
        throw;
      }
    }
  }

 private:
  /// A crossing will look at the pair after the next change, or the very next one will.
  void Watch(const MirroredArray& mirrored, ArrayBody& body) {
    if (!mirrored.IsTold()) return _changes->Note(mirrored.sides[0]);
    _heap.Watch(mirrored.array);
    Observer::Watch(body, _changes);
  }

  void Remove(const std::shared_ptr<MirroredArray>& removed) {
    for (const void* side : removed->sides) {
      const auto [begin, end] = _bySide.equal_range(side);
      const auto found = std::find_if(begin, end, [&](const auto& entry) { return entry.second == removed; });
      if (found != end) _bySide.erase(found);
    }
    if (_bySide.empty()) _heap.EndWatching();
  }

  Heap& _heap;
  const std::shared_ptr<ArrayChanges> _changes;
  std::unordered_multimap<const void*, std::shared_ptr<MirroredArray>> _bySide;
  std::vector<const void*> _noted;
  std::vector<std::shared_ptr<MirroredArray>> _due;
};

}  // namespace

void SettleArrays(Thread& thread) { thread.runtime.Part<MirroredArrays>().Settle(thread); }

Value ExportArray(Thread& thread, ArrayObject& array, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  const bool isAsked = wanted && wanted->type->kind == TypeKind::Array && wanted->type->container;
  const TypeInfo& type = isAsked ? *wanted->type : runtime.border->TypeOf(*array.type);
  const ContainerInfo& info = *type.container;
  if (!LiesAlike(runtime, *info.element, *array.type->element)) {
    const std::shared_ptr<Peer> peer = PeerFor(*runtime.heap, array);
    const auto mirrored = runtime.Part<MirroredArrays>().Find(peer.get(), type);
    if (auto known = mirrored ? mirrored->body.lock() : nullptr) return Hold(type, std::move(known));
    Value container = Hold(type, ExportItems(thread, array, info));
    runtime.Part<MirroredArrays>().Add(array, container);
    return container;
  }
  Tidy(array, *info.element);
  std::shared_ptr<void> body = PeerFor(*runtime.heap, array)->lent.lock();
  if (!body) Lend(runtime, array, body = info.make(0));
  return Hold(type, std::move(body));
}

Object* ImportArray(Thread& thread, const Value& container, Class& type, Sharing sharing) {
  Runtime& runtime = thread.runtime;
  const auto& body = *static_cast<const ArrayBody*>(container.Instance());
  if (ArrayObject* known = runtime.heap->ArrayWith(body.items)) return known;
  const auto mirrored = runtime.Part<MirroredArrays>().Find(&body, *container.Type());
  if (ArrayObject* known = mirrored ? ArrayOf(*runtime.heap, mirrored->peer.lock()) : nullptr) return known;

  const Rooted array(thread, runtime.heap->NewArray(type, static_cast<int64_t>(body.length)));
  ImportItems(thread, *array, container, sharing);
  if (sharing != Sharing::Shared) return array.Get();
  if (LiesAlike(runtime, *container.Type()->container->element, *type.element))
    Lend(runtime, *array, container.Shared());
  else runtime.Part<MirroredArrays>().Add(*array, container);
  return array.Get();
}

}  // namespace Engine::Hot
