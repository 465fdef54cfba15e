#pragma once

#include "engine/hot/border/guests/catalogue.h"
#include "engine/hot/threads/thread.h"

/// What stands behind the members of a described class. Their arguments and results are `Value`s.
namespace Engine::Hot::Thunks {

Value GetField(const FieldInfo& field, const Value& instance);
void SetField(const FieldInfo& field, const Value& instance, const Value& value);

void CallVirtual(const MethodInfo& method, void* instance, void* const* arguments, void* result);
void CallDirect(const MethodInfo& method, void* instance, void* const* arguments, void* result);
void Construct(const MethodInfo& constructor, void* instance, void* const* arguments, void* result);
/// A struct's zero value, or an array with several dimensions and no items.
void MakeZero(const MethodInfo& constructor, void* instance, void* const* arguments, void* result);
/// The accessors of `kContents`.
void GetContents(const MethodInfo& getter, void* instance, void* const* arguments, void* result);
void SetContents(const MethodInfo& setter, void* instance, void* const* arguments, void* result);
/// Asks hot code, for the library's structs: the table doesn't list their data.
bool AreEqual(const void* a, const void* b);

/// The method that an entry stands for, in the domain that the thread is in. `ArgumentException` for that of another.
Method& MethodBehind(Thread& thread, const MethodInfo& method);
/// A new instance of the constructor's class.
Value Instantiate(Thread& thread, Method& constructor, std::span<Value> arguments);

}  // namespace Engine::Hot::Thunks
