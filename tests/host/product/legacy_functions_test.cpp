/*
 * Covers the static wrappers around the older shell calls and the component that receives the
 * shell's older messages. Most tests set a reply with Tell(), call a wrapper, and check the value
 * it makes of the reply or the line that the shell recorded. Missing, malformed and refused
 * replies matter as much as good ones, because many wrappers turn them into a default instead of
 * throwing. One test removes the shell altogether and expects fixed answers.
 */
#include "host/product/native/legacy_functions.h"

#include "host/product/native/legacy_native_event_handler.h"
#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

using Legacy = LegacyFunctions;

class LegacyFunctionsTest : public ProductApp {};

/// Something that a parameter takes.
Value Example(const ParameterInfo& parameter) {
  // Picks by the reflected type. Whatever is neither a text nor an Int32 gets true, so a parameter
  // of a further kind needs a case of its own.
  switch (parameter.storage->type->kind) {
    case TypeKind::Text: return "x";
    case TypeKind::Int32: return 1;
    default: return true;
  }
}

TEST_F(LegacyFunctionsTest, TheShellKnowsEveryWrapper) {
  int wrappers = 0;
  for (const MethodInfo& method : TypeOf<Legacy>().methods) {
    // These two are left out because they throw for what the shell lacks, which a later test
    // checks.
    if (method.name == "CallStatic" || method.name == "OpenSettings") continue;
    std::vector<Value> arguments;
    for (const ParameterInfo& parameter : method.parameters) arguments.push_back(Example(parameter));
    EXPECT_NO_THROW(method.Invoke(nullptr, arguments)) << method.name;
    // Reading the calls empties them, so a wrapper that calls nothing can't hide behind the one
    // before it.
    EXPECT_THAT(Calls(), testing::Not(IsEmpty())) << method.name;
    ++wrappers;
  }
  // Guards against a method list that is empty or incomplete; adding or removing a wrapper means
  // changing this number.
  EXPECT_EQ(wrappers, 46);
}

TEST_F(LegacyFunctionsTest, PassTypedArguments) {
  Legacy::ShowAdView(3);
  // Sends its number as the text "3", whereas ShowAdView sends a plain 3.
  Legacy::GetAdvertisementData(3);
  Legacy::AddLumoraWebView();
  // The path is put below assets/ on the way to the shell.
  Legacy::PlayBoxVideo("a.mp4");
  Legacy::DLApk("u", "k", nullptr, true);
  Legacy::ShowVerify(2, "0");
  Legacy::SetKeyChain("k", "v");
  EXPECT_THAT(
      Calls(),
      ElementsAre(R"({"call":"addAd","arguments":[3]})", R"({"call":"getADData","arguments":["3"]})",
                  R"({"call":"openWebNavigator","arguments":["",0]})",
                  R"({"call":"playBoxMovie","arguments":["assets/a.mp4"]})",
                  R"({"call":"dlApk","arguments":["u","k",null,true]})", R"({"call":"showVerify","arguments":[2,"0"]})",
                  R"({"call":"base/setKeyChain","payload":{"key":"k","value":"***"}})"));
}

TEST_F(LegacyFunctionsTest, ReadWhatTheShellMeans) {
  const struct {
    const char* reply;
    const char* switchOfAds;
    const char* welcome;
  } switches[] = {{"", "1", "2"}, {"\"\"", "1", "2"}, {"\"0\"", "0", "0"}, {"\"7\"", "1", "7"}};
  // An absent and an empty reply both give the default, "1" for a switch and "2" for the welcome
  // state. The reply "7" becomes "1" as a switch, but the welcome state passes it on unchanged.
  for (const auto& [reply, switchOfAds, welcome] : switches) {
    Tell(fmt::format("reply getStringForKey {}", reply));
    EXPECT_EQ(Legacy::GetStringForKey("other"), switchOfAds) << reply;
    EXPECT_EQ(Legacy::GetStringForKey("welcome_re_state"), welcome) << reply;
  }
  Tell("reply getStringForKey 5");  // not even a text
  EXPECT_EQ(Legacy::GetStringForKey("other"), "1");

  // This is 1024 times 1024 times 1024 bytes, so 1024 MB are free. Sizes below that are not given
  // in GB or TB, or can't be read, come out as this number.
  Tell("reply util/getSDAvailableSizeByte 1073741824");
  // Units count in thousands: 2.01 GB are 2010 MB and 1.5 TB are 1,500,000 MB. The space before
  // the unit is optional.
  const std::pair<const char*, int32_t> sizes[] = {
      {"1.5 TB", 1'500'000}, {"32 GB", 32'000}, {"32GB", 32'000}, {"2.01 GB", 2010},
      {"900 MB", 1024},      {"? GB", 1024},    {"", 1024}};
  for (const auto& [size, megabytes] : sizes) {
    Tell(fmt::format("reply getSDTotalSize \"{}\"", size));
    EXPECT_EQ(Legacy::GetSDTotalSizeInMB(), megabytes) << size;
  }
  Tell("reply util/getSDAvailableSizeByte \"a lot\"");
  EXPECT_EQ(Legacy::GetSDCardAvailableSizeInMB(), 0);
  // A refusal gives -1, which callers can tell from the 0 of an unreadable number.
  Tell("refuse util/getSDAvailableSizeByte");
  EXPECT_EQ(Legacy::GetSDCardAvailableSizeInMB(), -1);

  // 99999999999 doesn't fit into 32 bits and counts as 0, like a text without a number.
  const std::pair<const char*, int32_t> ages[] = {{"\"6\"", 6}, {"\"six\"", 0}, {"\"99999999999\"", 0}, {"", 0}};
  for (const auto& [reply, age] : ages) {
    Tell(fmt::format("reply getAppAge {}", reply));
    EXPECT_EQ(Legacy::GetAppAge(), age) << reply;
  }
  Tell("reply getDeviceModel");
  EXPECT_EQ(Legacy::GetDeviceModel(), "");
}

TEST_F(LegacyFunctionsTest, WhatTheShellLacksReachesTheCaller) {
  EXPECT_THROW(Legacy::CallStatic("noSuchMethod"), NativeException);
  EXPECT_THROW(Legacy::OpenSettings(), NativeException);
  // A reply of the wrong type is not turned into false; the cast error reaches the caller.
  Tell("reply existsApk \"yes\"");
  EXPECT_THROW(Legacy::ExistsApk("x"), InvalidCastException);
}

TEST_F(LegacyFunctionsTest, WithoutAShellNothingIsCalled) {
  auto handler = SceneObject::Create("Events")->AddComponent<LegacyNativeEventHandler>();
  Lines heard;
  handler->OnLumoraUpdate += [&](const Text& data) { heard.push_back("update " + data); };
  handler->OnCloseUpdateBabyInfoDialog += [&](const Text& data) { heard.push_back("closed " + data); };
  // From here on there is no shell, so wrappers answer by themselves. The two dialogs still raise
  // their events, so that a game waiting for them can go on.
  Native::Install(nullptr);
  Legacy::ShowToast("hello");
  Legacy::LaunchLumoraUpdate();
  EXPECT_EQ(Legacy::ShowUpdateBabyInfoDialog(), "1");
  EXPECT_THAT(heard, ElementsAre("update (null)", "closed (null)"));
  EXPECT_EQ(Legacy::GetAndroidID(), nullptr);
  EXPECT_EQ(Legacy::GetStringForKey("other"), nullptr);
  EXPECT_EQ(Legacy::GetScreenSizeOfDevice(), 0);
  // Ample fixed sizes, in contrast to the -1 that a shell's refusal gives.
  EXPECT_EQ(Legacy::GetSDCardAvailableSizeInMB(), 1'000'000);
  EXPECT_EQ(Legacy::GetSDTotalSizeInMB(), 50'000);
  EXPECT_EQ(Legacy::GetAppAge(), 5);
  EXPECT_TRUE(Legacy::ShowInsertScreenNative() && Legacy::DeleteKeyChain("x") && !Legacy::IsUpdate());
  EXPECT_THAT(Calls(), IsEmpty());
  DestroyNow(handler->Owner());
}

TEST_F(LegacyFunctionsTest, OlderMessagesSetFlagsAndRaiseEvents) {
  auto object = SceneObject::Find(NativeMessageHandlerConsts::GAME_OBJECT_NAME);
  auto handler = object->AddComponent<LegacyNativeEventHandler>();
  // Two components now hear each message, yet the event below must not be raised twice for one
  // message.
  auto another = object->AddComponent<LegacyNativeEventHandler>();  // by a game that is played a second time
  ASSERT_TRUE(object) << "all messages of the shell go there";
  int movies = 0;
  LegacyNativeEventHandler::OnMoviceComplete = [&] { ++movies; };
  // Of the four results two count as a finished movie. With both components raising the event it
  // would be four.
  for (const char* result : {"0", "1", "2", ""}) Send(fmt::format("PLAY_MOVIE_CALLBACK \"{}\"", result));
  EXPECT_EQ(movies, 2);
  // The callback is static and refers to a local counter, so it must be cleared before the test
  // ends.
  LegacyNativeEventHandler::OnMoviceComplete = nullptr;
  for (const char* message : {"VUNGLE_COMPLETE", "CLOSE_AD_CALLBACK x", "CLS_NAD_IMG"}) {
    // The flag is static and stays set, so it is reset before each message.
    LegacyNativeEventHandler::SetIsCloseVideoAd(false);
    Send(message);
    EXPECT_TRUE(LegacyNativeEventHandler::IsCloseVideoAd()) << message;
  }
  Send("closeRecommendView");
  EXPECT_TRUE(LegacyNativeEventHandler::IsCloseRecomendView() && !LegacyNativeEventHandler::IsCloseAdPlane());
  DestroyNow(handler);
  DestroyNow(another);
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
