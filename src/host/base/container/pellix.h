#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/core/value.h"
#include "engine/scene/layered.h"
#include "host/base/callbacks/destroyable.h"

namespace Lumora::Corla {

/// Tells the type of an object when the object's C++ type doesn't show it, as with objects of hot code.
class IPellixTypeResolver {
  REFLECT()
 public:
  virtual ~IPellixTypeResolver() = default;
  /// The object's type, or none when this resolver doesn't know it.
  virtual const Engine::TypeInfo* ResolveInstance(const Engine::Value& obj) = 0;
};
using IPellixTypeResolverPtr = std::shared_ptr<IPellixTypeResolver>;

/// Hands out objects by type and name, as its rules say.
///
///     auto ioc = std::make_shared<Pellix>();
///     ioc->Set<ISubAppLoader>(nullptr, true).ToSingleInstance(loader);
///     ioc->Set<IReport>().To<TextReport>().AsSingleton();
///     std::shared_ptr<ISubAppLoader> found = ioc->Resolve<ISubAppLoader>();     // none without a rule
///
/// A game may replace, change or remove any rule for as long as it is here. When it ends, the rule from before counts again.
/// A child asks its parent for what it has no rule for. Disposing a container drops its rules and its parent,
/// but disposes nothing that they made; it can be filled again.
class Pellix : public Destroyable, public std::enable_shared_from_this<Pellix> {
  REFLECT()
 public:
  class Rule;
  template <class T>
  class RuleOf;
  using RulePtr = std::shared_ptr<Rule>;

  enum class InstanceMode {
    Standard,   ///< A new object for each request.
    Singleton,  ///< One object for each rule.
  };

  /// What a caller may tell `Set` of how objects are made. The container doesn't read it.
  class IConstructOptions {
    REFLECT()
   public:
    virtual ~IConstructOptions() = default;
  };
  using IConstructOptionsPtr = std::shared_ptr<IConstructOptions>;

  /// Adds a resolver for all containers. The one that was added first is asked first.
  static void AddTypeResolver(const IPellixTypeResolverPtr& resolver);
  static void RemoveTypeResolver(const IPellixTypeResolverPtr& resolver);

  Pellix() = default;
  Pellix(const Pellix&) = delete;

  /// Whether `Resolve` makes a rule by itself for a concrete class that has none.
  bool autoRules = false;

  std::shared_ptr<Pellix> CreateChild();

  /// Called by `Set<T>()` in C#, for which it must stand before `Set`. The host's `Resolve<T>()` takes such a rule like one
  /// of its own.
  MARK(Generic(Set))
  Rule& SetTyped(const Engine::TypeInfo& t, const Engine::Text& name = nullptr, bool overwrite = false,
                 const IConstructOptionsPtr& options = nullptr);
  /// Adds a rule for a type and a name. The reference stays valid as long as the container keeps the rule. A second
  /// rule for the same type and name is an error, unless `overwrite` lets it replace the first.
  Rule& Set(const Engine::TypeInfo& t, const Engine::Text& name = nullptr, bool overwrite = false,
            const IConstructOptionsPtr& options = nullptr);
  /// The rule of this very container, without its parent's, or none. What a game changes of a rule that isn't its own is
  /// a copy, which replaces that rule.
  RulePtr Get(const Engine::TypeInfo& t, const Engine::Text& name = nullptr, bool createIfNull = false);
  void Remove(const Engine::TypeInfo& t, const Engine::Text& name = nullptr);
  Engine::Value Resolve(const Engine::TypeInfo& t, const Engine::Text& name = nullptr);

  // The same by a C++ type. What was set by `TypeInfo` is an `InvalidCastException` here.
  template <class T>
  MARK(Former)
  RuleOf<T>& Set(const Engine::Text& name = nullptr, bool overwrite = false, const IConstructOptionsPtr& = nullptr) {
    return static_cast<RuleOf<T>&>(Store(Engine::TypeOf<T>(), std::make_shared<RuleOf<T>>(name), overwrite));
  }
  template <class T>
  MARK(Former)
  std::shared_ptr<RuleOf<T>> Get(const Engine::Text& name = nullptr, bool createIfNull = false) {
    RulePtr rule = Get(Engine::TypeOf<T>(), name);
    if (!rule && createIfNull) rule = Set<T>(name).shared_from_this();
    auto typed = std::dynamic_pointer_cast<RuleOf<T>>(rule);
    if (rule && !typed) throw Engine::InvalidCastException();
    return typed;
  }
  template <class T>
  void Remove(const Engine::Text& name = nullptr) {
    Remove(Engine::TypeOf<T>(), name);
  }
  template <class T>
  std::shared_ptr<T> Resolve(const Engine::Text& name = nullptr) {
    RequireTyped(Engine::TypeOf<T>(), name);
    RuleMaker make = [](const Engine::TypeInfo&, const Engine::Text& name) -> RulePtr {
      return std::make_shared<RuleOf<T>>(name);
    };
    return Resolve(Engine::TypeOf<T>(), name, make).template As<std::shared_ptr<T>>();
  }

 protected:
  void OnDispose() override;

 private:
  using RuleMaker = RulePtr (*)(const Engine::TypeInfo& type, const Engine::Text& name);
  static RulePtr MakeRule(const Engine::TypeInfo& type, const Engine::Text& name);
  static bool IsTypeAbstract(const Engine::TypeInfo& type) { return type.isAbstract || type.IsInterface(); }

  Rule& Store(const Engine::TypeInfo& t, RulePtr rule, bool overwrite);
  void RequireTyped(const Engine::TypeInfo& t, const Engine::Text& name);
  /// `make` makes the automatic rule, if it comes to that.
  Engine::Value Resolve(const Engine::TypeInfo& t, const Engine::Text& name, RuleMaker make);
  Engine::Value ResolveByAutoRule(const Engine::TypeInfo& t, const Engine::Text& name, RuleMaker make);

  static std::vector<IPellixTypeResolverPtr> _typeResolvers;
  static std::recursive_mutex _lock;  // requests build singletons under it, and those may ask for others meanwhile

  std::shared_ptr<Pellix> _parent;
  std::map<std::pair<const Engine::TypeInfo*, Engine::Text>, Engine::Layered<RulePtr>> _rules;
};

}  // namespace Lumora::Corla

#include "host/base/container/pellix_rule.h"
