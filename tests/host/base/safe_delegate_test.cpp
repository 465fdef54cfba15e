#include "host/base/callbacks/safe_delegate.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Lumora::Corla;

TEST(SafeDelegate, CallsWhileItsOwnerLives) {
  auto owner = std::make_shared<SimpleDestroyable>();
  SafeFunc<int, int, int> sum(owner, [](int a, int b) { return a + b; });
  EXPECT_EQ(sum.Invoke(2, 3), 5);
  EXPECT_EQ(sum.DynamicInvoke({2, 3}), Value(5));
  EXPECT_THROW(sum.DynamicInvoke({2}), ArgumentException);
  EXPECT_EQ(sum.RefObj(), owner);

  owner->Dispose();
  EXPECT_EQ(sum.Invoke(2, 3), 0);
  EXPECT_EQ(sum.DynamicInvoke({2, 3}), Value());
  EXPECT_EQ(sum.RefObj(), nullptr);
}

TEST(SafeDelegate, DropsItsCallbackWithTheOwner) {
  auto owner = std::make_shared<SimpleDestroyable>();
  auto held = std::make_shared<int>(0);
  SafeAction<> count(owner, [held] { ++*held; });
  SafeAction<> orphan(nullptr, [held] { ++*held; });
  std::weak_ptr<SimpleDestroyable> watched = owner;

  count.Invoke();
  owner = nullptr;
  EXPECT_TRUE(watched.expired()) << "callbacks must not keep their owner";
  count.Invoke();
  orphan.Invoke();
  EXPECT_EQ(*held, 1);
  EXPECT_EQ(held.use_count(), 1);
}

TEST(SafeDelegate, MayEndDuringItsOwnCall) {
  auto owner = std::make_shared<SimpleDestroyable>();
  std::unique_ptr<SafeAction<>> action;
  std::string log = "called";
  action = std::make_unique<SafeAction<>>(owner, [&, text = std::string(" to the end of the line")] {
    action.reset();
    log += text;
  });
  action->Invoke();
  EXPECT_EQ(log, "called to the end of the line");
}
