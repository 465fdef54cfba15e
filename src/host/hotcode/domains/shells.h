#pragma once

#include "engine/core/array.h"
#include "engine/core/type_of.h"

namespace Engine::Hot {
class Domain;
}

/// How the host holds hot code: a domain, one of its classes, an object of that. Shells may be kept for ever; what they
/// stand for ends with the domain. There can be several for one thing, so compare what they stand for.
///
///     const ITypeShellPtr shop = domain->GetType("Toys.Shop");    // none when there is no such class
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
  /// None when there is no such class.
  virtual IObjectShellPtr CreateInstance(const Engine::Text& fullName, const Arguments& args = {}) = 0;
  virtual ITypeShellPtr GetType(const Engine::Text& fullName) = 0;  ///< Likewise.
  virtual Engine::Array<ITypeShellPtr> GetTypes() = 0;              ///< In the assembly's order.
  /// For a hot object, whichever way the host has got it; none for anything else.
  virtual IObjectShellPtr Wrap(const Engine::Value& obj) = 0;
};

class ITypeShell {
  REFLECT()
 public:
  virtual ~ITypeShell() = default;
  virtual IObjectShellPtr CreateInstance(const Arguments& args = {}) = 0;
  PROPERTY virtual const Engine::TypeInfo& CLRType() const = 0;
  PROPERTY virtual IDomainShellPtr Domain() const = 0;
  /// `obj` is an object, its shell, or none for a static method. Errors arrive as they were thrown.
  HIDDEN virtual Engine::Value Invoke(const Engine::MethodInfo* method, const Engine::Value& obj,
                                      const Arguments& parameters = {}) = 0;
};

class IObjectShell {
  REFLECT()
 public:
  virtual ~IObjectShell() = default;
  PROPERTY virtual Engine::Value Target() const = 0;  ///< The hot object itself, not what stands in for it.
  PROPERTY virtual ITypeShellPtr Type() const = 0;
  PROPERTY virtual IDomainShellPtr Domain() const = 0;
};

}  // namespace Brannock
