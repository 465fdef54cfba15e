#pragma once

#include <unordered_map>

#include "engine/core/value.h"
#include "engine/hot/heap/heap.h"

namespace Engine::Hot {

/// Belongs to a hot object that stands for an object of the host, and keeps that until the hot object is collected.
class Proxy final : public Peer {
 public:
  explicit Proxy(Value held);
  ~Proxy() override;

  /// Null for other objects. It lasts as long as its object does.
  static Proxy* Of(Heap& heap, Object& object) {
    if (object.type->layout.holdsProxy) return static_cast<HostObject&>(object).proxy;
    return dynamic_cast<Proxy*>(heap.PeerOf(object).get());
  }

  bool IsDestroyed() const { return _engineObject && !_engineObject->object; }

  Value value;
  void* const instance;        ///< The address of what `value` holds; stale once that is destroyed.
  std::shared_ptr<void> kept;  ///< Whatever else has to last as long.

 private:
  std::shared_ptr<ObjectHandle> _engineObject;
};

/// Finds a domain's proxies by what they stand for, so that each object of the host has only one hot object. This table
/// doesn't keep them from being collected.
class Proxies {
 public:
  explicit Proxies(Runtime& runtime);

  /// `key` is the same for all that counts as one thing.
  std::shared_ptr<Proxy> Attach(Object& object, Value value, const void* key);

  /// The object for which `fits(Proxy&, Object&)` holds, or null.
  template <class Fits>
  Object* Find(const void* key, const Fits& fits) {
    for (auto [entry, end] = _byKey.equal_range(key); entry != end; ++entry) {
      const std::shared_ptr<Proxy> proxy = entry->second.lock();
      Object* object = proxy ? _heap.ObjectOf(*proxy) : nullptr;
      if (object && fits(*proxy, *object)) return object;
    }
    return nullptr;
  }

 private:
  Heap& _heap;
  std::unordered_multimap<const void*, std::weak_ptr<Proxy>> _byKey;
  size_t _pruneAt = 0;
};

}  // namespace Engine::Hot
