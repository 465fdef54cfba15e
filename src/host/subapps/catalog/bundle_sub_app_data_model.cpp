/*
 * Compares the archives a sub-app offers with those installed and picks out what has to be
 * downloaded. `GetDownloadFiles` covers the whole archives, one language and, on request, the
 * segments, while `GetSegmentFiles` covers one named segment with the shared ones. Unless
 * `readOnly` is set, both enter their choice into the `installed` model right away, so a later
 * call with that model takes those archives as present. A caller that merely wants to ask must
 * therefore pass `readOnly`. The remaining methods check, filter or add up archives and leave the
 * model they are called on unchanged.
 */
#include "host/subapps/catalog/bundle_sub_app_data_model.h"

#include "engine/core/unicode.h"
#include "host/base/json/lm_json.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"

namespace App::Main {

using namespace Engine;
using Lumora::Corla::LMJson;
using Pivra::Log;

using Model = BundleSubAppDataModel;
using SubAppModel = Model::SubAppModel;
using KeyResources = Array<Model::KeyResourceModelPtr>;

namespace {

// The keys with which the archives without a key of their own are listed.
constexpr const char* kDefaultKey = "default_res";
constexpr const char* kCodeKey = "code";

/// Helps to find out why something is downloaded. These lines are only written when somebody lowers the logger's level.
void Trace(const char* what, const auto& content) {
  static const auto logger = Log::GetLogger("BundleSubAppDataModel", Log::LogLevel::Error);
  // The text is built inside the lambda, so the model is not serialized before the logger asks for
  // it.
  if (logger) logger->TryLog(Log::LogLevel::Info, [&] { return Value(what + LMJson::Serialize(Value(content))); });
}

Model::KeyResourceModelPtr FirstWithKey(const KeyResources& resources, const Text& key) {
  for (const auto& resource : resources) {
    if (resource && resource->Key == key) return resource;
  }
  return nullptr;
}

/// The installed archives by their keys, to which new ones can be added.
class Installation {
 public:
  explicit Installation(const KeyResources& installed) {
    for (const auto& resource : installed) {
      if (resource) _byKey.Add(resource->Key, resource);
    }
  }
  // A new archive takes the place of an installed one with the same key, so each key keeps a
  // single archive.
  void Add(const Model::KeyResourceModelPtr& resource) { _byKey.Set(resource->Key, resource); }
  Model::KeyResourceModelPtr Get(const Text& key) const { return _byKey.Get(key); }
  KeyResources Resources() const {
    std::vector<Model::KeyResourceModelPtr> resources;
    for (const auto& entry : _byKey) resources.push_back(entry.value);
    return KeyResources(resources);
  }

 private:
  Dictionary<Text, Model::KeyResourceModelPtr> _byKey;
};

}  // namespace

/// The language ends before the first "[" that only one "$" follows. So the language may contain "$" itself.
Model::SectionInfo Model::SectionInfo::Parse(const Text& key) {
  std::string_view text = key;
  // A key has the form `en[intro$7]`, which gives "en", "intro" and "7". Any other form gives an
  // empty result instead of an error, and an empty part counts as another form too.
  if (!text.ends_with(']')) return {};
  text.remove_suffix(1);
  const size_t dollar = text.rfind('$');
  if (dollar == text.npos || dollar == 0 || dollar + 1 == text.size()) return {};
  const size_t earlierDollar = text.rfind('$', dollar - 1);
  // The search begins behind the second to last "$", since a bracket before it would be followed
  // by two. In `a$b[c$d]` it starts at "b" and yields "a$b", "c" and "d". Starting at 1 or later
  // keeps the language from being empty.
  const size_t bracket = text.find('[', earlierDollar == text.npos ? 1 : std::max<size_t>(earlierDollar + 1, 1));
  if (bracket == text.npos || bracket + 1 >= dollar) return {};
  return {text.substr(0, bracket), text.substr(bracket + 1, dollar - bracket - 1), text.substr(dollar + 1)};
}

Model::KeyResourceModelPtr Model::KeyResourceModel::From(const Text& key, const ResourceModelPtr& rm) {
  if (key.IsEmpty()) throw ArgumentNullException("key");
  if (!rm) throw ArgumentNullException("rm");
  auto result = std::make_shared<KeyResourceModel>();
  // Copies the fields of the base class into a new object, so the key is added without touching
  // the archive that was passed in.
  static_cast<ResourceModel&>(*result) = *rm;
  result->Key = key;
  return result;
}

const Model::SectionInfo& Model::KeyResourceModel::SectionInfo() const {
  // The key is parsed at the first call and the result is kept, so a change of `Key` after that
  // would not be noticed.
  if (!_sectionInfo) _sectionInfo = std::make_shared<const Model::SectionInfo>(Model::SectionInfo::Parse(Key));
  return *_sectionInfo;
}

bool SubAppModel::IsValidResource(const ResourceModelPtr& resource) const {
  return resource && resource->FileSize > 0 && !resource->FileHash.IsEmpty() && !resource->DownloadUrls.Span().empty();
}

bool SubAppModel::IsInvalidFileHash(const ResourceModelPtr& installed, const ResourceModelPtr& offered) {
  // True means that the offered archive has to be fetched: nothing is installed, or the hashes
  // differ. Without an offer there is nothing to fetch, so the answer is false.
  return offered && (!installed || installed->FileHash != offered->FileHash);
}

SubAppModel::Resources SubAppModel::GetDownloadFiles(const Text& lang, const SubAppModelPtr& installed,
                                                     bool includeAllSegments, bool readOnly) const {
  if (!installed) throw ArgumentNullException("installed");
  Trace("GetDownloadFiles1: ", *this);
  Trace("GetDownloadFiles2: ", installed);
  Resources files;
  // `present` refers to the field of the installed model itself, so assigning to it updates that
  // model. The whole archives carry no key, and `From` gives them one for the list.
  const auto addWhole = [&](const char* key, const ResourceModelPtr& offered, ResourceModelPtr& present) {
    if (!IsValidResource(offered) || !IsInvalidFileHash(present, offered)) return;
    files.push_back(KeyResourceModel::From(key, offered));
    if (!readOnly) present = offered;
  };
  addWhole(kDefaultKey, DefaultResource, installed->DefaultResource);
  addWhole(kCodeKey, CodeResource, installed->CodeResource);

  const auto addKeyed = [&](const KeyResources& offered, KeyResources& present, auto isWanted) {
    // Without an offer of this kind the installed archives stay as they are.
    if (!offered) return;
    Installation after(present);
    for (const auto& resource : offered) {
      if (!resource || !isWanted(resource)) continue;
      // Compared with the state before this call, not with `after`, so archives added in this loop
      // do not influence the later ones.
      if (!IsInvalidFileHash(FirstWithKey(present, resource->Key), resource)) continue;
      files.push_back(resource);
      after.Add(resource);
    }
    if (!readOnly) present = after.Resources();
  };
  addKeyed(LangResources, installed->LangResources,
           [&](const KeyResourceModelPtr& offered) { return IsValidResource(offered) && offered->Key == lang; });
  if (includeAllSegments) {
    addKeyed(SegmentResources, installed->SegmentResources, [](const KeyResourceModelPtr&) { return true; });
  }
  Trace("GetDownloadFiles3: ", files);
  return files;
}

SubAppModel::Resources SubAppModel::GetSegmentFiles(const Text& segment, const SubAppModelPtr& installed,
                                                    const Text& language, bool checkHash, bool readOnly) const {
  if (!installed) throw ArgumentNullException("installed");
  Trace("GetSegmentFiles1: ", *this);
  Trace("GetSegmentFiles2: ", installed);
  const Text lang = language.IsBlank() ? Pivra::Device::Language() : language;
  std::vector<KeyResourceModelPtr> candidates;
  bool isKnown = false;
  for (const auto& resource : SegmentResources) {
    if (!resource) continue;
    const Model::SectionInfo& section = resource->SectionInfo();
    // A key that could not be parsed has a null section name. The check keeps it from matching a
    // `segment` that is null as well.
    const bool isRequested = section.SectionName != nullptr && section.SectionName == segment;
    // Noted before the language is checked, so a segment that exists in other languages alone
    // still counts as known. With `default[_segment$1]` and `en[intro$2]`, a request for "intro"
    // in "fr" yields just the shared archive.
    isKnown |= isRequested;
    if (!isRequested && section.SectionName != "_segment") continue;
    if (section.Lang == "default" || section.Lang == lang) candidates.push_back(resource);
  }
  // For an unknown segment the shared archives are not delivered either, and the installed model
  // stays untouched.
  if (!isKnown) return {};

  Resources files;
  Installation after(installed->SegmentResources);
  for (const auto& candidate : candidates) {
    const auto present = after.Get(candidate->Key);
    // Without `checkHash` any archive under this key is good enough. With it, a different hash has
    // the archive fetched again. The lookup uses `after`, so a candidate repeated with the same
    // hash is taken once.
    if (present && !(checkHash && IsInvalidFileHash(present, candidate))) continue;
    files.push_back(candidate);
    after.Add(candidate);
  }
  if (!readOnly) installed->SegmentResources = after.Resources();
  Trace("GetSegmentFiles3: ", files);
  return files;
}

// Languages and segments do not count here. An offer that fails `IsValidResource` never makes the
// installed archive old, since it could not replace it.
bool SubAppModel::IsCurrent(const SubAppModel& installed) const {
  const auto isOld = [this](const ResourceModelPtr& present, const ResourceModelPtr& offered) {
    return IsValidResource(offered) && IsInvalidFileHash(present, offered);
  };
  return !isOld(installed.DefaultResource, DefaultResource) && !isOld(installed.CodeResource, CodeResource);
}

SubAppModel::Resources SubAppModel::EachOnce(const Resources& archives) {
  Resources result;
  for (const auto& archive : archives) {
    if (!archive) throw ArgumentNullException("archive");
    // Two archives are the same when hash and size agree, and the first one stays in its place.
    // Without a hash nothing proves them equal, so such an archive is kept every time.
    const bool isKnown = !archive->FileHash.IsEmpty() && std::ranges::any_of(result, [&](const auto& other) {
      return other->FileHash == archive->FileHash && other->FileSize == archive->FileSize;
    });
    if (!isKnown) result.push_back(archive);
  }
  return result;
}

std::vector<Text> SubAppModel::Addresses() const {
  std::vector<Text> addresses;
  const auto add = [&](const ResourceModelPtr& archive) {
    if (archive) addresses.insert(addresses.end(), archive->DownloadUrls.begin(), archive->DownloadUrls.end());
  };
  add(DefaultResource);
  add(CodeResource);
  for (const KeyResources& archives : {LangResources, SegmentResources}) std::ranges::for_each(archives, add);
  return addresses;
}

Model::SubAppModelPtr SubAppModel::Without(const Resources& archives) const {
  const auto isOut = [&](const Text& key) {
    return std::ranges::any_of(archives, [&](const auto& archive) {
      // The list may hold plain archives without a key. The cast gives null for them and for null
      // entries, so they remove nothing.
      const auto* keyed = dynamic_cast<const KeyResourceModel*>(archive.get());
      return keyed && keyed->Key == key;
    });
  };
  const auto rest = [&](const KeyResources& resources) {
    std::vector<KeyResourceModelPtr> kept;
    std::ranges::copy_if(
        resources, std::back_inserter(kept), [&](const auto& resource) { return resource && !isOut(resource->Key); });
    return KeyResources(std::span<const KeyResourceModelPtr>(kept));
  };
  // The copy shares its archive objects with this model. Only its own pointers and lists are
  // replaced, so this model keeps everything.
  auto copy = std::make_shared<SubAppModel>(*this);
  // The two whole archives are matched by the same fixed keys that `GetDownloadFiles` gives them,
  // so its result can be passed in here.
  if (isOut(kDefaultKey)) copy->DefaultResource = nullptr;
  if (isOut(kCodeKey)) copy->CodeResource = nullptr;
  copy->LangResources = rest(LangResources);
  copy->SegmentResources = rest(SegmentResources);
  return copy;
}

int64_t SubAppModel::GetSizeTotal() const {
  // The code archive counts only when there is no default one. With 40 for default, 10 for code
  // and 5 for the device's language the total is 45, not 55.
  const ResourceModelPtr& whole = DefaultResource ? DefaultResource : CodeResource;
  int64_t size = whole ? whole->FileSize : 0;
  const Text language = Pivra::Device::Language();
  for (const auto& resource : LangResources) {
    // The first archive in the device's language ends the search, so no second one is added.
    if (resource && Unicode::EqualsIgnoreCase(resource->Key, language)) return size + resource->FileSize;
  }
  return size;
}

int64_t SubAppModel::GetSegmentSizeTotal(const Text&) const { throw NotImplementedException(); }

}  // namespace App::Main
