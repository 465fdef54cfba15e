#include "host/lifecycle/sub_app_version_info.h"

#include <gmock/gmock.h>

#include "host/base/json/lm_json.h"

using namespace Engine;
using namespace ::App::Main;
using Lumora::Corla::LMJson;
using testing::EndsWith;
using testing::ThrowsMessage;

namespace {
SubAppVersionInfoPtr Version(const Text& version, const Text& revision = nullptr) {
  return std::make_shared<SubAppVersionInfo>(version, revision);
}
}  // namespace

TEST(SubAppVersionInfoTest, ReadsWhatIsThereAndWritesBoth) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"version":"1.2.3","revision":"20"})", "1.2.3 (20)"},
      {R"({"version":2.1})", "2.1 (0)"},
      {R"({"version":"","revision":7})", "0.0.0 (7)"},
      {R"({"version":null})", "0.0.0 (0)"},
      {R"(["1.2.3"])", "0.0.0 (0)"},
      {"", "0.0.0 (0)"},
  };
  for (const auto& [json, text] : cases) {
    EXPECT_EQ(SubAppVersionInfo::FromJson(LMJson::Deserialize(json))->ToString(), text) << json;
  }
  EXPECT_EQ(Version("1.2", "3")->ToJson(), R"({"version":"1.2","revision":"3"})");
}

TEST(SubAppVersionInfoTest, ComparesNumbersNotTexts) {
  struct Case {
    const char *version, *revision, *otherVersion, *otherRevision;
    bool isGreater, isGreaterWithRevision;
  };
  const Case cases[] = {
      {"1.10", "0", "1.9", "0", true, true},
      {"1.2", "0", "1.2.0", "0", false, false},
      {"1.2.0", "0", "1.2", "0", true, true},
      {"1.2.0", "5", "1.2.0", "9", false, false},
      {"1.2.0", "10", "1.2.0", "9", false, true},
      {"1.2.0", "x", "1.2.0", "-1", false, true},
      {"2147483647.0", "0", "1.0.0.1", "0", true, true},
      {" 1.2.1\n", "0", "1.2.0", "0", true, true},
  };
  for (const Case& c : cases) {
    const auto other = Version(c.otherVersion, c.otherRevision);
    EXPECT_EQ(Version(c.version, c.revision)->GreaterThan(other), c.isGreater) << c.version << c.revision;
    EXPECT_EQ(Version(c.version, c.revision)->GreaterThan(other, true), c.isGreaterWithRevision)
        << c.version << c.revision;
  }
  EXPECT_TRUE(Version("0.0")->GreaterThan(nullptr));
}

TEST(SubAppVersionInfoTest, NamesBothVersionsWhenOneIsNone) {
  for (const char* wrong : {"abc", "1", "1.", ".1", "1.2.3.4.5", "1.-2", "1.+2", "1. 2", " ", "1.2147483648"}) {
    EXPECT_THAT([&] { Version(wrong)->GreaterThan(Version("1.0")); },
                ThrowsMessage<FormatException>(EndsWith(fmt::format("版本号错误! a: {}, b:1.0", wrong))));
  }
  EXPECT_FALSE(Version("abc")->GreaterThan(Version("abc")));
}
