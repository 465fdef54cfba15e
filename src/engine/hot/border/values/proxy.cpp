#include "engine/hot/border/values/proxy.h"

#include "engine/hot/border/guests/ownership.h"
#include "engine/hot/runtime.h"
#include "engine/tasks/main_thread.h"

namespace Engine::Hot {

Proxy::Proxy(Value held) : value(std::move(held)), instance(value.Instance()) {
  auto* part = static_cast<Engine::Object*>(value.Type()->Cast(instance, TypeOf<Engine::Object>()));
  if (!part) return;
  _engineObject = Ref(part).Handle();
  if (!IsOfScene(*part)) kept = value.Shared();  // the value may be a reference, which keeps nothing
}

Proxy::~Proxy() {
  // Textures and the like belong to the main thread, and any thread may collect.
  if (_engineObject && !MainThread::IsCurrent())
    MainThread::Post([value = std::move(value), kept = std::move(kept)] {});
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
