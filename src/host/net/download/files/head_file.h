#pragma once

#include <optional>

#include "engine/core/text.h"

namespace Pivra::Impl::DL::Default {

/// The content of the head file "<destination>.head". It tells which version of a resource the bytes on the disk belong
/// to.
struct MFSHeadData {
  static constexpr int32_t kMostSections = 256;  ///< Each takes an open file, and a process has only so many.

  bool IsSound() const { return ThreadCount >= 1 && ThreadCount <= kMostSections && Size >= 0; }
  bool IsSameVersion(const MFSHeadData& other) const { return ETag == other.ETag && Size == other.Size; }

  int32_t ThreadCount = 1;
  int64_t Size = 0;
  Engine::Text ETag;
};

/// A head file has a line for each of the three.
///
///     MFSHeadHelper::Write(MFSHeadHelper::PathFor(destPath), {4, size, eTag});
namespace MFSHeadHelper {

inline constexpr const char* HEAD_FILE_SUFFIX = ".head";
Engine::Text PathFor(std::string_view destPath);

/// None when there is no such file; `NotSupportedException` when it makes no sense.
std::optional<MFSHeadData> Read(std::string_view path);
std::optional<MFSHeadData> TryRead(std::string_view path);  ///< None after any failure.
/// Replaces the file as a whole. A tag that is absent or has a line break in it is written as an empty line, which
/// matches no version.
void Write(const Engine::Text& path, const MFSHeadData& head);

}  // namespace MFSHeadHelper

}  // namespace Pivra::Impl::DL::Default
