/*
 * Supplies the types that the JSON tests write and read. Between them they cover fields,
 * properties with and without a setter, containers, nested records, inheritance and enumerations.
 * Many members start with a value other than zero, so a test can tell a member left alone from one
 * that was filled.
 */
#pragma once

#include "engine/core/date_time.h"
#include "engine/math/color.h"
#include "engine/math/shapes.h"
#include "host/base/json/lm_json_serializer.h"

/// Classes that JSON is made of in the tests, and read into.
namespace JsonFixture {

using Engine::Text;

// Silly is 4, so Wild and Silly combine to 5, which has no name.
enum class Mood { Calm, Wild, Silly = 4 };

struct Pet {
  REFLECT()
  Text name;
  int32_t age = 3;
  friend bool operator==(const Pet&, const Pet&) = default;
};

struct Animal {
  REFLECT()
  int32_t legs = 4;
  PROPERTY Text Sound = "…";
};

class Cat : public Animal {
  REFLECT()
 public:
  float weight = 0.5f;
  // Can't be assigned, so input for it has to be ignored.
  const int32_t lives = 9;
  static constexpr int32_t kTails = 1;
  static inline int32_t count = 0;
  PROPERTY static inline int32_t Total = 0;
  MARK(LMJsonIgnore) int32_t scratch = 7;
  Mood mood = Mood::Calm;

  // SetName makes this property writable; Age below has no setter and can't be filled.
  PROPERTY Text Name() const { return _name; }
  void SetName(Text name) { _name = std::move(name); }
  PROPERTY int32_t Age() const { return 5; }

 private:
  int32_t _secret = 1;
  Text _name;
};

struct Zoo {
  REFLECT()
  std::vector<int32_t> numbers;
  Engine::Array<Text> words;
  std::vector<Pet> pets;
  std::vector<std::shared_ptr<Pet>> shared;
  Engine::Dictionary<Text, int32_t> counts;
  std::shared_ptr<Pet> star;
  Pet guard;
  Engine::Value anything;
  Engine::TimeSpan nap;
  Engine::DateTime opened;
  Engine::Vector3 place;
  char16_t letter = u'a';
};

struct Keyed {
  REFLECT()
  int32_t before = 1;
  Engine::Dictionary<int32_t, int32_t> byNumber;
};

/// A key of one name reaches two members.
struct Twins {
  REFLECT()
  int32_t count = 0;
  PROPERTY int32_t Count = 0;
};

// Has two members called `name`, its own and the hidden one of Pet.
struct Hiding : Pet {
  REFLECT()
  Text name;
};

class Stage {
  REFLECT()
 public:
  virtual ~Stage() = default;
  PROPERTY virtual int32_t Level() const { return 1; }
  virtual void SetLevel(int32_t) {}
};
// Overrides the getter and setter without a mark; PROPERTY stands on the base alone.
class LastStage : public Stage {
  REFLECT()
 public:
  int32_t Level() const override { return _level; }
  void SetLevel(int32_t level) override { _level = level; }

 private:
  int32_t _level = 9;
};

enum class Tiny : uint8_t { One = 1 };
struct WithTiny {
  REFLECT()
  Tiny tiny = Tiny::One;
};

class Broken {
  REFLECT()
 public:
  // Lets reading the property fail while the type itself can be made.
  PROPERTY int32_t Value() const { throw Engine::InvalidOperationException("broken"); }
  void SetValue(int32_t) {}
};

// Can't be instantiated, so reading one has to fail.
class IAbstract {
  REFLECT()
 public:
  virtual ~IAbstract() = default;
  virtual void Act() = 0;
};

}  // namespace JsonFixture
