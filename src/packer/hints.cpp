#include "packer/hints.h"

#include <regex>
#include <set>

#include <fmt/ranges.h>

#include "engine/core/types.h"
#include "engine/core/unicode.h"

namespace Packer {
namespace {

constexpr std::string_view kInnerLambda =
    "The C# compiler makes wrong code of a lambda that stands within another one. Put what the inner one does into a "
    "method.";

/// The public member of a class or its bases that has this name, the case of its letters aside. Empty for none.
std::string_view FindMember(const Engine::TypeInfo* type, std::string_view name) {
  std::string_view found;
  const auto look = [&](const auto& members) {
    for (const Engine::MemberInfo& member : members) {
      if (member.isPublic && Engine::Unicode::EqualsIgnoreCase(member.name, name)) found = member.name;
    }
  };
  for (; type && found.empty(); type = type->Base()) {
    look(type->fields);
    look(type->properties);
    look(type->methods);
  }
  return found;
}

/// The namespaces of the host that have a class with this name.
std::set<std::string_view> NamespacesWith(std::string_view name) {
  std::set<std::string_view> namespaces;
  for (const Engine::Assembly* assembly : Engine::Types::Assemblies()) {
    for (const Engine::TypeInfo* type : assembly->Types()) {
      if (type->Name() == name && !type->isPrivate) namespaces.insert(type->Namespace());
    }
  }
  return namespaces;
}

}  // namespace

std::string WithHint(const std::string& message) {
  static const std::regex kMember(R"((.*`([\w.]+)' does not contain a definition for `(\w+)').*)");
  static const std::regex kClass(R"(.*The name `(\w+)' does not exist in the current context)");
  if (message.starts_with("CS0227")) return "CS0227: Games can't have unsafe code.";  // no option would allow it
  // The compiler has mistaken one of the classes that it makes for lambdas, as it does in generic methods.
  if (message.find(">c__") != message.npos) return std::string(kInnerLambda);
  std::smatch parts;
  if (std::regex_match(message, parts, kMember)) {
    const std::string_view name = FindMember(Engine::Types::Find(parts[2].str()), parts[3].str());
    if (!name.empty()) return fmt::format("{}; it is called {}.", parts[1].str(), name);
  } else if (std::regex_match(message, parts, kClass)) {
    const auto namespaces = NamespacesWith(parts[1].str());
    if (!namespaces.empty())
      return fmt::format("{}. Are you missing `{}' using directive?", message, fmt::join(namespaces, "' or `"));
  }
  return message;
}

std::string WithNamespace(const std::string& message, std::span<const Engine::TypeInfo* const> classes) {
  static const std::regex kUnknown(R"-((.*There is no \w+ "(\w+)")\.)-");
  std::smatch parts;
  if (!std::regex_match(message, parts, kUnknown)) return message;
  const std::string name = parts[2];
  std::set<std::string> known;
  for (const Engine::TypeInfo* type : classes) {
    if (type->Name() == name) known.emplace(type->FullName());
  }
  for (const std::string_view space : NamespacesWith(name)) known.insert(fmt::format("{}.{}", space, name));
  return known.empty() ? message : fmt::format("{}; it is called {}.", parts[1].str(), fmt::join(known, " or "));
}

std::string WithRemedy(const std::string& fault) {
  // The compiler makes classes such as "Door+<Open>c__async0" for lambdas, and mistakes one for another.
  static const std::regex kMistaken(R"(.*(?:is used as|takes no|There is no variable) .*)");
  static const std::regex kLambda(R"(([^\s<]+)\+<([^<>]*)>c__)");
  std::smatch place;
  if (!std::regex_match(fault, kMistaken) || !std::regex_search(fault, place, kLambda)) return fault;
  const std::string method = place.length(2) ? "." + place[2].str() : "";  // none for a property
  return fmt::format("{}{}: {}", place[1].str(), method, kInnerLambda);
}

}  // namespace Packer
