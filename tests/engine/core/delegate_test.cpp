/*
 * Checks callbacks made from a method and its object, a plain function or a closure, and the
 * events that hold them. Delegates are compared, joined and taken apart, and called when nothing
 * is left to call. The later tests let a callback, or the end of its target, change the very
 * delegate or event that is at work.
 */
#include "engine/core/delegate.h"

#include <gmock/gmock.h>

#include "engine/core/event.h"

namespace Engine {
namespace {

struct Panel : Object {
  void OnScore(int points) { score += points; }
  void OnLoss(int points) { score -= points; }
  int score = 0;
};

void Ignore(int) {}

TEST(Delegate, EqualsWhatCallsTheSame) {
  auto first = std::make_shared<Panel>(), second = std::make_shared<Panel>();
  auto closure = [](int) {};
  Action<int> kept = closure;
  // Closures can't be compared with each other, so two delegates made from one closure differ,
  // while copies of one delegate are equal.
  const std::pair<Action<int>, Action<int>> same[] = {
      {{first.get(), &Panel::OnScore}, {first.get(), &Panel::OnScore}},
      {{first, &Panel::OnScore}, {first, &Panel::OnScore}},
      {&Ignore, &Ignore},
      {kept, kept},
      {nullptr, nullptr},
  };
  for (const auto& [a, b] : same) EXPECT_TRUE(a == b);
  const std::pair<Action<int>, Action<int>> different[] = {
      {{first.get(), &Panel::OnScore}, {second.get(), &Panel::OnScore}},
      {{first.get(), &Panel::OnScore}, {first.get(), &Panel::OnLoss}},
      {closure, closure},
      {&Ignore, nullptr},
  };
  for (const auto& [a, b] : different) EXPECT_FALSE(a == b);
}

TEST(Delegate, CallsThoseThatWereJoinedInTurn) {
  std::string heard;
  const Action<> a = [&] { heard += 'a'; }, b = [&] { heard += 'b'; };
  Action<> joined, same;
  for (const Action<>& each : {a, b, a}) {
    joined += each;
    same += each;
  }
  EXPECT_TRUE(joined == same);
  // Takes out the last a and not the first: a, b, a becomes a, b.
  joined -= a;
  EXPECT_FALSE(joined == same);
  joined();
  EXPECT_EQ(heard, "ab");
  joined -= b;
  // What is left of a joined delegate equals the single one it was joined from.
  EXPECT_TRUE(joined == a);
  joined -= a;
  EXPECT_FALSE(joined);
}

TEST(Delegate, ThrowsWhereThereIsNothingToCall) {
  EXPECT_THROW(Action<>()(), NullReferenceException);
  auto panel = std::make_shared<Panel>();
  // The Ref doesn't keep the panel alive, so after the reset the call has to find out that its
  // target is gone.
  Action<int> score(Ref(panel.get()), &Panel::OnScore);
  score(3);
  EXPECT_EQ(panel->score, 3);
  panel.reset();
  EXPECT_THROW(score(3), NullReferenceException);
}

TEST(Event, RaisesToThoseWhoListenedWhenItBegan) {
  Event<> event;
  std::string heard;
  Action<> a = [&] { heard += 'a'; };
  // The first round keeps to a, b, a although b takes out the last a and adds c. Those changes
  // show in the second round, which goes a, b, c.
  Action<> b = [&] {
    heard += 'b';
    event -= a;
    event += [&] { heard += 'c'; };
  };
  event += a;
  event += b;
  event += a;
  event();
  EXPECT_EQ(heard, "aba");
  heard.clear();
  event();
  EXPECT_EQ(heard, "abc");
  event = nullptr;
  EXPECT_FALSE(event);
}

TEST(Delegate, ACallbackMayReplaceItself) {
  std::string heard;
  Action<> next;
  // The closure owns the name, which is too long for the string's own buffer and so lies on the
  // heap. Were the closure destroyed as soon as next is set to null, the line after would read
  // freed memory.
  next = [&next, &heard, name = std::string("a callback whose name is too long for the text itself")] {
    next = nullptr;
    heard = name;
  };
  next();
  EXPECT_EQ(heard, "a callback whose name is too long for the text itself");
}

TEST(Event, AListenerMayChangeItWhileItGoes) {
  struct Session {
    Event<>& event;
    ~Session() {
      event += [] {};
    }
    void OnEnd() {}
  };
  Event<> event;
  // The event becomes the session's only owner. Clearing it therefore runs the destructor in the
  // middle of the assignment, and the listener added there has to outlast it.
  event += {std::make_shared<Session>(event), &Session::OnEnd};
  event = nullptr;
  EXPECT_TRUE(event);
}

}  // namespace
}  // namespace Engine
