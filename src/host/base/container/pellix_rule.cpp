#include "host/base/container/pellix_rule.h"

#include "engine/core/stand_in.h"
#include "engine/core/temporary.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

/// Whether the instance is one of hot code, or the host sees it as one.
bool IsHot(const Value& instance, const TypeInfo& type) {
  if (!instance.Type()->native) return true;
  if (!type.pointer || !type.Accepts(*instance.Type())) return false;
  Temporary pointer;
  pointer.Fill(*type.pointer, instance);
  Value seen;
  type.pointer->load(pointer.Place(), seen);
  return seen && seen.Type()->Cast(seen.Instance(), TypeOf<IStandIn>());
}

}  // namespace

Pellix::Rule& Pellix::Rule::To(const TypeInfo* t) {
  if (!t) throw ArgumentNullException("t");
  RequireFree(Construction);
  _toType = t;
  NoteOwner(!t->native);
  return Accept(Construction);
}

Pellix::Rule& Pellix::Rule::AsItIs() {
  RequireFree(Construction);
  return Accept(Construction);
}

Pellix::Rule& Pellix::Rule::FromCustomConstructor(Constructor constructor, const TypeInfo& resultType) {
  if (!constructor) throw ArgumentNullException("constructor");
  RequireFree(Construction);
  _customCtor = std::move(constructor);
  _customCtorResult = &resultType;
  NoteOwner(true);
  _currentModeValue |= Construction;
  return *this;
}

Pellix::Rule& Pellix::Rule::AsSingleton(bool stopBeingLazy) {
  RequireFree(Lifetime);
  _instanceMode = InstanceMode::Singleton;
  if (stopBeingLazy) BuildSingleton();
  return Accept(Lifetime);
}

Pellix::Rule& Pellix::Rule::ToSingleInstance(const Value& instance) {
  if (!instance) throw ArgumentNullException("instance");
  RequireFree(Construction | Lifetime);
  _toType = instance.Type();
  _instanceMode = InstanceMode::Singleton;
  _singletonInstance = instance;
  Accept(Construction | Lifetime);
  NoteOwner(IsHot(instance, *_type));
  if (!_owner) _replaced = nullptr;
  return *this;
}

Pellix::Rule& Pellix::Rule::Complex() {
  _complex = true;
  return *this;
}

Pellix::Rule& Pellix::Rule::HardReset() {
  _toType = nullptr;
  _customCtor = nullptr;
  _singletonInstance.reset();
  _complex = false;
  _currentModeValue = 0;
  _instanceMode = InstanceMode::Standard;
  return *this;
}

Pellix::Rule& Pellix::Rule::SetOptions(const Dictionary<Text, Value>& options) {
  for (const auto& [key, value] : options) Options.Set(key, value);
  return *this;
}

void Pellix::Rule::RequireFree(int32_t settings) const {
  if (_complex || !(_currentModeValue & settings)) return;
  throw InvalidOperationException(
      "当前规则已经设置完毕，不能再执行其他设置，如果你执意要这么做，请先执行Complex方法！");
}

Pellix::Rule& Pellix::Rule::Accept(int32_t settings) {
  Validate();
  _currentModeValue |= settings;
  return *this;
}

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
    std::lock_guard lock(_lock);
    if (!_singletonInstance) BuildSingleton();
    return _singletonInstance.value_or(nullptr);
  }
  if (_customCtor) return _customCtor(*this);
  RequireConcrete();
  return MakeTarget();
}

void Pellix::Rule::BuildSingleton() {
  if (_isBuilding) throw InvalidOperationException("当前规则的单例正在创建，其构造过程不能再次请求该单例！");
  _isBuilding = true;
  struct Built {
    ~Built() { isBuilding = false; }
    bool& isBuilding;
  } built{_isBuilding};

  Value instance;
  if (_customCtor) {
    instance = _customCtor(*this);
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
