/*
 * Turns a download policy into segment names by reading two lists from the sub-app's launch
 * options. The policy is taken as a set of bits, so one value can ask for both lists.
 */
#include "host/subapps/catalog/segments_download_util.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;

Array<Text> SegmentsDownloadUtil::GetPolicySegments(const Text& id, SegmentsDownloadPolicy policy) {
  return GetPolicySegmentsComplex(id, policy, true);
}

// Without `checkInstall` the options are read even when the manager doesn't count the sub-app as
// installed. The minimal names come first, and a name that stands in both lists is returned twice.
Array<Text> SegmentsDownloadUtil::GetPolicySegmentsComplex(const Text& id, SegmentsDownloadPolicy policy,
                                                           bool checkInstall) {
  std::vector<Text> segments;
  const auto collect = [&](const Lumora::Corla::LMJsonObjectPtr& names) {
    const auto list = names ? names->AsList() : nullptr;
    if (!list) return;
    for (const auto& name : *list) {
      const Text segment = name ? name->AsString() : nullptr;
      if (!segment.IsEmpty()) segments.push_back(segment);
    }
  };
  const auto includes = [&](SegmentsDownloadPolicy one) {
    return (static_cast<int>(policy) & static_cast<int>(one)) != 0;
  };

  // `None` needs neither the manager nor the launch options, so it is answered before either is
  // asked for.
  if (policy == SegmentsDownloadPolicy::None) return Array<Text>(size_t{0});
  const ISubAppManagerPtr manager = SubAppSystem::RequireManager();
  if (checkInstall && !manager->IsInstalled(id)) return Array<Text>(size_t{0});
  const auto options = SubAppManageUtil::ReadLaunchOptions(manager->GetSubAppResourceRoot(id));
  if (!options) return Array<Text>(size_t{0});
  if (includes(SegmentsDownloadPolicy::Minimal)) collect(options->Get(OPTION_KEY_MINIMAL));
  if (includes(SegmentsDownloadPolicy::Optional)) collect(options->Get(OPTION_KEY_OPTIONAL));
  return Array<Text>(std::span<const Text>(segments));
}

}  // namespace App::Main
