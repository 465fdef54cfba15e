#pragma once

#include <unordered_map>

#include "engine/hot/domain.h"
#include "host/hotcode/domains/shells.h"

namespace Brannock {

class InterpreterDomainShell : public IDomainShell, public std::enable_shared_from_this<InterpreterDomainShell> {
 public:
  explicit InterpreterDomainShell(std::shared_ptr<Engine::Hot::Domain> domain) : _domain(std::move(domain)) {}
  /// Makes a new domain named `name` and loads the assembly there. No hot code runs yet.
  static IDomainShellPtr Load(const Engine::Text& name, const Engine::Bytes& assembly, int jitFlags);

  const std::shared_ptr<Engine::Hot::Domain>& Raw() const override { return _domain; }
  IObjectShellPtr CreateInstance(const Engine::Text& fullName, const Arguments& args) override;
  ITypeShellPtr GetType(const Engine::Text& fullName) override;
  Engine::Array<ITypeShellPtr> GetTypes() override;
  IObjectShellPtr Wrap(const Engine::Value& obj) override;

 private:
  ITypeShellPtr ShellOf(const Engine::TypeInfo& type);

  const std::shared_ptr<Engine::Hot::Domain> _domain;
  std::unordered_map<const Engine::TypeInfo*, std::unique_ptr<ITypeShell>> _types;  // hot code compares them
};

class InterpreterTypeShell : public ITypeShell {
 public:
  InterpreterTypeShell(const Engine::TypeInfo& type, InterpreterDomainShell& domain) : _type(type), _domain(domain) {}

  IObjectShellPtr CreateInstance(const Arguments& args) override;
  const Engine::TypeInfo& CLRType() const override { return _type; }
  IDomainShellPtr Domain() const override { return _domain.shared_from_this(); }
  Engine::Value Invoke(const Engine::MethodInfo* method, const Engine::Value& obj,
                       const Arguments& parameters) override;

 private:
  const Engine::TypeInfo& _type;
  InterpreterDomainShell& _domain;  // its owner
};

class InterpreterObjectShell : public IObjectShell {
 public:
  InterpreterObjectShell(Engine::Value ilIns, ITypeShellPtr type) : _ilIns(std::move(ilIns)), _type(std::move(type)) {}

  Engine::Value Target() const override { return _ilIns; }
  ITypeShellPtr Type() const override { return _type; }
  IDomainShellPtr Domain() const override { return _type->Domain(); }

 private:
  const Engine::Value _ilIns;
  const ITypeShellPtr _type;
};

}  // namespace Brannock
