#pragma once

#include "engine/core/array.h"

namespace Pivra::Impl::DL::Default {

/// CRC-32/MPEG-2: most significant bit first, and no final inversion. It isn't the one of zip archives.
///
///     CRC32::GetCRC32(BytesOf("123456789"));     // 0x0376E6E7
class CRC32 {
  REFLECT()
 public:
  static constexpr uint32_t INIT_VAL = 0xFFFFFFFF;

  static uint32_t GetCRC32(const Engine::Bytes& bytes) { return GetCRC32(INIT_VAL, bytes); }
  /// Continues the checksum `crc` with more bytes.
  static uint32_t GetCRC32(uint32_t crc, const Engine::Bytes& bytes);
  static uint32_t GetCRC32(uint32_t crc, const Engine::Bytes& buffer, int32_t offset, int32_t count);
  HIDDEN static uint32_t Continue(uint32_t crc, std::span<const uint8_t> data);
};

}  // namespace Pivra::Impl::DL::Default
