#pragma once

#include "engine/core/value.h"

/// Classes that are reached by name only.
namespace ReflectionFixture {

using Engine::Text;

class IShape {
  REFLECT()
 public:
  virtual ~IShape() = default;
};
class Shape : public IShape {
  REFLECT()
 public:
  virtual Text Describe() const { return "shape"; }

 protected:
  Shape() = default;

 private:
  Text Secret() const { return "secret"; }
  PROPERTY Text Hidden() const { return "hidden"; }
  int _id = 7;
};
class Polygon : public Shape {
  REFLECT()
 public:
  virtual void Grow() = 0;
};

class Square : public Shape {
  REFLECT()
 public:
  explicit Square(int size) : _size(size) {}

  PROPERTY int Size() const { return _size; }
  void SetSize(int size) { _size = size; }
  Text Describe() const override { return "square"; }

  Text Join(const std::shared_ptr<Shape>&) { return "with a shape"; }
  Text Join(const std::shared_ptr<Square>&) { return "with a square"; }
  Text Join(const Text& name) { return "with " + name; }
  Text Only(const Text& name) { return name == nullptr ? "none" : name; }
  void Nothing() {}
  void Break() { throw Engine::FormatException("broken"); }

 private:
  Square() = default;
  static Text Enter() { return "entered"; }
  static inline Text _logger = "log";
  int _size = 1;
};

class Circle : public Shape {
  REFLECT()
};

}  // namespace ReflectionFixture
