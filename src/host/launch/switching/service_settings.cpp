/*
 * Takes one snapshot of the download, save and scene settings that games share, and writes it back
 * on request. The snapshot is a function-local static, taken by whichever function is called first
 * and never renewed. RememberServiceSettings therefore has to come first, or a restore would keep
 * a game's changes as the host's.
 */
#include "host/launch/switching/service_settings.h"

#include "host/net/download/checksum/checksum_verifier.h"
#include "host/services/bootstrapper.h"
#include "host/services/save/save.h"
#include "host/services/scene/scene.h"

namespace App::Main {
namespace {

using Pivra::DL;
using Pivra::Save;
using Pivra::Impl::DL::Default::ChecksumVerifyRegistry;

std::shared_ptr<Save::IRegionProvider> Regions() {
  return Pivra::Bootstrapper::Has("Save") ? Save::Provider() : nullptr;
}

struct Settings {
  Settings() {
    // This must come before Kinds is read, or the snapshot could lack kinds that a restore would
    // then take away.
    if (Pivra::Bootstrapper::Has("DL")) DL::Manager();  // registers the kinds of checksum
    checksums = ChecksumVerifyRegistry::Kinds();
    if (const auto regions = Regions()) savingPolicy = regions->SavingPolicy();
  }

  float requestTimeout = DL::defaultRequestTimeout;
  int32_t bufferSize = DL::downloadBufferSize;
  float loadingSceneStay = Pivra::Scene::DefaultMinLoadingSceneStayTime();
  // Stands when there is no save provider at the time of the snapshot; one that appears later is
  // set to Cached by a restore.
  Save::SavingPolicy savingPolicy = Save::SavingPolicy::Cached;
  ChecksumVerifyRegistry::KindMap checksums;
};

const Settings& OfHost() {
  static const Settings settings;
  return settings;
}

}  // namespace

void RememberServiceSettings() { OfHost(); }

void RestoreServiceSettings() {
  const Settings& host = OfHost();
  DL::defaultRequestTimeout = host.requestTimeout;
  DL::downloadBufferSize = host.bufferSize;
  Pivra::Scene::SetDefaultMinLoadingSceneStayTime(host.loadingSceneStay);
  if (const auto regions = Regions()) regions->SetSavingPolicy(host.savingPolicy);
  ChecksumVerifyRegistry::SetKinds(host.checksums);
}

}  // namespace App::Main
