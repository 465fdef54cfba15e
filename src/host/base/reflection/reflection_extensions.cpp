#include "host/base/reflection/reflection_extensions.h"

#include <algorithm>

using namespace Engine;

namespace {

using BindingAttr = ReflectionExtensions::BindingAttr;
using Types = ReflectionExtensions::Types;
using Wrapper = ReflectionExtensions::ReflectionExtensionsObject;
using Methods = std::vector<const MethodInfo*>;

bool Matches(const MemberInfo& member, std::string_view name, BindingAttr attr) {
  BindingAttr own = ReflectionExtensions::GetBindingAttr(member.isStatic);
  return member.name == name && (static_cast<int>(attr) & static_cast<int>(own));
}

template <class Member>
const Member* Nearest(const TypeInfo& t, std::span<const Member> TypeInfo::* members, std::string_view name,
                      BindingAttr attr) {
  for (const TypeInfo* type = &t; type; type = type->Base()) {
    for (const Member& member : type->*members) {
      if (Matches(member, name, attr)) return &member;
    }
  }
  return nullptr;
}

/// What a class hands down to those derived from it.
bool IsInherited(const MemberInfo& member) { return member.isPublic && !member.isStatic; }

const PropertyInfo* VisibleProperty(const TypeInfo& t, std::string_view name) {
  for (const TypeInfo* type = &t; type; type = type->Base()) {
    for (const PropertyInfo& property : type->properties) {
      if (property.name == name && (type == &t || IsInherited(property))) return &property;
    }
  }
  return nullptr;
}

Types ParameterTypes(const MethodInfo& method) {
  Types types;
  for (const ParameterInfo& parameter : method.parameters) types.push_back(parameter.storage->type);
  return types;
}

bool Takes(const MethodInfo* method, const Types& types) {
  return std::ranges::equal(ParameterTypes(*method), types, [](const TypeInfo* parameter, const TypeInfo* type) {
    return parameter->Accepts(*type);
  });
}

/// The type's own methods and those it inherits, without the overridden ones.
Methods VisibleMethods(const TypeInfo& t, std::string_view name, BindingAttr attr) {
  Methods found;
  for (const TypeInfo* type = &t; type; type = type->Base()) {
    auto add = [&](const MethodInfo& method) {
      if (!method || !Matches(method, name, attr) || (type != &t && !IsInherited(method))) return;
      auto isOverride = [&](const MethodInfo* known) { return ParameterTypes(*known) == ParameterTypes(method); };
      if (std::ranges::none_of(found, isOverride)) found.push_back(&method);
    };
    std::ranges::for_each(type->methods, add);
    std::ranges::for_each(type->properties, add, &PropertyInfo::getter);
    std::ranges::for_each(type->properties, add, &PropertyInfo::setter);
  }
  return found;
}

const MethodInfo* MostSpecific(Methods methods, const Types& types) {
  std::erase_if(methods, [&](const MethodInfo* method) { return !Takes(method, types); });
  if (methods.empty()) return nullptr;
  for (const MethodInfo* method : methods) {
    Types own = ParameterTypes(*method);
    if (std::ranges::all_of(methods, [&](const MethodInfo* other) { return Takes(other, own); })) return method;
  }
  throw AmbiguousMatchException(fmt::format("Several overloads of '{}' fit equally well.", methods[0]->name));
}

template <class Member>
const Member* Checked(const Member* member, bool throwExceptionIfNull) {
  if (!member && throwExceptionIfNull) throw NullReferenceException();
  return member;
}

}  // namespace

const FieldInfo* ReflectionExtensions::GetField(const TypeInfo& t, std::string_view name, BindingAttr bindingAttr) {
  return Nearest(t, &TypeInfo::fields, name, bindingAttr);
}

const PropertyInfo* ReflectionExtensions::GetProperty(const TypeInfo& t, std::string_view propName,
                                                      BindingAttr bindingAttr) {
  return Nearest(t, &TypeInfo::properties, propName, bindingAttr);
}

const MethodInfo* ReflectionExtensions::GetMethod(const TypeInfo& t, std::string_view methodName, const Types& types,
                                                  BindingAttr bindingAttr) {
  bool areKnown = std::ranges::find(types, nullptr) == types.end();
  for (const TypeInfo* type = &t; type; type = type->Base()) {
    Methods methods = VisibleMethods(*type, methodName, bindingAttr);
    if (areKnown) {
      if (const MethodInfo* method = MostSpecific(methods, types)) return method;
    }
    if (methods.size() > 1) throw AmbiguousMatchException(fmt::format("'{}' has several overloads.", methodName));
    if (!methods.empty()) return methods[0];
  }
  return nullptr;
}

Value ReflectionExtensions::InvokeConstructor(const TypeInfo& type, bool throwExceptionIfNull, const Types& paramTypes,
                                              const Values& paramValues) {
  if (paramTypes.empty() != paramValues.empty()) return InvokeConstructor(type, throwExceptionIfNull);
  Methods constructors;
  for (const MethodInfo& constructor : type.constructors) constructors.push_back(&constructor);
  const MethodInfo* constructor = Checked(MostSpecific(constructors, paramTypes), throwExceptionIfNull);
  return constructor ? constructor->Invoke({}, paramValues) : Value();
}

const TypeInfo& Wrapper::Type() const {
  if (!_target) throw NullReferenceException();
  return IsStatic() ? *_target.As<const TypeInfo*>() : *_target.Type();
}

Value Wrapper::GetFieldValue(std::string_view name, bool throwExceptionIfNull) const {
  auto field = GetField(Type(), name, GetBindingAttr(IsStatic()));
  return Checked(field, throwExceptionIfNull) ? field->Get(_target) : Value();
}

void Wrapper::SetFieldValue(std::string_view name, const Value& value, bool throwExceptionIfNull) const {
  auto field = GetField(Type(), name, GetBindingAttr(IsStatic()));
  if (Checked(field, throwExceptionIfNull)) field->Set(_target, value);
}

Value Wrapper::GetPropertyValue(std::string_view name, bool throwExceptionIfNull) const {
  const PropertyInfo* property = Checked(VisibleProperty(Type(), name), throwExceptionIfNull);
  return property ? property->Get(_target) : Value();
}

void Wrapper::SetPropertyValue(std::string_view name, const Value& value, bool throwExceptionIfNull) const {
  const PropertyInfo* property = Checked(VisibleProperty(Type(), name), throwExceptionIfNull);
  if (property) property->Set(_target, value);
}

Value Wrapper::Invoke(std::string_view methodName, const Values& args) const {
  return InvokeEx(methodName, false, args);
}

Value Wrapper::InvokeEx(std::string_view methodName, bool throwExceptionIfNull, const Values& args) const {
  Types types;
  for (const Value& argument : args) types.push_back(argument ? argument.Type() : nullptr);
  return InvokeTypeEx(methodName, types, throwExceptionIfNull, args);
}

Value Wrapper::InvokeType(std::string_view methodName, const Types& types, const Values& args) const {
  return InvokeTypeEx(methodName, types, false, args);
}

Value Wrapper::InvokeTypeEx(std::string_view methodName, const Types& types, bool throwExceptionIfNull,
                            const Values& args) const {
  auto method = GetMethod(Type(), methodName, types, GetBindingAttr(IsStatic()));
  return Checked(method, throwExceptionIfNull) ? method->Invoke(_target, args) : Value();
}
