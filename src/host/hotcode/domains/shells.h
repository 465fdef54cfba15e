#pragma once

#include "engine/core/array.h"
#include "engine/core/type_of.h"

namespace Engine::Hot {
class Domain;
}

/// The handles by which the host holds hot code: a domain, one of its classes, and an object of a class. A handle may be
/// kept for ever, but the thing behind it ends with the domain. A class has one handle. Those of an object can be many, so
/// compare their targets.
///
///     const ITypeShellPtr shop = domain->GetType("Toys.Shop");    // none when the class is missing
///     const IObjectShellPtr opened = shop->CreateInstance();
///     ILReflectCache::Invoke(shop, opened, "Sell", {3});
namespace Brannock {

class IDomainShell;
class ITypeShell;
class IObjectShell;
using IDomainShellPtr = std::shared_ptr<IDomainShell>;
using ITypeShellPtr = std::shared_ptr<ITypeShell>;
using IObjectShellPtr = std::shared_ptr<IObjectShell>;
using Arguments = Engine::Array<Engine::Value>;

class IDomainShell {
  REFLECT()
 public:
  virtual ~IDomainShell() = default;
  HIDDEN virtual const std::shared_ptr<Engine::Hot::Domain>& Raw() const = 0;
  /// Calls the constructor that takes these arguments. Gives none when the domain has no such class.
  virtual IObjectShellPtr CreateInstance(const Engine::Text& fullName, const Arguments& args = {}) = 0;
  virtual ITypeShellPtr GetType(const Engine::Text& fullName) = 0;  ///< Gives none when the domain has no such class.
  virtual Engine::Array<ITypeShellPtr> GetTypes() = 0;              ///< All classes, in the assembly's order.
  /// Gives the handle of a hot object, also when `obj` is the adaptor object that the host sees. Gives none for all else.
  virtual IObjectShellPtr Wrap(const Engine::Value& obj) = 0;
};

class ITypeShell {
  REFLECT()
 public:
  virtual ~ITypeShell() = default;
  virtual IObjectShellPtr CreateInstance(const Arguments& args = {}) = 0;
  PROPERTY virtual const Engine::TypeInfo& CLRType() const = 0;
  PROPERTY virtual IDomainShellPtr Domain() const = 0;
  /// Calls a method of the class on `obj`, which may be an object or its handle, and is none for static methods. Errors
  /// arrive as they were thrown.
  HIDDEN virtual Engine::Value Invoke(const Engine::MethodInfo* method, const Engine::Value& obj,
                                      const Arguments& parameters = {}) = 0;
};

class IObjectShell {
  REFLECT()
 public:
  virtual ~IObjectShell() = default;
  PROPERTY virtual Engine::Value Target() const = 0;  ///< The hot object itself, not its adaptor object.
  PROPERTY virtual ITypeShellPtr Type() const = 0;
  PROPERTY virtual IDomainShellPtr Domain() const = 0;
};

}  // namespace Brannock
