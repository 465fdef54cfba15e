#pragma once

#include <vector>

#include "engine/core/value.h"

/// Reads, writes and calls members by their names, even private ones. This is for code that may be missing from the
/// app.
///
///     using Ext = ReflectionExtensions;
///     Ext::Reflection(target).Invoke("Dispose");
///     Ext::Reflection(&TypeOf<Protocol>()).GetFieldValue<LoggerPtr>("_logger");     // a static field
///
/// A missing member gives none or, on request, a `NullReferenceException`. When a called method throws, its error
/// arrives inside a `TargetInvocationException`.
class ReflectionExtensions {
  REFLECT()
 public:
  class ReflectionExtensionsObject;
  enum class BindingAttr { Instance = 1, Static = 2, All = 3 };
  using Types = std::vector<const Engine::TypeInfo*>;
  using Values = std::vector<Engine::Value>;

  static ReflectionExtensionsObject Reflection(Engine::Value o);
  static BindingAttr GetBindingAttr(bool isStatic) { return isStatic ? BindingAttr::Static : BindingAttr::Instance; }

  // The nearest declaration on the type or its base classes.
  HIDDEN static const Engine::FieldInfo* GetField(const Engine::TypeInfo& t, std::string_view name,
                                                  BindingAttr bindingAttr);
  HIDDEN static const Engine::PropertyInfo* GetProperty(const Engine::TypeInfo& t, std::string_view propName,
                                                        BindingAttr bindingAttr);
  /// The most specific overload that takes arguments of these types; when there is none, or a type isn't
  /// known, the only method of that name. Several then are an `AmbiguousMatchException`.
  HIDDEN static const Engine::MethodInfo* GetMethod(const Engine::TypeInfo& t, std::string_view methodName,
                                                    const Types& types, BindingAttr bindingAttr);

  /// Calls the constructor that takes such arguments. Without types, or without values, it is the one that takes none.
  static Engine::Value InvokeConstructor(const Engine::TypeInfo& type, bool throwExceptionIfNull,
                                         const Types& paramTypes = {}, const Values& paramValues = {});
  static Engine::Value InvokeConstructor(const Engine::TypeInfo& type, const Types& paramTypes = {},
                                         const Values& paramValues = {}) {
    return InvokeConstructor(type, false, paramTypes, paramValues);
  }
  template <class T>
  MARK(Former)
  static T InvokeConstructor(const Engine::TypeInfo& type, const Types& types = {}, const Values& values = {}) {
    return To<T>(InvokeConstructor(type, false, types, values), false);
  }
  template <class T>
  MARK(Former)
  static T InvokeConstructor(const Engine::TypeInfo& type, bool throwExceptionIfNull, const Types& types,
                             const Values& values) {
    return To<T>(InvokeConstructor(type, throwExceptionIfNull, types, values), false);
  }

  /// None stays none, or is an error.
  template <class T>
  static T To(const Engine::Value& value, bool throwExceptionIfNull) {
    if (value) return value.As<T>();
    if (throwExceptionIfNull) throw Engine::NullReferenceException();
    return T();
  }
};

/// Gives access to the members of an object by name. For a type these are its static members.
class ReflectionExtensions::ReflectionExtensionsObject {
  REFLECT()
 public:
  explicit ReflectionExtensionsObject(Engine::Value target) : _target(std::move(target)) {}
  PROPERTY const Engine::Value& Target() const { return _target; }

  Engine::Value GetFieldValue(std::string_view name, bool throwExceptionIfNull = false) const;
  void SetFieldValue(std::string_view name, const Engine::Value& value, bool throwExceptionIfNull = false) const;
  Engine::Value GetPropertyValue(std::string_view name, bool throwExceptionIfNull = false) const;
  void SetPropertyValue(std::string_view name, const Engine::Value& value, bool throwExceptionIfNull = false) const;

  // The argument types pick the overload; the forms without them take those of the arguments.
  Engine::Value Invoke(std::string_view methodName, const Values& args = {}) const;
  Engine::Value InvokeEx(std::string_view methodName, bool throwExceptionIfNull, const Values& args = {}) const;
  Engine::Value InvokeType(std::string_view methodName, const Types& types, const Values& args = {}) const;
  Engine::Value InvokeTypeEx(std::string_view methodName, const Types& types, bool throwExceptionIfNull,
                             const Values& args = {}) const;

  template <class T>
  T GetFieldValue(std::string_view name, bool throwExceptionIfNull = false) const {
    return To<T>(GetFieldValue(name), throwExceptionIfNull);
  }
  template <class T>
  T GetPropertyValue(std::string_view name, bool throwExceptionIfNull = false) const {
    return To<T>(GetPropertyValue(name), throwExceptionIfNull);
  }
  template <class T>
  T Invoke(std::string_view methodName, const Values& args = {}) const {
    return To<T>(Invoke(methodName, args), false);
  }
  template <class T>
  T InvokeEx(std::string_view methodName, bool throwExceptionIfNull, const Values& args = {}) const {
    return To<T>(Invoke(methodName, args), throwExceptionIfNull);
  }
  template <class T>
  T InvokeType(std::string_view methodName, const Types& types, const Values& args) const {
    return To<T>(InvokeType(methodName, types, args), false);
  }
  template <class T>
  T InvokeTypeEx(std::string_view methodName, const Types& types, bool throwExceptionIfNull, const Values& args) const {
    return To<T>(InvokeType(methodName, types, args), throwExceptionIfNull);
  }

 private:
  bool IsStatic() const { return _target.Is<const Engine::TypeInfo*>(); }
  const Engine::TypeInfo& Type() const;

  Engine::Value _target;
};

inline ReflectionExtensions::ReflectionExtensionsObject ReflectionExtensions::Reflection(Engine::Value o) {
  return ReflectionExtensionsObject(std::move(o));
}
