#include "engine/hot/border/values/containers.h"

/// An array that both sides know is one array. Where its items are plain data, both work in the same memory, which is the
/// heap's. Otherwise each side has items of its own kind, and what one has changed goes to the other whenever control
/// crosses the border: nobody can tell the difference, since only one side runs at a time.
namespace Engine::Hot {
namespace {

struct ArrayPeer final : Peer {
  bool KeepsMemory() const override { return !lent.expired(); }
  std::weak_ptr<void> lent;  ///< The host's array that uses the items in place.
};

std::shared_ptr<ArrayPeer> PeerFor(Heap& heap, ArrayObject& array) {
  auto peer = std::static_pointer_cast<ArrayPeer>(heap.PeerOf(array));
  if (!peer) heap.Attach(array, peer = std::make_shared<ArrayPeer>());
  return peer;
}

/// The owner of the items, for the host's array.
struct Loan {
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
  body.owner = std::make_shared<Loan>(std::move(peer), runtime.heap->ShareMemory(), std::move(body.owner));
}

/// C++ knows only two truth values.
void Tidy(ArrayObject& array, const Storage& storage) {
  if (storage.type->kind != TypeKind::Bool) return;
  for (uint8_t& item : array.Items<uint8_t>()) item = item != 0;
}

ArrayObject* ArrayOf(Heap& heap, const std::shared_ptr<Peer>& peer) {
  return peer ? static_cast<ArrayObject*>(heap.ObjectOf(*peer)) : nullptr;
}

/// The two sides of an array whose items lie differently, and what they were when they were last the same.
struct MirroredArray {
  MirroredArray(Heap& heap, ArrayObject& own, const Value& container)
      : array(own),
        arrayBefore(static_cast<ArrayObject&>(*heap.Clone(own))),
        peer(PeerFor(heap, own)),
        peerBefore(PeerFor(heap, arrayBefore)),
        address(heap.PeerOf(own).get()),
        container(container),
        info(*container.Type()->container),
        body(std::static_pointer_cast<ArrayBody>(container.Shared())),
        bodyBefore(std::static_pointer_cast<ArrayBody>(info.make(body->length))) {
    for (size_t i = 0; i < body->length; ++i)
      StoreIn(*info.element, info.at(bodyBefore.get(), i), Loaded(*info.element, info.at(body.get(), i)));
  }

  /// Whether the sides still fit: hot code's may be collected, and the host can give its own another length.
  bool IsWhole() const { return !peer.expired() && Heap::HasObject(*address) && body->length == bodyBefore->length; }
  /// Whether others than this pair have the host's side, too.
  bool IsNeeded() const { return body.use_count() > 2 && IsWhole(); }

  ArrayObject &array, &arrayBefore;
  const std::weak_ptr<Peer> peer;
  const std::shared_ptr<Peer> peerBefore;
  const Peer* const address;  ///< The address of `peer`.
  const Value container;
  const ContainerInfo& info;
  const std::shared_ptr<ArrayBody> body, bodyBefore;
};

/// All pairs of a domain. Each crossing of the border looks at all of them, so a look has to be cheap.
class MirroredArrays {
 public:
  explicit MirroredArrays(Runtime& runtime) : _hasAny(runtime.border->hasMirroredArrays) {}

  void Add(std::shared_ptr<MirroredArray> mirrored) {
    for (const void* side : SidesOf(*mirrored)) _bySide.emplace(side, mirrored);
    _all.push_back(std::move(mirrored));
    _hasAny = true;
  }

  /// `side` is the peer of hot code's array, or the body of the host's.
  std::shared_ptr<MirroredArray> Find(const void* side, const TypeInfo& type) const {
    const auto [begin, end] = _bySide.equal_range(side);
    const auto found = std::find_if(begin, end, [&](const auto& entry) {
      return entry.second->container.Type() == &type && entry.second->IsWhole();
    });
    return found == end ? nullptr : found->second;
  }

  /// Calls `update(mirrored)` for those that have changed, and forgets those that aren't needed.
  template <class HasChanged, class Update>
  void ForEachChanged(Thread& thread, const HasChanged& hasChanged, const Update& update) {
    // Backwards, so that what fills a gap has been looked at. An update may run code that adds and removes some.
    for (size_t i = _all.size(); i-- > 0;) {
      if (i >= _all.size()) continue;
      const MirroredArray& next = *_all[i];
      if (!next.IsNeeded()) {
        Remove(i);
      } else if (hasChanged(next)) {
        const std::shared_ptr<MirroredArray> mirrored = _all[i];
        const Rooted kept(thread, ArrayOf(*thread.runtime.heap, mirrored->peer.lock()));
        if (kept.Get()) update(*mirrored);
      }
    }
    _hasAny = !_all.empty();
  }

 private:
  static std::array<const void*, 2> SidesOf(const MirroredArray& mirrored) {
    return {mirrored.address, mirrored.body.get()};
  }

  void Remove(size_t index) {
    const std::shared_ptr<MirroredArray> removed = std::exchange(_all[index], _all.back());
    _all.pop_back();
    for (const void* side : SidesOf(*removed)) {
      const auto [begin, end] = _bySide.equal_range(side);
      _bySide.erase(std::find_if(begin, end, [&](const auto& entry) { return entry.second == removed; }));
    }
  }

  bool& _hasAny;
  std::vector<std::shared_ptr<MirroredArray>> _all;
  std::unordered_multimap<const void*, std::shared_ptr<MirroredArray>> _bySide;
};

void Join(Thread& thread, ArrayObject& array, const Value& container) {
  Runtime& runtime = thread.runtime;
  runtime.Part<MirroredArrays>().Add(std::make_shared<MirroredArray>(*runtime.heap, array, container));
}

/// Calls `update(index)` for the items whose bytes differ.
template <class Update>
void ForEachChange(const void* now, const void* before, size_t count, size_t size, const Update& update) {
  for (size_t i = 0; i < count; ++i) {
    if (std::memcmp(
            static_cast<const std::byte*>(now) + i * size, static_cast<const std::byte*>(before) + i * size, size) != 0)
      update(i);
  }
}

}  // namespace

void SendChanges(Thread& thread) {
  auto hasChanged = [](const MirroredArray& mirrored) {
    ArrayObject &array = mirrored.array, &before = mirrored.arrayBefore;
    return std::memcmp(array.Data(), before.Data(), array.length * ElementSize(*array.type)) != 0;
  };
  thread.runtime.Part<MirroredArrays>().ForEachChanged(thread, hasChanged, [&](MirroredArray& mirrored) {
    ArrayObject &array = mirrored.array, &before = mirrored.arrayBefore;
    Class& type = *array.type->element;
    const ContainerInfo& info = mirrored.info;
    ForEachChange(array.Data(), before.Data(), array.length, ElementSize(*array.type), [&](size_t i) {
      thread.runtime.heap->Copy(type, ItemOf(before, i), ItemOf(array, i));
      const Value value = thread.runtime.border->ToValue(thread, type, ItemOf(before, i), info.element);
      for (const auto& body : {mirrored.body, mirrored.bodyBefore})
        StoreIn(*info.element, info.at(body.get(), i), value);
    });
  });
}

void FetchChanges(Thread& thread) {
  auto hasChanged = [](const MirroredArray& mirrored) {
    const ArrayBody &body = *mirrored.body, &before = *mirrored.bodyBefore;
    return std::memcmp(body.items, before.items, body.length * mirrored.info.element->size) != 0;
  };
  thread.runtime.Part<MirroredArrays>().ForEachChanged(thread, hasChanged, [&](MirroredArray& mirrored) {
    ArrayObject &array = mirrored.array, &before = mirrored.arrayBefore;
    Class& type = *array.type->element;
    const ContainerInfo& info = mirrored.info;
    ForEachChange(mirrored.body->items, mirrored.bodyBefore->items, array.length, info.element->size, [&](size_t i) {
      const Value value = Loaded(*info.element, info.at(mirrored.body.get(), i));
      StoreIn(*info.element, info.at(mirrored.bodyBefore.get(), i), value);
      Import(thread, type, value, ItemOf(array, i), SharingOf(*info.element));
      thread.runtime.heap->Copy(type, ItemOf(before, i), ItemOf(array, i));
    });
  });
}

Value ExportArray(Thread& thread, ArrayObject& array, const Storage* wanted) {
  Runtime& runtime = thread.runtime;
  const bool isAsked = wanted && wanted->type->kind == TypeKind::Array && wanted->type->container;
  const TypeInfo& type = isAsked ? *wanted->type : runtime.border->TypeOf(*array.type);
  const ContainerInfo& info = *type.container;
  if (!LiesAlike(runtime, *info.element, *array.type->element)) {
    const std::shared_ptr<Peer> peer = PeerFor(*runtime.heap, array);
    if (const auto known = runtime.Part<MirroredArrays>().Find(peer.get(), type)) return known->container;
    const Value container = Hold(type, ExportItems(thread, array, info));
    Join(thread, array, container);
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
  else Join(thread, *array, container);
  return array.Get();
}

}  // namespace Engine::Hot
