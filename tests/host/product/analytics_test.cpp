/*
 * Checks what the analytics facades hand to the shell and what testers see on screen. A test calls
 * a facade, the fixture records the shell calls as JSON lines, and Sent() folds each line to a
 * name and its arguments. Reading the calls also empties the list, so one expectation covers
 * everything since the previous read. The last test reads console lines instead, and needs the
 * startup system to have finished before reports appear there.
 */
#include "host/product/analytics/analytics.h"

#include "host/base/startup/app_startup_system.h"
#include "host/product/analytics/analytics_monitor.h"
#include "host/product/product_app.h"
#include "host/product/startup/product_global.h"

namespace Lumora::Nimbra::Product {
namespace {

class AnalyticsTest : public ProductApp {
 protected:
  /// "name[arguments]" and "path{payload}".
  Lines Sent() {
    Lines sent;
    for (const std::string& call : Calls()) {
      // In {"call":"recordEvent","arguments":["a"]} the first colon is at 7, so the name starts at
      // 9, behind the quote. The values start after the next colon, and dropping the last
      // character removes the outer brace, which leaves recordEvent["a"].
      const size_t name = call.find(':') + 2, end = call.find('"', name), values = call.find(':', end) + 1;
      sent.push_back(call.substr(name, end - name) + call.substr(values, call.size() - values - 1));
    }
    return sent;
  }
};

TEST_F(AnalyticsTest, TalvaneSendsWhatIsThere) {
  const auto talvane = Analytics::Talvane();
  talvane->Event("NIMBRA_STARTUP", "30");
  // A null after the first argument ends the list, so "c" is lost here, while a null in first
  // place is sent as null.
  talvane->Event("a", nullptr, "c");
  talvane->Event(nullptr, "b");
  // An empty text is a value, not an end: it is sent and "c" still follows.
  talvane->StartEvent("a", "", "c");
  talvane->EndEvent("a");
  // An end event with more values takes another route, a path with a payload. Its keys count
  // positions, so the empty second value leaves a gap between var1 and var3.
  talvane->EndEvent("x", "", "z");
  talvane->StartTrackMapAnd("id", "{\n}");
  // The value goes before the JSON in the call, although it comes last here.
  talvane->StartTrackMapAnd("id", "{}", "v");
  EXPECT_THAT(Sent(), ElementsAre(R"(recordEvent["NIMBRA_STARTUP","30"])", R"(recordEvent["a"])",
                                  R"(recordEvent[null,"b"])", R"(startEvent["a","","c"])", R"(endEvent["a"])",
                                  R"(analysis/talvaneEndEventAction{"var1":"x","var3":"z"})",
                                  R"(startTrackMap["id","{\n}"])", R"(startTrackMap["id","v","{}"])"));
}

TEST_F(AnalyticsTest, ThePageIsReportedAgainWhenTheAppComesBack) {
  Analytics::Talvane()->ActivateView("Home");
  Analytics::Talvane()->ActivateView("Home", "Button");
  // Pausing sends nothing. Coming back repeats the page alone, without the button.
  Frame::Pause(true);
  Frame::Pause(false);
  EXPECT_THAT(Sent(), ElementsAre(R"(viewActivating["Home"])", R"(viewActivating["Home","Button"])",
                                  R"(viewActivating["Home"])"));
  EXPECT_EQ(Analytics::Monitor()->Owner(), ProductGlobal::RootObject());
}

TEST_F(AnalyticsTest, OrvaneRecordsNamedValues) {
  const auto orvane = Analytics::Orvane();
  // A blank event name sends nothing at all.
  orvane->Record("  ");
  // Null and empty values are left out of the payload instead of being sent as empty fields.
  orvane->Record("e", nullptr, "", "p");
  const Dictionary<Text, Value> map{{"a", 1}, {"b", "x"}};
  orvane->Record("e", map, "s", "p", "r");
  EXPECT_THAT(Sent(), ElementsAre(R"(analysis/orvaneRecordEvent{"eventName":"e","pageCode":"p"})",
                                  R"(analysis/orvaneRecordEvent{"eventName":"e","customMap":{"a":1,"b":"x"},)"
                                  R"("sectionCode":"s","pageCode":"p","areaCode":"r"})"));
  EXPECT_EQ(orvane->GetAnalyticsString(map), "a=1;b=x");
  EXPECT_EQ(orvane->GetAnalyticsString(nullptr), nullptr);
}

TEST_F(AnalyticsTest, UmengAndUGameKeepTheTypes) {
  const auto umeng = Analytics::Umeng();
  umeng->Event("click", true);
  umeng->Event("click", "a");
  umeng->Event("click", "a", "b");
  // A map is sent as one call per entry: a pair with a value looks like Event("click", "a", "b"),
  // and one with a null value like Event("click", "c").
  umeng->Event("click", std::make_shared<Dictionary<Text, Text>>(Dictionary<Text, Text>{{"a", "b"}, {"c", nullptr}}));
  umeng->EventBegin("click", "", "v");
  // Without a label the call carries the text "null", not a JSON null.
  umeng->EventDuration("play", 1500);
  umeng->PageEnd("home");
  EXPECT_THROW(umeng->Event("click", UmengAnalytics::Pairs()), ArgumentNullException);
  const auto game = Analytics::UGame();
  // The shell takes the source last, so 6, source, 60 becomes 6.0, 60.0, 2.
  game->Pay(6, UGameAnalytics::UGamePaySource::支付宝, 60);
  game->Bonus("sword", 1, 0.5f, 2);
  EXPECT_THAT(Sent(), ElementsAre(R"(sendEventUMeng["a8affc088cbca89fa20dbd98c91362e4"])",
                                  R"(sendEventUMeng["click","a",false])", R"(sendEventWithMap["click","a","b",false])",
                                  R"(sendEventWithMap["click","a","b",false])", R"(sendEventUMeng["click","c",false])",
                                  R"(onEventBegin["click","","v"])", R"(sendDurationUMeng["play","null",1500])",
                                  R"(endPage["home"])", "ugPay[6.0,60.0,2]", R"(ugBonus["sword",1,0.5,2])"));
  Tell("refuse business/getAge4Umeng");
  EXPECT_EQ(umeng->GetAgeString(), "无法获取年龄");
}

TEST_F(AnalyticsTest, TestersSeeTheReportsOnceTheAppHasStarted) {
  const auto shown = [&] {
    Lines lines;
    for (const std::string& line : console.Take()) {
      if (line.starts_with("Info: On screen: ")) lines.push_back(line.substr(17));
    }
    return lines;
  };
  Analytics::Talvane()->Event("early");
  EXPECT_THAT(shown(), IsEmpty());
  Corla::AppStartupSystem::StartProcess();
  // Startup needs both posted work and passing frames. The limit of 1000 rounds, 100 seconds of
  // frame time, keeps a startup that never finishes from hanging the test.
  for (int i = 0; i < 1000 && Corla::AppStartupSystem::State() != Corla::AppStartupSystem::StateValue::Started; ++i) {
    MainThread::WaitForPost(0.01);
    Frame::Step(0.1f);
  }
  // Drops what startup itself put on screen.
  shown();
  Analytics::Talvane()->Event("NIMBRA_STARTUP", "30");
  // Line breaks are taken out for the display only; the call to the shell keeps them.
  Analytics::Talvane()->StartTrackMapAnd("id", "{\r\n}", "v");
  Analytics::Umeng()->Event("click", "a", "b");
  Analytics::Umeng()->EventBegin("click", "", "v");
  Analytics::Umeng()->EventDuration("play", 1500);
  Analytics::UGame()->Pay(6, 2, 60.5f);
  Analytics::UGame()->Bonus(0.25f, 1);
  EXPECT_THAT(shown(), ElementsAre("经分事件：NIMBRA_STARTUP, 30", "流量统计：id, value：v, json：{}",
                                   "UM事件：click: a, b", "UM开始事件：click, v", "UM事件时长：play - 1500ms",
                                   "UG支付：6，源：2，数额：60.5", "UG奖励金币：0.25， 源：1"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
