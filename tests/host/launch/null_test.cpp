#include <unordered_set>

#include <gmock/gmock.h>

#include "engine/core/types.h"
#include "engine/core/value.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "support/console_lines.h"
#include "support/new_process.h"

namespace Engine {
namespace {

/// They wait, or end the process, as they should.
constexpr std::string_view kLeftOut[] = {"Wait"};

/// Calls all that hot code can reach, with null for every object and zero for every number. A destroyed object arrives
/// as null, too.
class Caller {
 public:
  void CallAll() {
    for (const Assembly* assembly : Types::Assemblies()) {
      for (const TypeInfo* type : assembly->types) Try(*type);
    }
  }
  size_t calls = 0;

 private:
  static Value NothingOf(const ParameterInfo& parameter) {
    const TypeInfo& type = *parameter.storage->type;
    return type.IsValueType() ? type.Create() : Value();
  }

  Value Call(const MethodInfo& method, const Value& instance) {
    if (!method.isPublic || !method.thunk || std::ranges::count(kLeftOut, method.name)) return {};
    ++calls;
    last = fmt::format("{}.{}", method.declaringType->FullName(), method.name);
    try {
      std::vector<Value> arguments;
      for (const ParameterInfo& parameter : method.parameters) arguments.push_back(NothingOf(parameter));
      return method.Invoke(instance, arguments);
    } catch (const Exception&) {
      return {};  // which hot code can catch
    }
  }

  void Try(const TypeInfo& type) {
    if (!type.native || type.IsEnum() || !_seen.insert(&type).second) return;
    CallMembers(type, {});
    for (const MethodInfo& constructor : type.constructors) {
      if (const Value made = Call(constructor, {})) CallMembers(type, made);
    }
  }

  /// First as it is, then with null in all that can be set.
  void CallMembers(const TypeInfo& type, const Value& instance) {
    for (int round = 0; round < 2; ++round) {
      for (const MethodInfo& method : type.methods) TryResult(CallIfItFits(method, instance));
      for (const PropertyInfo& property : type.properties) {
        TryResult(CallIfItFits(property.getter, instance));
        CallIfItFits(property.setter, instance);
      }
      for (const FieldInfo& field : type.fields) Clear(field, instance);
    }
    for (const BaseInfo& base : type.bases) {
      if (instance) CallMembers(*base.type, instance);
    }
  }

  Value CallIfItFits(const MethodInfo& method, const Value& instance) {
    return method && method.isStatic == !instance ? Call(method, instance) : Value();
  }

  void Clear(const FieldInfo& field, const Value& instance) {
    if (!field.isPublic || field.isStatic == bool(instance) || field.isReadOnly || field.isConstant) return;
    try {
      field.Set(instance, {});
    } catch (const Exception&) {
      // a field of numbers
    }
  }

  /// Services hand out objects whose classes have no constructor for hot code.
  void TryResult(const Value& result) {
    if (!result || result.Type()->kind != TypeKind::Class || !_seen.insert(result.Type()).second) return;
    CallMembers(*result.Type(), result);
  }

  std::unordered_set<const TypeInfo*> _seen;

 public:
  static inline std::string last;
};

TEST(Null, FromHotCodeNeverEndsTheProcess) {
  InNewProcess([] {
    const Installation app;
    ConsoleLines console;
    AppStartup::RegisterServices();
    Caller caller;
    std::set_terminate([] {
      fmt::print(stderr, "It ended in {}.\n", Caller::last);
      std::abort();
    });
    caller.CallAll();
    EXPECT_GT(caller.calls, 1000u);
  });
}

}  // namespace
}  // namespace Engine
