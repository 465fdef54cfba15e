#include "engine/core/ref.h"

#include <atomic>

#include <fmt/format.h>

#include "engine/core/original_of.h"

namespace Engine {

ObjectHandle::ObjectHandle(Object* owner)
    : object(owner), id([] {
        // Atomic, so that objects made on several threads at once get different numbers; the first
        // gets 1.
        static std::atomic<int32_t> last{0};
        return ++last;
      }()) {}

Text Object::ToString() const {
  const TypeInfo* type = OriginalOf(Ref(const_cast<Object*>(this))).Type();
  return fmt::format("{} ({})", Name(), type ? type->FullName() : "destroyed");
}

void Detail::ThrowNoObject(bool wasThere) {
  throw NullReferenceException(wasThere ? "The object has been destroyed." : nullptr);
}

void* Detail::FindImplemented(Object& object, const std::type_info& wanted) {
  const auto* standIn = dynamic_cast<const IStandIn*>(&object);
  const TypeInfo* type = standIn ? Types::Find(wanted) : nullptr;
  if (!type) return nullptr;
  const Value original = standIn->Original();
  // `Ref::As` casts the result straight to the interface, so this must be the interface's address,
  // not the instance's.
  return original.Type()->Cast(original.Instance(), *type);
}

}  // namespace Engine
