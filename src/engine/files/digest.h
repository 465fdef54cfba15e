#pragma once

#include "engine/files/stream.h"

/// Short values by which contents are told apart.
///
///     Digest::Hex(Digest::Of(Digest::Kind::Crc32, BytesOf("hello")));      // "3610a686"
namespace Engine::Digest {

enum class Kind { Md5, Sha1, Sha256, Crc32 };

/// For bytes that come piece by piece.
class Digester {
 public:
  explicit Digester(Kind kind);
  ~Digester();

  void Add(std::span<const uint8_t> data);
  Bytes Finish();  ///< Of all that was added; then it starts empty again.

 private:
  struct State;
  std::unique_ptr<State> _state;
};

Bytes Of(Kind kind, std::span<const uint8_t> data);
Bytes Of(Kind kind, Stream& stream);  ///< From its position to the end.
Text Hex(std::span<const uint8_t> bytes, bool upperCase = false);

}  // namespace Engine::Digest
