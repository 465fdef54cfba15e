#include "host/base/container/pellix.h"

#include <algorithm>

#include "engine/core/console.h"

namespace Lumora::Corla {

using namespace Engine;

std::vector<IPellixTypeResolverPtr> Pellix::_typeResolvers;
std::recursive_mutex Pellix::_lock;

void Pellix::AddTypeResolver(const IPellixTypeResolverPtr& resolver) {
  if (!resolver) throw ArgumentNullException("resolver");
  if (std::ranges::find(_typeResolvers, resolver) == _typeResolvers.end()) _typeResolvers.push_back(resolver);
}

void Pellix::RemoveTypeResolver(const IPellixTypeResolverPtr& resolver) { std::erase(_typeResolvers, resolver); }

std::shared_ptr<Pellix> Pellix::CreateChild() {
  auto child = std::make_shared<Pellix>();
  if (!Destroyed()) child->_parent = shared_from_this();
  return child;
}

Pellix::RulePtr Pellix::MakeRule(const TypeInfo& type, const Text& name) { return std::make_shared<Rule>(type, name); }

Pellix::Rule& Pellix::SetTyped(const TypeInfo& t, const Text& name, bool overwrite,
                               const IConstructOptionsPtr& options) {
  Rule& rule = Set(t, name, overwrite, options);
  rule._isTyped = true;
  return rule;
}

Pellix::Rule& Pellix::Set(const TypeInfo& t, const Text& name, bool overwrite, const IConstructOptionsPtr&) {
  return Store(t, MakeRule(t, name), overwrite);
}

/// Where the rule is kept, or null.
Pellix::RulePtr* Pellix::Find(const TypeInfo& t, const Text& name) {
  const auto rules = _rules.find(&t);
  if (rules == _rules.end()) return nullptr;
  const auto known = std::ranges::find(rules->second, name, &Rule::Name);
  if (known == rules->second.end()) return nullptr;
  RulePtr rule = *known;
  while (rule && HotCode::HasLeft(rule->_owner)) rule = rule->_replaced;
  if (rule) known->swap(rule);
  else rules->second.erase(known);
  return rule ? &*known : nullptr;
}

Pellix::Rule& Pellix::Store(const TypeInfo& t, RulePtr rule, bool overwrite) {
  RulePtr* known = Find(t, rule->Name());
  if (!known) return *_rules[&t].emplace_back(std::move(rule));
  if (!overwrite) throw InvalidOperationException("相同名称的规则已经存在！");
  if (!(*known)->_owner) (*known)->_replaced = nullptr;
  rule->_replaced = std::move(*known);
  *known = std::move(rule);
  return **known;
}

void Pellix::RequireTyped(const TypeInfo& t, const Text& name) {
  const RulePtr* rule = Find(t, name);
  if (rule && !(*rule)->_isTyped) throw InvalidCastException();
}

Pellix::RulePtr Pellix::Get(const TypeInfo& t, const Text& name, bool createIfNull) {
  if (const RulePtr* known = Find(t, name)) return *known;
  return createIfNull ? Set(t, name).shared_from_this() : nullptr;
}

void Pellix::Remove(const TypeInfo& t, const Text& name) {
  if (RulePtr rule = Get(t, name)) std::erase(_rules[&t], rule);
}

Value Pellix::Resolve(const TypeInfo& t, const Text& name) { return Resolve(t, name, &MakeRule); }

Value Pellix::Resolve(const TypeInfo& t, const Text& name, RuleMaker make) {
  for (Pellix* container = this; container; container = container->_parent.get()) {
    RulePtr rule = container->Get(t, name);
    if (!rule) continue;
    Value found = rule->Resolve();
    if (found || container == this) return found;
    break;
  }
  return autoRules ? ResolveByAutoRule(t, name, make) : nullptr;
}

Value Pellix::ResolveByAutoRule(const TypeInfo& t, const Text& name, RuleMaker make) {
  if (IsTypeAbstract(t)) {
    Console::Error("抽象类或接口等类型无法自动创建规则：" + Text(t.FullName()));
    return {};
  }
  if (!t.HasPublicDefaultConstructor()) {
    Console::Error("没有公开无参构造器的类无法自动创建规则：" + Text(t.FullName()));
    return {};
  }
  return Store(t, make(t, name), false).AsItIs().Resolve();
}

void Pellix::OnDispose() {
  // What ends with the rules may use the container.
  auto rules = std::exchange(_rules, {});
  _parent = nullptr;
}

}  // namespace Lumora::Corla
