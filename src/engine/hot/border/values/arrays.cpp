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

/// The two sides of an array whose items lie differently, and what they were when they were last the same.
struct MirroredArray {
  std::weak_ptr<Peer> array;
  Value container;
  std::shared_ptr<Peer> arrayBefore;
  std::shared_ptr<void> containerBefore;

  const ContainerInfo& Info() const { return *container.Type()->container; }
  /// Whether the host has it, beside the pair itself.
  bool IsKept() const { return container.Shared().use_count() > 2; }
};

struct MirroredArrays {
  explicit MirroredArrays(Runtime&) {}
  std::vector<std::shared_ptr<MirroredArray>> entries;
};

ArrayObject* ArrayOf(Heap& heap, const std::shared_ptr<Peer>& peer) {
  return peer ? static_cast<ArrayObject*>(heap.ObjectOf(*peer)) : nullptr;
}

void Join(Thread& thread, ArrayObject& array, const Value& container) {
  Runtime& runtime = thread.runtime;
  const ContainerInfo& info = *container.Type()->container;
  const size_t count = info.count(container.Instance());
  auto mirrored = std::make_shared<MirroredArray>(PeerFor(*runtime.heap, array), container);
  mirrored->arrayBefore = PeerFor(*runtime.heap, static_cast<ArrayObject&>(*runtime.heap->Clone(array)));
  mirrored->containerBefore = info.make(count);
  for (size_t i = 0; i < count; ++i) {
    StoreIn(*info.element, info.at(mirrored->containerBefore.get(), i),
            Loaded(*info.element, info.at(container.Instance(), i)));
  }
  runtime.Part<MirroredArrays>().entries.push_back(std::move(mirrored));
  runtime.border->hasMirroredArrays = true;
}

template <class Fits>
std::shared_ptr<MirroredArray> FindMirrored(Runtime& runtime, const Fits& fits) {
  if (!runtime.border->hasMirroredArrays) return nullptr;
  const auto& entries = runtime.Part<MirroredArrays>().entries;
  const auto found = std::ranges::find_if(entries, [&](const auto& mirrored) { return fits(*mirrored); });
  return found == entries.end() ? nullptr : *found;
}

/// Calls `update(mirrored, array, before)` for all pairs that both sides still have, and forgets the others.
template <class Update>
void ForEachMirrored(Thread& thread, const Update& update) {
  Heap& heap = *thread.runtime.heap;
  auto& entries = thread.runtime.Part<MirroredArrays>().entries;
  std::erase_if(
      entries, [&](const auto& mirrored) { return !mirrored->IsKept() || !ArrayOf(heap, mirrored->array.lock()); });
  thread.runtime.border->hasMirroredArrays = !entries.empty();
  for (size_t i = 0; i < entries.size(); ++i) {
    const std::shared_ptr<MirroredArray> mirrored = entries[i];  // a conversion may add more
    const Rooted array(thread, ArrayOf(heap, mirrored->array.lock()));
    if (array.Get()) update(*mirrored, *array, *ArrayOf(heap, mirrored->arrayBefore));
  }
}

/// Calls `update(index)` for the items whose bytes differ.
template <class Update>
void ForEachChange(const void* now, const void* before, size_t count, size_t size, const Update& update) {
  if (count == 0 || std::memcmp(now, before, count * size) == 0) return;
  for (size_t i = 0; i < count; ++i) {
    if (std::memcmp(
            static_cast<const std::byte*>(now) + i * size, static_cast<const std::byte*>(before) + i * size, size) != 0)
      update(i);
  }
}

}  // namespace

void SendChanges(Thread& thread) {
  ForEachMirrored(thread, [&](MirroredArray& mirrored, ArrayObject& array, ArrayObject& before) {
    Class& type = *array.type->element;
    const ContainerInfo& info = mirrored.Info();
    ForEachChange(array.Data(), before.Data(), array.length, ElementSize(*array.type), [&](size_t i) {
      thread.runtime.heap->Copy(type, ItemOf(before, i), ItemOf(array, i));
      const Value value = thread.runtime.border->ToValue(thread, type, ItemOf(before, i), info.element);
      for (void* container : {mirrored.container.Instance(), mirrored.containerBefore.get()})
        StoreIn(*info.element, info.at(container, i), value);
    });
  });
}

void FetchChanges(Thread& thread) {
  ForEachMirrored(thread, [&](MirroredArray& mirrored, ArrayObject& array, ArrayObject& before) {
    Class& type = *array.type->element;
    const ContainerInfo& info = mirrored.Info();
    void* container = mirrored.container.Instance();
    void* containerBefore = mirrored.containerBefore.get();
    if (array.length == 0) return;
    ForEachChange(info.at(container, 0), info.at(containerBefore, 0), array.length, info.element->size, [&](size_t i) {
      const Value value = Loaded(*info.element, info.at(container, i));
      StoreIn(*info.element, info.at(containerBefore, i), value);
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
    const auto known = FindMirrored(runtime, [&](const MirroredArray& mirrored) {
      return mirrored.container.Type() == &type && mirrored.array.lock() == peer;
    });
    if (known) return known->container;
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
  const auto mirrored =
      FindMirrored(runtime, [&](const MirroredArray& each) { return each.container.Instance() == &body; });
  if (ArrayObject* known = mirrored ? ArrayOf(*runtime.heap, mirrored->array.lock()) : nullptr) return known;

  const Rooted array(thread, runtime.heap->NewArray(type, static_cast<int64_t>(body.length)));
  ImportItems(thread, *array, container);
  if (sharing == Sharing::Sole) return array.Get();
  if (LiesAlike(runtime, *container.Type()->container->element, *type.element))
    Lend(runtime, *array, container.Shared());
  else Join(thread, *array, container);
  return array.Get();
}

}  // namespace Engine::Hot
