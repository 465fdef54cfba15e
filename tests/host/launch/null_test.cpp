#include <unordered_set>

#include <gmock/gmock.h>

#include "engine/core/stand_in.h"
#include "engine/core/types.h"
#include "engine/core/value.h"
#include "engine/scene/frame.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "support/console_lines.h"
#include "support/new_process.h"

namespace Engine {
namespace {

/// They wait, or end the process, as they should.
constexpr std::string_view kLeftOut[] = {"Wait"};

/// Implements an interface by giving null for every object and zero for every number.
struct Silence final : IImplementation {
  Value Original() const override { return {}; }
  bool IsAlive() const override { return true; }
  Value Call(const MethodInfo& method, std::span<Value>) const override {
    return method.result && method.result->type->IsValueType() ? method.result->type->Create() : Value();
  }
};

/// Calls all that hot code can reach, with null for every object and zero for every number. A destroyed object arrives
/// as null, too.
class Caller {
 public:
  /// With `implements`, the objects that a game may implement aren't null, but give nothing else.
  explicit Caller(bool implements) : _implements(implements) {}

  void CallAll() {
    for (const Assembly* assembly : Types::Assemblies()) {
      for (const TypeInfo* type : assembly->types) Try(*type);
    }
  }
  size_t calls = 0;

 private:
  Value NothingOf(const ParameterInfo& parameter) const {
    static const Silence silence;
    const TypeInfo& type = *parameter.storage->type;
    if (!_implements || !type.implement) return type.IsValueType() ? type.Create() : Value();
    const std::shared_ptr<IStandIn> made = type.implement(silence);
    Value value;
    value.SetShared(Types::Of(*made), std::shared_ptr<void>(made, dynamic_cast<void*>(made.get())));
    return value;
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

  bool _implements;
  std::unordered_set<const TypeInfo*> _seen;

 public:
  static inline std::string last;
};

TEST(Null, FromHotCodeNeverEndsTheProcess) {
  for (bool implements : {false, true})
    InNewProcess([=] {
      const Installation app;
      ConsoleLines console;
      AppStartup::RegisterServices();
      Caller caller(implements);
      std::set_terminate([] {
        fmt::print(stderr, "It ended in {}.\n", Caller::last);
        std::abort();
      });
      caller.CallAll();
      Caller::last = "a frame";
      for (int frame = 0; frame < 20; ++frame) Frame::Step(0.1f);
      EXPECT_GT(caller.calls, 1000u);
    });
}

}  // namespace
}  // namespace Engine
