#include "shell/device_shell.h"

#include <filesystem>
#include <future>

#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/timers.h"
#include "shell/app_object.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Shell {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

constexpr const char* kPlatform = "com.lumora.lmmodule.system.jni.PlatformSystem";

class ShellTest : public testing::Test {
 protected:
  ~ShellTest() override { DestroyNow(app->Owner()); }
  ShellTest() {
    App::Configure({.data = folder.Path()});
    shell->SetRecorder([this](const Text& line) { calls.push_back(line.String()); });
  }

  Value Call(const char* method, const Array<Value>& arguments = {}) {
    return shell->FindClass(kPlatform)->Call(method, arguments);
  }
  std::string Ask(const std::string& request) {
    return Call("openProtocol", {"lumora://" + request}).As<Text>().String();
  }
  /// Has the shell ask the server at `url`, and gives the answer that the app gets.
  std::string Exchange(const char* verb, const std::string& parameters) {
    app->heard.clear();
    Ask(fmt::format(R"(base/{}Request?{{"url":"{}","headers":"{{\"X-Token\":\"t0p\"}}","callback_obj":"App",)"
                    R"("callback_method":"Answer","callback_key":"k1",{}}})",
                    verb, url, parameters));
    return Hear();
  }
  /// The next message to the app.
  std::string Hear() {
    EXPECT_TRUE(RunUntil([&] { return !app->heard.empty(); }));
    return app->heard.empty() ? "" : app->heard[0];
  }

  TemporaryFolder folder;
  std::shared_ptr<DeviceShell> shell = std::make_shared<DeviceShell>();
  std::vector<std::string> calls;
  Text url;
  Ref<AppObject> app = SceneObject::Create("App")->AddComponent<AppObject>();
};

TEST_F(ShellTest, EndsTheAppAtTheSecondPressOfTheBackKey) {
  int frames = 0;
  App::AfterFrame() += [&] {
    if (++frames != 2) Call("showExitGameDialog");
  };
  App::Run({.data = folder.Path(), .frames = 9}, {});
  EXPECT_EQ(frames, 3);
}

TEST_F(ShellTest, RecordsTypedArgumentsAndNoSecrets) {
  Call("ugPay", {6.f, 0.1f, 2});
  Call("sendEventUMeng", {"click", "a \"b\"", false});
  Ask(R"(business/showVerify?{"kind":1,"place":"0"})");
  Ask(R"(base/setKeyChain?{"key":"token","value":"s3cret"})");
  Ask(R"(base/getRequest?{"url":"x","headers":"{\"Authorization\":\"s3cret\"}"})");
  Ask(R"(base/setKeyChain?{"key":"token","value":"s3cret)");
  EXPECT_THAT(calls, ElementsAre(R"({"call":"ugPay","arguments":[6.0,0.1,2]})",
                                 R"({"call":"sendEventUMeng","arguments":["click","a \"b\"",false]})",
                                 R"({"call":"business/showVerify","payload":{"kind":1,"place":"0"}})",
                                 R"({"call":"base/setKeyChain","payload":{"key":"token","value":"***"}})",
                                 R"({"call":"base/getRequest","payload":{"url":"x","headers":"***"}})",
                                 R"({"call":"base/setKeyChain","payload":"***"})"));
}

TEST_F(ShellTest, TakesNothingButWhatItKnows) {
  EXPECT_FALSE(shell->FindClass("com.example.Other"));
  EXPECT_THROW(Call("noSuchMethod"), NativeException);
  EXPECT_THROW(Call("addAd", {"1"}), NativeException);
  EXPECT_THROW(Call("addAd", {1.f}), NativeException);
  EXPECT_THROW(Call("addAd"), NativeException);
  EXPECT_THROW(shell->Activity()->Call("addAd", {1}), NativeException);
  EXPECT_THAT(Ask("no/such/path"), HasSubstr(R"("Status":0)"));
  EXPECT_THAT(Ask("base/getKeyChain"), HasSubstr(R"("Status":0)"));
}

TEST_F(ShellTest, KeepsTheKeyChainToThisUser) {
  const std::string ask = R"(base/getKeyChain?{"key":"a/../b"})";
  EXPECT_EQ(Ask(ask), R"({"Status":1,"Message":"","Data":""})");
  Ask(R"(base/setKeyChain?{"key":"a/../b","value":"水"})");
  EXPECT_EQ(Ask(ask), R"({"Status":1,"Message":"","Data":"\"水\""})");
  using std::filesystem::perms;
  EXPECT_EQ(std::filesystem::status((folder / "keychain").String()).permissions(), perms::owner_all);
  Ask(R"(base/deleteKeyChain?{"key":"a/../b"})");
  EXPECT_EQ(Ask(ask), R"({"Status":1,"Message":"","Data":""})");
}

TEST_F(ShellTest, SendsRequestsAndGivesTheServersAnswer) {
  WebServer server;
  server.Serve("/entry", {.body = R"({"status":1,"data":{"id":7}})"});
  url = server.Url("/entry");
  EXPECT_EQ(Exchange("get", R"("get_params":"{\"q\":\"a b\"}")"), R"({"k1":{"status":1,"data":{"id":7}}})");
  EXPECT_EQ(server.Requests()[0].target, "/entry?q=a%20b");
  EXPECT_EQ(server.Requests()[0].Header("X-Token"), "t0p");

  EXPECT_EQ(Exchange("post", R"("post_params":"{\"n\":1}")"), R"({"k1":{"status":1,"data":{"id":7}}})");
  EXPECT_EQ(server.Requests()[1].body, R"({"n":1})");
  EXPECT_THAT(server.Requests()[1].Header("Content-Type").String(), HasSubstr("application/json"));
}

TEST_F(ShellTest, ARequestThatFailsIsAnsweredToo) {
  WebServer server;
  server.Serve("/broken", {.body = "<html>"});
  server.Serve("/busy", {.body = "<html>", .status = 503});
  const struct {
    Text url;
    const char* status;
  } cases[] = {{server.Url("/missing"), R"("status":404)"},
               {server.Url("/busy"), R"("status":999)"},
               {server.Url("/broken"), R"("status":999)"},
               {"http://127.0.0.1:1/", R"("status":999)"}};
  for (const auto& [address, status] : cases) {
    url = address;
    EXPECT_THAT(Exchange("get", R"("get_params":"")"), HasSubstr(status)) << address.View();
  }
  url = "file:///etc/passwd";
  EXPECT_THAT(Ask(fmt::format(R"(base/getRequest?{{"url":"{}"}})", url)), HasSubstr(R"("Status":0)"));
}

TEST_F(ShellTest, EndsTheSplashAndLetsNobodyThroughTheGate) {
  app->Owner()->SetName("NativePluginEventHandler");
  Call("startSplash");
  EXPECT_EQ(Hear(), "splash ended");
  app->heard.clear();
  Ask(R"(business/showVerify?{"kind":1,"place":"0"})");
  EXPECT_EQ(Hear(), "verified: 0");
  app->heard.clear();
  shell->Run("send VERIFY_CALLBACK 1");
  EXPECT_EQ(Hear(), "verified: 1");
}

TEST_F(ShellTest, RunsActionsInOrderAndLetsTimersGoOn) {
  std::promise<void> fired, done;
  std::string order;
  const auto run = [&](const Action<>& action) { shell->Activity()->Call("runOnUiThread", {action}); };
  run([&] {
    Timers::Start(0, [&] { fired.set_value(); });
    order += fired.get_future().wait_for(std::chrono::seconds(30)) == std::future_status::ready ? "a" : "stuck";
  });
  run([&] {
    order += "b";
    done.set_value();
  });
  done.get_future().wait();
  EXPECT_EQ(order, "ab");
}

TEST_F(ShellTest, CanBeToldWhatToAnswer) {
  shell->Run("reply getLanguage ja");
  EXPECT_EQ(Call("getLanguage").As<Text>(), "ja");
  shell->Run("reply business/isInspireOpen true");
  EXPECT_EQ(Ask("business/isInspireOpen"), R"({"Status":1,"Message":"","Data":"true"})");
  shell->Run("refuse business/isInspireOpen");
  EXPECT_THAT(Ask("business/isInspireOpen"), HasSubstr(R"("Status":0)"));
  shell->Run("raw business/isInspireOpen <html> ");
  EXPECT_EQ(Ask("business/isInspireOpen"), "<html> ");
  shell->Run("forget");
  EXPECT_EQ(Ask("business/isInspireOpen"), R"({"Status":1,"Message":"","Data":"false"})");
  for (const char* wrong : {"", "reply", "refuse getLanguage", "raw x", "forget it", "send", "sing a song"}) {
    EXPECT_THROW(shell->Run(wrong), ArgumentException) << wrong;
  }
}

}  // namespace
}  // namespace Shell
