#include "host/subapps/schedule/download_options.h"

#include "engine/core/unicode.h"
#include "engine/hot/natives/characters.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/services/sys/device.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;

namespace {

Text ConfiguredFor(const Text& subAppId) {
  return subAppId == "__dev__" ? CorlaCfg::App().GetString("code_name") : subAppId;
}

/// Compares texts as a dictionary sorts them: a, A, b, B.
void Sort(const Array<Text>& names) {
  std::vector<Text> sorted(names.begin(), names.end());
  std::ranges::stable_sort(sorted, [](const Text& a, const Text& b) {
    return Hot::Collate(Unicode::ToUtf16(a), Unicode::ToUtf16(b), false) < 0;
  });
  for (size_t i = 0; const Text& name : sorted) names.Set(i++, name);
}

bool AreEqual(const Array<Text>& a, const Array<Text>& b) { return !a == !b && std::ranges::equal(a, b); }

}  // namespace

DownloadOptions::DownloadOptions(const Text& subAppId, bool onlySegments, SubAppDownloadMode downloadMode,
                                 bool includeAllSegments, const Texts& segments, const Text& tag,
                                 const Text& overrideLang, ::App::Main::SegmentsDownloadPolicy segDownPolicy)
    : DownloadMode(downloadMode),
      Tag(tag),
      _subAppId(ConfiguredFor(subAppId)),
      _onlySegments(onlySegments),
      _includeAllSegments(includeAllSegments),
      _segments(segments),
      _overrideLang(overrideLang),
      _segmentsDownloadPolicy(includeAllSegments ? SegmentsDownloadPolicy::All : segDownPolicy) {
  if (_subAppId.IsEmpty()) throw ArgumentNullException("subAppId");
  if (onlySegments && segments.Span().empty()) {
    throw InvalidOperationException("当onlySegments==true时，segments应当非空数组！");
  }
  if (onlySegments && includeAllSegments) {
    throw InvalidOperationException(
        "includeAllSegments参数是下载子包时使用的, 当它的值为true时，onlySegments只能为false");
  }
  Sort(segments);
}

DownloadOptionsPtr DownloadOptions::ForSubApp(
    const Text& subAppId, bool includeAllSegments, SubAppDownloadMode downloadMode, const Text& tag,
    const Text& overrideLang, ::App::Main::SegmentsDownloadPolicy segDownPolicy) {
  return std::make_shared<DownloadOptions>(
      subAppId, false, downloadMode, includeAllSegments, nullptr, tag, overrideLang, segDownPolicy);
}
DownloadOptionsPtr DownloadOptions::ForSegments(const Text& subAppId, const Texts& segments,
                                                SubAppDownloadMode downloadMode, const Text& tag) {
  return std::make_shared<DownloadOptions>(subAppId, true, downloadMode, false, segments, tag);
}
DownloadOptionsPtr DownloadOptions::ForBoth(const Text& subAppId, const Texts& segments,
                                            SubAppDownloadMode downloadMode,
                                            ::App::Main::SegmentsDownloadPolicy segDownPolicy, const Text& tag) {
  return std::make_shared<DownloadOptions>(subAppId, false, downloadMode, false, segments, tag, nullptr, segDownPolicy);
}

void DownloadOptions::SetCorrelateOptions(DownloadOptionsPtr value) {
  for (const DownloadOptions* next = value.get(); next; next = next->_correlateOptions.get()) {
    if (next == this) throw ArgumentException("These options would follow themselves.", "value");
  }
  _correlateOptions = std::move(value);
}

bool DownloadOptions::AsksForTheSameAs(const DownloadOptions& other) const {
  return _subAppId == other._subAppId && _onlySegments == other._onlySegments &&
         _includeAllSegments == other._includeAllSegments && _overrideLang == other._overrideLang &&
         _segmentsDownloadPolicy == other._segmentsDownloadPolicy && AreEqual(_segments, other._segments);
}

bool DownloadOptions::ContentMatches(const DownloadOptionsPtr& other) const {
  const DownloadOptions* ours = this;
  const DownloadOptions* theirs = other.get();
  do {
    if (!ours || !theirs || !ours->AsksForTheSameAs(*theirs)) return false;
    ours = ours->_correlateOptions.get();
    theirs = theirs->_correlateOptions.get();
  } while (ours != theirs);
  return true;
}

bool DownloadOptions::Matches(const DownloadOptionsPtr& other) const {
  if (other.get() == this) return true;
  return other && DownloadMode == other->DownloadMode && Tag == other->Tag &&
         DownloadStrategy == other->DownloadStrategy && ContentMatches(other);
}

Text DownloadOptions::ToString() const {
  if (!Pivra::Device::IsDebugBuild()) return TypeOf<DownloadOptions>().fullName;
  return LMJson::Serialize(Dictionary<Text, Value>{
      {"SubAppId", _subAppId},
      {"OnlySegments", _onlySegments},
      {"DownloadMode", Value(DownloadMode).ToText()},
      {"IncludeAllSegments", _includeAllSegments},
      {"Segments", LMJson::Serialize(_segments)},
      {"Tag", Tag},
      {"OverrideLang", _overrideLang},
      {"SegmentsDownloadPolicy", _segmentsDownloadPolicy}});
}

}  // namespace App::Main
