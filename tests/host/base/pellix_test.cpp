#include "host/base/container/pellix.h"

#include <gmock/gmock.h>

#include "host/base/container_fixture.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using namespace ContainerFixture;
using testing::ElementsAre;
using testing::ThrowsMessage;

constexpr const char* kFixed =
    "System.InvalidOperationException: "
    "当前规则已经设置完毕，不能再执行其他设置，如果你执意要这么做，请先执行Complex方法！";
constexpr const char* kNothingToMake = "当前规则既无法创建单例，也没有目标类型，甚至无法实例化原始类型！";

struct PellixTest : testing::Test {
  ConsoleLines console;
  std::shared_ptr<Pellix> ioc = std::make_shared<Pellix>();
  std::shared_ptr<Greeter> greeter = std::make_shared<Greeter>();
};

TEST_F(PellixTest, KeepsOneRuleForATypeAndName) {
  ioc->Set<IGreeter>().ToSingleInstance(greeter);
  EXPECT_EQ(ioc->Resolve<IGreeter>(), greeter);
  EXPECT_EQ(ioc->Resolve(TypeOf<IGreeter>()), Value(greeter));
  EXPECT_EQ(ioc->Resolve<IGreeter>("polite"), nullptr);
  EXPECT_EQ(ioc->Resolve<IGreeter>(""), nullptr) << "an empty name is a name";

  EXPECT_THAT([&] { ioc->Set<IGreeter>(); },
              ThrowsMessage<Exception>("System.InvalidOperationException: 相同名称的规则已经存在！"));
  auto other = std::make_shared<Greeter>();
  ioc->Set<IGreeter>(nullptr, true).ToSingleInstance(other);
  EXPECT_EQ(ioc->Resolve<IGreeter>(), other);

  ioc->Remove<IGreeter>("polite");
  EXPECT_NE(ioc->Get<IGreeter>(), nullptr);
  ioc->Remove<IGreeter>();
  EXPECT_EQ(ioc->Get<IGreeter>(), nullptr);
  EXPECT_NE(ioc->Get<IGreeter>(nullptr, true), nullptr);
}

TEST_F(PellixTest, MakesOneObjectForEachRequestOrOneForAll) {
  ioc->Set<Greeter>().AsItIs();
  EXPECT_NE(ioc->Resolve<Greeter>(), ioc->Resolve<Greeter>());
  ioc->Get<Greeter>()->AsSingleton();
  EXPECT_EQ(ioc->Resolve<Greeter>(), ioc->Resolve<Greeter>());

  ioc->Set<IGreeter>().To<Greeter>().AsSingleton();
  EXPECT_NE(ioc->Resolve<IGreeter>(), nullptr);
  EXPECT_EQ(ioc->Resolve<IGreeter>(), ioc->Resolve<IGreeter>());
}

TEST_F(PellixTest, CustomConstructorsAreAskedAgainAfterNone) {
  int calls = 0;
  ioc->Set<IGreeter>("count").SetOptions({{"limit", 2}}).FromCustomConstructor([&](const Pellix::RulePtr& rule) {
    EXPECT_EQ(rule->Name(), "count");
    return ++calls < rule->Options.Get("limit").As<int>() ? nullptr : std::make_shared<Greeter>();
  });
  ioc->Get<IGreeter>("count")->AsSingleton();
  EXPECT_EQ(ioc->Resolve<IGreeter>("count"), nullptr);
  auto made = ioc->Resolve<IGreeter>("count");
  EXPECT_NE(made, nullptr);
  EXPECT_EQ(ioc->Resolve<IGreeter>("count"), made);
  EXPECT_EQ(calls, 2);
}

TEST_F(PellixTest, ARuleIsSetOnce) {
  auto& rule = ioc->Set<Greeter>().AsItIs();
  EXPECT_THAT([&] { rule.AsItIs(); }, ThrowsMessage<Exception>(kFixed));
  EXPECT_THAT([&] { rule.ToSingleInstance(greeter); }, ThrowsMessage<Exception>(kFixed));
  rule.AsSingleton();
  EXPECT_THAT([&] { rule.AsSingleton(); }, ThrowsMessage<Exception>(kFixed));
  EXPECT_EQ(rule.Complex().ToSingleInstance(greeter).Resolve(), greeter);

  rule.HardReset();
  EXPECT_NE(rule.Resolve(), greeter);
  EXPECT_EQ(rule.AsItIs().Resolve().use_count(), 1);
}

TEST_F(PellixTest, RefusesWhatDoesNotFit) {
  struct Case {
    const char* what;
    std::function<void(Pellix::RuleOf<IGreeter>&)> set;
    std::string error;
  };
  const Case cases[] = {
      {"unrelated class", [](auto& rule) { rule.template To<Stranger>(); }, "当前规则的To类型与原始类型不兼容！"},
      {"private constructor", [](auto& rule) { rule.template To<ShyGreeter>(); }, kNothingToMake},
      {"interface as it is", [](auto& rule) { rule.AsItIs(); }, kNothingToMake},
      {"singleton of an interface", [](auto& rule) { rule.AsSingleton(); }, kNothingToMake},
      {"eager singleton of an interface", [](auto& rule) { rule.AsSingleton(true); },
       "当前规则的原始类型不是一个具体类，无法实例化！"},
      {"unrelated instance", [](auto& rule) { rule.ToSingleInstance(std::make_shared<Stranger>()); },
       "当前规则的单例实例的类型与原始类型不兼容！"},
      {"unrelated result",
       [](auto& rule) {
         rule.FromCustomConstructor([](const auto&) { return std::make_shared<Stranger>(); }).AsSingleton();
       },
       "当前规则的自定义构造器的返回类型与原始类型不兼容！"},
  };
  for (const Case& refused : cases) {
    SCOPED_TRACE(refused.what);
    EXPECT_THAT([&] { refused.set(ioc->Set<IGreeter>(nullptr, true)); },
                ThrowsMessage<Exception>("System.NotSupportedException: " + refused.error));
  }

  // What was refused is stored all the same, and the rule still open.
  auto& rule = ioc->Set<IGreeter>(nullptr, true);
  EXPECT_THROW(rule.To<Stranger>(), NotSupportedException);
  EXPECT_THROW(rule.Resolve(), InvalidCastException);
  EXPECT_NE(rule.To<Greeter>().Resolve(), nullptr);

  EXPECT_THROW(rule.To(nullptr), ArgumentNullException);
  EXPECT_THROW(rule.ToSingleInstance(nullptr), ArgumentNullException);
  std::shared_ptr<Greeter> (*none)(Pellix::RulePtr) = nullptr;
  EXPECT_THROW(rule.FromCustomConstructor(none), ArgumentNullException);
}

TEST_F(PellixTest, AChildAsksItsParent) {
  auto child = ioc->CreateChild();
  ioc->Set<IGreeter>().ToSingleInstance(greeter);
  EXPECT_EQ(child->CreateChild()->Resolve<IGreeter>(), greeter);
  EXPECT_EQ(child->Get<IGreeter>(), nullptr);

  child->Set<IGreeter>().FromCustomConstructor([](const auto&) { return std::shared_ptr<IGreeter>(); });
  EXPECT_EQ(child->Resolve<IGreeter>(), nullptr) << "its own rule decides, even for none";
  child->Remove<IGreeter>();

  ioc->Dispose();
  EXPECT_EQ(child->Resolve<IGreeter>(), nullptr);
  EXPECT_EQ(ioc->Resolve<IGreeter>(), nullptr);
  ioc->Set<IGreeter>().ToSingleInstance(greeter);
  EXPECT_EQ(ioc->Resolve<IGreeter>(), greeter);
  EXPECT_EQ(ioc->CreateChild()->Resolve<IGreeter>(), nullptr);
}

TEST_F(PellixTest, AutomaticRulesStay) {
  EXPECT_EQ(ioc->Resolve<Greeter>(), nullptr);
  ioc->autoRules = true;
  EXPECT_NE(ioc->Resolve<Greeter>(), ioc->Resolve<Greeter>());
  ioc->Get<Greeter>()->AsSingleton();
  EXPECT_EQ(ioc->Resolve<Greeter>(), ioc->Resolve<Greeter>());

  EXPECT_EQ(ioc->Resolve<IGreeter>(), nullptr);
  EXPECT_EQ(ioc->Resolve<ShyGreeter>(), nullptr);
  EXPECT_THAT(
      console.Take(), ElementsAre("Error: 抽象类或接口等类型无法自动创建规则：ContainerFixture.IGreeter",
                                  "Error: 没有公开无参构造器的类无法自动创建规则：ContainerFixture.ShyGreeter"));

  auto child = ioc->CreateChild();
  EXPECT_EQ(child->Resolve<Stranger>(), nullptr) << "a parent makes no rules for its children";
}

TEST_F(PellixTest, TypedRequestsWantTypedRules) {
  ioc->Set(TypeOf<Greeter>()).AsItIs();
  EXPECT_TRUE(ioc->Resolve(TypeOf<Greeter>()).Is<std::shared_ptr<IGreeter>>());
  EXPECT_THROW(ioc->Resolve<Greeter>(), InvalidCastException);
  EXPECT_THROW(ioc->Get<Greeter>(), InvalidCastException);
}

TEST_F(PellixTest, ResolversSpeakForForeignObjects) {
  struct Resolver : IPellixTypeResolver {
    explicit Resolver(const TypeInfo* type) : type(type) {}
    const TypeInfo* ResolveInstance(const Value&) override { return type; }
    const TypeInfo* type;
  };
  auto silent = std::make_shared<Resolver>(nullptr), speaking = std::make_shared<Resolver>(&TypeOf<Greeter>());
  auto foreign = std::make_shared<Stranger>();
  Pellix::AddTypeResolver(silent);
  Pellix::AddTypeResolver(speaking);
  Pellix::AddTypeResolver(speaking);
  EXPECT_EQ(ioc->Set(TypeOf<IGreeter>()).ToSingleInstance(foreign).Resolve(), Value(foreign));

  Pellix::RemoveTypeResolver(speaking);
  EXPECT_THROW(ioc->Set(TypeOf<IGreeter>(), nullptr, true).ToSingleInstance(foreign), NotSupportedException);
  Pellix::RemoveTypeResolver(silent);
  EXPECT_THROW(Pellix::AddTypeResolver(nullptr), ArgumentNullException);
}

TEST_F(PellixTest, ASingletonMayAskForOthersButNotForItself) {
  ioc->Set<Asking>().AsSingleton();
  ioc->Set<IGreeter>().To<Greeter>().AsSingleton();
  Asking::onCreate = [&] { ioc->Resolve<Asking>(); };
  EXPECT_THROW(ioc->Resolve<Asking>(), InvalidOperationException);

  std::shared_ptr<IGreeter> found;
  Asking::onCreate = [&] { found = ioc->Resolve<IGreeter>(); };
  EXPECT_NE(ioc->Resolve<Asking>(), nullptr);
  EXPECT_EQ(found, ioc->Resolve<IGreeter>());
  Asking::onCreate = nullptr;

  ioc->Set<Failing>().AsSingleton();
  EXPECT_THROW(ioc->Resolve<Failing>(), FormatException);
}
