/*
 * Sets up rules and makes their objects. The setters for construction and lifetime first call
 * Open, which picks the rule that the caller may change and checks that the setting is still free.
 * Closed settings are bits in one number: To adds 1, AsSingleton adds 2 and ToSingleInstance needs
 * both, so after To a call of AsSingleton works, but ToSingleInstance throws. Resolve then prefers
 * the singleton, next the custom constructor and last the target type.
 */
#include "host/base/container/pellix_rule.h"

#include "engine/core/stand_in.h"

namespace Lumora::Corla {

using namespace Engine;

// Hot code that changes a rule of another owner gets a copy, or the copy that it has stored
// already. Calls from outside hot code, calls by the owner and calls on a rule without a living
// container change the rule itself. Setters must go on with the returned reference, not with this
// object.
Pellix::Rule& Pellix::Rule::Own() {
  const auto caller = HotCode::Calling();
  const auto container = _container.lock();
  if (!caller || caller == _owner || !container) return *this;
  const RulePtr known = container->Get(*_type, _name);
  if (known && known->_owner == caller) return *known;
  const RulePtr copy = Copy();
  copy->_owner = caller;
  // Overwriting is needed here: the original may still count under this name, and Store would
  // throw.
  return container->Store(*_type, copy, true);
}

Pellix::Rule& Pellix::Rule::Open(int32_t settings) {
  Rule& rule = Own();
  if (rule._complex || !(rule._currentModeValue & settings)) return rule;
  throw InvalidOperationException(
      "当前规则已经设置完毕，不能再执行其他设置，如果你执意要这么做，请先执行Complex方法！");
}

Pellix::Rule& Pellix::Rule::To(const TypeInfo* t) {
  if (!t) throw ArgumentNullException("t");
  Rule& rule = Open(Construction);
  rule._toType = t;
  return rule.Accept(Construction);
}

Pellix::Rule& Pellix::Rule::AsItIs() { return Open(Construction).Accept(Construction); }

Pellix::Rule& Pellix::Rule::FromCustomConstructor(Constructor constructor, const TypeInfo& resultType) {
  if (!constructor) throw ArgumentNullException("constructor");
  Rule& rule = Open(Construction);
  rule._customCtor = std::move(constructor);
  rule._customCtorResult = &resultType;
  rule._currentModeValue |= Construction;
  return rule;
}

Pellix::Rule& Pellix::Rule::AsSingleton(bool stopBeingLazy) {
  Rule& rule = Open(Lifetime);
  rule._instanceMode = InstanceMode::Singleton;
  // Built before Accept, so that Validate checks the finished object by its own type.
  if (stopBeingLazy) rule.BuildSingleton();
  return rule.Accept(Lifetime);
}

Pellix::Rule& Pellix::Rule::ToSingleInstance(const Value& instance) {
  if (!instance) throw ArgumentNullException("instance");
  Rule& rule = Open(Construction | Lifetime);
  rule._toType = instance.Type();
  rule._instanceMode = InstanceMode::Singleton;
  rule._singletonInstance = instance;
  return rule.Accept(Construction | Lifetime);
}

Pellix::Rule& Pellix::Rule::Complex() {
  Rule& rule = Own();
  rule._complex = true;
  return rule;
}

// Opens both settings again and lets go of the instance, but keeps the Options.
Pellix::Rule& Pellix::Rule::HardReset() {
  Rule& rule = Own();
  rule._toType = nullptr;
  rule._customCtor = nullptr;
  rule._singletonInstance.reset();
  rule._complex = false;
  rule._currentModeValue = 0;
  rule._instanceMode = InstanceMode::Standard;
  return rule;
}

Pellix::Rule& Pellix::Rule::SetOptions(const Dictionary<Text, Value>& options) {
  Rule& rule = Own();
  for (const auto& [key, value] : options) rule.Options.Set(key, value);
  return rule;
}

Pellix::Rule& Pellix::Rule::Accept(int32_t settings) {
  // Comes before the bits are set, so that after a throw the setter can be called again with
  // another value.
  Validate();
  _currentModeValue |= settings;
  return *this;
}

// Checks only the source that Resolve would use, in the same order of preference: an existing
// instance, the custom constructor, the target type.
void Pellix::Rule::Validate() const {
  if (_instanceMode == InstanceMode::Singleton && _singletonInstance) {
    if (!Fits(*_singletonInstance)) throw NotSupportedException("当前规则的单例实例的类型与原始类型不兼容！");
  } else if (_customCtor) {
    if (!_type->Accepts(*_customCtorResult)) {
      throw NotSupportedException("当前规则的自定义构造器的返回类型与原始类型不兼容！");
    }
  } else {
    RequireConcrete();
    if (!_type->Accepts(Target())) throw NotSupportedException("当前规则的To类型与原始类型不兼容！");
  }
}

bool Pellix::Rule::Fits(const Value& instance) const {
  if (_type->Accepts(*instance.Type())) return true;
  for (const IPellixTypeResolverPtr& resolver : _typeResolvers) {
    if (!IsAlive(resolver)) continue;  // a game's that has ended
    // The first resolver that knows the type decides. If its answer doesn't fit, the later ones
    // aren't asked.
    if (const TypeInfo* type = resolver->ResolveInstance(instance)) return _type->Accepts(*type);
  }
  return false;
}

void Pellix::Rule::RequireConcrete() const {
  if (IsTypeAbstract(Target()) || !Target().HasPublicDefaultConstructor()) {
    throw NotSupportedException("当前规则既无法创建单例，也没有目标类型，甚至无法实例化原始类型！");
  }
}

Value Pellix::Rule::Resolve() {
  if (_instanceMode == InstanceMode::Singleton) {
    // A second thread waits here and then finds the first one's instance instead of building
    // another.
    std::lock_guard lock(_lock);
    if (!_singletonInstance) BuildSingleton();
    return _singletonInstance.value_or(nullptr);
  }
  if (_customCtor) return _customCtor(shared_from_this());
  RequireConcrete();
  return MakeTarget();
}

void Pellix::Rule::BuildSingleton() {
  // The recursive lock lets the same thread in again, so this flag is what stops a constructor
  // that asks for its own singleton from recursing without end.
  if (_isBuilding) throw InvalidOperationException("当前规则的单例正在创建，其构造过程不能再次请求该单例！");
  _isBuilding = true;
  // Clears the flag after a throw, too, so that a failed build can be tried again.
  struct Built {
    ~Built() { isBuilding = false; }
    bool& isBuilding;
  } built{_isBuilding};

  Value instance;
  if (_customCtor) {
    instance = _customCtor(shared_from_this());
  } else {
    std::string_view which = _toType ? "目标" : "原始";
    if (IsTypeAbstract(Target())) {
      throw NotSupportedException(fmt::format("当前规则的{}类型不是一个具体类，无法实例化！", which));
    }
    if (!Target().HasPublicDefaultConstructor()) {
      throw NotSupportedException(fmt::format("当前规则的{}类型没有公开且无参的构造函数，无法实例化！", which));
    }
    instance = MakeTarget();
  }
  // An empty result isn't stored, so the next request builds again.
  if (instance) _singletonInstance = instance;
}

Value Pellix::Rule::MakeTarget() const {
  try {
    return Target().Create();
  } catch (const TargetInvocationException& error) {
    error.InnerException()->Throw();  // callers know the constructor, not the way to it
  }
}

}  // namespace Lumora::Corla
