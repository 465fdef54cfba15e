#include "host/net/download/wanted_range.h"

#include "engine/core/numbers.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

constexpr int32_t kPartialContent = 206;

bool IsOtherVersion(std::string_view probed, std::string_view answered) {
  return BareTag(probed).starts_with('"') && !answered.empty() && BareTag(answered) != BareTag(probed);
}

/// Of a "Content-Range" such as "bytes 400-999/1000", where a server that doesn't know the total says "*".
bool BeginsAt(std::string_view range, int64_t first, int64_t total) {
  const size_t unit = range.find_first_of(" ="), dash = range.find('-'), slash = range.find('/');
  if (unit > dash || dash > slash || slash == range.npos) return false;
  const std::string_view saidTotal = range.substr(slash + 1);
  return Numbers::TryInt64(range.substr(unit + 1, dash - unit - 1)) == first &&
         (saidTotal == "*" || Numbers::TryInt64(saidTotal) == total);
}

}  // namespace

bool WantedRange::IsAnsweredBy(const HttpHead& answer) const {
  if (IsOtherVersion(version, answer.Header("ETag"))) return false;
  if (answer.status == kPartialContent) return BeginsAt(answer.Header("Content-Range"), first, total);
  // A page of another length, such as a portal's, would stay as the file's beginning if it were cut.
  const bool isOtherLength = total >= 0 && answer.ContentLength() >= 0 && answer.ContentLength() != total;
  return first == 0 && Length() >= total && !isOtherLength;
}

std::string_view BareTag(std::string_view eTag) { return eTag.starts_with("W/") ? eTag.substr(2) : eTag; }

}  // namespace Pivra::Impl::DL::Default
