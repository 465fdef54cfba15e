/*
 * Starts the product layer and checks that uncaught errors and crash tags reach the shell, and
 * that the receiver of shell messages exists only once. Errors thrown in posted work go out as a
 * report while frames pass, so the tests step frames before they read the calls.
 */
#include "host/product/startup/product_starter.h"

#include "host/base/crash/crash_reporter.h"
#include "host/product/product_app.h"
#include "host/product/startup/product_global.h"

namespace Lumora::Nimbra::Product {
namespace {

class Starter : public ProductApp {};

TEST_F(Starter, SendsErrorsThatNobodyCaught) {
  Corla::CrashReporter::Initialize();
  ProductGlobal::Starter()->ExecuteAsync().Wait();
  EXPECT_EQ(ProductGlobal::RootObject()->Name(), "[ProductGlobal]");
  Frame::Step(0);
  Calls();
  console.Take();
  Corla::CrashReporter::SetCustomInfo("user", "x");
  EXPECT_THAT(Calls(), ElementsAre(R"({"call":"util/setCrashTag","payload":{"key":"user","value":"x"}})"));
  // Crash tags are sent without a trace in the log.
  EXPECT_THAT(console.Take(), IsEmpty());
  // A reply with broken data must not throw into code that only sets a tag.
  Tell("raw util/setCrashTag {\"Status\":1,\"Data\":\"{\"}");
  EXPECT_NO_THROW(Corla::CrashReporter::SetCustomInfo("user", "y"));
  Calls();

  MainThread::Post([] { throw InvalidOperationException("out of order"); });
  Frame::Step(2);
  EXPECT_THAT(
      Calls(),
      ElementsAre(testing::StartsWith(R"({"call":"analysis/reportException","payload":{"error":"out of order\n)")));
  // A report that fails must not become the next one.
  Native::Install(nullptr);
  MainThread::Post([] { throw InvalidOperationException("again"); });
  // Without a shell the report fails. Several steps give a repeated report time to appear, and the
  // errors still number just two.
  for (int i = 0; i < 5; ++i) Frame::Step(2);
  EXPECT_THAT(Errors(), ElementsAre("out of order", "again"));
}

TEST_F(Starter, TheReceiverIsInstalledOnce) {
  // The fixture has already started it, so this second call must change nothing.
  NativeMessageHandlerCtrl::Startup();
  EXPECT_TRUE(NativeMessageHandlerCtrl::Started());
  EXPECT_THAT(Calls(), IsEmpty());
  Tell("send WELCOME_UI_BUS_CALLBACK");
  MainThread::RunPosted();
  EXPECT_THAT(console.Take(), testing::Contains(HasSubstr("请提前设置好SubAppLoader")));
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
