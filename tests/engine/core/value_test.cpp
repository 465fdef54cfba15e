/*
 * Checks the box that carries anything the type table knows. A value keeps the exact kind it was
 * made from, copies structs, shares objects and treats null references alike. The tests follow
 * this through casts, equality and hashes, printing, and copies and moves, up to objects that end
 * while a value still refers to them.
 */
#include "engine/core/value.h"

#include <gmock/gmock.h>

#include "engine/core/type_fixture.h"

namespace Engine {
namespace {

using namespace Fixture;

TEST(Value, KeepsTheExactKind) {
  Value five = 5;
  EXPECT_TRUE(five.Is<int>());
  EXPECT_FALSE(five.Is<int64_t>());
  EXPECT_TRUE(five.Is<Value>());
  EXPECT_EQ(five.As<int>(), 5);
  EXPECT_THROW(five.As<int64_t>(), InvalidCastException);
  // The fallback is used because the kind differs, where As would throw.
  EXPECT_EQ(five.Or<int64_t>(7), 7);
  EXPECT_TRUE(Value("x").Is<Text>());
  EXPECT_TRUE(Value(std::string_view("x")).Is<Text>());
  EXPECT_TRUE(Value(5LL).Is<int64_t>());
  EXPECT_TRUE(Value(Mood::Calm).Is<Mood>());
  EXPECT_FALSE(Value(Mood::Calm).Is<Access>());
  EXPECT_TRUE(Value(&TypeOf<int>()).Is<const TypeInfo*>());
}

TEST(Value, TakesOnlyWhatHasAnEntry) {
  auto closure = [] {};
  // Tied to whether Dog can be copied, so the check holds for either answer.
  static_assert(std::is_convertible_v<Dog&, Value> == std::is_copy_constructible_v<Dog>);
  static_assert(std::is_convertible_v<std::vector<Point>, Value>);
  static_assert(!std::is_convertible_v<decltype(closure), Value>);
  static_assert(!std::is_convertible_v<std::exception, Value>);
  // A raw pointer says nothing of ownership and is not accepted, even for a known class.
  static_assert(!std::is_convertible_v<Dog*, Value>);
}

TEST(Value, NoneIsEmptyForReferencesAndAnErrorForTheRest) {
  // Null comes in several forms, and after boxing none of them remembers its type: a null Text
  // also reads as a null Dog.
  for (const Value& none :
       {Value(), Value(nullptr), Value(Text()), Value(std::shared_ptr<Dog>()), Value(Array<int>())}) {
    EXPECT_TRUE(none.IsNone());
    EXPECT_EQ(none.As<Text>(), nullptr);
    EXPECT_EQ(none.As<std::shared_ptr<Dog>>(), nullptr);
    EXPECT_THROW(none.As<int>(), NullReferenceException);
    EXPECT_EQ(none.ToText(), nullptr);
  }
  // An empty text is a text, unlike the null Text() above.
  EXPECT_FALSE(Value("").IsNone());
}

TEST(Value, ComparesValuesByValueAndObjectsByIdentity) {
  struct Case {
    Value a, b;
    bool equal;
  };
  auto dog = std::make_shared<Dog>();
  auto list = std::make_shared<std::vector<int>>();
  Action<> action = [] {};
  // The kind counts, so 5 and 5LL differ. 0.0 and -0.0 are equal despite different bits, and the
  // spans are equal because both have length 2. The dog equals itself through a pointer to one of
  // its interfaces.
  const Case cases[] = {
      {5, 5, true},
      {5, 5LL, false},
      {0.0, -0.0, true},
      {"a", Text("a"), true},
      {Point{1, 2}, Point{1, 2}, true},
      {Point{1, 2}, Point{2, 2}, false},
      {Span{1, 3}, Span{5, 7}, true},
      {Mood::Wild, Mood::Wild, true},
      {dog, std::shared_ptr<INamed>(dog), true},
      {dog, std::make_shared<Dog>(), false},
      {list, list, true},
      {list, std::make_shared<std::vector<int>>(), false},
      {action, action, true},
      {Text(), Value(), true},
      {0, Value(), false},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(fmt::format("{} and {}", c.a.ToText(), c.b.ToText()));
    EXPECT_EQ(c.a == c.b, c.equal);
    // Equal values must hash alike, also under a type's own rule of equality. Unequal ones may
    // collide, so nothing is asked of them.
    if (c.equal) EXPECT_EQ(c.a.Hash(), c.b.Hash());
  }
}

TEST(Value, PrintsLikeTheRestOfTheSystem) {
  const std::pair<Value, std::string_view> cases[] = {
      {true, "True"},
      {u'ä', "ä"},
      {int8_t{-3}, "-3"},
      {UINT64_MAX, "18446744073709551615"},
      {0.1f, "0.1"},
      {1e20, "1E+20"},
      {"text", "text"},
      {Mood::Merry, "Merry"},
      {static_cast<Access>(5), "Read, Run"},
      {Point{1, 2}, "(1, 2)"},
      {std::make_shared<Dog>(), "Fixture.Dog"},
      {&TypeOf<int>(), "System.Int32"},
  };
  for (const auto& [value, text] : cases) EXPECT_EQ(value.ToText(), text);
  // Only the beginning is compared, since more text may follow the message.
  EXPECT_THAT(Value(std::make_shared<FormatException>("No number")).ToText().String(),
              testing::StartsWith("System.FormatException: No number"));
}

TEST(Value, SharesObjectsAndCopiesStructs) {
  auto dog = std::make_shared<Dog>();
  Value value = std::shared_ptr<IVocal>(dog);
  // The type is that of the object, not of the interface pointer it came through, so other
  // interfaces can be reached from it.
  EXPECT_EQ(value.Type(), &TypeOf<Dog>());
  EXPECT_TRUE(value.Is<std::shared_ptr<INamed>>());
  EXPECT_EQ(value.As<std::shared_ptr<INamed>>(), dog);
  EXPECT_THROW(value.As<std::shared_ptr<Collar>>(), InvalidCastException);

  Span span{1, 2, 3};
  Value boxed = span;
  // Changes the original after boxing. The value keeps its own copy, where from is still 1.
  span.from = 9;
  EXPECT_EQ(boxed.As<Span>().from, 1);
}

TEST(Value, ADestroyedObjectReadsAsNone) {
  auto actor = std::make_shared<Actor>();
  Value value = Ref<Actor>(actor.get());
  EXPECT_EQ(value.Type(), &TypeOf<Actor>());
  EXPECT_EQ(value.As<Ref<Actor>>().Get(), actor.get());
  EXPECT_EQ(value.As<Ref<Object>>().Get(), actor.get());
  // A value made from a handle equals one made from a shared pointer to the same actor.
  EXPECT_EQ(value, Value(actor));
  EXPECT_EQ(value.As<std::shared_ptr<IVocal>>()->Speak(1), "To be");
  // The local shared_ptr still holds the memory, so what empties the value is the actor's leaving,
  // not its destruction.
  actor->Leave();
  EXPECT_TRUE(value.IsNone());
  EXPECT_EQ(value, nullptr);
  EXPECT_FALSE(value.As<Ref<Actor>>());
}

TEST(Value, SurvivesCopiesAndMoves) {
  // Mixes a number, a text, a shared object, a struct and none, so copying and moving meet
  // different ways of storage.
  std::vector<Value> values{1, "a text that is shared", std::make_shared<Dog>(), Span{1, 2}, nullptr};
  std::vector<Value> copies = values;
  std::vector<Value> moved = std::move(values);
  EXPECT_EQ(moved, copies);
  copies[1] = copies[2];
  // Assigning a value to itself must not release the dog before taking it again.
  copies[2] = copies[2];
  copies[0] = std::move(copies[1]);
  EXPECT_EQ(copies[0], moved[2]);
  // A moved value leaves none behind.
  EXPECT_TRUE(copies[1].IsNone());

  Value list = std::make_shared<std::vector<Value>>(1, "inside");
  // The source lies inside the list that the target itself keeps alive. The assignment has to take
  // the text out before it lets go of the list.
  list = std::move(*static_cast<Value*>(TypeOf<std::vector<Value>>().container->at(list.Instance(), 0)));
  EXPECT_EQ(list, Value("inside"));
}

}  // namespace
}  // namespace Engine
