/*
 * Checks how an offered sub-app is compared with the record of what is installed, and how catalogs
 * are stored. The comparison yields the resources to download and, unless told just to list them,
 * also writes them into the installed record, so that the same question then yields nothing.
 * Segments are found by keys such as "zh[s$bonus]", made of a language, a type and a name. The
 * tests tell resources apart by their short hashes.
 */
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/sub_apps.h"

namespace App::Main {
namespace {

// Each hash hints at its part: "z2" is the zh resource, "b2" the segment bonus. The name _segment
// marks what belongs to all segments of a language, or of every language under "default".
constexpr const char* kOffered = R"({
  "Id": "s1", "VersionCode": "1.2.0",
  "DefaultResource": {"FileHash": "d2", "FileSize": 10, "DownloadUrls": ["u"]},
  "CodeResource": {"FileHash": "c1", "FileSize": 5, "DownloadUrls": ["u"]},
  "LangResources": [{"Key": "en", "FileHash": "e2", "FileSize": 3, "DownloadUrls": ["u"]},
                    {"Key": "zh", "FileHash": "z2", "FileSize": 4, "DownloadUrls": ["u"]}],
  "SegmentResources": [{"Key": "default[s$_segment]", "FileHash": "all", "FileSize": 1, "DownloadUrls": ["u"]},
                       {"Key": "en[s$_segment]", "FileHash": "all-en", "FileSize": 1, "DownloadUrls": ["u"]},
                       {"Key": "zh[s$bonus]", "FileHash": "b2", "FileSize": 1, "DownloadUrls": ["u"]},
                       {"Key": "zh[s$other]", "FileHash": "o1", "FileSize": 1, "DownloadUrls": ["u"]}]})";

SubAppModelPtr Record(const char* json) { return LMJson::Deserialize(json)->To<SubAppModelPtr>(); }

std::vector<std::string> HashesOf(const auto& resources) {
  std::vector<std::string> hashes;
  for (const auto& resource : resources) hashes.push_back(resource->FileHash.String());
  return hashes;
}

struct DataModelTest : SubAppTest {};

// The language picks z2 and leaves out e2, but with segments included those of other languages
// come too, such as "all-en". Hashes are compared with regard to case, so "C1" counts as changed
// against "c1". A null list is taken as an empty one.
TEST_F(DataModelTest, ListsWhatIsMissingOrChanged) {
  struct Case {
    const char* installed;
    bool includesSegments;
    std::vector<std::string> hashes;
  };
  const Case cases[] = {
      {"{}", false, {"d2", "c1", "z2"}},
      {"{}", true, {"d2", "c1", "z2", "all", "all-en", "b2", "o1"}},
      {R"({"DefaultResource": {"FileHash": "d1"}, "CodeResource": {"FileHash": "c1"}})", false, {"d2", "z2"}},
      {R"({"DefaultResource": {"FileHash": "d2"}, "CodeResource": {"FileHash": "C1"},
           "LangResources": [{"Key": "zh", "FileHash": "z2"}]})",
       false,
       {"c1"}},
      {R"({"LangResources": null, "SegmentResources": null})", false, {"d2", "c1", "z2"}},
  };
  for (const Case& c : cases) {
    const auto installed = Record(c.installed);
    const Text before = LMJson::Serialize(Value(installed));
    const auto offered = Record(kOffered);
    // The last argument asks for a list only, so the installed record must read the same
    // afterwards. The call without it updates the record, and the final query finds nothing left
    // to fetch.
    EXPECT_EQ(HashesOf(offered->GetDownloadFiles("zh", installed, c.includesSegments, true)), c.hashes) << c.installed;
    EXPECT_EQ(LMJson::Serialize(Value(installed)), before);
    offered->GetDownloadFiles("zh", installed, c.includesSegments);
    EXPECT_THAT(offered->GetDownloadFiles("zh", installed, c.includesSegments, true), IsEmpty()) << c.installed;
  }
}

TEST_F(DataModelTest, NeverListsWhatCantBeDownloaded) {
  for (const char* change : {R"("FileSize": 10)", R"("FileHash": "d2")", R"("DownloadUrls": ["u"])"}) {
    std::string json = kOffered;
    // Takes one field from the default resource, the first place where each text occurs. This
    // leaves a stray comma, as in "FileHash": "d2", , "DownloadUrls", which the JSON reader has to
    // accept.
    json.erase(json.find(change), std::strlen(change));
    EXPECT_EQ(HashesOf(Record(json.c_str())->GetDownloadFiles("zh", Record("{}"), false, true)),
              (std::vector<std::string>{"c1", "z2"}))
        << change;
  }
}

TEST_F(DataModelTest, KeepsOtherLanguagesInTheRecord) {
  const auto installed = Record(R"({"Id": "s1", "VersionCode": "0.9", "LangResources": [
      {"Key": "en", "FileHash": "e1"}, {"Key": "zh", "FileHash": "z1"}]})");
  // Replaces z1 by z2 in its place and leaves e1 alone. The version stays at 0.9, although 1.2.0
  // is offered: listing files does not finish an update.
  Record(kOffered)->GetDownloadFiles("zh", installed, false);
  EXPECT_THAT(HashesOf(installed->LangResources), ElementsAre("e1", "z2"));
  EXPECT_EQ(installed->VersionCode, "0.9");
}

TEST_F(DataModelTest, ASegmentComesWithWhatBelongsToAll) {
  const auto offered = Record(kOffered);
  const auto installed = Record(R"({"SegmentResources": [{"Key": "zh[s$bonus]", "FileHash": "b1"}]})");
  // Bonus needs its own b2 and the common "all", but neither "all-en" nor the other segment. With
  // a blank language just the common part remains, and an unknown name yields nothing, not even
  // that part.
  EXPECT_THAT(HashesOf(offered->GetSegmentFiles("bonus", installed, "zh", true, true)), ElementsAre("all", "b2"));
  EXPECT_THAT(HashesOf(offered->GetSegmentFiles("bonus", installed, " ", false, true)), ElementsAre("all"));
  EXPECT_THAT(offered->GetSegmentFiles("unknown", installed, "zh", true, true), IsEmpty());
  offered->GetSegmentFiles("bonus", installed, "zh");
  // b2 has taken the place of b1, and "all" is added behind it.
  EXPECT_THAT(HashesOf(installed->SegmentResources), ElementsAre("b2", "all"));

  // The first entry is recorded as it is listed, so its double no longer counts as missing.
  const auto twice =
      Record(R"({"SegmentResources": [{"Key": "zh[s$x]", "FileHash": "a"}, {"Key": "zh[s$x]", "FileHash": "a"}]})");
  EXPECT_THAT(HashesOf(twice->GetSegmentFiles("x", Record("{}"), "zh")), ElementsAre("a"));
}

TEST_F(DataModelTest, ReadsSegmentKeys) {
  struct Case {
    const char *key, *language, *type, *name;
  };
  // The language has at least one character and ends at the first "[" after that: "a[b[s$x]" gives
  // "a" and "b[s", while "[[s$x]" gives "[". A "$" may stand in the language but not in the name,
  // and the last "]" closes the key. If a part is empty or lacking, all three are null.
  const Case cases[] = {
      {"zh[s$bonus]", "zh", "s", "bonus"},
      {"a[b[s$x]", "a", "b[s", "x"},
      {"a$b[s$x]", "a$b", "s", "x"},
      {"[[s$x]", "[", "s", "x"},
      {"zh[s$x]]", "zh", "s", "x]"},
      {"[s$x]", nullptr, nullptr, nullptr},
      {"zh[s$]", nullptr, nullptr, nullptr},
      {"zh[$x]", nullptr, nullptr, nullptr},
      {"zh[s$a$b]", nullptr, nullptr, nullptr},
      {"zh[s$x", nullptr, nullptr, nullptr},
      {"zh", nullptr, nullptr, nullptr},
      {"]", nullptr, nullptr, nullptr},
      {"$]", nullptr, nullptr, nullptr},
  };
  for (const Case& c : cases) {
    const auto section = SubAppDataHelper::GetSegmentInfo(c.key);
    EXPECT_EQ(section.Lang, c.language) << c.key;
    EXPECT_EQ(section.SectionType, c.type) << c.key;
    EXPECT_EQ(section.SectionName, c.name) << c.key;
  }
  EXPECT_TRUE(SubAppDataHelper::MatchSectionName("zh[s$x]", "s", "x"));
  EXPECT_FALSE(SubAppDataHelper::MatchSectionName("zh[t$x]", "s", "x"));
  // An unreadable key gives null for type and name, which a plain comparison would find equal to
  // the nulls passed here.
  EXPECT_FALSE(SubAppDataHelper::MatchSectionName("zh", nullptr, nullptr));
}

TEST_F(DataModelTest, TellsItsSizeInTheDevicesLanguage) {
  device->language = "EN";
  // 10 for the default resource and 3 for en, found in spite of the capitals. The 5 of the code is
  // not added here, yet it is the total for the last record, which has nothing else.
  EXPECT_EQ(Record(kOffered)->GetSizeTotal(), 13);
  device->language = "fr";
  EXPECT_EQ(Record(kOffered)->GetSizeTotal(), 10);
  EXPECT_EQ(Record(R"({"CodeResource": {"FileSize": 5}, "LangResources": null})")->GetSizeTotal(), 5);
}

TEST_F(DataModelTest, ServerCatalogStaysUntilTheNextHasCome) {
  const auto catalog = std::make_shared<Model>();
  catalog->SubApps = {Record(kOffered)};
  const Text path = At("subapp/server.dat");
  SubAppDataHelper::SaveServerData(Value(catalog));
  EXPECT_EQ(Content(path), LMJson::Serialize(Value(catalog)));
  EXPECT_EQ(SubAppDataHelper::LoadServerData<Model>()->SubApps[0]->CodeResource->FileHash, "c1");

  // Nothing, blanks, JSON that breaks off and a list of the wrong type: loading must survive each
  // and give no sub-apps.
  for (const char* broken : {"", "  ", "{\"SubApps\"", "{\"SubApps\": 3}"}) {
    Put(path, broken);
    const auto loaded = SubAppDataHelper::LoadServerData<Model>();
    EXPECT_TRUE(!loaded || !loaded->SubApps) << broken;
  }
  SubAppDataHelper::SaveServerData(Value(catalog));
  device->language = "en";  // without a network, no other catalog will come
  EXPECT_TRUE(SubAppDataHelper::LoadServerData<Model>());
}

}  // namespace
}  // namespace App::Main
