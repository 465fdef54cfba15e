#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

#include "engine/core/types.h"
#include "engine/hot/types/class.h"

namespace Engine::Hot {

class Catalogue;
class Runtime;

/// The type table's entry of one hot class, with all that it points to.
struct Description {
  /// What the `context` of a member leads to.
  struct Member {
    Description* owner;
    size_t index;  ///< Among the fields or the methods of the definition.
  };

  struct Members {
    std::vector<const TypeInfo*> arguments;
    std::vector<BaseInfo> bases;
    std::vector<FieldInfo> fields;
    std::vector<PropertyInfo> properties;
    std::vector<MethodInfo> methods, constructors;
    std::vector<EnumMember> literals;

    std::deque<std::string> names;
    std::deque<Member> contexts;
    std::deque<Storage> storages;
    std::deque<std::vector<Mark>> marks;
    std::deque<std::vector<ParameterInfo>> parameters;
  };

  Catalogue* catalogue;
  TypeInfo info;
  std::string fullName;
  std::unique_ptr<Members> members;  ///< Null until somebody asks for them.

  // The class in the domain that uses the catalogue. Reading it needs that domain's lock.
  Class* type = nullptr;
  bool isAskedFor = false;  ///< Not just mentioned.
};

/// The entries of one assembly's classes.
///
/// The host keeps plain pointers to entries, in values, rules and caches, and nothing tells when the last has gone. So
/// entries are never freed: they outlive their domain, and the next domain with the very same assembly takes them over.
/// Memory grows with the number of different assemblies, not with the number of starts.
class Catalogue {
 public:
  /// A catalogue that no living domain uses, for the assembly whose bytes have this digest.
  static Catalogue& Lease(const std::string& digest, std::string_view name, Runtime& runtime);
  void Return();

  /// The domain that uses the catalogue. Throws an `ObjectDisposedException` when there is none.
  std::shared_ptr<Runtime> Holder();

  Description& Bind(Class& type);  ///< Its entry from an earlier domain, or one without members yet.
  const Assembly& GetAssembly() const { return _assembly; }

 private:
  std::string _name;
  Assembly _assembly;
  std::unordered_multimap<std::string, std::unique_ptr<Description>> _descriptions;
  std::weak_ptr<Runtime> _holder;
  bool _isLeased = false;
};

/// Null for the host's own types.
Description* DescriptionOf(const TypeInfo& type);

}  // namespace Engine::Hot
