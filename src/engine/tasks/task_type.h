/*
 * Describes each task type to the reflection system in tables built at compile time, one set per
 * result type. The type entry leads to the base, the `Result` property and the `TaskInfo`, whose
 * functions move results between typed task states and untyped memory or a `Value`. Tasks without
 * a result use the same template, but show neither base nor property.
 */
#pragma once

#include "engine/tasks/task.h"

/// The entries of tasks in the type table. Nobody includes this but task.h.
namespace Engine::Detail {

template <class T>
struct TaskType<Task<T>> {
  static constexpr auto ResultStorage = [] {
    if constexpr (std::is_void_v<T>) return static_cast<const Storage*>(nullptr);
    else return &StorageFor<T>::value;
  };
  // Constructs a copy of the result in place, so `result` must be raw memory that fits a T, and
  // the caller has to destroy what it gets.
  static void GetResult(const MethodInfo&, void* self, void* const*, void* result) {
    if constexpr (!std::is_void_v<T>) new (result) T(static_cast<const Task<T>*>(self)->Result());
  }
  static constexpr PropertyInfo Result() {
    PropertyInfo property{};
    property.name = "Result";
    property.declaringType = &info;
    property.isPublic = true;
    property.storage = ResultStorage();
    // Copies only the part that both share, so name, class and visibility must be set before this.
    static_cast<MemberInfo&>(property.getter) = property;
    property.getter.result = ResultStorage();
    property.getter.thunk = property.getter.directThunk = &GetResult;
    return property;
  }
  // The inner cast restores the real type, so that the outer one can adjust the address to the
  // base.
  static void* ToPlain(void* self) { return static_cast<Task<>*>(static_cast<Task<T>*>(self)); }
  static Value Make() { return TaskSource<T>().Get(); }
  // `void` isn't default constructible either, but passes both branches, so nothing is stored for
  // it.
  static void StoreResult([[maybe_unused]] TaskState& state, [[maybe_unused]] const Value& result) {
    if constexpr (std::is_default_constructible_v<T>)
      static_cast<TaskStateOf<T>&>(state).result.emplace(result.As<T>());
    else if constexpr (!std::is_void_v<T>) throw NotSupportedException("Values of this type can't be passed by copy.");
  }
  // The result must be there already, since the optional is read without a check.
  static Value LoadResult([[maybe_unused]] const TaskState& state) {
    Value result;
    if constexpr (!std::is_void_v<T>) ResultStorage()->load(&*static_cast<const TaskStateOf<T>&>(state).result, result);
    return result;
  }
  static constexpr TaskInfo task{ResultStorage(), &Make, &StoreResult, &LoadResult};
  static const BaseInfo bases[1];
  static const PropertyInfo properties[1];
  static const TypeInfo info;
};
template <class T>
constinit const BaseInfo TaskType<Task<T>>::bases[1] = {{&TaskType<Task<>>::info, &ToPlain}};
template <class T>
constinit const PropertyInfo TaskType<Task<T>>::properties[1] = {Result()};
template <class T>
constinit const TypeInfo TaskType<Task<T>>::info{
    .fullName = {},
    .kind = TypeKind::Task,
    .value = &StorageFor<Task<T>>::value,
    .bases = std::span<const BaseInfo>(bases, std::is_void_v<T> ? 0 : 1),
    .properties = std::span<const PropertyInfo>(properties, std::is_void_v<T> ? 0 : 1),
    .task = &task,
    .native = &typeid(Task<T>),
    .equals = Equality<Task<T>>()};

}  // namespace Engine::Detail
