#pragma once

#include <memory>
#include <vector>

#include "engine/core/value.h"

namespace Lumora::Corla {

/// The assemblies to look into: given ones, or the loaded ones of some simple names.
class AssemblySet {
 public:
  using List = std::vector<const Engine::Assembly*>;

  AssemblySet(List assemblies) : _assemblies(std::move(assemblies)) {}
  AssemblySet(const Engine::Assembly& assembly) : _assemblies{&assembly} {}
  AssemblySet(const std::vector<Engine::Text>& names);
  AssemblySet(const Engine::Text& name) : AssemblySet(std::vector{name}) {}
  AssemblySet(const char* name) : AssemblySet(Engine::Text(name)) {}

  auto begin() const { return _assemblies.begin(); }
  auto end() const { return _assemblies.end(); }

 private:
  List _assemblies;
};

/// Finds types by their names, and the classes derived from one, among the loaded assemblies.
///
///     const TypeInfo* handler = ReflectionUtil::FindType("Game", "Game.MessageHandler");
///     for (auto& section : ReflectionUtil::FindSubClassesInTypeAssembly<IStartupSection>()) section->Run();
///
/// An assembly whose types can't be read is logged once and passed over from then on. Exclusion patterns are
/// regular expressions that are looked for in the simple name; with them, such an assembly's error reaches
/// the caller of `FindSub...`.
class ReflectionUtil {
  REFLECT()
 public:
  using Types = std::vector<const Engine::TypeInfo*>;
  using Names = std::vector<Engine::Text>;
  using Patterns = Engine::Array<Engine::Text>;

  /// Patterns that exclude the assemblies of the platform, its packages and third-party libraries.
  static const Patterns CommonAsmExceptions;

  HIDDEN static AssemblySet::List GetAssemblies(const Patterns& exceptionAsmExps = nullptr);  ///< In load order.
  HIDDEN static Types GetTypes(const AssemblySet& asms);

  HIDDEN static Types FindTypes(const AssemblySet& assemblies, const Names& fullQualifiedNames);
  HIDDEN static const Engine::TypeInfo* FindType(const AssemblySet& assemblies, const Engine::Text& fullQualifiedName);
  static Types SearchTypes(const Names& fullQualifiedNames, const Patterns& exceptionAsmExps);
  static const Engine::TypeInfo* SearchType(const Engine::Text& fullQualifiedName,
                                            const Patterns& exceptionAsmExps = nullptr);

  /// Whether a type is an integer, a float or a decimal. Characters and enumerations aren't numbers.
  static bool IsNumber(const Engine::TypeInfo& t) { return t.IsNumber(); }

  // Types that derive from `T` or implement it, abstract classes included.
  template <class T>
  static Types FindSubTypesInAllAssemblies() {
    return FindSubTypesInAssemblies<T>(GetAssemblies(), CommonAsmExceptions);
  }
  template <class T>
  static Types FindSubTypesInAssemblies(const AssemblySet& asms, const Patterns& exceptionAsmExps = nullptr) {
    return Found<const Engine::TypeInfo*, T>(asms, false, exceptionAsmExps);
  }
  template <class T>
  static Types FindSubTypesInTypeAssembly() {
    return FindSubTypesInAssemblies<T>(AssemblyOf(Engine::TypeOf<T>()));
  }

  // A new object of each concrete one. Those that can't be made are logged.
  template <class T>
  static std::vector<std::shared_ptr<T>> FindSubClassesInAllAssemblies() {
    return FindSubClassesInAssemblies<T>(GetAssemblies(), CommonAsmExceptions);
  }
  template <class T>
  static std::vector<std::shared_ptr<T>> FindSubClassesInAssemblies(const AssemblySet& asms,
                                                                    const Patterns& exceptionAsmExps = nullptr) {
    return Found<std::shared_ptr<T>, T>(asms, true, exceptionAsmExps);
  }
  template <class T>
  static std::vector<std::shared_ptr<T>> FindSubClassesInTypeAssembly() {
    return FindSubClassesInAssemblies<T>(AssemblyOf(Engine::TypeOf<T>()));
  }

 private:
  template <class Item, class T>
  static std::vector<Item> Found(const AssemblySet& asms, bool createInstances, const Patterns& exceptionAsmExps) {
    std::vector<Item> items;
    for (const Engine::Value& found :
         FindSubClassesInAssembliesInternal(asms, Engine::TypeOf<T>(), createInstances, exceptionAsmExps)) {
      items.push_back(found.As<Item>());
    }
    return items;
  }
  static std::vector<Engine::Value> FindSubClassesInAssembliesInternal(
      const AssemblySet& asms, const Engine::TypeInfo& type, bool createInstances, const Patterns& exceptionAsmExps);
  static AssemblySet AssemblyOf(const Engine::TypeInfo& type);
};

}  // namespace Lumora::Corla
