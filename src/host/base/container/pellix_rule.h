#pragma once

#include <optional>

#include "host/base/container/pellix.h"

namespace Lumora::Corla {

/// Says how a container supplies objects of one type. Set once how they are made and once how long they live. After
/// that a rule can't be changed, unless `Complex` allows it or `HardReset` clears the rule.
class Pellix::Rule : public std::enable_shared_from_this<Rule> {
  REFLECT()
 public:
  using Constructor = Engine::Delegate<Engine::Value(RulePtr)>;

  Rule(const Engine::TypeInfo& type, const Engine::Text& name) : _name(name), _type(&type) {}
  virtual ~Rule() = default;

  PROPERTY const Engine::Text& Name() const { return _name; }
  /// Values for the code that sets up the rule. The container doesn't read them.
  PROPERTY Engine::Dictionary<Engine::Text, Engine::Value> Options;

  /// Lets the rule make objects of another type, which must fit the rule's.
  Rule& To(const Engine::TypeInfo* t);
  template <class T>
  Rule& To() {
    return To(&Engine::TypeOf<T>());
  }
  Rule& AsItIs();
  /// Lets the rule get its objects from a function, whose declared result must fit the rule's type.
  template <class F>
    requires std::is_invocable_v<F, RulePtr>
  Rule& FromCustomConstructor(F constructor) {
    return FromCustomConstructor(
        Constructor(std::move(constructor)), Engine::TypeOf<std::invoke_result_t<F, RulePtr>>());
  }

  Rule& AsSingleton(bool stopBeingLazy = false);
  Rule& ToSingleInstance(const Engine::Value& instance);

  Rule& Complex();
  Rule& HardReset();
  Rule& SetOptions(const Engine::Dictionary<Engine::Text, Engine::Value>& options);

  Engine::Value Resolve();

 protected:
  Rule& FromCustomConstructor(Constructor constructor, const Engine::TypeInfo& resultType);

  HIDDEN bool _isTyped = false;  ///< Whether the host's `Resolve<T>()` takes it.

 private:
  friend Pellix;
  enum Setting : int32_t { Construction = 1, Lifetime = 2 };

  HIDDEN virtual RulePtr Copy() const { return std::make_shared<Rule>(*this); }
  /// The rule that the caller may change: this one, or a game's copy of it.
  Rule& Own();
  /// The same, when these settings are still open.
  Rule& Open(int32_t settings);
  /// Closes the settings, unless what is stored doesn't make sense.
  Rule& Accept(int32_t settings);
  void Validate() const;
  bool Fits(const Engine::Value& instance) const;
  void RequireConcrete() const;

  const Engine::TypeInfo& Target() const { return _toType ? *_toType : *_type; }
  Engine::Value MakeTarget() const;
  void BuildSingleton();

  Engine::Text _name;
  const Engine::TypeInfo* _type;
  HIDDEN std::shared_ptr<Engine::HotCode> _owner = Engine::HotCode::Calling();
  HIDDEN std::weak_ptr<Pellix> _container;
  const Engine::TypeInfo* _toType = nullptr;
  InstanceMode _instanceMode = InstanceMode::Standard;
  int32_t _currentModeValue = 0;
  bool _complex = false;
  bool _isBuilding = false;
  std::optional<Engine::Value> _singletonInstance;  // an engine object in it reads as none once it is destroyed
  Constructor _customCtor;
  const Engine::TypeInfo* _customCtorResult = nullptr;
};

/// A rule that knows its C++ type.
template <class T>
class Pellix::RuleOf : public Rule {
 public:
  explicit RuleOf(const Engine::Text& name) : Rule(Engine::TypeOf<T>(), name) { _isTyped = true; }

  RuleOf& To(const Engine::TypeInfo* t) { return Self(Rule::To(t)); }
  template <class U>
  RuleOf& To() {
    return Self(Rule::To<U>());
  }
  RuleOf& AsItIs() { return Self(Rule::AsItIs()); }
  template <class... F>
  RuleOf& FromCustomConstructor(F&&... constructor) {
    return Self(Rule::FromCustomConstructor(std::forward<F>(constructor)...));
  }
  RuleOf& AsSingleton(bool stopBeingLazy = false) { return Self(Rule::AsSingleton(stopBeingLazy)); }
  RuleOf& ToSingleInstance(const Engine::Value& instance) { return Self(Rule::ToSingleInstance(instance)); }
  RuleOf& Complex() { return Self(Rule::Complex()); }
  RuleOf& HardReset() { return Self(Rule::HardReset()); }
  RuleOf& SetOptions(const Engine::Dictionary<Engine::Text, Engine::Value>& options) {
    return Self(Rule::SetOptions(options));
  }

  std::shared_ptr<T> Resolve() { return Rule::Resolve().template As<std::shared_ptr<T>>(); }

 private:
  RulePtr Copy() const override { return std::make_shared<RuleOf>(*this); }
  static RuleOf& Self(Rule& rule) { return static_cast<RuleOf&>(rule); }
};

}  // namespace Lumora::Corla
