#include "host/hotcode/domains/basic_app_domain_loader.h"

#include "host/base/config/corla_cfg.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/services/fidi/fidi.h"

namespace Brannock {

using namespace Engine;
using Pivra::FiDi;

Text BasicAppDomainLoader::GetBuildType() {
  return Lumora::Corla::CorlaCfg::App().GetInt("halv_dll_load_mode") == 1 ? "Debug" : "Release";
}

HalvDomainPtr BasicAppDomainLoader::Load(const Text& codeName) {
  const std::string_view folder = basePath.IsBlank() ? "Halv/Assemblies" : basePath.View();
  const Text path = fmt::format("{}/{}/{}.dll", folder, codeName, GetBuildType());
  if (FiDi::Exists(path, FiDi::PathType::StreamingAssets).IsFile()) {
    if (const Bytes bytes = FiDi::ReadAllBytes(path, FiDi::PathType::StreamingAssets)) {
      return HalvDomain::RegisterAppDomain(codeName, bytes);
    }
  }
  Console::Error(fmt::format("The app package has no hot code at {}.", path));
  return nullptr;
}

Task<HalvDomainPtr> BasicAppDomainLoader::LoadAsync(Text) {
  throw NotImplementedException("The app package's hot code is loaded synchronously.");
}

}  // namespace Brannock
