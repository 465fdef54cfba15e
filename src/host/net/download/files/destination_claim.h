#pragma once

#include "engine/core/text.h"

namespace Pivra::Impl::DL::Default {

/// Keeps the process's other downloads away from a destination. An open file alone doesn't: it can be deleted, and its
/// download would then report another's half file as its own whole one.
///
///     DestinationClaim claim(destPath);                // before anything is read or deleted
class DestinationClaim {
 public:
  explicit DestinationClaim(std::string_view destPath);  ///< A sharing violation when it is taken, by whatever path.
  DestinationClaim(const DestinationClaim&) = delete;
  ~DestinationClaim();

 private:
  const std::string _canonicalPath;
};

}  // namespace Pivra::Impl::DL::Default
