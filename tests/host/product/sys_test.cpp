/*
 * Checks what the app learns about its device, language, channel, permissions and speed, and what
 * it falls back on when the shell refuses or answers nonsense. Tests on SystemInfo change single
 * replies of an app that is already set up, while those on NewShell start with a fresh shell and
 * choose the replies before the first question. Several answers are kept once they have been read,
 * so many tests create a new BasicInfo after changing a reply.
 */
#include "engine/application/preferences.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/product/product_app.h"
#include "host/product/sys/activity.h"
#include "host/product/sys/application_metadata.h"
#include "host/product/sys/basic_info.h"
#include "host/product/sys/perf.h"

namespace Lumora::Nimbra::Product {
namespace {

using Pivra::Sys;
using namespace Pivra::Impl::Sys::Info;
using namespace Pivra::Impl::Sys::Perf;
using PerfLevel = Sys::PerfLevel;

class SystemInfo : public ProductApp {
 protected:
  static void Configure(const Text& languages) {
    auto& app = Corla::CorlaCfg::App().Raw();
    // Removing the entry first lets null stand for a missing setting, which differs from an empty
    // one.
    app.Remove("supported_languages");
    if (languages != nullptr) app.Set("supported_languages", languages);
  }
};

TEST_F(SystemInfo, TheLanguageIsOneThatTheAppHas) {
  // The shell's language is taken if the list has it in the same case, so "JA" doesn't match "ja".
  // Otherwise "en" is chosen if listed, and else "zh", even when the list is just "ja". Empty
  // entries as in ",,en," do no harm.
  const struct {
    Text supported;
    const char* native;
    const char* chosen;
  } cases[] = {{"zh,en,ja", "ja", "ja"}, {"zh,en,ja", "fr", "en"}, {"zh,en,ja", "JA", "en"}, {"ja", "fr", "zh"},
               {",,en,", "zh", "en"},    {nullptr, "en", "zh"},    {"", "zh", "zh"}};
  for (const auto& [supported, native, chosen] : cases) {
    Configure(supported);
    Tell(fmt::format("reply getLanguage {}", native));
    EXPECT_EQ(BasicInfo().Language(), chosen) << supported.View() << " " << native;
  }
  Tell("reply getLanguage");
  EXPECT_EQ(BasicInfo().Language(), "zh");
}

TEST_F(SystemInfo, TheLastLanguageIsThatOfTheRunBefore) {
  Configure("zh,ja");
  // With nothing remembered, the current language also serves as the last one, hence "ja" in the
  // first check.
  Preferences::SetText("_lastLang", "");
  Tell("reply getLanguage ja");
  EXPECT_EQ(BasicInfo().LastLanguage(), "ja");
  Tell("reply getLanguage zh");
  // One object answers both questions, as one run would: it speaks "zh" and still knows "ja" from
  // the run before. The next object finds "zh" remembered.
  const BasicInfo info;
  EXPECT_EQ(info.Language(), "zh");
  EXPECT_EQ(info.LastLanguage(), "ja");
  EXPECT_EQ(BasicInfo().LastLanguage(), "zh");
}

TEST_F(SystemInfo, ReadsTheShellsSizes) {
  const BasicInfo info;
  // Bytes become megabytes of a million, less a reserve of 100, and never fall below 0: 1000 - 100
  // = 900, while 50 - 100 gives 0. Unreadable replies count as 10,000, which leaves 9900.
  const std::pair<const char*, int32_t> free[] = {
      {"50000000", 0}, {"1000000000", 900}, {"\"a lot\"", 9900}, {"", 9900}};
  for (const auto& [reply, megabytes] : free) {
    Tell(fmt::format("reply util/getSDAvailableSizeByte {}", reply));
    EXPECT_EQ(info.FreeDiskSpace(), megabytes) << reply;
    EXPECT_EQ(info.HasFreeDiskSpace(), megabytes > 0);
  }
  // Units go in steps of 1000 and ignore case, so 2048 kb are 2 MB. An unknown unit such as "Gi"
  // gives the default of 10,000, and a size too large for the type stops at its maximum.
  const std::pair<const char*, int32_t> total[] = {
      {"64 GB", 64'000}, {"512MB", 512},    {"2048 kb", 2},    {"1.5 TB", 1'500'000},
      {"9000000 B", 9},  {"2.01 GB", 2010}, {"64 Gi", 10'000}, {"9e99 GB", INT32_MAX}};
  for (const auto& [reply, megabytes] : total) {
    Tell(fmt::format("reply base/getSDTotalSize \"{}\"", reply));
    EXPECT_EQ(info.TotalDiskSpace(), megabytes) << reply;
  }
  Tell("refuse util/getSDAvailableSizeByte");
  Tell("refuse base/getSDTotalSize");
  // A refusal gives the full default; here no reserve is taken off, unlike with an unreadable
  // reply.
  EXPECT_EQ(info.FreeDiskSpace(), 10'000);
  EXPECT_EQ(info.TotalDiskSpace(), 10'000);
}

TEST_F(SystemInfo, ReleaseDebugIsSettledByAReadableAnswer) {
  const std::string yes = R"({"isDebug":true})";
  // Turns text into a JSON string literal. Applied three times, it gives a string within a string
  // within a string, which must be unpacked down to the object.
  const auto wrapped = [](const std::string& text) { return Corla::LMJson::Serialize(Text(text)).String(); };
  const std::pair<std::string, bool> cases[] = {
      {wrapped(yes), true},
      {wrapped(wrapped(wrapped(yes))), true},
      {wrapped(R"({"isDebug":false})"), false},
      {wrapped("{}"), false},
      {wrapped("5"), false},
      {"", false}};
  for (const auto& [reply, isDebug] : cases) {
    // The answer is kept per object, so each case needs a new one. The second reply says true
    // every time and must not change what the first has settled, not even a false that came from
    // an empty reply.
    const BasicInfo info;
    Tell("reply getAppConfig " + reply);
    EXPECT_EQ(info.IsReleaseDebug(), isDebug) << reply;
    Tell("reply getAppConfig " + wrapped(yes));
    EXPECT_EQ(info.IsReleaseDebug(), isDebug) << "must be settled";
  }
  const BasicInfo info;
  // These replies give false without settling anything, so the same object asks again and accepts
  // the readable answer that follows.
  for (const std::string& reply : {wrapped("{"), std::string("7")}) {  // a number is no answer at all
    Tell("reply getAppConfig " + reply);
    EXPECT_FALSE(info.IsReleaseDebug()) << reply;
  }
  Tell("reply getAppConfig " + wrapped(yes));
  EXPECT_TRUE(info.IsReleaseDebug());
}

TEST_F(SystemInfo, TheChannelIsWhatTheShellSays) {
  // A yes to the first question makes the channel foreign whatever the second says; the second
  // matters only after a no. In each row exactly one of the three flags is set.
  const struct {
    const char* international;
    const char* oversea;
    bool isForeign, isMainland, isOversea;
  } cases[] = {{"reply {} true", "reply {} true", true, false, false},
               {"reply {} false", "reply {} true", false, false, true},
               {"reply {} false", "reply {} false", false, true, false},
               {"refuse {}", "refuse {}", false, true, false},  // the app speaks Chinese
               {"reply {}", "reply {}", false, true, false},
               {"reply {} maybe", "reply {} maybe", false, true, false},
               {"raw {} <html>", "raw {} <html>", false, true, false}};
  for (const auto& one : cases) {
    // The pattern comes from the table and isn't a constant, so fmt can't check it while compiling
    // and has to be told so.
    Tell(fmt::format(fmt::runtime(one.international), "base/isInternationalApp"));
    Tell(fmt::format(fmt::runtime(one.oversea), "business/isDomesticChannelInternationalApp"));
    const BasicChannelInfo channel("A000");
    EXPECT_EQ(channel.IsForeignChannel(), one.isForeign) << one.international;
    EXPECT_EQ(channel.IsMainlandChannel(), one.isMainland) << one.international;
    EXPECT_EQ(channel.IsMainlandChannelOversea(), one.isOversea) << one.international;
  }
}

TEST_F(SystemInfo, DebugInformationWaitsForThePanel) {
  struct Page : Pivra::IDebugInfoPage {
    void Add(const Text& name, const Delegate<Text()>& text, const Text& category) override {
      lines.push_back(fmt::format("{}/{}: {}", category, name, text()));
    }
    void Remove(const Text& category) override { lines.push_back("-" + category); }
    void Remove(const Text& category, const Text& name) override { lines.push_back("-" + category + "/" + name); }
    Lines lines;
  };
  BasicInfo info;
  // Drops whatever setting up has printed, so that the next check sees the error alone.
  console.Take();
  info.AddDebugInfo("id", Text("1"), " ");
  EXPECT_THAT(console.Take(), ElementsAre(testing::StartsWith("Error: ")));
  const auto page = std::make_shared<Page>();
  Pivra::IDebugInfoPage::Install(page);
  // A blank category is filed under "Other". The entry added before there was a page isn't
  // delivered later, so the page sees one addition.
  info.AddDebugInfo("id", Text("1"), " ");
  info.RemoveDebugInfo("Other", "id");
  // The installed page is shared by the whole process and must not stay for the tests that follow.
  Pivra::IDebugInfoPage::Install(nullptr);
  EXPECT_THAT(page->lines, ElementsAre("Other/id: 1", "-Other/id"));
}

/// Nobody has asked the shell anything yet.
struct NewShell : testing::Test {
  NewShell() {
    App::Configure({.data = folder.Path()});
    Native::Install(shell);
  }
  TemporaryFolder folder;
  // Members are initialised before the constructor's body runs, so the folder and the shell are
  // ready when it uses them.
  std::shared_ptr<::Shell::DeviceShell> shell = std::make_shared<::Shell::DeviceShell>();
};

TEST_F(NewShell, ThePackageSaysWhatItKnows) {
  shell->Run(R"(reply getMetaData {"UMENG_CHANNEL":"B7","IS_GOOGLE":true,"N":3})");
  shell->Run("refuse base/isInternationalApp");
  const BasicInfo info;
  EXPECT_EQ(info.Channel(), "B7");
  EXPECT_TRUE(info.ChannelInfo()->IsForeignChannel());
  EXPECT_EQ(ApplicationMetadata::GetInt("N", 1), 3);
  EXPECT_EQ(ApplicationMetadata::GetInt("M", 1), 1);
  // A value that exists but is no number gives 0; the caller's default of 1 is used just for a
  // missing name.
  EXPECT_EQ(ApplicationMetadata::GetInt("UMENG_CHANNEL", 1), 0);
}

TEST_F(NewShell, AnOldSystemHasGrantedEverything) {
  // Android asks for permissions at run time from level 23 on. At 22 the shell's -1 must therefore
  // not count.
  shell->Run("reply getSystemLevel 22");
  shell->Run("reply checkSelfPermission -1");
  EXPECT_EQ(Activity::CheckSelfPermission("camera"), PackageManager::PERMISSION_GRANTED);
}

TEST_F(NewShell, TheLanguageIsKnownWithoutAFolderToRememberIt) {
  App::Configure({});
  shell->Run("reply getLanguage zh");
  EXPECT_EQ(BasicInfo().Language(), "zh");
}

TEST_F(NewShell, WithoutOneTheAppRunsInTheEditor) {
  Native::Install(nullptr);
  const BasicInfo info;
  EXPECT_EQ(info.Channel(), "");
  EXPECT_TRUE(info.IsEditor());
  EXPECT_FALSE(info.IsReleaseDebug());
}

TEST_F(SystemInfo, OnlyMissingPermissionsAreAskedFor) {
  Activity::RequestPermissions({"camera", "microphone"}, 7);
  // Empties the record, so that the last call below belongs to the second request.
  Calls();
  Tell("reply checkSelfPermission -1");
  Activity::RequestPermissions({"camera", "microphone"}, 7);
  EXPECT_EQ(Calls().back(), R"({"call":"requestPermissions","arguments":[["camera","microphone"],7]})");
  // StartActivity swallows the shell's failure, whereas StartActivityForResult hands it on to the
  // caller.
  EXPECT_NO_THROW(Activity::StartActivity("com.example.NOTHING"));
  EXPECT_THROW(Activity::StartActivityForResult("com.example.NOTHING", 1), NativeException);
}

TEST_F(SystemInfo, PerformanceFollowsTheShellThenTheFigures) {
  AndroidPerf perf;
  EXPECT_EQ(perf.Overall(), PerfLevel::Poor);
  const PerfLevel byFigures = DeviceFigures::Read().Level();
  // A yes or an empty reply means Poor. After a no or a refusal the device's own figures decide,
  // which is why their level is read beforehand.
  const std::pair<const char*, PerfLevel> replies[] = {
      {"reply {} true", PerfLevel::Poor},
      {"reply {} false", byFigures},
      {"reply {}", PerfLevel::Poor},
      {"refuse {}", byFigures}};
  for (const auto& [reply, level] : replies) {
    Tell(fmt::format(fmt::runtime(reply), "util/needLimitMemoryUsage"));
    perf.Evaluate();
    EXPECT_EQ(perf.Overall(), level) << reply;
  }
  // Good requires all four figures. Each row after the first lowers one of them, in the last three
  // just below its limit of 8, 2600 or 6000, and that alone makes it Average.
  const std::pair<DeviceFigures, PerfLevel> devices[] = {
      {{0.5f, 8, 2600, 6000}, PerfLevel::Good},    {{0.1f, 8, 2600, 6000}, PerfLevel::Average},
      {{-1, 8, 2600, 6000}, PerfLevel::Average},   {{0.5f, 7, 2600, 6000}, PerfLevel::Average},
      {{0.5f, 8, 2599, 6000}, PerfLevel::Average}, {{0.5f, 8, 2600, 5999}, PerfLevel::Average}};
  for (const auto& [figures, level] : devices) EXPECT_EQ(figures.Level(), level);
  // The number before the comma decides, with separate limits for iPhone and iPad: 10 is Average
  // for both 10,3 and 9,1 is Poor for one but Average for the other. Other names have no level.
  const std::pair<const char*, std::optional<PerfLevel>> models[] = {
      {"iPhone12,1", PerfLevel::Good}, {"iPhone10,3", PerfLevel::Average}, {"iPhone9,1", PerfLevel::Poor},
      {"iPad7,5", PerfLevel::Poor},    {"iPad9,1", PerfLevel::Average},    {"iPad11,3", PerfLevel::Good},
      {"iPod9,1", std::nullopt},       {"Linux x86_64", std::nullopt}};
  for (const auto& [model, level] : models) EXPECT_EQ(IOSPerf::LevelOf(model), level) << model;
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
