#pragma once

#include <iosfwd>

#include "engine/math/vector.h"

namespace Vesko::Persistent {

/// Writes values one behind another: whole numbers and floats as four bytes, the lowest first. Whoever reads them has to
/// ask for the same types in the same order.
class PersistentDataWriter {
 public:
  explicit PersistentDataWriter(std::ostream& stream) : _stream(stream) {}
  void Write(int32_t value);
  void Write(float value);
  void Write(const Engine::Vector2& value);
  void Write(const Engine::Vector3& value);
  void Write(const Engine::Vector4& value);
  void Write(const Engine::Quaternion& value);

 private:
  std::ostream& _stream;
};

/// Throws `IOException` when the stream ends too early.
class PersistentDataReader {
 public:
  explicit PersistentDataReader(std::istream& stream) : _stream(stream) {}
  int32_t ReadInt();
  float ReadFloat();
  Engine::Vector2 ReadVector2();
  Engine::Vector3 ReadVector3();
  Engine::Vector4 ReadVector4();
  Engine::Quaternion ReadQuaternion();

 private:
  std::istream& _stream;
};

class IPersistent {
 public:
  virtual ~IPersistent() = default;
  virtual void Save(PersistentDataWriter& writer) = 0;
  virtual void Load(PersistentDataReader& reader) = 0;
};

}  // namespace Vesko::Persistent
