#pragma once

#include <deque>
#include <memory>
#include <unordered_map>

#include "engine/core/value.h"
#include "engine/hot/adaptor.h"
#include "engine/hot/heap/object.h"

namespace Engine::Hot {

class Catalogue;
class Runtime;
struct Description;

/// Hot classes and their objects as the host sees them: entries of the type table, and values of those. All of it needs
/// the domain's lock.
class Guests {
 public:
  explicit Guests(Runtime& runtime);
  ~Guests();

  void SetAssembly(std::string_view bytes);  ///< Once the loader has it.

  /// For classes that the host has no entry of its own for. The first gives the entry a name and a kind, the second
  /// bases and members, too.
  const TypeInfo& Mention(Class& type);
  const TypeInfo& Describe(Class& type);
  Class* ClassBehind(const TypeInfo& type);  ///< Null unless this domain described it.

  /// An object or a box of such a class as the host gets it where it asks for `wanted`: the adaptor object if the class
  /// has one, else the instance itself. Always the same for one object.
  Value HostSide(Object& object, const TypeInfo* wanted = nullptr);
  Value InstanceOf(Object& object);
  /// What the constructor of the host's error class made, if the exception's class derives from one.
  ErrorPtr& HostErrorOf(Object& exception);
  /// The way back; null for values that aren't this domain's objects.
  Object* Behind(const Value& value);

  void RegisterAdaptor(AdaptorKind kind);
  /// The host's class and interfaces that nothing in C++ can stand for when a guest's class has them. No object of such a
  /// class can be made, or passed to the host as one of them.
  std::vector<const TypeInfo*> BasesWithoutFacet(Class& type);

  /// For engine objects that hot code has made, which go with the domain. Components live at least until the end of the
  /// frame: the host has only a `Ref` to one until it stands on an object, which keeps it.
  void Keep(std::shared_ptr<Engine::Object> made);

 private:
  std::shared_ptr<Instance> Meet(Object& object);

  /// What stands for the objects of a class in C++.
  struct Facets {
    std::vector<const AdaptorKind*> adaptors;  ///< That of a class of the host comes first.
    std::vector<const TypeInfo*> interfaces;   ///< The others, which the type table implements.
  };
  const Facets& FacetsOf(Class& type);
  /// What a guest's class has from the host and the class library: the class that it derives from, and the interfaces that
  /// it adds to those of that one.
  static std::vector<Class*> BasesOutsideOf(Class& type);

  Runtime& _runtime;
  Catalogue* _catalogue = nullptr;
  std::unordered_map<Class*, Description*> _descriptions;
  std::deque<Description*> _unfinished;
  std::deque<AdaptorKind> _adaptors;
  std::unordered_map<Class*, Facets> _facets;
};

/// The instance behind an adaptor object or an instance's value, in whichever domain; null for all else.
Instance* InstanceIn(const Value& value);

}  // namespace Engine::Hot
