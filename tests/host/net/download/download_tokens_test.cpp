/*
 * Pins down when DownloadTokens fire and what they report afterwards: a timeout, a direct cancel,
 * a cancel by the parent and a disposal must stay distinguishable. The tests wait in turns with
 * RunUntil.
 */
#include "host/net/download/download_tokens.h"

#include "host/net/download/fixture.h"

namespace Pivra::Impl::DL::Default {
namespace {

using Tokens = DownloadTest;

bool Fires(const DownloadTokens& tokens) {
  return RunUntil([&] { return tokens.IsCancellationRequested(); });
}

TEST_F(Tokens, TellATimeOutFromACancellation) {
  DL::defaultRequestTimeout = 0.0019f;
  DownloadTokens tokens;
  // Raised before the reset, so the tokens fire soon only if the constructor has already taken the
  // short value.
  DL::defaultRequestTimeout = 1000;
  // Well beyond 0.0019, yet nothing has fired, as the countdown starts with a reset and not with
  // the construction.
  RunFor(0.03);
  EXPECT_NO_THROW(tokens.ThrowIfCancellationRequested());

  tokens.ResetTimeout();
  ASSERT_TRUE(Fires(tokens));
  EXPECT_TRUE(tokens.IsTimedout());
  EXPECT_FALSE(tokens.OperatorToken().IsCancellationRequested());
  EXPECT_THROW(tokens.ThrowIfCancellationRequested(), OperationCanceledException);
  // An explicit cancel replaces the timeout as the reason, even after the timeout has fired.
  tokens.Cancel();
  EXPECT_FALSE(tokens.IsTimedout());
}

TEST_F(Tokens, EachResetReplacesTheCountdown) {
  // The witness outlasts the 500 set first, so a countdown that survived its replacement would
  // have fired before it.
  DownloadTokens postponed(DownloadTokens::kNoHurry), never(-1), witness(600);
  for (DownloadTokens* tokens : {&postponed, &never}) {
    tokens->ResetTimeout(500);
    tokens->ResetTimeout();
  }
  witness.ResetTimeout();
  ASSERT_TRUE(Fires(witness));
  EXPECT_FALSE(postponed.IsCancellationRequested());
  EXPECT_FALSE(never.IsCancellationRequested());
  EXPECT_THROW(DownloadTokens(-2).ResetTimeout(), ArgumentOutOfRangeException);
}

TEST_F(Tokens, AChildFollowsItsParentButNotTheOtherWay) {
  CancelSource caller;
  auto parent = std::make_shared<DownloadTokens>(caller.Token(), 0);
  auto late = parent->GetChild(), waiting = parent->GetChild();
  late->ResetTimeout();
  ASSERT_TRUE(Fires(*late));
  late->Cancel();
  late->Dispose();
  EXPECT_FALSE(parent->IsCancellationRequested());

  caller.Cancel();
  EXPECT_TRUE(waiting->Token().IsCancellationRequested());
  EXPECT_FALSE(waiting->IsTimedout());
}

TEST_F(Tokens, DisposedOnesStopTheWorkWithoutFiring) {
  auto tokens = std::make_shared<DownloadTokens>();
  tokens->Dispose();
  tokens->Cancel();
  EXPECT_FALSE(tokens->IsCancellationRequested());
  // Throws although no cancellation is reported, so work that still holds disposed tokens ends
  // here.
  EXPECT_THROW(tokens->ThrowIfCancellationRequested(), OperationCanceledException);
  EXPECT_EQ(tokens->GetChild(), tokens);
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
