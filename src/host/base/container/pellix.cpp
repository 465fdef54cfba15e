/*
 * Keeps rules by type and name and answers requests through them. New rules enter through Store,
 * which ties each to its container so that a later change of the rule can find the way back.
 * Resolve looks for a rule here and then up the chain of parents, and may make one when that gives
 * nothing.
 */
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
  // A container that has been disposed still makes a child, but one without a parent.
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

Pellix::Rule& Pellix::Store(const TypeInfo& t, RulePtr rule, bool overwrite) {
  // Only this container's own rules count as duplicates, so a child may have a rule for a type and
  // name that its parent has, too.
  if (Get(t, rule->Name()) && !overwrite) throw InvalidOperationException("相同名称的规则已经存在！");
  std::erase_if(_rules, [](const auto& each) { return each.second.IsUnused(); });
  rule->_container = weak_from_this();
  _rules[{&t, rule->Name()}].Set(rule);
  return *rule;
}

void Pellix::RequireTyped(const TypeInfo& t, const Text& name) {
  const RulePtr rule = Get(t, name);
  if (rule && !rule->_isTyped) throw InvalidCastException();
}

Pellix::RulePtr Pellix::Get(const TypeInfo& t, const Text& name, bool createIfNull) {
  const auto known = _rules.find({&t, name});
  RulePtr rule = known == _rules.end() ? nullptr : known->second.Get();
  return rule || !createIfNull ? rule : Set(t, name).shared_from_this();
}

void Pellix::Remove(const TypeInfo& t, const Text& name) {
  const auto known = _rules.find({&t, name});
  // The entry is set to none rather than erased, because its layers may hold an earlier rule that
  // has to count again later.
  if (known != _rules.end()) known->second.Set(nullptr);
}

Value Pellix::Resolve(const TypeInfo& t, const Text& name) { return Resolve(t, name, &MakeRule); }

Value Pellix::Resolve(const TypeInfo& t, const Text& name, RuleMaker make) {
  for (Pellix* container = this; container; container = container->_parent.get()) {
    RulePtr rule = container->Get(t, name);
    if (!rule) continue;
    Value found = rule->Resolve();
    // This container's own rule has the last word, even with an empty result. An ancestor's rule
    // that gives nothing ends the search, but leaves the way open to an automatic rule, if this
    // container allows those.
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
  // The rule stays stored, so the next request finds it. Its lifetime is still open and Standard,
  // so that request gets a new object.
  return Store(t, make(t, name), false).AsItIs().Resolve();
}

void Pellix::OnDispose() {
  // What ends with the rules may use the container.
  auto rules = std::exchange(_rules, {});
  _parent = nullptr;
}

}  // namespace Lumora::Corla
