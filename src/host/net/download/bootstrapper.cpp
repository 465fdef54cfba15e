/*
 * Installs the statistics, three providers and the manager as the current instances, then
 * registers the built-in checksum kinds by name. The instances come first, so when a `Register`
 * throws, they are already in place.
 */
#include "host/net/download/bootstrapper.h"

#include "host/net/download/checksum/built_in_verifiers.h"
#include "host/net/download/download_manager.h"
#include "host/net/download/download_statistics.h"
#include "host/net/download/queue/download_provider_queue.h"
#include "host/net/download/simple/download_provider_simple.h"
#include "host/net/download/web/download_provider_complex.h"

namespace Pivra::Impl::DL {

using namespace Default;
using Engine::TypeOf;

void Bootstrapper::Execute() {
  // Shares the object that `Ins` gives to its other callers, so listeners added there hear the
  // traffic too.
  Pivra::DL::SetInstance(DownloadStatistics::Ins());
  Pivra::DL::SetInstance(std::make_shared<DownloadProviderComplex>());
  Pivra::DL::SetInstance(std::make_shared<DownloadProviderSimple>());
  Pivra::DL::SetInstance(std::make_shared<DownloadProviderQueue>());
  Pivra::DL::SetInstance(std::make_shared<DownloadManager>());

  ChecksumVerifyRegistry::Register("md5", TypeOf<ChecksumVerifierMD5>());
  ChecksumVerifyRegistry::Register("sha1", TypeOf<ChecksumVerifierSHA1>());
  ChecksumVerifyRegistry::Register("crc32", TypeOf<ChecksumVerifierCRC32>());
}

}  // namespace Pivra::Impl::DL
