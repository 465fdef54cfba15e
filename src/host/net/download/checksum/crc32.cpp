/*
 * Computes the CRC one byte at a time from a table that is built during compilation. The checksum
 * so far is passed in and returned, so no state is kept between calls.
 */
#include "host/net/download/checksum/crc32.h"

#include <array>

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

constexpr uint32_t kPolynomial = 0x04C11DB7;

constexpr auto kCrcTable = [] {
  std::array<uint32_t, 256> table{};
  for (uint32_t byte = 0; byte < table.size(); ++byte) {
    uint32_t crc = byte << 24;
    // For byte 1, seven shifts turn 0x01000000 into 0x80000000. The eighth pushes the top bit out,
    // which leaves the polynomial 0x04C11DB7 as `table[1]`.
    for (int bit = 0; bit < 8; ++bit) crc = (crc << 1) ^ (crc >> 31 ? kPolynomial : 0);
    table[byte] = crc;
  }
  return table;
}();

}  // namespace

uint32_t CRC32::GetCRC32(uint32_t crc, const Bytes& bytes) { return Continue(crc, {bytes.Data(), bytes.Length()}); }

uint32_t CRC32::GetCRC32(uint32_t crc, const Bytes& buffer, int32_t offset, int32_t count) {
  // Comes before the range check, so an empty range is accepted with any offset.
  if (count < 1) return crc;
  // The sum is made in 64 bits, because two large `int32_t` values could overflow.
  if (offset < 0 || std::cmp_greater(int64_t{offset} + count, buffer.Length())) throw IndexOutOfRangeException();
  return Continue(crc, buffer.Span().subspan(offset, count));
}

uint32_t CRC32::Continue(uint32_t crc, std::span<const uint8_t> data) {
  for (uint8_t byte : data) crc = kCrcTable[(crc >> 24) ^ byte] ^ (crc << 8);
  return crc;
}

}  // namespace Pivra::Impl::DL::Default
