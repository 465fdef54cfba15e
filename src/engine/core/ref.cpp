#include "engine/core/ref.h"

#include <atomic>

#include <fmt/format.h>

#include "engine/core/value.h"

namespace Engine {

ObjectHandle::ObjectHandle(Object* owner)
    : object(owner), id([] {
        static std::atomic<int32_t> last{0};
        return ++last;
      }()) {}

Text Object::ToString() const {
  const TypeInfo* type = Value(Ref<Object>(const_cast<Object*>(this))).Type();
  return fmt::format("{} ({})", Name(), type ? type->FullName() : "destroyed");
}

}  // namespace Engine
