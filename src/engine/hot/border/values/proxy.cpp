#include "engine/hot/border/values/proxy.h"

#include "engine/hot/runtime.h"

namespace Engine::Hot {

Proxy::Proxy(Value held) : value(std::move(held)), instance(value.Instance()) {
  if (void* part = value.Type()->Cast(instance, TypeOf<Engine::Object>()))
    _engineObject = Ref(static_cast<Engine::Object*>(part)).Handle();
}

Proxies::Proxies(Runtime& runtime) : _heap(*runtime.heap) {}

std::shared_ptr<Proxy> Proxies::Attach(Object& object, Value value, const void* key) {
  // The allocator hands out the addresses of the dead again, so they gather under few keys.
  for (auto [entry, end] = _byKey.equal_range(key); entry != end;)
    entry = entry->second.expired() ? _byKey.erase(entry) : std::next(entry);
  if (_byKey.size() >= _pruneAt) {
    std::erase_if(_byKey, [](const auto& entry) { return entry.second.expired(); });
    _pruneAt = 2 * _byKey.size() + 256;
  }
  auto proxy = std::make_shared<Proxy>(std::move(value));
  _heap.Attach(object, proxy);
  if (object.type->layout.holdsProxy) static_cast<HostObject&>(object).proxy = proxy.get();
  _byKey.emplace(key, proxy);
  return proxy;
}

}  // namespace Engine::Hot
