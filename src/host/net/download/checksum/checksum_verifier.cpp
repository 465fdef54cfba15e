/*
 * Maps names of checksum kinds to types, and judges a download's checksum and size against its
 * options. `Register` checks a type before storing it, so that `GetVerifier` can create an object
 * of it later without arguments. Both turn names into lower case, and a mutex guards the map they
 * share. The two compare functions use no shared state and return their error instead of throwing
 * it.
 */
#include "host/net/download/checksum/checksum_verifier.h"

#include <map>
#include <mutex>

#include "engine/core/unicode.h"
#include "engine/scene/layered.h"
#include "host/net/download/download_job.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

struct Registry {
  std::mutex mutex;
  std::map<Text, Layered<const TypeInfo*>> kinds;  // without its usual kinds, the next game couldn't check its archives
};

Registry& TheRegistry() {
  // Never destroyed, so that code which still runs while the process exits finds a valid mutex and
  // map.
  static Registry& registry = *new Registry();
  return registry;
}

const TypeInfo* FindKind(const Text& name) {
  auto& [mutex, kinds] = TheRegistry();
  std::lock_guard lock(mutex);
  const auto known = kinds.find(name);
  return known == kinds.end() ? nullptr : known->second.Get();
}

}  // namespace

void ChecksumVerifyRegistry::Register(const Text& type, const TypeInfo& verifierType, bool overwrite) {
  if (type.IsBlank()) throw ArgumentNullException("type");
  const Text name = Unicode::ToLower(type);
  auto& [mutex, kinds] = TheRegistry();
  std::lock_guard lock(mutex);
  Layered<const TypeInfo*>& kind = kinds[name];
  if (kind.Get() && !overwrite) throw InvalidOperationException("已经有相同type的ChecksumVerifier");
  kind.Set(nullptr);

  auto refuse = [&](const char* why) {
    throw NotSupportedException(fmt::format("verifierType: {} {}", verifierType.FullName(), why));
  };
  if (!TypeOf<IChecksumVerifier>().Accepts(verifierType)) refuse("必须实现IChecksumVerifier才行");
  if (!verifierType.HasPublicDefaultConstructor()) refuse("缺少一个公开无参的构造函数");
  // Keeps just the address, so the `TypeInfo` must live as long as its entry.
  kind.Set(&verifierType);
}

IChecksumVerifierPtr ChecksumVerifyRegistry::GetVerifier(const Text& type) {
  // The lock is released when `FindKind` returns, so the verifier's constructor runs without it
  // and may use the registry itself.
  const TypeInfo* kind = FindKind(Unicode::ToLower(type));
  return kind ? kind->Create().As<IChecksumVerifierPtr>() : nullptr;
}

void ChecksumVerifyRegistry::Purge() {
  std::lock_guard lock(TheRegistry().mutex);
  for (auto& [name, kind] : TheRegistry().kinds) kind.Set(nullptr);
}

ErrorPtr CompareChecksum(const DL::ComplexDownloadOptions& options, const Text& computed) {
  if (options.ChecksumType().IsBlank()) return nullptr;
  // An empty result is a mismatch even when the options name a kind but give an empty checksum.
  if (!computed.IsEmpty() && Unicode::EqualsIgnoreCase(computed, options.Checksum())) return nullptr;
  return DownloadError(ErrorType::ChecksumMismatch, "校验码验证失败");
}

ErrorPtr CompareSize(const DL::ComplexDownloadOptions& options, int64_t announced) {
  // A limit of 0 or less means no limit. With a limit of 100, 100 announced bytes pass and 101
  // give the error.
  if (options.LargestSize() <= 0 || announced <= options.LargestSize()) return nullptr;
  return DownloadError(
      ErrorType::ChecksumMismatch,
      fmt::format("The server announces {} bytes, but the file has only {}.", announced, options.LargestSize()));
}

}  // namespace Pivra::Impl::DL::Default
