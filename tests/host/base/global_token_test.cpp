/*
 * Links cancel sources to tokens and checks that cancelling goes one way: from any given token to
 * the new source, not back to the outer one or across to an unrelated one.
 */
#include "host/base/global/global_token.h"

#include <gtest/gtest.h>

using namespace Engine;
using namespace Lumora::Corla;

TEST(GlobalToken, SourceFiresWithAnyOfItsTokens) {
  CancelSource a, b;
  CancelSource source = GlobalToken::CreateSource({a.Token(), b.Token()}), other = GlobalToken::CreateSource();
  EXPECT_FALSE(source.IsCancellationRequested());
  b.Cancel();
  EXPECT_TRUE(source.IsCancellationRequested());
  EXPECT_FALSE(a.IsCancellationRequested());
  EXPECT_FALSE(other.IsCancellationRequested());
}

TEST(GlobalToken, TerminateEndsOnlyThatSource) {
  CancelSource outer, source = GlobalToken::CreateSource({outer.Token()}), other = GlobalToken::CreateSource();
  Terminate(source);
  EXPECT_TRUE(source.IsCancellationRequested());
  EXPECT_FALSE(outer.IsCancellationRequested());
  EXPECT_FALSE(other.IsCancellationRequested());
  // Ending a source twice, or ending null, does nothing.
  Terminate(source);
  Terminate(nullptr);
}
