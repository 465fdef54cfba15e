#include "host/services/save/bootstrapper.h"

#include "engine/application/app.h"
#include "host/services/cheat/cheat.h"
#include "host/services/save/aes_encryption_provider.h"
#include "host/services/save/cached_data_saver.h"
#include "host/services/save/lm_json_region.h"

namespace Pivra::Impl::Save {

void Bootstrapper::Execute() {
  auto provider = std::make_shared<LMJson::LMJsonRegionProvider>();
  Save::SetInstance(std::shared_ptr<Save::IRegionProvider>(provider));
  Save::SetInstance(std::make_shared<AESEncryptionProvider>());

  // The log opens a region with its first line, whichever thread writes that.
  Engine::MainThread::RunOrPost([provider] {
    if (Engine::App::IsPlaying()) CachedDataSaver::Initiate();
    // Last: cheats may log.
    if (auto group = Cheat::GetGroup("NIMBRA")) {
      group->AddCheats({Cheat::Entry::Button("删除Save", [provider] { provider->DeleteAll(); })});
    }
  });
}

}  // namespace Pivra::Impl::Save
