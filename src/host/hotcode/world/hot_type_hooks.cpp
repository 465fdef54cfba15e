/*
 * Both hooks look up the interpreted instance behind an object and give its type. A null type
 * means that the serializer's handler declines the object.
 */
#include "host/hotcode/world/hot_type_hooks.h"

#include "engine/hot/domain.h"

namespace Brannock {

using Engine::TypeInfo;
using Engine::Value;

const TypeInfo* HalvPellixTypeResolver::ResolveInstance(const Value& obj) {
  return Engine::Hot::InterpretedInstance(obj).Type();
}

bool HalvSerializeHandler::CanHandle(const Value& obj) { return GetSerializeType(obj); }

const TypeInfo* HalvSerializeHandler::GetSerializeType(const Value& obj) {
  return Engine::Hot::InterpretedInstance(obj).Type();
}

}  // namespace Brannock
