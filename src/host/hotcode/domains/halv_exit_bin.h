#pragma once

#include "host/hotcode/domains/shells.h"

namespace Brannock {

/// Asks hot code what it still holds: for whoever looks for leaks.
class HalvExitBin {
 public:
  explicit HalvExitBin(const IDomainShellPtr& appDomain);

  const ITypeShellPtr& Type() const { return _exitBin; }  ///< `Brannock.ExitBin`, or none. Then the others do nothing.
  void Dump() const;                                      ///< Lets it write what it has.
  void CheckDestroyed() const;                            ///< Lets it complain of what should be gone.

 private:
  void Call(std::string_view method) const;
  ITypeShellPtr _exitBin;
};

}  // namespace Brannock
