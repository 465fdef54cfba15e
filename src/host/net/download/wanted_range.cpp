#include "host/net/download/wanted_range.h"

#include "engine/core/date_time.h"
#include "engine/core/numbers.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

constexpr int32_t kPartialContent = 206;

/// Whether the answer has another version than the probe. The probe's version is an entity tag, a date in one of two
/// forms, or only the length, which can't show a difference.
bool IsOtherVersion(const WantedRange& wanted, const HttpHead& answer) {
  const Text answered = answer.Header("ETag");
  const std::string_view tag = BareTag(answered), probed = BareTag(wanted.version);
  if (!tag.empty() && tag == probed) return false;  // also one without quotes, which some servers send
  if (probed.starts_with('"')) return !tag.empty();
  const Text date = answer.Header("Last-Modified"), seconds = SecondsOf(date);
  return !seconds.IsEmpty() && wanted.version != date && wanted.version != seconds &&
         wanted.version != std::to_string(wanted.total);
}

/// Whether a "Content-Range" such as "bytes 400-999/1000" begins at `first`. Its total may be "*" for unknown.
bool BeginsAt(std::string_view range, int64_t first, int64_t total) {
  const size_t unit = range.find_first_of(" ="), dash = range.find('-'), slash = range.find('/');
  if (unit > dash || dash > slash || slash == range.npos) return false;
  const std::string_view saidTotal = range.substr(slash + 1);
  return Numbers::TryInt64(range.substr(unit + 1, dash - unit - 1)) == first &&
         (saidTotal == "*" || Numbers::TryInt64(saidTotal) == total);
}

}  // namespace

bool WantedRange::IsAnsweredBy(const HttpHead& answer) const {
  if (IsOtherVersion(*this, answer)) return false;
  if (answer.status == kPartialContent) return BeginsAt(answer.Header("Content-Range"), first, total);
  // The login page of a network has another length. Without this check it would become the beginning of the file.
  const bool isOtherLength = total >= 0 && answer.ContentLength() >= 0 && answer.ContentLength() != total;
  return first == 0 && Length() >= total && !isOtherLength;
}

Text SecondsOf(std::string_view date) {
  DateTime time;
  if (!DateTime::TryParse(date, time)) return nullptr;
  return std::to_string((time.ToUniversal() - DateTime::UnixEpoch()).ticks / TimeSpan::kTicksPerSecond);
}

std::string_view BareTag(std::string_view eTag) { return eTag.starts_with("W/") ? eTag.substr(2) : eTag; }

}  // namespace Pivra::Impl::DL::Default
