#include "host/base/callbacks/simple_event.h"

#include <thread>

#include <gmock/gmock.h>

#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

struct SimpleEventTest : testing::Test {
  Action<Text> Add(char name) {
    return [this, name](Text data) { calls += name + data.String() + " "; };
  }
  std::string Take() { return std::exchange(calls, ""); }

  ConsoleLines console;
  SimpleEvent<Text> event;
  std::string calls;
};

TEST_F(SimpleEventTest, CallsListenersInTheirOrder) {
  event.Trigger("0");
  auto a = Add('a'), b = Add('b');
  event.AddListener(a);
  event.AddListener(nullptr);
  event.AddListener(b);
  event.AddListener(a);
  event.Trigger("1");
  EXPECT_EQ(Take(), "a1 b1 a1 ");

  event.RemoveListener(a);
  event.RemoveListener(Add('a'));
  event.Trigger("2");
  EXPECT_EQ(Take(), "b2 a2 ");

  event.RemoveAllListeners();
  event.Trigger("3");
  EXPECT_EQ(Take(), "");
}

TEST_F(SimpleEventTest, ChangesCountFromTheEndOfTheOutermostDispatch) {
  auto late = Add('l'), removed = Add('r');
  bool isFirst = true;
  event.AddListener([&](Text) {
    if (!std::exchange(isFirst, false)) return;
    event.AddListener(late);
    event.RemoveListener(removed);
    event.Trigger("inner");
  });
  event.AddListener(removed);
  event.Trigger("outer");
  EXPECT_EQ(Take(), "rinner router ");
  event.Trigger("next");
  EXPECT_EQ(Take(), "lnext ");
}

TEST_F(SimpleEventTest, AnErrorIsLoggedAndTheNextIsCalled) {
  event.AddListener([](Text) { throw FormatException("broken"); });
  event.AddListener(Add('a'));
  event.Trigger("1");
  EXPECT_EQ(Take(), "a1 ");
  EXPECT_THAT(console.Take(), ElementsAre("Exception: broken"));
}

TEST_F(SimpleEventTest, EndsAnEndlessDispatch) {
  int depth = 0, deepest = 0;
  event.AddListener([&](Text) {
    deepest = std::max(deepest, ++depth);
    event.Trigger("");
    --depth;
  });
  event.Trigger("");
  EXPECT_EQ(deepest, 255);
  EXPECT_EQ(console.Take().size(), 1) << "the 256th dispatch fails inside the 255th, which logs it";

  // The count has come back to nothing: changes work at once.
  event.RemoveAllListeners();
  event.AddListener(Add('a'));
  event.Trigger("1");
  EXPECT_EQ(Take(), "a1 ");
}

TEST_F(SimpleEventTest, AListenerMayEndTheEvent) {
  auto shortLived = std::make_unique<SimpleEvent<Text>>();
  shortLived->AddListener([&, padding = std::string(100, 'x')](Text) {
    shortLived.reset();
    calls += fmt::format("{} ", padding.size());
  });
  shortLived->AddListener(Add('a'));
  shortLived->Trigger("1");
  EXPECT_EQ(Take(), "100 a1 ");
}

TEST_F(SimpleEventTest, AListenersEndMayChangeTheList) {
  struct Panel {
    ~Panel() { event.RemoveAllListeners(); }
    SimpleEvent<Text>& event;
  };
  event.AddListener([panel = std::make_shared<Panel>(event)](Text) {});
  event.AddListener(Add('a'));
  event.RemoveAllListeners();
  event.Trigger("1");
  EXPECT_EQ(Take(), "");
}

TEST_F(SimpleEventTest, GamesMayListenOnAnyThread) {
  std::atomic<int32_t> count = 0;
  event.AddListener([&](Text) { ++count; });
  const auto play = [&] {
    for (int i = 0; i < 1000; ++i) {
      const Action<Text> listener = [](Text) {};
      event.AddListener(listener);
      event.Trigger("1");
      event.RemoveListener(listener);
    }
  };
  std::thread other(play);
  play();
  other.join();
  EXPECT_EQ(count, 2000);
}

TEST_F(SimpleEventTest, HotCodeFindsTheNamedEvents) {
  auto event = std::make_shared<SimpleEvent2>();
  Value object = event;
  auto call = [&](std::string_view method, std::vector<Value> arguments) {
    object.Type()->FindMethod(method, arguments.size())->Invoke(object, arguments);
  };
  Action<Value, Value> listener = [this](Value a, Value b) { calls += fmt::format("{}-{} ", a.ToText(), b.ToText()); };
  call("AddListener", {listener});
  call("Trigger", {1, "two"});
  call("RemoveListener", {listener});
  call("Trigger", {3, "four"});
  EXPECT_EQ(Take(), "1-two ");
  EXPECT_EQ(TypeOf<SimpleEvent0>().FullName(), "Lumora.Corla.SimpleEvent");
}
