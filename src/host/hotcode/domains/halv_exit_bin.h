#pragma once

#include "host/hotcode/domains/shells.h"

namespace Brannock {

/// Calls the hot class `Brannock.ExitBin`, which finds objects that stay in memory after their end.
class HalvExitBin {
 public:
  explicit HalvExitBin(const IDomainShellPtr& appDomain);

  const ITypeShellPtr& Type() const {
    return _exitBin;
  }  ///< The hot class, or none. Without it the other two do nothing.
  void Dump() const;            ///< Logs what is still in memory.
  void CheckDestroyed() const;  ///< Collects garbage first, and logs what is left.

 private:
  void Call(std::string_view method) const;
  ITypeShellPtr _exitBin;
};

}  // namespace Brannock
