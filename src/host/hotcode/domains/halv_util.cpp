#include "host/hotcode/domains/halv_util.h"

#include "host/base/callbacks/destroyable.h"
#include "host/hotcode/domains/shells.h"

namespace Brannock {
namespace {

using Engine::Value;
using Lumora::Corla::IDestroyable;

const IDestroyable* DestroyableIn(const Value& o) {
  if (!o) return nullptr;
  return static_cast<const IDestroyable*>(o.Type()->Cast(o.Instance(), Engine::TypeOf<IDestroyable>()));
}

}  // namespace

Engine::Text HalvUtil::GetClassFullName(std::string_view name) { return fmt::format("{}.{}", Namespace, name); }

bool HalvUtil::CheckSObject(const Value& o) { return DestroyableIn(o); }

bool HalvUtil::CheckObjectDestroyed(const Value& o) {
  if (o.Is<IObjectShellPtr>()) return CheckObjectDestroyed(o.As<IObjectShellPtr>()->Target());
  const IDestroyable* object = DestroyableIn(o);
  try {
    return !object || object->Destroyed();
  } catch (const Engine::ObjectDisposedException&) {  // its hot code has gone, too
    return true;
  }
}

}  // namespace Brannock
