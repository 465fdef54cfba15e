/*
 * Turns numbers and vectors into bytes on a stream and back by way of one 32-bit form. Floats pass
 * as their bit patterns, and vectors as their floats in the order x, y, z, w. Nothing in the
 * stream marks types or lengths, so a change to one side needs the same change to the other.
 */
#include "host/render/foundation/persistent.h"

#include <array>
#include <bit>
#include <istream>
#include <ostream>

#include "engine/files/io_exception.h"

namespace Vesko::Persistent {

void PersistentDataWriter::Write(int32_t value) {
  const auto bits = static_cast<uint32_t>(value);
  // Shifting the value makes the bytes independent of the machine's own order: 0x01020304 goes out
  // as 04 03 02 01.
  for (uint32_t shift : {0, 8, 16, 24}) _stream.put(static_cast<char>(bits >> shift));
}
void PersistentDataWriter::Write(float value) { Write(std::bit_cast<int32_t>(value)); }
void PersistentDataWriter::Write(const Engine::Vector2& value) {
  Write(value.x);
  Write(value.y);
}
void PersistentDataWriter::Write(const Engine::Vector3& value) {
  Write(value.XY());
  Write(value.z);
}
void PersistentDataWriter::Write(const Engine::Vector4& value) {
  Write(value.XYZ());
  Write(value.w);
}
void PersistentDataWriter::Write(const Engine::Quaternion& value) {
  Write(Engine::Vector4{value.x, value.y, value.z, value.w});
}

int32_t PersistentDataReader::ReadInt() {
  std::array<char, 4> bytes{};
  if (!_stream.read(bytes.data(), bytes.size()))
    throw Engine::IOException("Unable to read beyond the end of the stream.");
  uint32_t bits = 0;
  // The step over uint8_t stops sign extension: the byte 0x80 as a signed char would become
  // 0xFFFFFF80 and set all higher bits.
  for (size_t i = 0; i < bytes.size(); ++i) bits |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[i])) << i * 8;
  return static_cast<int32_t>(bits);
}
// The fields are read in the order in which the braces list them.
float PersistentDataReader::ReadFloat() { return std::bit_cast<float>(ReadInt()); }
Engine::Vector2 PersistentDataReader::ReadVector2() { return {ReadFloat(), ReadFloat()}; }
Engine::Vector3 PersistentDataReader::ReadVector3() { return {ReadFloat(), ReadFloat(), ReadFloat()}; }
Engine::Vector4 PersistentDataReader::ReadVector4() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
Engine::Quaternion PersistentDataReader::ReadQuaternion() {
  return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()};
}

}  // namespace Vesko::Persistent
