/*
 * Keeps the version and section count of an unfinished download as three lines of text beside its
 * destination. Write replaces the file in one commit, and Read accepts it only when the parsed
 * values pass IsSound. A number that doesn't parse becomes 0 or -1, which IsSound rejects, so bad
 * numbers and missing lines end in the same exception. TryRead turns that into none.
 */
#include "host/net/download/files/head_file.h"

#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

Text MFSHeadHelper::PathFor(std::string_view destPath) { return fmt::format("{}{}", destPath, HEAD_FILE_SUFFIX); }

std::optional<MFSHeadData> MFSHeadHelper::Read(std::string_view path) {
  if (!Files::FileExists(path)) return std::nullopt;
  const std::vector<Text> lines = Unicode::SplitLines(ViewOf(Files::ReadAll(path)));
  if (lines.size() >= 3) {
    // Clamped before the cast, because 4294967300 would otherwise shrink to 4 and pass for a sound
    // count.
    const int64_t threadCount = std::clamp<int64_t>(Numbers::TryInt64(lines[0]).value_or(0), 0, INT32_MAX);
    MFSHeadData head{static_cast<int32_t>(threadCount), Numbers::TryInt64(lines[1]).value_or(-1), lines[2]};
    if (head.IsSound()) return head;
  }
  throw NotSupportedException("目标文件无法读取");
}

std::optional<MFSHeadData> MFSHeadHelper::TryRead(std::string_view path) {
  try {
    return Read(path);
  } catch (const Exception&) {
    return std::nullopt;
  }
}

void MFSHeadHelper::Write(const Text& path, const MFSHeadData& head) {
  if (path.IsBlank()) throw ArgumentException(nullptr, "path");
  const bool fitsALine = head.ETag.View().find_first_of("\r\n") == std::string_view::npos;
  Files::CreateParent(path);
  AtomicFile file(path);
  file.Content().Write(BytesOf(fmt::format("{}\n{}\n{}\n", head.ThreadCount, head.Size, fitsALine ? head.ETag : "")));
  file.Commit();
}

}  // namespace Pivra::Impl::DL::Default
