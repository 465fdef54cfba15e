#include "host/hotcode/domains/interpreter_shells.h"

#include "engine/application/hardware.h"

namespace Brannock {

using namespace Engine;

namespace {

std::vector<Value> ToVector(const Arguments& args) { return {args.begin(), args.end()}; }

}  // namespace

IDomainShellPtr InterpreterDomainShell::Load(const Text& name, const Bytes& assembly, int jitFlags) {
  Hot::Options options{.jitFlags = jitFlags};
  options.heapLimit = std::min(options.heapLimit, (static_cast<size_t>(Hardware::Memory()) << 20) / 4);
  const auto domain = std::make_shared<Hot::Domain>(std::move(options));
  domain->name = name;
  domain->Load(ViewOf(assembly));
  return std::make_shared<InterpreterDomainShell>(domain);
}

IObjectShellPtr InterpreterDomainShell::CreateInstance(const Text& fullName, const Arguments& args) {
  const Value instance = _domain->Instantiate(fullName, ToVector(args));
  if (!instance) return nullptr;
  return std::make_shared<InterpreterObjectShell>(instance, ShellOf(*instance.Type()));
}

ITypeShellPtr InterpreterDomainShell::GetType(const Text& fullName) {
  const TypeInfo* type = _domain->GetType(fullName);
  return type ? ShellOf(*type) : nullptr;
}

Array<ITypeShellPtr> InterpreterDomainShell::GetTypes() {
  return Array<ITypeShellPtr>(
      _domain->LoadedTypes() | std::views::transform([this](const TypeInfo* type) { return ShellOf(*type); }));
}

ITypeShellPtr InterpreterDomainShell::ShellOf(const TypeInfo& type) {
  auto& shell = _types[&type];
  if (!shell) shell = std::make_unique<InterpreterTypeShell>(type, *this);
  return {shared_from_this(), shell.get()};
}

IObjectShellPtr InterpreterDomainShell::Wrap(const Value& obj) {
  const Value instance = Hot::InterpretedInstance(obj);
  if (!instance) return nullptr;
  const ITypeShellPtr type = GetType(instance.Type()->FullName());
  return type ? std::make_shared<InterpreterObjectShell>(instance, type) : nullptr;
}

IObjectShellPtr InterpreterTypeShell::CreateInstance(const Arguments& args) {
  return _domain.CreateInstance(_type.FullName(), args);
}

Value InterpreterTypeShell::Invoke(const MethodInfo* method, const Value& obj, const Arguments& parameters) {
  if (!method) throw ArgumentNullException("method");
  const auto shell = obj.Is<IObjectShellPtr>() ? obj.As<IObjectShellPtr>() : nullptr;
  return _domain.Raw()->Invoke(*method, shell ? shell->Target() : obj, ToVector(parameters));
}

}  // namespace Brannock
