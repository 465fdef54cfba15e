/*
 * Checks the type table against what C++ itself says of the fixture's types: names, kinds,
 * inheritance, members and calls. Most tests put an object into a Value, ask its type for a member
 * by name and then get, set or invoke it with further values. Others go below the values, to
 * thunks, container functions and delegates that work on raw pointers, where the caller has to
 * supply storage of the right type. One test builds a type by hand, for objects that no C++ class
 * describes.
 */
#include "engine/core/type_info.h"

#include <gmock/gmock.h>

#include "engine/core/type_fixture.h"

namespace Engine {
namespace {

using namespace Fixture;
using testing::ElementsAre;

// Takes lists of members as well as lists of pointers to them: the check at compile time picks the
// arrow where the element has one. The views point into the members' names and must not outlive
// them.
std::vector<std::string_view> Names(const auto& members) {
  std::vector<std::string_view> names;
  for (const auto& member : members) {
    if constexpr (requires { member->name; }) names.push_back(member->name);
    else names.push_back(member.name);
  }
  return names;
}

// Picks the overload by name and number of arguments alone, so it cannot tell Fetch(int) from
// Fetch(const Text&). The object supplies the type, which is why static methods are given one here
// too.
Value Call(const Value& object, std::string_view method, std::vector<Value> arguments = {}) {
  const MethodInfo* found = object.Type()->FindMethod(method, arguments.size());
  if (!found) throw MissingMemberException(method);
  return found->Invoke(object, arguments);
}

TEST(TypeInfo, KnowsWhatTypesAre) {
  struct Case {
    const TypeInfo& type;
    TypeKind kind;
    std::string_view fullName, name;
  };
  const Case cases[] = {
      {TypeOf<int>(), TypeKind::Int32, "System.Int32", "Int32"},
      {TypeOf<Text>(), TypeKind::Text, "System.String", "String"},
      {TypeOf<Mood>(), TypeKind::Enum, "Fixture.Mood", "Mood"},
      {TypeOf<Point>(), TypeKind::Struct, "Fixture.Point", "Point"},
      {TypeOf<Animal::Tag>(), TypeKind::Struct, "Fixture.Animal+Tag", "Tag"},
      {TypeOf<INamed>(), TypeKind::Interface, "Fixture.INamed", "INamed"},
      {TypeOf<ITalker>(), TypeKind::Interface, "Fixture.ITalker", "ITalker"},
      {TypeOf<std::shared_ptr<Dog>>(), TypeKind::Class, "Fixture.Dog", "Dog"},
      {TypeOf<std::vector<int>>(), TypeKind::List, "System.Collections.Generic.List`1[System.Int32]", "List`1"},
      {TypeOf<Array<Mood>>(), TypeKind::Array, "Fixture.Mood[]", "Mood[]"},
      {TypeOf<Dictionary<Text, Array<int>>>(), TypeKind::Dictionary,
       "System.Collections.Generic.Dictionary`2[System.String,System.Int32[]]", "Dictionary`2"},
      {TypeOf<Delegate<bool(int)>>(), TypeKind::Delegate, "System.Func`2[System.Int32,System.Boolean]", "Func`2"},
      {TypeOf<Action<>>(), TypeKind::Delegate, "System.Action", "Action"},
      {TypeOf<ArgumentException>(), TypeKind::Class, "System.ArgumentException", "ArgumentException"},
  };
  for (const Case& expected : cases) {
    // Names the row in a failure message, since all rows share the same checks.
    SCOPED_TRACE(expected.fullName);
    EXPECT_EQ(expected.type.kind, expected.kind);
    EXPECT_EQ(expected.type.FullName(), expected.fullName);
    EXPECT_EQ(expected.type.Name(), expected.name);
  }
  // The namespace leaves out the enclosing class, which shows up only in the full name, before the
  // plus sign.
  EXPECT_EQ(TypeOf<Animal::Tag>().Namespace(), "Fixture");
  EXPECT_TRUE(TypeOf<INamed>().isAbstract);
  // Addresses are compared, not contents: a shared pointer, const or not, leads to the same entry
  // as the class.
  EXPECT_EQ(&TypeOf<std::shared_ptr<const Dog>>(), &TypeOf<Dog>());
}

TEST(TypeInfo, AcceptsWhatDerivesOrImplements) {
  EXPECT_EQ(TypeOf<Dog>().Base(), &TypeOf<Animal>());
  // Counted<Animal> stands above Animal but has no mark, so the chain of bases ends here.
  EXPECT_EQ(TypeOf<Animal>().Base(), nullptr);
  EXPECT_TRUE(TypeOf<Animal>().Accepts(TypeOf<Dog>()));
  EXPECT_TRUE(TypeOf<INamed>().Accepts(TypeOf<Dog>()));
  EXPECT_TRUE(TypeOf<IVocal>().Accepts(TypeOf<ITalker>()));
  EXPECT_TRUE(TypeOf<Value>().Accepts(TypeOf<int>()));
  EXPECT_FALSE(TypeOf<Dog>().Accepts(TypeOf<Animal>()));
  // Dog implements both bases of ITalker but not ITalker itself. Having the same methods is not
  // enough.
  EXPECT_FALSE(TypeOf<ITalker>().Accepts(TypeOf<Dog>()));
  // Numbers are not widened: an int is no int64_t, although C++ would convert it.
  EXPECT_FALSE(TypeOf<int64_t>().Accepts(TypeOf<int>()));
  EXPECT_TRUE(TypeOf<Exception>().Accepts(TypeOf<ObjectDisposedException>()));
  EXPECT_TRUE(Types::AnyList.Accepts(TypeOf<Array<int>>()));
  EXPECT_TRUE(Types::AnySequence.Accepts(TypeOf<Dictionary<Text, Point>>()));
  EXPECT_FALSE(Types::AnyDictionary.Accepts(TypeOf<std::vector<int>>()));
}

// With several bases, the parts of an object lie at different addresses, so a cast has to move the
// pointer. Each static_cast gives the address to expect, and a type that is no base gives null.
TEST(TypeInfo, CastsToEveryBaseOfAnObject) {
  Dog dog;
  const TypeInfo& type = TypeOf<Dog>();
  EXPECT_EQ(type.Cast(&dog, TypeOf<Animal>()), static_cast<Animal*>(&dog));
  EXPECT_EQ(type.Cast(&dog, TypeOf<INamed>()), static_cast<INamed*>(&dog));
  EXPECT_EQ(type.Cast(&dog, TypeOf<IVocal>()), static_cast<IVocal*>(&dog));
  EXPECT_EQ(type.Cast(&dog, TypeOf<Collar>()), nullptr);
}

TEST(TypeInfo, ListsMembersOwnFirst) {
  // Fields stand in the order of their declaration, private ones included. The marked mood counts
  // as a property and the event barked is no field either, so both are absent.
  EXPECT_THAT(
      Names(TypeOf<Dog>().fields),
      ElementsAre("kTeeth", "collar", "scores", "spares", "borrowed", "places", "tricks", "trick", "born", "_count"));
  // The fields of Animal follow those of Dog, and weight comes last, found through the unmarked
  // Counted.
  EXPECT_THAT(Names(TypeOf<Dog>().AllFields()),
              ElementsAre("kTeeth", "collar", "scores", "spares", "borrowed", "places", "tricks", "trick", "born",
                          "_count", "_name", "_age", "_tag", "weight"));
  EXPECT_THAT(Names(TypeOf<Dog>().AllProperties()), ElementsAre("mood", "Species", "Name", "Age"));
  EXPECT_TRUE(TypeOf<Dog>().FindField("kTeeth")->isConstant);
  EXPECT_TRUE(TypeOf<Dog>().FindField("born")->isReadOnly);
  EXPECT_FALSE(TypeOf<Dog>().FindField("_tag")->isPublic);
  EXPECT_TRUE(TypeOf<Dog>().FindProperty("Species")->isStatic);
  EXPECT_FALSE(TypeOf<Dog>().FindProperty("Name")->setter);
  EXPECT_EQ(TypeOf<Dog>().FindMethod("Tick", 0), nullptr);
}

TEST(TypeInfo, KeepsMarks) {
  const TypeInfo& type = TypeOf<Animal>();
  ASSERT_TRUE(type.FindMark("Requires"));
  EXPECT_EQ(type.FindMark("Requires")->arguments, "Collar");
  // The outer quotes and the backslashes are gone, while the comma and the inner quotes remain.
  EXPECT_EQ(type.FindMark("Menu")->arguments, "a, \"pet\"");
  // Marks belong to the class that carries them: Dog does not take over the Menu of Animal.
  EXPECT_FALSE(TypeOf<Dog>().FindMark("Menu"));
  EXPECT_TRUE(type.FindField("_tag")->HasMark("Unsaved"));
  EXPECT_FALSE(type.FindField("_age")->HasMark("Unsaved"));
}

TEST(TypeInfo, ReadsAndWritesFields) {
  auto dog = std::make_shared<Dog>();
  Value object = dog;
  auto field = [&](std::string_view name) { return object.Type()->FindField(name); };

  field("_age")->Set(object, 9);  // private, and of the base class
  EXPECT_EQ(dog->Age(), 9);
  EXPECT_EQ(field("_tag")->Get(object).As<Animal::Tag>().number, 7);
  // A constant needs no object, so null will do. The same holds for the static _count below.
  EXPECT_EQ(field("kTeeth")->Get(nullptr), Value(42));
  field("_count")->Set(nullptr, 5);
  EXPECT_EQ(Dog::Count(), 5);
  // Puts the count back, because the test of method calls expects 3 in the same process.
  field("_count")->Set(nullptr, 3);

  EXPECT_THROW(field("born")->Set(object, 1), InvalidOperationException);
  // 9LL is an int64_t, and a field takes its exact kind, even where the number would fit.
  EXPECT_THROW(field("_age")->Set(object, 9LL), InvalidCastException);
  // A missing object and one of the wrong class are different errors, and both are found before
  // any memory is read.
  EXPECT_THROW(field("_age")->Get(nullptr), NullReferenceException);
  EXPECT_THROW(field("_age")->Get(std::make_shared<Collar>()), InvalidCastException);
}

TEST(TypeInfo, RecordsAndContainersInsideAnObjectAreReadInPlace) {
  auto dog = std::make_shared<Dog>();
  Value object = dog;
  // The value holds a pointer into the dog instead of a copy, so writing 12 through it changes the
  // dog's own collar.
  object.Type()->FindField("collar")->Get(object).As<std::shared_ptr<Collar>>()->size = 12;
  EXPECT_EQ(dog->collar.size, 12);
  Value scores = object.Type()->FindField("scores")->Get(object);
  scores.As<std::shared_ptr<std::vector<int>>>()->push_back(3);
  EXPECT_THAT(dog->scores, ElementsAre(1, 2, 3));
}

TEST(TypeInfo, ReadsAndWritesProperties) {
  auto dog = std::make_shared<Dog>();
  Value object = dog;
  auto property = [&](std::string_view name) { return object.Type()->FindProperty(name); };

  property("Age")->Set(object, 3);
  EXPECT_EQ(property("Age")->Get(object), Value(3));
  EXPECT_EQ(property("Species")->Get(nullptr), Value("Canis"));
  EXPECT_EQ(property("mood")->Get(object), Value(Mood::Merry));
  // Each accessor of a property can also be called as a method, with get_ or set_ before the
  // property's name.
  Call(object, "set_mood", {Mood::Calm});
  EXPECT_EQ(dog->mood, Mood::Calm);
  EXPECT_EQ(Call(object, "get_mood"), Value(Mood::Calm));
  // Name has no setter, and writing to it is an error rather than a silent no-op.
  EXPECT_THROW(property("Name")->Set(object, "Max"), ArgumentException);
}

TEST(TypeInfo, CallsMethods) {
  Value dog = std::make_shared<Dog>();
  // The call goes through the virtual method: Animal's part gives "Rex eats bones" and Dog's
  // override adds the "!".
  EXPECT_EQ(Call(dog, "Eat", {"bones"}), Value("Rex eats bones!"));
  EXPECT_EQ(Call(dog, "Legs"), Value(4));
  EXPECT_EQ(Call(dog, "Motto"), Value("Wuff"));
  EXPECT_EQ(Call(dog, "Count"), Value(3));
  EXPECT_EQ(Call(dog, "Secret"), Value(2));
  EXPECT_EQ(Call(dog, "Friend", {dog}), dog);
  // A null value is a proper argument for a shared pointer and comes back as null.
  EXPECT_EQ(Call(dog, "Friend", {nullptr}), nullptr);
  EXPECT_EQ(Call(dog, "Knows", {dog}), Value(true));
  // Two arguments select Fetch(int, int), which gives 3 * 2 = 6.
  EXPECT_EQ(Call(dog, "Fetch", {3, 2}), Value(6));
  // Comparing addresses shows that a returned reference still points at the dog's own collar.
  EXPECT_EQ(Call(dog, "GetCollar").As<std::shared_ptr<Collar>>().get(), &dog.As<std::shared_ptr<Dog>>()->collar);
  EXPECT_EQ(Call(std::make_shared<Dog>(), "GetCollar").As<std::shared_ptr<Collar>>()->size, 30);  // outlives the dog

  // A reference cannot be null, so this fails inside the invocation. A wrong number of arguments,
  // two lines down, is an ArgumentException instead.
  EXPECT_THROW(Call(dog, "Knows", {nullptr}), TargetInvocationException);
  EXPECT_THROW(Call(dog, "Legs", {1}), MissingMemberException);
  // Goes around Call, whose search would already fail, to reach the check that Invoke makes of the
  // number of arguments.
  EXPECT_THROW(TypeOf<Dog>().FindMethod("Legs", 0)->Invoke(dog, std::vector<Value>{1}), ArgumentException);
  try {
    Call(dog, "Fail");
    FAIL();
  } catch (const TargetInvocationException& error) {
    // The method's own exception travels inside the one thrown, so its message has to be read from
    // there.
    EXPECT_EQ(error.InnerException()->Message(), "Bad dog.");
  }
}

TEST(TypeInfo, CallsOperators) {
  const Value none = nullptr, a = Point{1, 2}, b = Point{3, 4};
  // Operators take all their operands as arguments, so the object is none. The number of arguments
  // tells a unary operator from a binary one.
  auto call = [&](std::string_view name, std::vector<Value> arguments) {
    return TypeOf<Point>().FindMethod(name, arguments.size())->Invoke(none, arguments);
  };
  EXPECT_EQ(call("op_Addition", {a, b}), Value(Point{4, 6}));
  EXPECT_EQ(call("op_Multiply", {a, 3}), Value(Point{3, 6}));
  EXPECT_EQ(call("op_UnaryNegation", {a}), Value(Point{-1, -2}));
  EXPECT_EQ(call("op_Equality", {a, a}), Value(true));
  // Point writes no operator for this: C++ derives != from ==, and the table lists it all the
  // same.
  EXPECT_EQ(call("op_Inequality", {a, a}), Value(false));
  // Comes from the explicit conversion to bool, which is true for {1, 2} because a coordinate is
  // not zero.
  EXPECT_EQ(call("op_Implicit", {a}), Value(true));

  Value actor = std::make_shared<Actor>();
  // An operator[] that returns a reference appears as a pair of methods. The setter takes the
  // index first and the new value last.
  Call(actor, "set_Item", {0, "To bee"});
  EXPECT_EQ(Call(actor, "get_Item", {0}), Value("To bee"));
}

TEST(TypeInfo, KnowsWhichParameterStandsForATypeArgument) {
  const MethodInfo* play = TypeOf<Actor>().FindMethod("Play", 2);
  // The type is the first parameter of Play, hence 0. Methods without such a parameter say -1.
  EXPECT_EQ(play->typeParameter, 0);
  EXPECT_EQ(TypeOf<Actor>().FindMethod("Rate", 1)->typeParameter, -1);
}

TEST(TypeInfo, ThunksCallTheOverrideOrTheVeryMethod) {
  Dog dog;
  Text food = "fish", result;
  // A thunk gets one pointer per parameter, in order, each to an object of the parameter's exact
  // type. Nothing is checked or converted at this level.
  void* arguments[] = {&food};
  const MethodInfo* eat = TypeOf<Animal>().FindMethod("Eat", 1);
  auto call = [&](MethodInfo::Thunk thunk) {
    // Raw storage, because the thunk constructs its result in it. The caller owns that Text, so it
    // is copied out and then destroyed by hand.
    alignas(Text) std::byte out[sizeof(Text)];
    // The method was looked up on Animal, so the pointer has to be to the Animal part, not to the
    // whole Dog.
    thunk(*eat, static_cast<Animal*>(&dog), arguments, out);
    Text text = *reinterpret_cast<Text*>(out);
    std::destroy_at(reinterpret_cast<Text*>(out));
    return text;
  };
  EXPECT_EQ(call(eat->thunk), "Rex eats fish!");
  EXPECT_EQ(call(eat->directThunk), "Rex eats fish");
  // Speak is pure virtual in IVocal, so there is no body to call directly.
  EXPECT_EQ(TypeOf<IVocal>().FindMethod("Speak", 1)->directThunk, nullptr);
}

TEST(TypeInfo, TellsWhatACallWants) {
  std::vector<std::string> overloads;
  for (const MethodInfo& method : TypeOf<Dog>().methods) {
    if (method.name != "Fetch") continue;
    std::string text;
    for (const ParameterInfo& parameter : method.parameters) {
      text += fmt::format("{} {};", parameter.storage->type->Name(), parameter.name);
    }
    overloads.push_back(text);
  }
  EXPECT_THAT(overloads, ElementsAre("", "Int32 distance;", "String thing;", "Int32 distance;Int32 times;"));

  const MethodInfo* older = TypeOf<Dog>().FindMethod("Older", 1);
  EXPECT_TRUE(older->parameters[0].isReference);
  Dog dog;
  int age = 10;
  // The slot points at the variable itself, so the method's change lands in age: 10 + 1 = 11. A
  // void method needs no place for a result.
  void* arguments[] = {&age};
  older->thunk(*older, &dog, arguments, nullptr);
  EXPECT_EQ(age, 11);
}

TEST(TypeInfo, EventsAreAddedToAndTakenFrom) {
  auto dog = std::make_shared<Dog>();
  int heard = 0;
  Action<int> listener = [&](int count) { heard += count; };
  Call(dog, "add_barked", {listener});
  dog->barked(2);
  // Removal has to recognise the listener that was added. If it failed, the second bark would
  // bring the sum to 7.
  Call(dog, "remove_barked", {listener});
  dog->barked(5);
  EXPECT_EQ(heard, 2);
}

TEST(TypeInfo, MakesObjects) {
  // Classes are created as shared objects with their default constructor. Structs and numbers,
  // below, come as plain values.
  EXPECT_EQ(Call(TypeOf<Dog>().Create(), "get_Name"), Value("Rex"));
  EXPECT_EQ(TypeOf<Collar>().Create().As<std::shared_ptr<Collar>>()->size, 30);
  EXPECT_EQ(TypeOf<Point>().Create().As<Point>().x, 0);
  EXPECT_EQ(TypeOf<int>().Create(), Value(0));
  EXPECT_TRUE(TypeOf<std::vector<int>>().Create().As<std::shared_ptr<std::vector<int>>>()->empty());
  EXPECT_TRUE(TypeOf<Actor>().Create().As<std::shared_ptr<Actor>>());

  // Animal has public constructors, but each asks for a name. INamed is abstract and cannot be
  // made at all.
  EXPECT_FALSE(TypeOf<Animal>().HasPublicDefaultConstructor());
  EXPECT_FALSE(TypeOf<INamed>().HasPublicDefaultConstructor());
  EXPECT_THROW(TypeOf<Animal>().Create(), MissingMemberException);

  // Defaults of constructors give overloads: C# asks for the one without parameters by its shape.
  std::vector<size_t> counts;
  for (const MethodInfo& constructor : TypeOf<Animal>().constructors) counts.push_back(constructor.parameters.size());
  // The full form comes first, then the one that leaves age to its default, so index 0 below takes
  // a name and an age.
  EXPECT_THAT(counts, ElementsAre(2, 1));
  const MethodInfo& full = TypeOf<Animal>().constructors[0];
  EXPECT_EQ(Call(full.Invoke(nullptr, std::vector<Value>{"Tom", 7}), "get_Age"), Value(7));
  const MethodInfo& inherited = TypeOf<FormatException>().constructors[0];
  EXPECT_EQ(Call(inherited.Invoke(nullptr, std::vector<Value>{"No", nullptr}), "get_Message"), Value("No"));
  // Point declares no constructor. Its fields, in order, serve as the parameters, so y is the
  // second argument.
  EXPECT_EQ(TypeOf<Point>().constructors[0].Invoke(nullptr, std::vector<Value>{3, 4}).As<Point>().y, 4);
}

TEST(TypeInfo, NamesEnumerationMembers) {
  const TypeInfo &mood = TypeOf<Mood>(), &access = TypeOf<Access>();
  EXPECT_EQ(mood.underlying, &TypeOf<uint8_t>());
  EXPECT_EQ(mood.MemberText(6), "Wild");
  EXPECT_EQ(mood.MemberText(7), "7");
  EXPECT_EQ(Value(Mood::Unknown).ToText(), "Unknown");
  EXPECT_EQ(access.MemberText(3), "Both");
  // 5 is 1 | 4. For 7 below, Both covers 1 and 2 together, so Read and Write are not named
  // separately.
  EXPECT_EQ(access.MemberText(5), "Read, Run");
  EXPECT_EQ(access.MemberText(7), "Both, Run");
  EXPECT_EQ(access.MemberText(0), "None");
  // 9 is 8 | 1, and no member has the 8. The whole number is printed rather than "Read" with a
  // remainder lost.
  EXPECT_EQ(access.MemberText(9), "9");
  EXPECT_EQ(mood.ParseMember(" Wild "), 6);
  EXPECT_EQ(access.ParseMember("Read ,Run"), 5);
  // Case matters, though spaces around a name do not.
  EXPECT_EQ(mood.ParseMember("wild"), std::nullopt);
  EXPECT_EQ(mood.ParseMember(""), std::nullopt);
  // An empty part spoils the whole text. The empty optional keeps that apart from a valid 0, which
  // is None.
  EXPECT_EQ(access.ParseMember("Read,"), std::nullopt);
}

TEST(TypeInfo, FillsContainersInPlace) {
  Dictionary<Text, Point> places{{"a", {1, 2}}};
  const ContainerInfo& table = *TypeOf<Dictionary<Text, Point>>().container;
  Text key = "b";
  // Adds the key and returns the place of its new value, which the caller then fills without
  // building a Point elsewhere.
  static_cast<Point*>(table.add(&places, &key))->x = 5;
  EXPECT_EQ(places.Find("b")->x, 5);
  EXPECT_EQ(table.key->type, &TypeOf<Text>());
  std::string keys;
  size_t cursor = 0;
  // The cursor keeps the position between calls, and at is set to the key of each entry until next
  // returns false.
  for (const void* at = nullptr; table.next(&places, cursor, at);) keys += *static_cast<const Text*>(at);
  EXPECT_EQ(keys, "ab");
  EXPECT_EQ(table.find(&places, &key), places.Find("b"));
  EXPECT_TRUE(table.remove(&places, &key));
  EXPECT_EQ(table.find(&places, &key), nullptr);

  std::vector<int> list{7};
  const ContainerInfo& items = *TypeOf<std::vector<int>>().container;
  // A list has no keys, so null is passed. The new element's place is untyped, and the element's
  // storage knows how to write an int there.
  items.element->store(items.add(&list, nullptr), 8);
  EXPECT_THAT(list, ElementsAre(7, 8));
  EXPECT_EQ(*static_cast<int*>(items.at(&list, 1)), 8);
}

/// A class as the interpreter describes it: its objects are lists of values, and a member's context is its place there.
struct Interpreted {
  using Fields = std::vector<Value>;
  // The context is a number in the shape of a pointer, not an address: null means place 0, and 1
  // means place 1. It must not be followed.
  static Value& In(const Value& object, const void* place) {
    return static_cast<Fields*>(object.Instance())->at(reinterpret_cast<uintptr_t>(place));
  }
  static Value Get(const FieldInfo& field, const Value& object) { return In(object, field.context); }
  static void Set(const FieldInfo& field, const Value& object, const Value& value) {
    In(object, field.context) = value;
  }
  // The result is raw memory, so a Value is constructed in it first. It then shares a list of two
  // empty values, one for each field, under the type that declares the constructor.
  static void Make(const MethodInfo& constructor, void*, void* const*, void* result) {
    (new (result) Value())->SetShared(*constructor.declaringType, std::make_shared<Fields>(2));
  }

  // The storage and the type point at each other, and so do the other members, so an Interpreted
  // must not be copied or moved.
  Interpreted() { storage.type = &type; }
  Storage storage = StorageOf<Value>();
  // The second field uses the class's own storage, which lets an object refer to another of the
  // same type.
  FieldInfo fields[2] = {
      {{"name", &type, {}, true, false}, &StorageOf<Text>(), false, false, nullptr, Get, Set, nullptr},
      {{"next", &type, {}, true, false}, &storage, false, false, nullptr, Get, Set, reinterpret_cast<void*>(1)}};
  MethodInfo constructor{{".ctor", &type, {}, true, false}, &storage, {}, &Make, nullptr};
  TypeInfo type{.fullName = "Hot.Link",
                .kind = TypeKind::Class,
                .pointer = &storage,
                .fields = fields,
                .constructors = {&constructor, 1}};
};

TEST(TypeInfo, DescribesInterpretedClassesInTheSameForm) {
  // Declared before the values, and so destroyed after them, because they point to its type.
  Interpreted hot;
  Value first = hot.type.Create(), second = hot.type.Create();
  EXPECT_EQ(first.Type(), &hot.type);
  hot.type.FindField("name")->Set(second, "Bo");
  hot.type.FindField("next")->Set(first, second);
  // Follows next from the first object to the second and finds the name that was set there
  // directly.
  EXPECT_EQ(hot.type.FindField("name")->Get(hot.type.FindField("next")->Get(first)), Value("Bo"));
  EXPECT_NE(first, second);
}

TEST(TypeInfo, CallsDelegatesByValues) {
  Delegate<int(int)> twice = [](int x) { return 2 * x; };
  Value value = twice;
  const DelegateInfo* info = value.Type()->delegate;
  EXPECT_EQ(info->result->type, &TypeOf<int>());
  EXPECT_EQ(info->invoke(value.Instance(), std::vector<Value>{4}), Value(8));
  // Too few arguments and an argument of the wrong kind are told apart. The text "4" is not turned
  // into a number.
  EXPECT_THROW(info->invoke(value.Instance(), {}), ArgumentException);
  EXPECT_THROW(info->invoke(value.Instance(), std::vector<Value>{"4"}), InvalidCastException);

  AnyFunction half = [](std::span<const Value> arguments) { return arguments[0].As<int>() / 2; };
  // Wraps a function over values into a typed delegate: the 8 is passed as a value, halved, and
  // comes back as an int.
  auto made = info->make(half).As<Delegate<int(int)>>();
  EXPECT_EQ(made(8), 4);
  // Two delegates made from the same function are equal, though each was made by itself.
  EXPECT_EQ(info->make(half), Value(made));
  EXPECT_NE(info->make(half), value);
}

}  // namespace
}  // namespace Engine
