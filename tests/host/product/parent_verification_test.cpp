/*
 * Checks the gate that asks for a grown-up before something goes on. Show() asks the shell to
 * display it and keeps two callbacks; a later VERIFY_CALLBACK message runs one of them and closes
 * the gate. At most one gate is open at a time, and an answer counts only for the gate that was
 * open when it was sent. Tell() merely queues a message while Send() also delivers everything
 * queued, and several tests use that to have answers overlap.
 */
#include "host/product/parent/parent_verification.h"

#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

using Type = ParentVerification::Type;

/// Notes who got through and who didn't.
class Gate : public ProductApp {
 protected:
  Gate() { Tell("reply business/showVerify"); }  // and nothing else happens

  void Show(const std::string& name, Type type = Type::ParentVerify) {
    ParentVerification::Show(
        type, [=, this] { log.push_back(name + " passed"); }, [=, this] { log.push_back(name + " cancelled"); });
  }

  Lines log;
};

TEST_F(Gate, OpensForTheOneRightAnswerAndForNothingElse) {
  Show("a", Type::WifiVerifyNoSound);
  EXPECT_THAT(Calls(), ElementsAre(R"({"call":"business/showVerify","payload":{"kind":6,"place":"0"}})"));
  Send("VERIFY_CALLBACK \"1\"");
  EXPECT_THAT(log, ElementsAre("a passed"));

  // The answer must be exactly 1. Spaces, leading zeros, a full-width digit, 1.0 or a trailing
  // zero character all cancel, as does no answer.
  for (const char* wrong : {"\"0\"", "\"\"", "", "true", "\"1 \"", "\" 1\"", "\"01\"", "\"11\"", "1.0", "{\"a\":1}",
                            "\"１\"", "\"1\\u0000\""}) {
    log.clear();
    Show("b");
    Send(fmt::format("VERIFY_CALLBACK {}", wrong));
    EXPECT_THAT(log, ElementsAre("b cancelled")) << wrong;
    EXPECT_FALSE(ParentVerification::IsVerifyShown());
  }
  EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(Gate, AnAnswerThatNeverComesKeepsItShut) {
  Show("a");
  Calls();
  // 500 seconds pass without a timeout: the gate neither opens nor gives up.
  for (int i = 0; i < 50; ++i) Frame::Step(10);
  // A second request while one is open is cancelled at once, without asking the shell. The first
  // keeps its callbacks.
  Show("b");
  ParentVerification::Show(Type::KidVerify, [] { FAIL(); }, nullptr);
  EXPECT_THAT(log, ElementsAre("b cancelled"));
  EXPECT_THAT(Calls(), IsEmpty());
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(log, ElementsAre("b cancelled", "a passed"));
}

TEST_F(Gate, OneAnswerOpensItOnce) {
  Show("a");
  // Both answers are queued before either is delivered. The first closes the gate, and the others
  // find none.
  Tell("send VERIFY_CALLBACK 1");
  Tell("send VERIFY_CALLBACK 1");
  Send("VERIFY_CALLBACK 0");
  EXPECT_THAT(log, ElementsAre("a passed"));
  // An answer without a gate is dropped, not saved for the next one.
  Send("VERIFY_CALLBACK 1");  // while no gate is open
  Show("b");
  EXPECT_THAT(log, ElementsAre("a passed"));
}

// Whoever passes one gate and opens the next has shown nothing for that yet.
TEST_F(Gate, TheSecondAnswerToOneGateDoesNotOpenTheNext) {
  ParentVerification::Show(Type::ParentVerify, [this] { Show("second"); }, nullptr);
  // The first answer opens the second gate from within the callback, while the other answer is
  // already queued. That one was sent for the first gate and must not count.
  Tell("send VERIFY_CALLBACK 1");
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(log, IsEmpty());
  EXPECT_TRUE(ParentVerification::IsVerifyShown());
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(log, ElementsAre("second passed"));
}

TEST_F(Gate, AnAnswerFromBeforeItWasShownDoesNotOpenIt) {
  // Sent before the gate is shown but delivered after it, so the time of sending decides.
  Tell("send VERIFY_CALLBACK 1");
  Show("a");
  MainThread::RunPosted();
  EXPECT_THAT(log, IsEmpty());
  Send("VERIFY_CALLBACK 0");
  EXPECT_THAT(log, ElementsAre("a cancelled"));
}

TEST_F(Gate, ACallbackThatThrowsIsForgotten) {
  ParentVerification::Show(Type::ParentVerify, [] { throw InvalidOperationException("no shop"); }, nullptr);
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(Errors(), ElementsAre("no shop"));
  // The callback was let go although it threw, so another answer doesn't run it again.
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(Errors(), IsEmpty());
}

// Older shells answer with plain text while they show the gate, so a refusal still waits for the message.
TEST_F(Gate, ARefusedRequestWaitsAndAFailedOneLeavesNothingBehind) {
  for (const char* reply : {"refuse business/showVerify", "raw business/showVerify ok", "raw business/showVerify"}) {
    log.clear();
    Tell(reply);
    Show("a");
    EXPECT_TRUE(ParentVerification::IsVerifyShown()) << reply;
    Send("VERIFY_CALLBACK 0");
    EXPECT_THAT(log, ElementsAre("a cancelled"));
  }
  log.clear();
  // The envelope reports success but its Data can't be parsed, so Show() itself throws. The gate
  // must be closed again, or it would block later ones.
  Tell("raw business/showVerify {\"Status\":1,\"Data\":\"{\"}");
  EXPECT_ANY_THROW(Show("b"));
  EXPECT_FALSE(ParentVerification::IsVerifyShown());
  Send("VERIFY_CALLBACK 1");
  EXPECT_THAT(log, IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
