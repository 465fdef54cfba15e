#include <gmock/gmock.h>

#include "host/base/reflection/reflection_extensions.h"
#include "host/base/reflection/reflection_util.h"
#include "host/base/reflection_fixture.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using namespace ReflectionFixture;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pointee;
using testing::Property;
using testing::Throws;

constexpr auto Reflection = &ReflectionExtensions::Reflection;

struct MembersByName : testing::Test {
  std::shared_ptr<Square> square = std::make_shared<Square>(3);
  ReflectionExtensions::ReflectionExtensionsObject object = Reflection(square);
  ReflectionExtensions::ReflectionExtensionsObject type = Reflection(&TypeOf<Square>());
};

TEST_F(MembersByName, FieldsMayBePrivateAndOfABaseClass) {
  EXPECT_EQ(object.GetFieldValue<int>("_size"), 3);
  object.SetFieldValue("_size", 4);
  EXPECT_EQ(square->Size(), 4);
  EXPECT_EQ(object.GetFieldValue<int>("_id"), 7);

  EXPECT_EQ(type.GetFieldValue<Text>("_logger"), "log");
  EXPECT_EQ(object.GetFieldValue("_logger"), Value()) << "static members belong to the type";
  EXPECT_EQ(type.GetFieldValue("_size"), Value());
  EXPECT_THROW(object.GetFieldValue<Text>("_size"), InvalidCastException);
}

TEST_F(MembersByName, PropertiesAreThoseThatTheClassSees) {
  EXPECT_EQ(object.GetPropertyValue<int>("Size"), 3);
  object.SetPropertyValue("Size", 5);
  EXPECT_EQ(square->Size(), 5);
  EXPECT_EQ(object.GetPropertyValue("Hidden"), Value());
  EXPECT_NE(ReflectionExtensions::GetProperty(TypeOf<Square>(), "Hidden", ReflectionExtensions::GetBindingAttr(false)),
            nullptr);
}

TEST_F(MembersByName, MethodsAreChosenByTheirArguments) {
  std::shared_ptr<Shape> circle = std::make_shared<Circle>();
  EXPECT_EQ(object.Invoke<Text>("Join", {circle}), "with a shape");
  EXPECT_EQ(object.Invoke<Text>("Join", {square}), "with a square");
  EXPECT_EQ(object.Invoke<Text>("Join", {"a text"}), "with a text");
  EXPECT_EQ(object.InvokeType<Text>("Join", {&TypeOf<Shape>()}, {square}), "with a shape");
  EXPECT_THROW(object.Invoke("Join", {nullptr}), AmbiguousMatchException);
  EXPECT_THROW(object.Invoke("Join", {1}), AmbiguousMatchException);
  EXPECT_EQ(object.Invoke<Text>("Only", {nullptr}), "none");

  EXPECT_EQ(object.Invoke<Text>("Describe"), "square");
  EXPECT_EQ(object.Invoke<Text>("Secret"), "secret");
  EXPECT_EQ(object.Invoke<int>("get_Size"), 3);
  EXPECT_EQ(type.Invoke<Text>("Enter"), "entered");
}

TEST_F(MembersByName, WhatIsMissingIsNoneOrAnErrorOnRequest) {
  EXPECT_EQ(object.Invoke("Enter"), Value());
  EXPECT_EQ(object.InvokeEx<Text>("Nothing", false), nullptr);
  EXPECT_THROW(object.InvokeEx<Text>("Nothing", true), NullReferenceException);
  EXPECT_THROW(object.InvokeEx("Missing", true), NullReferenceException);
  EXPECT_THROW(object.GetFieldValue("missing", true), NullReferenceException);
  EXPECT_THROW(object.SetPropertyValue("missing", 1, true), NullReferenceException);
  object.SetFieldValue("missing", 1);
  EXPECT_THROW(Reflection(nullptr).Invoke("Describe"), NullReferenceException);

  EXPECT_THAT([&] { object.Invoke("Break"); },
              Throws<TargetInvocationException>(
                  Property(&Exception::InnerException, Pointee(Property(&Exception::Message, "broken")))));
}

TEST_F(MembersByName, ConstructorsMayBePrivate) {
  using Ext = ReflectionExtensions;
  EXPECT_EQ(Ext::InvokeConstructor<std::shared_ptr<Square>>(TypeOf<Square>())->Size(), 1);
  EXPECT_EQ(Ext::InvokeConstructor<std::shared_ptr<Square>>(TypeOf<Square>(), {&TypeOf<int>()}, {9})->Size(), 9);
  EXPECT_EQ(Ext::InvokeConstructor(TypeOf<Square>(), {&TypeOf<Text>()}, {"9"}), Value());
  EXPECT_THROW(Ext::InvokeConstructor(TypeOf<Square>(), true, {&TypeOf<Text>()}, {"9"}), NullReferenceException);
}

TEST(ReflectionUtil, FindsTypesByName) {
  EXPECT_EQ(ReflectionUtil::FindType("host_base_test", "ReflectionFixture.Square"), &TypeOf<Square>());
  EXPECT_EQ(ReflectionUtil::FindType("host_base_test", "Square"), nullptr);
  EXPECT_EQ(ReflectionUtil::FindType("Missing", "ReflectionFixture.Square"), nullptr);
  EXPECT_EQ(ReflectionUtil::SearchType("ReflectionFixture.Square"), &TypeOf<Square>());
  EXPECT_EQ(ReflectionUtil::SearchType("ReflectionFixture.Square", {"^host_.*test$"}), nullptr);
  EXPECT_THROW(ReflectionUtil::SearchType("ReflectionFixture.Square", {"("}), ArgumentException);

  EXPECT_THAT(
      ReflectionUtil::FindTypes(*TypeOf<Square>().assembly, {"ReflectionFixture.Square", "ReflectionFixture.Shape"}),
      ElementsAre(&TypeOf<Shape>(), &TypeOf<Square>()));
}

TEST(ReflectionUtil, FindsDerivedClasses) {
  ConsoleLines console;
  EXPECT_THAT(ReflectionUtil::FindSubTypesInTypeAssembly<IShape>(),
              ElementsAre(&TypeOf<Shape>(), &TypeOf<Polygon>(), &TypeOf<Square>(), &TypeOf<Circle>()));
  EXPECT_THAT(ReflectionUtil::FindSubTypesInAllAssemblies<Shape>(),
              ElementsAre(&TypeOf<Polygon>(), &TypeOf<Square>(), &TypeOf<Circle>()));
  EXPECT_THAT(console.Take(), IsEmpty());

  auto shapes = ReflectionUtil::FindSubClassesInTypeAssembly<Shape>();
  ASSERT_EQ(shapes.size(), 1);
  EXPECT_NE(std::dynamic_pointer_cast<Circle>(shapes[0]), nullptr);
  EXPECT_EQ(console.Take().size(), 1) << "a square can't be made without a size";
}

TEST(ReflectionUtil, PassesOverUnreadableAssemblies) {
  static int reads;
  reads = 0;
  Assembly damaged{.name = "Damaged", .fullName = "Damaged, Version=1", .types = {}};
  damaged.load = [](const Assembly&) -> std::span<const TypeInfo* const> {
    ++reads;
    throw FormatException("no image");
  };
  ConsoleLines console;
  EXPECT_THROW(ReflectionUtil::FindSubTypesInAssemblies<IShape>(damaged, {"^System"}), FormatException);
  EXPECT_THAT(ReflectionUtil::GetTypes(damaged), IsEmpty());
  EXPECT_THAT(ReflectionUtil::FindSubTypesInAssemblies<IShape>(damaged), IsEmpty());
  EXPECT_EQ(reads, 2);
  EXPECT_THAT(console.Take(), ElementsAre("Info: 无法加载程序集内的类： Damaged, Version=1", "Exception: no image"));
}

TEST(ReflectionUtil, LeavesOutThePlatform) {
  auto isLeftOut = [](std::string_view name) {
    Assembly assembly{.name = name, .fullName = name, .types = TypeOf<Square>().assembly->types};
    return ReflectionUtil::FindSubTypesInAssemblies<IShape>(assembly, ReflectionUtil::CommonAsmExceptions).empty();
  };
  for (auto name : {"System", "System.Core", "mscorlib", "Engine.Packages.Text"}) EXPECT_TRUE(isLeftOut(name)) << name;
  for (auto name : {"Engine.Core", "Lumora.Corla", "MySystem"}) EXPECT_FALSE(isLeftOut(name)) << name;
}
