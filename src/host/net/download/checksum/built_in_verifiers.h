#pragma once

#include <optional>

#include "engine/files/digest.h"
#include "host/net/download/checksum/checksum_verifier.h"
#include "host/net/download/checksum/crc32.h"

namespace Pivra::Impl::DL::Default {

/// A verifier that reads bytes where they lie, so that a download needn't copy them into an array.
///
///     ChecksumVerifierMD5 md5;
///     md5.Add(chunk);
///     Text checksum = md5.GetResult();
class BuiltInVerifier : public IChecksumVerifier {
  REFLECT()
 public:
  /// `offset` must name a byte of the buffer, also with a count of 0.
  void Write(const Engine::Bytes& buffer, int32_t offset, int32_t count) final;
  Engine::Text GetResult() override = 0;
  HIDDEN virtual void Add(std::span<const uint8_t> data) = 0;
};

/// Starts empty again after `GetResult`.
class DigestVerifier : public BuiltInVerifier {
  REFLECT()
 public:
  void Add(std::span<const uint8_t> data) override { Digester().Add(data); }
  Engine::Text GetResult() override { return Engine::Digest::Hex(Digester().Finish()); }

 protected:
  HIDDEN explicit DigestVerifier(Engine::Digest::Kind kind) : _kind(kind) {}

 private:
  /// Made where the bytes pass, on a worker: the process's first takes milliseconds.
  HIDDEN Engine::Digest::Digester& Digester() { return _digester ? *_digester : _digester.emplace(_kind); }

  HIDDEN Engine::Digest::Kind _kind;
  HIDDEN std::optional<Engine::Digest::Digester> _digester;
};

class ChecksumVerifierMD5 final : public DigestVerifier {
  REFLECT()
 public:
  ChecksumVerifierMD5() : DigestVerifier(Engine::Digest::Kind::Md5) {}
};

class ChecksumVerifierSHA1 final : public DigestVerifier {
  REFLECT()
 public:
  ChecksumVerifierSHA1() : DigestVerifier(Engine::Digest::Kind::Sha1) {}
};

/// The result has no leading zeros. More data can be added after it was asked for.
class ChecksumVerifierCRC32 final : public BuiltInVerifier {
  REFLECT()
 public:
  void Add(std::span<const uint8_t> data) override { _crc = CRC32::Continue(_crc, data); }
  Engine::Text GetResult() override { return fmt::format("{:x}", _crc); }

 private:
  uint32_t _crc = CRC32::INIT_VAL;
};

}  // namespace Pivra::Impl::DL::Default
