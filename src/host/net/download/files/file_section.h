#pragma once

#include <cstdint>

namespace Pivra::Impl::DL::Default {

/// A part of a file that one request fetches.
struct FileSection {
  int64_t Next() const { return start + downloaded; }
  int64_t Last() const { return start + length - 1; }
  int64_t Missing() const { return length - downloaded; }

  int64_t start = 0;
  int64_t length = 0;
  int64_t downloaded = 0;  ///< How many bytes have arrived, counted from the start without a gap.
};

}  // namespace Pivra::Impl::DL::Default
