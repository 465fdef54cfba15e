#pragma once

#include <cstdint>

namespace Pivra::Impl::DL::Default {

/// A stretch of a file that one request fetches.
struct FileSection {
  int64_t Next() const { return start + downloaded; }
  int64_t Last() const { return start + length - 1; }
  int64_t Missing() const { return length - downloaded; }

  int64_t start = 0;
  int64_t length = 0;
  int64_t downloaded = 0;  ///< From its start on, without a gap.
};

}  // namespace Pivra::Impl::DL::Default
