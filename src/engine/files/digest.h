#pragma once

#include "engine/files/stream.h"

/// Checksums, by which contents can be compared.
///
///     Digest::Hex(Digest::Of(Digest::Kind::Crc32, BytesOf("hello")));      // "3610a686"
namespace Engine::Digest {

/// The class library of hot code has the same kinds in this order, but for the last.
enum class Kind { Md5, Sha1, Sha256, Sha384, Sha512, Crc32 };

/// Computes a checksum of bytes that are given piece by piece.
class Digester {
 public:
  explicit Digester(Kind kind);
  ~Digester();

  void Add(std::span<const uint8_t> data);
  Bytes Finish();  ///< The checksum of all bytes that were added. After that it starts again without any.

 private:
  struct State;
  std::unique_ptr<State> _state;
};

Bytes Of(Kind kind, std::span<const uint8_t> data);
Bytes Of(Kind kind, Stream& stream);  ///< The checksum of a stream, from its present position to the end.
Text Hex(std::span<const uint8_t> bytes, bool upperCase = false);

}  // namespace Engine::Digest
