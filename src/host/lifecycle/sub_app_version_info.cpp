#include "host/lifecycle/sub_app_version_info.h"

#include "engine/core/numbers.h"
#include "host/base/json/lm_json.h"
#include "host/lifecycle/dotted_version.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;

SubAppVersionInfo::SubAppVersionInfo(const Text& version, const Text& revision)
    : _version(version.IsEmpty() ? "0.0.0" : version), _revision(revision.IsEmpty() ? "0" : revision) {}

SubAppVersionInfoPtr SubAppVersionInfo::FromJson(const LMJsonObjectPtr& json) {
  const auto members = json ? json->AsDictionary() : nullptr;
  const auto textOf = [&](const char* key) -> Text {
    const LMJsonObjectPtr member = members ? members->Get(key) : nullptr;
    return member && !member->IsList() ? member->AsString() : nullptr;
  };
  return std::make_shared<SubAppVersionInfo>(textOf("version"), textOf("revision"));
}

Text SubAppVersionInfo::ToJson() const {
  return LMJson::Serialize(Dictionary<Text, Text>{{"version", _version}, {"revision", _revision}});
}

bool SubAppVersionInfo::GreaterThan(const SubAppVersionInfoPtr& other, bool compareRevision) const {
  if (!other) return true;
  if (_version == other->_version && !compareRevision) return false;
  std::strong_ordering order = std::strong_ordering::equal;
  try {
    order = DottedVersion::Parse(_version) <=> DottedVersion::Parse(other->_version);
  } catch (const FormatException&) {
    throw FormatException(fmt::format("版本号错误! a: {}, b:{}", _version, other->_version));
  }
  if (order != 0 || !compareRevision) return order > 0;
  return Numbers::TryInt64(_revision).value_or(0) > Numbers::TryInt64(other->_revision).value_or(0);
}

Text SubAppVersionInfo::ToString() const { return fmt::format("{} ({})", _version, _revision); }

}  // namespace App::Main
