#include "host/base/json/lm_json.h"
#include "host/lifecycle/dotted_version.h"
#include "host/subapps/catalog/server/sub_app_response_data.h"
#include "support/fuzzing.h"

using namespace Engine;
using namespace ::App::Main;
using ::App::Launcher::BundleSubAppResponseData;
using Lumora::Corla::LMJson;

/// What a run would do with a record: once its files are entered as installed, nothing is left to fetch.
static void Compare(const BundleSubAppDataModel::SubAppModelPtr& offered,
                    const BundleSubAppDataModel::SubAppModelPtr& installed) {
  offered->GetDownloadFiles("zh", installed, false);
  Require(offered->GetDownloadFiles("zh", installed, false, true).empty(), "what was installed is wanted again");
  offered->GetSegmentFiles("a", installed, "zh");
  offered->GetSizeTotal();
  Try([&] { DottedVersion::Parse(offered->VersionCode); });
}

/// The server's answer and the stored records hold whatever they hold: they map, or fail with an error of ours.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  try {
    const auto json = LMJson::Deserialize(std::string_view(reinterpret_cast<const char*>(data), size));
    if (!json) return 0;
    const auto stored = json->To<BundleSubAppDataModel::SubAppModelPtr>();
    if (stored) Compare(stored, std::make_shared<BundleSubAppDataModel::SubAppModel>());
    const auto reply = json->To<std::shared_ptr<BundleSubAppResponseData>>();
    if (!reply) return 0;
    const auto offered = reply->ToDataModel();
    for (const auto& subApp : offered->SubApps) {
      Compare(subApp, stored ? stored : std::make_shared<BundleSubAppDataModel::SubAppModel>());
    }
  } catch (const Exception&) {
  }
  return 0;
}
