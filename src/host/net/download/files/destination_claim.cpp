/*
 * Keeps a set of claimed paths for the whole process, guarded by a mutex, where each claim holds
 * one entry from its constructor to its destructor.
 */
#include "host/net/download/files/destination_claim.h"

#include <mutex>
#include <set>

#include "engine/files/files.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

struct Claims {
  std::mutex mutex;
  std::set<std::string> paths;
};

Claims& AllClaims() {
  static Claims& claims = *new Claims();
  return claims;
}

}  // namespace

DestinationClaim::DestinationClaim(std::string_view destPath) : _canonicalPath(Files::Canonical(destPath).String()) {
  std::lock_guard lock(AllClaims().mutex);
  // When this throws, the destructor doesn't run, so the entry of the download that already has
  // the path stays.
  if (!AllClaims().paths.insert(_canonicalPath).second) ThrowIOError(EBUSY, destPath);
}

DestinationClaim::~DestinationClaim() {
  std::lock_guard lock(AllClaims().mutex);
  AllClaims().paths.erase(_canonicalPath);
}

}  // namespace Pivra::Impl::DL::Default
