#include "host/hotcode/domains/il_reflect_cache.h"

#include "host/services/log/log.h"

namespace Brannock {

using namespace Engine;

namespace {

template <class Member>
const Member* Nearest(const ITypeShellPtr& type, std::span<const Member> TypeInfo::* members, std::string_view name,
                      bool isStatic) {
  for (const TypeInfo* each = type ? &type->CLRType() : nullptr; each; each = each->Base()) {
    for (const Member& member : each->*members) {
      if (member.isStatic == isStatic && member.name == name) return &member;
    }
  }
  return nullptr;
}

}  // namespace

const FieldInfo* ILReflectCache::GetField(const ITypeShellPtr& type, std::string_view fieldName, bool isStatic) {
  return Nearest(type, &TypeInfo::fields, fieldName, isStatic);
}

const PropertyInfo* ILReflectCache::GetProperty(const ITypeShellPtr& type, std::string_view propName, bool isStatic) {
  return Nearest(type, &TypeInfo::properties, propName, isStatic);
}

const MethodInfo* ILReflectCache::GetMethod(const ITypeShellPtr& type, std::string_view methodName, size_t paramCount) {
  return type ? type->CLRType().FindMethod(methodName, paramCount) : nullptr;
}

Value ILReflectCache::Invoke(const ITypeShellPtr& type, const IObjectShellPtr& obj, const Text& methodName,
                             const Arguments& args) {
  const size_t count = args ? args.Length() : 0;
  if (const MethodInfo* method = GetMethod(type, methodName, count)) {
    return type->Invoke(method, obj ? obj->Target() : Value(), args);
  }
  Pivra::Log::Error(fmt::format(
      "{} has no method {} with {} parameters.", type ? type->CLRType().FullName() : "No type", methodName, count));
  return {};
}

}  // namespace Brannock
