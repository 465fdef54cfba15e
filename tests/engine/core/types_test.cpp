/*
 * Checks the registry that finds types by name or typeid and makes list, dictionary and array
 * types on demand. Types enter with their assembly and leave with it, together with the containers
 * built over them. Classes without a mark get an entry when a value first holds one, and that has
 * to work from several threads at once.
 */
#include "engine/core/types.h"

#include <thread>

#include <gmock/gmock.h>

#include "engine/core/type_fixture.h"

namespace Engine {
namespace {

using namespace Fixture;

TEST(Types, AreFoundByName) {
  EXPECT_EQ(Types::Find("Fixture.Dog"), &TypeOf<Dog>());
  EXPECT_EQ(Types::Find("Fixture.Animal+Size"), &TypeOf<Animal::Size>());
  EXPECT_EQ(Types::Find("System.Int32"), &TypeOf<int>());
  EXPECT_EQ(Types::Find("System.Collections.IList"), &Types::AnyList);
  // Names are compared with case.
  EXPECT_EQ(Types::Find("Fixture.dog"), nullptr);
  EXPECT_EQ(Types::Find(typeid(Dog)), &TypeOf<Dog>());
  // An unmarked template between marked classes has no entry of its own.
  EXPECT_EQ(Types::Find(typeid(Counted<Animal>)), nullptr);
  ASSERT_TRUE(TypeOf<Dog>().assembly);
  EXPECT_EQ(TypeOf<Dog>().assembly->name, "engine_core_test");
  EXPECT_THAT(Types::Assemblies(), testing::Contains(TypeOf<Dog>().assembly));
}

TEST(Types, AreFoundUntilTheirAssemblyGoes) {
  // The assembly and its type point at each other and live on this stack, so they have to be
  // removed from the registry before the test ends.
  Assembly assembly{.name = "Late"};
  const TypeInfo type{.fullName = "Late.Comer", .kind = TypeKind::Class, .assembly = &assembly};
  const TypeInfo* types[] = {&type};
  assembly.types = types;
  EXPECT_EQ(Types::Find("Late.Comer"), nullptr);
  Types::Add(assembly);
  EXPECT_EQ(Types::Find("Late.Comer"), &type);
  const TypeInfo& list = Types::ListOf(Types::ListOf(type));
  // Asking again gives the same entry, which lets types be compared by address.
  EXPECT_EQ(&Types::ListOf(Types::ListOf(type)), &list);
  Types::Remove(assembly);
  // The lists went with the type they are built over, so this request makes new ones.
  EXPECT_NE(&Types::ListOf(Types::ListOf(type)), &list);
  EXPECT_EQ(Types::Find("Late.Comer"), nullptr);
  EXPECT_EQ(Types::Find("Fixture.Dog"), &TypeOf<Dog>());
}

// The virtual base and the unmarked one in front of Animal keep the parts of the object at
// different addresses, so a cast that does not move the pointer would fail below.
class Unmarked : public Counted<int>, public virtual IVocal, public Animal {
 public:
  Unmarked() : Animal("Nobody") {}
  Text Name() const override { return Animal::Name(); }
  Text Speak(int) override { return "..."; }
};

TEST(Types, AClassWithoutMarkIsWhatItsMarkedBasesAre) {
  auto object = std::make_shared<Unmarked>();
  Value value = std::shared_ptr<Animal>(object);
  EXPECT_EQ(value.Type()->FullName(), "Engine.(anonymous namespace).Unmarked");
  EXPECT_EQ(value.Type()->Base(), &TypeOf<Animal>());
  // Goes sideways from Animal to IVocal, although the value was made from a pointer to Animal.
  EXPECT_EQ(value.As<std::shared_ptr<IVocal>>().get(), object.get());
  EXPECT_EQ(value.As<std::shared_ptr<Animal>>(), object);
  EXPECT_EQ(value.Type()->FindProperty("Name")->Get(value), Value("Nobody"));
  EXPECT_EQ(Value(std::shared_ptr<IVocal>(object)), value);
}

TEST(Types, OfContainersAreMadeAtRunTime) {
  EXPECT_EQ(&Types::ListOf(TypeOf<int>()), &TypeOf<std::vector<int>>());
  EXPECT_EQ(&Types::DictionaryOf(TypeOf<Point>()), (&TypeOf<Dictionary<Text, Point>>()));
  EXPECT_EQ(&Types::ArrayOf(TypeOf<Text>()), &TypeOf<Array<Text>>());
  // Objects of a class are held by pointer, so the list matches a vector of shared pointers.
  EXPECT_EQ(&Types::ListOf(TypeOf<Collar>()), &TypeOf<std::vector<std::shared_ptr<Collar>>>());

  // Nothing in C++ holds lists of these: values do.
  const TypeInfo& moods = Types::ListOf(TypeOf<Access>());
  EXPECT_EQ(&Types::ListOf(TypeOf<Access>()), &moods);
  EXPECT_EQ(moods.FullName(), "System.Collections.Generic.List`1[Fixture.Access]");
  Value list = moods.Create();
  EXPECT_EQ(list.Type(), &moods);
  // The list is known only by its type, so the element is added and written through the
  // container's functions.
  moods.container->element->store(moods.container->add(list.Instance(), nullptr), Access::Run);
  Value item;
  moods.container->element->load(moods.container->at(list.Instance(), 0), item);
  EXPECT_EQ(item, Value(Access::Run));
}

// Each number makes a class of its own, whose entry does not exist until the threads below ask for
// it together.
template <int>
struct Stray : Animal {
  Stray() : Animal("Stray") {}
};

TEST(Types, AreFoundOnAnyThread) {
  std::vector<std::thread> threads;
  std::vector<const TypeInfo*> found(4);
  for (auto& type : found) {
    // Each thread writes to its own slot, so the results need no lock and are read after the
    // joins.
    threads.emplace_back([&type] {
      type = Value(std::shared_ptr<Animal>(std::make_shared<Stray<1>>())).Type();
      EXPECT_EQ(Value(std::shared_ptr<Animal>(std::make_shared<Stray<2>>())).Type()->Base(), &TypeOf<Animal>());
      EXPECT_EQ(Types::Find("Fixture.Dog"), &TypeOf<Dog>());
      EXPECT_EQ(TypeOf<std::vector<Mood>>().Name(), "List`1");
      EXPECT_EQ(&Types::ListOf(TypeOf<Mood>()), &Types::ListOf(TypeOf<Mood>()));
    });
  }
  for (std::thread& thread : threads) thread.join();
  for (const TypeInfo* type : found) EXPECT_EQ(type, found[0]);
}

}  // namespace
}  // namespace Engine
