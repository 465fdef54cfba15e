/*
 * Sample types that the tests look up by name, call, copy and compare. Dog is the hub: it derives
 * from a marked class, which has an unmarked template above it, and holds records, containers,
 * delegates and an event. Actor stands for objects reached through a Ref, Point and Span for
 * structs. The tests state exact names, orders and start values from here, so moving a member or
 * changing a default breaks them.
 */
#pragma once

#include <memory>
#include <vector>

#include "engine/core/array.h"
#include "engine/core/event.h"
#include "engine/core/value.h"

/// A small world of marked types: every shape that the table knows, once.
namespace Fixture {

using Engine::Action;
using Engine::Array;
using Engine::Delegate;
using Engine::Dictionary;
using Engine::Event;
using Engine::Object;
using Engine::Ref;
using Engine::Text;
using Engine::Value;

// Wild follows Merry and is therefore 6, while 7 has no name and has to print as a number.
enum class Mood : uint8_t { Calm, Merry = 5, Wild, Unknown = 255 };
// Both is Read | Write, so 7 reads as Both and Run, and 5 as Read and Run.
enum class MARK(Flags) Access { None = 0, Read = 1, Write = 2, Both = 3, Run = 4 };

struct Point {
  REFLECT(struct)
  int x = 0, y = 0;
  friend Point operator+(const Point& a, const Point& b) { return {a.x + b.x, a.y + b.y}; }
  friend Point operator*(const Point& a, int b) { return {a.x * b, a.y * b}; }
  Point operator-() const { return {-x, -y}; }
  explicit operator bool() const { return x || y; }
  friend bool operator==(const Point&, const Point&) = default;
};

struct Span {  ///< Too large to lie inside a value, and equal by a rule of its own.
  REFLECT(struct)
  double from = 0, to = 0, step = 1;
  // Compares lengths and leaves out step: {1, 3} equals {5, 7}, as both are 2 long.
  friend bool operator==(const Span& a, const Span& b) { return a.to - a.from == b.to - b.from; }
};

class INamed {
  REFLECT()
 public:
  virtual ~INamed() = default;
  PROPERTY virtual Text Name() const = 0;
};
class IVocal {
  REFLECT()
 public:
  virtual ~IVocal() = default;
  virtual Text Speak(int times = 1) = 0;
};
class ITalker : public INamed, public IVocal {
  REFLECT()
};

struct Collar {
  REFLECT()
  Text text;
  int size = 30;
};

/// Stands between marked classes without being one itself.
template <class Self>
class Counted {
 public:
  virtual ~Counted() = default;
  int weight = 1;
};

class Animal : public Counted<Animal>, public INamed {
  // The argument of Menu holds a comma and escaped quotes, which must not split or cut the mark.
  REFLECT(Requires(Collar), Menu("a, \"pet\""))
 public:
  enum class Size { Small, Large };
  struct Tag {
    REFLECT(struct)
    int64_t number = 0;
  };

  // The default age makes this count as two constructors, and neither does without a name, so an
  // Animal cannot be created from nothing.
  explicit Animal(Text name, int age = 1) : _name(std::move(name)), _age(age) {}
  Text Name() const override { return _name; }
  PROPERTY int Age() const { return _age; }
  // Makes the property Age writable. Name has no such partner and stays read-only.
  void SetAge(int age) { _age = age; }
  virtual Text Eat(const Text& food) { return _name + " eats " + food; }
  int Legs() const { return 4; }

 protected:
  virtual int Secret() const { return 1; }

 private:
  Text _name;
  int _age;
  // Starts at 7 rather than the 0 of Tag itself, so a read shows whether it reached this very
  // object.
  MARK(Unsaved) Tag _tag = {.number = 7 };
};

class Dog final : public Animal, public IVocal {
  REFLECT()
 public:
  Dog() : Animal("Rex") {}
  explicit Dog(Text name) : Animal(std::move(name)) {}

  // The added mark of exclamation tells a call of this override from a direct call of the base
  // method.
  Text Eat(const Text& food) override { return Animal::Eat(food) + "!"; }
  Text Speak(int times) override {
    std::string text;
    while (times-- > 0) text += "Wuff";
    return text;
  }

  // One name, four methods.
  int Fetch() { return 0; }
  int Fetch(int distance) { return distance; }
  Text Fetch(const Text& thing) { return thing; }
  int Fetch(int distance, int times) const { return distance * times; }

  void Fail() { throw Engine::InvalidOperationException("Bad dog."); }
  // Writes through its parameter: with the default age of 1, 10 becomes 11 in the caller's
  // variable.
  void Older(int& age) const { age += Age(); }
  std::string_view Motto() const { return "Wuff"; }
  Collar& GetCollar() { return collar; }
  std::shared_ptr<INamed> Friend(std::shared_ptr<INamed> other) { return other; }
  bool Knows(const INamed& other) const { return other.Name() == Name(); }
  HIDDEN void Tick() {}

  static int Count() { return _count; }
  PROPERTY static Text Species() { return "Canis"; }
  static constexpr int kTeeth = 42;

  Collar collar;
  std::vector<int> scores{1, 2};
  std::vector<Collar> spares;
  std::vector<std::shared_ptr<Collar>> borrowed;
  Dictionary<Text, Point> places;
  Array<Text> tricks;
  PROPERTY Mood mood = Mood::Merry;
  Delegate<int(int)> trick;
  Event<int> barked;
  const int born = 2020;

 private:
  int Secret() const override { return 2; }
  // Shared by all dogs, so a test that changes it has to put 3 back.
  static inline int _count = 3;
};

/// Lives in no `shared_ptr` that C# could see: found through a handle.
class Actor : public Object, public IVocal {
  REFLECT()
 public:
  Text Speak(int) override { return "To be"; }
  Ref<Actor> Partner() const { return partner; }
  int Rate(const Actor* other) const { return other ? 2 : 1; }
  Ref<Actor> partner;

  // Values that hold the actor read as none from here on, even while a shared_ptr keeps its
  // memory.
  void Leave() { Expire(); }

  // The line must be 0 or 1, as nothing here checks the range.
  Text& operator[](int line) { return _lines[static_cast<size_t>(line)]; }
  template <class T>
  T Play(Text role) {
    // Hands T on as an ordinary first argument, so a caller without templates can use the overload
    // below for the same result.
    return Play(Engine::TypeOf<T>(), std::move(role)).template As<T>();
  }
  Value Play(const Engine::TypeInfo& type, Text role) { return fmt::format("{} {}", type.FullName(), role); }

 private:
  Text _lines[2] = {"To be", "or not"};
};

}  // namespace Fixture
