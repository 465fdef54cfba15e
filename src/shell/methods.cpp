/*
 * Holds the tables of methods that the app can call by name, with the functions that answer them.
 * A caller picks the entry whose name and parameter letters fit, then calls its `answer`; an entry
 * without one accepts the call and does nothing. Results that a device would give later are sent
 * by timers, and actions for the UI thread wait in a queue that one worker at a time empties.
 */
#include "shell/methods.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <mutex>
#include <random>

#include "engine/application/app.h"
#include "engine/application/hardware.h"
#include "engine/application/preferences.h"
#include "engine/content/built_in.h"
#include "engine/content/data_asset.h"
#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/tasks/workers.h"
#include "shell/app_messages.h"
#include "shell/json.h"
#include "shell/machine.h"
#include "shell/screens.h"

namespace Shell {

using namespace Engine;

namespace {

using Arguments = std::span<const Value>;

constexpr double kSplashSeconds = 1;
constexpr double kTimeToAnswer = 2.5;  // in seconds
constexpr float kScreenInches = 15;
constexpr int32_t kGranted = 0;
constexpr int32_t kSystemLevel = 30;
constexpr int32_t kNobodyToShareWith = 404;

// Only a text may be absent. Types must match exactly: an int32_t doesn't fit 'f'. An unknown
// letter fits nothing, so a mistake in a table makes its method impossible to call.
bool Fits(char kind, const Value& argument) {
  switch (kind) {
    case 't': return !argument || argument.Is<Text>();
    case 'i': return argument.Is<int32_t>();
    case 'f': return argument.Is<float>();
    case 'b': return argument.Is<bool>();
    case 'l': return argument.Is<Array<Text>>();
    case 'a': return argument.Is<Action<>>();
    case 'o': return argument.Is<std::shared_ptr<NativeListener>>();
    default: return false;
  }
}

std::string TimeKey(const Value& key) { return "shell.showTime." + key.As<Text>(); }

// Made at the first call and then kept in the preferences, so later runs give the same one. Each
// half is padded to 8 digits, 0x2a as "0000002a", which makes 16 in all.
Value NewId() {
  Text id = Preferences::GetText("shell.id");
  if (!id.IsEmpty()) return id;
  std::random_device random;
  id = fmt::format("{:08x}{:08x}", random(), random());
  Preferences::SetText("shell.id", id);
  return id;
}

Value Nothing(Arguments) { return ""; }
Value No(Arguments) { return false; }

/// Actions for the thread that a device draws its screens on. They run one after another, on a worker: the app's code may
/// take long, and time-outs mustn't wait for it.
struct UiActions {
  std::mutex mutex;
  // An action stays at the front until it has ended, so a queue that isn't empty means that a
  // worker is busy with it.
  std::deque<Action<>> waiting;  // the first one is running
};
UiActions& Ui() {
  // Never destroyed, because a worker may still use the mutex while the process ends.
  static auto& actions = *new UiActions();
  return actions;
}

void RunUiActions() {
  std::unique_lock lock(Ui().mutex);
  while (!Ui().waiting.empty()) {
    const Action<> action = Ui().waiting.front();
    // The action runs without the lock. It may call `RunOnUiThread` itself, which would otherwise
    // wait forever for this thread.
    lock.unlock();
    GuardedWork(action);
    lock.lock();
    // Only after the action has ended: an empty queue would let the next caller start a second
    // worker, and two actions could run at once.
    Ui().waiting.pop_front();
  }
}

void RunOnUiThread(Action<> action) {
  const std::lock_guard lock(Ui().mutex);
  Ui().waiting.push_back(std::move(action));
  // A size of 1 means that the queue was empty and nobody works on it. When B comes while A runs,
  // the size is 2, and the loop that runs A takes B next.
  if (Ui().waiting.size() == 1) Workers::Post(&RunUiActions);
}

Value Quit(Arguments) {
  App::Quit();
  return {};
}

/// The app package has the question in many languages.
Text QuestionBeforeQuitting() {
  const auto file = BuiltIn::Load<TextAsset>("android_escape_toast");
  const Json texts = file ? Parse(file->GetText()) : Json::object();
  // The user's language first, then English, then an empty text.
  return texts.value(Machine::Language().String(), texts.value("en", ""));
}

/// A child may have touched the back key by mistake, so only a second press in time ends the app.
Value AskToQuit(Arguments arguments) {
  // Starts far enough back that a press at time 0 still asks: 0 - (-2.5) isn't less than 2.5.
  static std::atomic<double> lastAsked = -kTimeToAnswer;
  const double now = Clock::Seconds();
  // `exchange` stores this press and gives the one before in a single step, so each press starts
  // the time again. Presses at 10 and 12 seconds quit; presses at 10 and 13 ask twice.
  if (now - lastAsked.exchange(now) < kTimeToAnswer) return Quit(arguments);
  Screens::ShowToast(QuestionBeforeQuitting());
  return {};
}

// There is no player, so the app is told of the end shortly after the call has returned.
Value EndMovie(Arguments) {
  AppMessages::SendAfter(AppMessages::kMoment, "PLAY_MOVIE_CALLBACK", "0");
  return {};
}

// A name may stand here several times with different letters, as "recordEvent" does. The answers
// are plain function pointers, so their lambdas can't capture anything.
constexpr Method kPlatformMethods[] = {
    // The splash, and the home page around the app.
    {"startSplash", "",
     [](Arguments) -> Value {
       // The splash stays until the app calls "intoGame"; the message only tells it that the time
       // is over.
       Screens::ShowSplash();
       AppMessages::SendAfter(kSplashSeconds, "END_SPLASH");
       return {};
     }},
    {"intoGame", "",
     [](Arguments) -> Value {
       Screens::HideSplash();
       return {};
     }},
    {"initHomePage", ""},
    {"goBackToHomePage", ""},
    {"showExitGameDialog", "", AskToQuit},
    {"showVerify", "it",
     [](Arguments) -> Value {
       Screens::AskParent();
       return {};
     }},
    {"showParentCenter", ""},
    {"showRest", ""},
    {"showToast", "t",
     [](Arguments arguments) -> Value {
       Screens::ShowToast(arguments[0].As<Text>());
       return {};
     }},

    // The device and its user.
    {"getLanguage", "", [](Arguments) -> Value { return Machine::Language(); }},
    {"getAppConfig", "", [](Arguments) -> Value { return TextOf({{"isDebug", App::IsDebugBuild()}}); }},
    {"getDeviceModel", "", [](Arguments) -> Value { return Hardware::Model(); }},
    {"getScreenSizeOfDevice", "", [](Arguments) -> Value { return kScreenInches; }},
    {"getSDTotalSize", "", [](Arguments) -> Value { return Machine::TotalSize(); }},
    {"getAndroidID", "", [](Arguments) { return NewId(); }},
    {"getAge4Umeng", "", Nothing},
    {"getAppAge", "", Nothing},
    {"showUpdateBabyInfoDialog", "", Nothing},
    {"accountSignIn", ""},
    {"accountSignOut", ""},
    {"writeShowTime", "ttt",
     [](Arguments arguments) -> Value {
       // `JsonOf` turns an absent text into null. The times "5" and "2" are stored as
       // {"updateTime":"5","showNum":"2"}, and "getShowTime" gives that text back under the same
       // key.
       const Json time{{"updateTime", JsonOf(arguments[1])}, {"showNum", JsonOf(arguments[2])}};
       Preferences::SetText(TimeKey(arguments[0]), TextOf(time));
       return {};
     }},
    {"getShowTime", "t", [](Arguments arguments) -> Value { return Preferences::GetText(TimeKey(arguments[0])); }},

    // Ads, of which there are none: their switches are off.
    {"getStringForKey", "t",
     [](Arguments arguments) -> Value { return arguments[0].As<Text>() == "welcome_re_state" ? "" : "0"; }},
    {"addAd", "i"},
    {"removeAd", ""},
    {"showNative", ""},
    {"getADData", "t", Nothing},
    {"requestAdList", "t"},
    {"requestParentCenterAd", ""},
    {"handleLocalData", "t"},
    {"getDefaultData", "t", Nothing},
    {"getBoxChannelData", "", Nothing},

    // Other apps, shops and players, of which there are none either.
    {"dlApk", "tttb"},
    {"getApkDlProgress", "tt", Nothing},
    {"existsApk", "t", No},
    {"checkDownloadMarket", "", No},
    {"isUpdate", "", No},
    {"launchLumoraUpdate", ""},
    {"isOpenLocalBox", "", No},
    {"openLocalBox", ""},
    {"openWebNavigator", "ti"},
    {"joinQQGroup", ""},
    {"giveMePraise", "t"},
    {"playLocalVideo", "t", EndMovie},
    {"playBoxMovie", "t", EndMovie},
    {"directShare", "ttttio",
     [](Arguments arguments) -> Value {
       // The timer keeps its own share of the listener, which must outlive this call. When it
       // fires, it only queues the call, so a slow listener holds up the UI actions and not the
       // timers.
       auto listener = arguments[5].As<std::shared_ptr<NativeListener>>();
       Timers::Start(AppMessages::kMoment, [listener, platform = arguments[4]] {
         RunOnUiThread([listener, platform] {
           listener->Call("onShare", {platform, kNobodyToShareWith, "There is no app to share with."});
         });
       });
       return {};
     }},

    // Statistics, which go nowhere.
    {"recordEvent", "t"},
    {"recordEvent", "tt"},
    {"recordEvent", "ttt"},
    {"recordEvent", "tttt"},
    {"startEvent", "t"},
    {"startEvent", "tt"},
    {"startEvent", "ttt"},
    {"endEvent", "t"},
    {"startTrackMap", "tt"},
    {"startTrackMap", "ttt"},
    {"viewActivating", "t"},
    {"viewActivating", "tt"},
    {"sendEventUMeng", "t"},
    {"sendEventUMeng", "ttb"},
    {"sendEventWithMap", "tttb"},
    {"onEventBegin", "ttt"},
    {"onEventEnd", "ttt"},
    {"sendDurationUMeng", "tti"},
    {"beginPage", "t"},
    {"endPage", "t"},
    {"ugPay", "ffi"},
    {"ugBuy", "tif"},
    {"ugUse", "tif"},
    {"ugStartLevel", "t"},
    {"ugFinishLevel", "t"},
    {"ugFailLevel", "t"},
    {"ugSetPlayerLevel", "i"},
    {"ugBonus", "fi"},
    {"ugBonus", "tifi"},
};

// Methods of the activity object. Starting another activity throws, so the app learns at once that
// nothing can take the request.
constexpr Method kActivityMethods[] = {
    {"startActivity", "t",
     [](Arguments arguments) -> Value {
       throw NativeException("Nothing on this device offers " + arguments[0].As<Text>());
     }},
    {"startActivityForResult", "ti",
     [](Arguments arguments) -> Value {
       throw NativeException("Nothing on this device offers " + arguments[0].As<Text>());
     }},
    {"onBackPressed", "", Quit},
    {"runOnUiThread", "a",
     [](Arguments arguments) -> Value {
       // Only queues the action, so the call returns without waiting for it to end.
       RunOnUiThread(arguments[0].As<Action<>>());
       return {};
     }},
    {"checkSelfPermission", "t", [](Arguments) -> Value { return kGranted; }},
    {"requestPermissions", "li"},
    {"shouldShowRequestPermissionRationale", "t", No},
    {"getSystemLevel", "", [](Arguments) -> Value { return kSystemLevel; }},
    {"getMetaData", "", [](Arguments) { return ValueOf(Json::object()); }},
};

}  // namespace

// `equal` also compares the lengths, so a missing or an extra argument doesn't fit. "tti" takes a
// text, an absent text and a number.
bool Method::Takes(Arguments arguments) const { return std::ranges::equal(parameters, arguments, Fits); }

// The tables last as long as the program, so the spans may be kept.
std::span<const Method> PlatformMethods() { return kPlatformMethods; }
std::span<const Method> ActivityMethods() { return kActivityMethods; }

}  // namespace Shell
