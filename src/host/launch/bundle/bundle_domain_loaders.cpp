#include "host/launch/bundle/bundle_domain_loaders.h"

#include "host/hotcode/domains/interpreter_shells.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/install/main_sub_app_ctrl.h"

namespace App::Main {

using namespace Brannock;
using namespace Engine;
using Pivra::FiDi;
using Pivra::Log;
using Util = SubAppManageUtil;

HalvDomainPtr BundleAppDomainLoader::Load(const Text&) { throw NotSupportedException(); }

Task<HalvDomainPtr> BundleAppDomainLoader::LoadAsync(Text codeName) {
  if (!SubAppSystem::IsCurrentValid()) throw NullReferenceException("无法获取当前子包");
  return LoadDomain(std::move(codeName), SubAppSystem::CurrentSubApp()->LaunchArgs()->ResourceRoot);
}

Task<HalvDomainPtr> BundleAppDomainLoader::LoadDomain(Text codeName, Text basePath) {
  const Text path = basePath + "/" + Util::FILE_NAME_DLL;
  if (!FiDi::Exists(path).IsFile()) throw FileNotFoundException("在路径：\"" + path + "\"上找不到子包程序集!");
  const Bytes code = co_await FiDi::ReadAllBytesAsync(path);
  try {
    co_return HalvDomain::RegisterAppDomain(codeName, code, Util::GetCurrentSubAppJitFlags());
  } catch (...) {
    Log::Exception();
    throw;
  }
}

IDomainShellPtr BundleDaemonAppDomainLoader::Load() {
  const Text path = fmt::format("{}/{}", MainSubAppCtrl::ResourceRoot(), kFileName);
  if (!Util::FileExists(path)) return nullptr;
  return InterpreterDomainShell::Load(path, FiDi::ReadAllBytes(path), Util::GetCurrentSubAppJitFlags());
}
Task<IDomainShellPtr> BundleDaemonAppDomainLoader::LoadAsync() { throw NotImplementedException(); }

}  // namespace App::Main
