#include "host/base/reflection/reflection_util.h"

#include <algorithm>
#include <regex>

#include "engine/core/guarded.h"

namespace Lumora::Corla {

using namespace Engine;

const ReflectionUtil::Patterns ReflectionUtil::CommonAsmExceptions{
    "^Cil",        // the language's run-time
    "^Script\\.",  // that of the other scripting language
    "^System",     // the class library
    "^I18N",
    "^Engine\\.Packages\\.",  // the engine's own modules stay in
    "mscorlib",
    "Tweening\\.Modules",
    "^Tweening",
    "Foreign.Json",
    "^Platform\\.",
};

namespace {

template <class List>
bool Has(const List& list, const auto& item) {
  return std::find(list.begin(), list.end(), item) != list.end();
}

std::vector<std::string> skipAsms;  // full names of the assemblies that can't be read

std::span<const TypeInfo* const> TypesOf(const Assembly& assembly) {
  if (Has(skipAsms, assembly.fullName)) return {};
  try {
    return assembly.Types();
  } catch (...) {
    Console::Info("无法加载程序集内的类： " + Text(assembly.fullName));
    Console::Exception();
    skipAsms.emplace_back(assembly.fullName);
    return {};
  }
}

AssemblySet::List Without(const AssemblySet& assemblies, const ReflectionUtil::Patterns& patterns) {
  std::vector<std::regex> expressions;
  for (const Text& pattern : patterns) {
    try {
      expressions.emplace_back(pattern.CString());
    } catch (const std::regex_error& error) {
      throw ArgumentException(fmt::format("'{}' is no regular expression: {}", pattern, error.what()));
    }
  }
  AssemblySet::List left;
  for (const Assembly* assembly : assemblies) {
    bool isOut = std::ranges::any_of(expressions, [assembly](const std::regex& expression) {
      return std::regex_search(assembly->name.begin(), assembly->name.end(), expression);
    });
    if (!isOut && !Has(left, assembly)) left.push_back(assembly);
  }
  return left;
}

void FindSubClassesInTypesInternal(std::span<const TypeInfo* const> types, const TypeInfo& type,
                                   std::vector<Value>& list, bool createInstances) {
  for (const TypeInfo* candidate : types) {
    if (candidate->IsInterface() || candidate == &type || !type.Accepts(*candidate)) continue;
    if (!createInstances) {
      list.emplace_back(candidate);
    } else if (!candidate->isAbstract) {
      Guarded([&] { list.push_back(candidate->Create()); });
    }
  }
}

}  // namespace

AssemblySet::AssemblySet(const std::vector<Text>& names) {
  for (const Assembly* assembly : Engine::Types::Assemblies()) {
    if (Has(names, assembly->name)) _assemblies.push_back(assembly);
  }
}

AssemblySet::List ReflectionUtil::GetAssemblies(const Patterns& exceptionAsmExps) {
  return Without(Engine::Types::Assemblies(), exceptionAsmExps);
}

ReflectionUtil::Types ReflectionUtil::GetTypes(const AssemblySet& asms) {
  Types types;
  for (const Assembly* assembly : asms) {
    auto found = TypesOf(*assembly);
    types.insert(types.end(), found.begin(), found.end());
  }
  return types;
}

ReflectionUtil::Types ReflectionUtil::FindTypes(const AssemblySet& assemblies, const Names& fullQualifiedNames) {
  Types types = GetTypes(assemblies);
  std::erase_if(types, [&](const TypeInfo* type) { return !Has(fullQualifiedNames, type->FullName()); });
  return types;
}

const TypeInfo* ReflectionUtil::FindType(const AssemblySet& assemblies, const Text& fullQualifiedName) {
  Types types = FindTypes(assemblies, {fullQualifiedName});
  return types.empty() ? nullptr : types[0];
}

ReflectionUtil::Types ReflectionUtil::SearchTypes(const Names& fullQualifiedNames, const Patterns& exceptionAsmExps) {
  return FindTypes(GetAssemblies(exceptionAsmExps), fullQualifiedNames);
}

const TypeInfo* ReflectionUtil::SearchType(const Text& fullQualifiedName, const Patterns& exceptionAsmExps) {
  return FindType(GetAssemblies(exceptionAsmExps), fullQualifiedName);
}

std::vector<Value> ReflectionUtil::FindSubClassesInAssembliesInternal(
    const AssemblySet& asms, const TypeInfo& type, bool createInstances, const Patterns& exceptionAsmExps) {
  std::vector<Value> list;
  if (exceptionAsmExps == nullptr) {
    for (const Assembly* assembly : asms)
      FindSubClassesInTypesInternal(TypesOf(*assembly), type, list, createInstances);
  } else {
    for (const Assembly* assembly : Without(asms, exceptionAsmExps)) {
      FindSubClassesInTypesInternal(assembly->Types(), type, list, createInstances);
    }
  }
  return list;
}

AssemblySet ReflectionUtil::AssemblyOf(const TypeInfo& type) {
  return type.assembly ? AssemblySet(*type.assembly) : AssemblySet(AssemblySet::List());
}

}  // namespace Lumora::Corla
