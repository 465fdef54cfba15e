/*
 * Maps each path of the app's URLs to a function of its JSON payload. What the function returns
 * becomes the data of a successful reply, and an `Exception` that it throws becomes a refusal with
 * its message. A path without a function succeeds with no data.
 */
#include "shell/paths.h"

#include <algorithm>

#include "engine/application/app.h"
#include "shell/app_messages.h"
#include "shell/key_chain.h"
#include "shell/machine.h"
#include "shell/screens.h"
#include "shell/server_requests.h"

namespace Shell {

using namespace Engine;

namespace {

// Turns an empty text into a refusal, so the app can tell "unknown" from a real answer. With the
// locale "C" there is no country, and "base/getCountry" fails.
Json OrRefuse(const Text& text) {
  if (text.IsEmpty()) throw InvalidOperationException("The device doesn't know.");
  return text.String();
}

// A successful reply with the data "false", which isn't the same as a refusal.
Json No(const Json&) { return false; }

constexpr Path kPaths[] = {
    {"base/getRequest",
     [](const Json& payload) -> Json {
       ServerRequests::Send(HttpMethod::Get, payload);
       return nullptr;
     }},
    {"base/postRequest",
     [](const Json& payload) -> Json {
       ServerRequests::Send(HttpMethod::Post, payload);
       return nullptr;
     }},
    {"base/setKeyChain",
     [](const Json& payload) -> Json {
       // Both texts are read before `Set` runs, so a payload that lacks one is refused and changes
       // nothing.
       KeyChain::Set(TextIn(payload, "key"), TextIn(payload, "value"));
       return nullptr;
     }},
    {"base/getKeyChain",
     [](const Json& payload) -> Json {
       const Text value = KeyChain::Get(TextIn(payload, "key"));
       // A key that isn't there is no failure: null gives a successful reply with empty data.
       return value == nullptr ? Json() : Json(value.String());
     }},
    {"base/deleteKeyChain",
     [](const Json& payload) -> Json {
       KeyChain::Delete(TextIn(payload, "key"));
       return nullptr;
     }},

    {"base/getCountry", [](const Json&) { return OrRefuse(Machine::Country()); }},
    {"base/getFrameworkCode", [](const Json&) -> Json { return "1"; }},
    {"base/getSDTotalSize", [](const Json&) { return OrRefuse(Machine::TotalSize()); }},
    {"util/getSDAvailableSizeByte", [](const Json&) -> Json { return Machine::FreeBytes(); }},
    {"util/needLimitMemoryUsage", [](const Json&) -> Json { return Machine::IsShortOfMemory(); }},
    {"util/supportBundle", No},
    {"base/isInternationalApp", No},
    {"business/isDomesticChannelInternationalApp", No},
    {"business/getAge4Umeng", [](const Json&) { return OrRefuse(""); }},
    {"account/isLogin", No},
    {"base/exit",
     [](const Json&) -> Json {
       App::Quit();
       return nullptr;
     }},
    {"util/showToast",
     [](const Json& payload) -> Json {
       Screens::ShowToast(TextIn(payload, "toastStr"));
       return nullptr;
     }},

    {"business/addWelcomeUI"},
    {"business/removeWelcomeUI"},
    {"business/showParentCenter"},
    {"business/showVerify",
     [](const Json&) -> Json {
       Screens::AskParent();
       return nullptr;
     }},
    {"account/showPrivacyAgreement"},
    {"account/showOverseaAgreement"},
    {"video/playMv"},

    {"ad/isInterstitialLoad", No},
    {"ad/showInterstitial", [](const Json&) -> Json { throw InvalidOperationException("There are no ads."); }},
    {"business/isInspireOpen", No},
    {"business/isPlayInspireVideo", No},
    {"business/showInspireVideo",
     [](const Json&) -> Json {
       // Both messages must be scheduled before the throw, which ends the function. The app gets
       // the refusal at once and the two callbacks 0.3 seconds later.
       AppMessages::SendAfter(AppMessages::kMoment, "REWARD_INCENTIVE_VIDEO_BACK", "0");
       AppMessages::SendAfter(AppMessages::kMoment, "REWARD_CALLBACK_CLOSE_NAME", "");
       throw InvalidOperationException("There are no ads.");
     }},
    {"business/allowInspireVideo"},
    {"business/rejectedInspireVideo"},

    {"analysis/talvaneEndEventAction"},
    {"analysis/orvaneRecordEvent"},
    {"analysis/reportException"},
    {"util/setCrashTag"},
};

}  // namespace

const Path* FindPath(std::string_view name) {
  // Compares whole names, with upper and lower case distinct. The pointer leads into the constant
  // table, so it stays valid; an unknown name gives null.
  const auto* found = std::ranges::find(kPaths, name, &Path::name);
  return found == std::end(kPaths) ? nullptr : found;
}

}  // namespace Shell
