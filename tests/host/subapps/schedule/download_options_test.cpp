/*
 * Checks the rules of DownloadOptions: which arguments it refuses, how it orders segments, when
 * two of them ask for the same files, and how it prints itself. The last test covers
 * BasicDownloadableMiddleware, which objects when disk space or network is lacking. Tests that
 * depend on the device install their own TestDevice, and the one that changes the configured name
 * puts the old one back.
 */
#include "host/base/config/corla_cfg.h"
#include "schedule_fixture.h"

namespace App::Main {
namespace {

using testing::ElementsAre;
using Texts = Array<Text>;

// Gives the type and the text of what the work throws, or null if it throws nothing, so that a
// missing exception fails the comparison too.
Text MessageOf(auto work) {
  try {
    work();
    return nullptr;
  } catch (const Exception& error) {
    return error.TypeName() + ": " + error.Message();
  }
}

TEST(Options, SayWhatIsWrongWithThem) {
  EXPECT_THAT(MessageOf([] { DownloadOptions(""); }).String(), testing::HasSubstr("subAppId"));
  EXPECT_THAT(MessageOf([] { DownloadOptions(nullptr); }).String(), testing::HasSubstr("ArgumentNullException"));
  EXPECT_EQ(MessageOf([] { DownloadOptions::ForSegments("a", Texts(size_t{0})); }),
            "System.InvalidOperationException: 当onlySegments==true时，segments应当非空数组！");
  EXPECT_EQ(MessageOf([] { DownloadOptions("a", true, Mode::Manual, true, {"s"}); }),
            "System.InvalidOperationException: "
            "includeAllSegments参数是下载子包时使用的, 当它的值为true时，onlySegments只能为false");
}

TEST(Options, NameTheConfiguredSubApp) {
  ConsoleLines console;  // there is no configuration
  // The reference points into the app's configuration, which outlives the test, so the old value
  // is written back at the end. The id __dev__ is replaced by this name, and with an empty name it
  // fails as an empty id does.
  auto& code = Lumora::Corla::CorlaCfg::App().Raw()["code_name"];
  const auto before = code;
  code = "s7";
  EXPECT_EQ(DownloadOptions("__dev__").SubAppId(), "s7");
  code = "";
  EXPECT_THAT(MessageOf([] { DownloadOptions("__dev__"); }).String(), testing::HasSubstr("subAppId"));
  code = before;
}

TEST(Options, OrderSegmentsAsADictionaryDoes) {
  const Texts segments{"b", "B", "A", "a", "a_1", "a1"};
  const auto options = DownloadOptions::ForSegments("s", segments);
  // Case decides only between equal letters, small before capital, and the underscore comes before
  // digits. By bytes it would be A, B, a, a1, a_1, b.
  EXPECT_THAT(options->Segments().Span(), ElementsAre("a", "A", "a_1", "a1", "b", "B"));
  // The caller's array is sorted too: the options work on the same storage and not on a copy.
  EXPECT_THAT(segments.Span(), ElementsAre("a", "A", "a_1", "a1", "b", "B"));
}

TEST(Options, IncludeEverySegmentByPolicy) {
  const auto options =
      DownloadOptions::ForSubApp("s", true, Mode::Manual, nullptr, nullptr, SegmentsDownloadPolicy::Minimal);
  EXPECT_EQ(options->SegmentsDownloadPolicy(), SegmentsDownloadPolicy::All);
}

DownloadOptionsPtr Chain(std::initializer_list<const char*> ids) {
  DownloadOptionsPtr chain;
  // Goes from the last id to the first, so that each option gets the finished rest as its
  // follower: for "a" and "b", "b" is made first, and "a", which points to it, is returned.
  for (auto id = std::rbegin(ids); id != std::rend(ids); ++id) {
    const auto options = DownloadOptions::ForSubApp(*id);
    options->SetCorrelateOptions(chain);
    chain = options;
  }
  return chain;
}

TEST(Options, MatchByTheFilesThatTheyAskFor) {
  TestDevice::Install()->isDebugBuild = true;  // for readable traces
  const auto plain = DownloadOptions::ForSubApp("s");
  // Mode and tag don't change which files are needed, so this one matches plain in content only.
  // Another language, as in the next one, changes both answers.
  const auto urgent = DownloadOptions::ForSubApp("s", false, Mode::Manual, "tag");
  const auto inEnglish = DownloadOptions::ForSubApp("s", false, Mode::Automatic, nullptr, "en");
  const auto withA = DownloadOptions::ForBoth("s", {"a"});
  const auto withNone = DownloadOptions::ForBoth("s", Texts(size_t{0}));
  const struct {
    DownloadOptionsPtr a, b;
    bool contentMatches, matches;
  } cases[] = {
      {plain, plain, true, true},
      {plain, DownloadOptions::ForSubApp("s"), true, true},
      {plain, urgent, true, false},
      {plain, inEnglish, false, false},
      {plain, nullptr, false, false},
      {withA, DownloadOptions::ForBoth("s", {"a"}), true, true},
      {withA, DownloadOptions::ForBoth("s", {"b"}), false, false},
      {withA, DownloadOptions::ForSegments("s", {"a"}), false, false},
      {withA, plain, false, false},
      {withNone, plain, false, false},
      {Chain({"a", "b"}), Chain({"a", "b"}), true, true},
      {Chain({"a", "b"}), Chain({"a", "c"}), false, false},
      {Chain({"a", "b"}), Chain({"a"}), false, false},
  };
  for (const auto& [a, b, contentMatches, matches] : cases) {
    SCOPED_TRACE(a->ToString() + " " + (b ? b->ToString() : "none"));
    EXPECT_EQ(a->ContentMatches(b), contentMatches);
    EXPECT_EQ(a->Matches(b), matches);
    if (b) EXPECT_EQ(b->ContentMatches(a), contentMatches);
  }
}

TEST(Options, NeverFollowThemselves) {
  const auto chain = Chain({"a", "b"});
  // "b" would lead back to "a", and whoever follows the chain would never come to its end.
  EXPECT_THROW(chain->CorrelateOptions()->SetCorrelateOptions(chain), ArgumentException);
  EXPECT_THROW(chain->SetCorrelateOptions(chain), ArgumentException);
}

TEST(Options, TellAllOfThemselvesInDebugBuilds) {
  const auto device = TestDevice::Install();
  const auto options = DownloadOptions::ForBoth("s", {"b", "a"}, Mode::Manual);
  EXPECT_EQ(options->ToString(), "App.Main.DownloadOptions");
  device->isDebugBuild = true;
  EXPECT_EQ(options->ToString(),
            R"({"SubAppId":"s","OnlySegments":false,"DownloadMode":"Manual","IncludeAllSegments":false,)"
            R"("Segments":"[\"a\",\"b\"]","Tag":null,"OverrideLang":null,"SegmentsDownloadPolicy":0})");
}

TEST(BasicGate, ObjectsToAFullDiskBeforeAMissingNetwork) {
  const auto device = TestDevice::Install();
  BasicDownloadableMiddleware gate;
  EXPECT_EQ(gate.Downloadable(nullptr), nullptr);
  device->network = Sys::NetworkInfoValue::Disconnected;
  EXPECT_THAT(gate.Downloadable(nullptr)->Message().String(), testing::StartsWith("NetworkUnreachable\n"));
  device->hasFreeDiskSpace = [] { return false; };
  EXPECT_THAT(gate.Downloadable(nullptr)->Message().String(), testing::StartsWith("NoStorageSpaceLeft\n"));
}

}  // namespace
}  // namespace App::Main
