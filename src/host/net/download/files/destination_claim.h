#pragma once

#include "engine/core/text.h"

namespace Pivra::Impl::DL::Default {

/// Keeps other downloads of this process away from a destination. An open file isn't enough for that: another download
/// could delete it and write its own, and the first one would then report an incomplete file as complete.
///
///     DestinationClaim claim(destPath);                // before anything is read or deleted
class DestinationClaim {
 public:
  /// Throws a sharing violation when another download has this destination, even by another path to the same file.
  explicit DestinationClaim(std::string_view destPath);
  DestinationClaim(const DestinationClaim&) = delete;
  ~DestinationClaim();

 private:
  const std::string _canonicalPath;
};

}  // namespace Pivra::Impl::DL::Default
