/*
 * Checks the rules for a sub-app's folder on the device and its counterpart in the package. Marker
 * files say whether a folder, or a segment in it, is complete; versions, launch options and video
 * paths are then read from there. The package also holds s1, as version 3.0.0, so a test can tell
 * from the version or path which of the two was used.
 */
#include "host/subapps/catalog/segments_download_util.h"
#include "host/subapps/catalog/whereabouts.h"

namespace App::Main {
namespace {

struct FolderTest : SubAppTest {
  FolderTest()
      : SubAppTest({{"assets/corla.cfg", "[app]\n"},
                    {"assets/subapp/s1/app.version.json", R"({"version":"3.0.0"})"},
                    {"assets/subapp/s1/catalog.json", "{}"}}) {}
  const Text folder = At("subapp/s1");
};

TEST_F(FolderTest, IsValidOnlyWithItsMarkerAndAllThatItNeeds) {
  // With true the marker alone decides; with false the files it vouches for must be there as well.
  EXPECT_FALSE(SubAppManageUtil::IsValid(folder, true));
  PutSubApp(folder, "1.2.0", "7");
  EXPECT_TRUE(SubAppManageUtil::IsValid(folder, false));
  EXPECT_EQ(SubAppManageUtil::LoadVersion(folder)->ToString(), "1.2.0 (7)");

  for (const char* needed : {"entries.json", "catalog.json", "hotfix.dll.bytes"}) {
    Files::DeleteFile(folder + "/" + needed);
    EXPECT_TRUE(SubAppManageUtil::IsValid(folder, true));
    EXPECT_FALSE(SubAppManageUtil::IsValid(folder, false)) << needed;
    // LoadVersion falls back to zero when a file is lacking, while LoadVersionQuick still trusts
    // the marker.
    EXPECT_EQ(SubAppManageUtil::LoadVersion(folder)->ToString(), "0.0.0 (0)");
    EXPECT_EQ(SubAppManageUtil::LoadVersionQuick(folder)->ToString(), "1.2.0 (7)");
    // Puts the file back, so that the next round lacks one file and not two.
    Put(folder + "/" + needed);
  }
  SubAppManageUtil::RemoveIntegrityFile(folder);
  EXPECT_FALSE(SubAppManageUtil::IsValid(folder, true));
  EXPECT_EQ(SubAppManageUtil::LoadVersionQuick(folder)->Version(), "0.0.0");
}

TEST_F(FolderTest, OneMarkerStandsForAllSegments) {
  Files::CreateDirectories(folder);
  SubAppManageUtil::WriteIntegrityFile(folder, "bonus");
  EXPECT_THAT(Content(folder + "/.integrity_bonus"), testing::MatchesRegex("....-..-.. ..:..\n"));
  EXPECT_TRUE(SubAppManageUtil::CheckIntegrity(folder, "bonus"));
  EXPECT_FALSE(SubAppManageUtil::CheckIntegrity(folder, "other"));
  // This marker vouches for segments that have none of their own, but not for the sub-app itself,
  // as the last check shows.
  SubAppManageUtil::WriteIntegrityFile(folder, SubAppManageUtil::ALL_SEGMENTS);
  EXPECT_TRUE(SubAppManageUtil::CheckIntegrity(folder, "other"));
  EXPECT_FALSE(SubAppManageUtil::CheckIntegrity(folder));
}

TEST_F(FolderTest, WhatThePackageHoldsIsCompleteAndStays) {
  const Text builtIn = InPackage("subapp/s1");
  EXPECT_TRUE(SubAppManageUtil::CheckIntegrity(builtIn, "bonus"));
  // Neither call may have an effect in the package, which counts as complete without a marker.
  SubAppManageUtil::WriteIntegrityFile(builtIn);
  SubAppManageUtil::RemoveIntegrityFile(builtIn);
  EXPECT_TRUE(SubAppManageUtil::IsValid(builtIn, true));
  EXPECT_EQ(SubAppManageUtil::LoadVersionQuick(builtIn)->Version(), "3.0.0");

  SubAppManageUtil::StreamingAssetDataPath = nullptr;  // as before `CheckInit`
  EXPECT_FALSE(SubAppManageUtil::CheckIntegrity(folder));
}

TEST_F(FolderTest, NamesFromOutsideNeverLeadElsewhere) {
  // Each of these would lead out of the folder or into another one, so making a marker's name from
  // it throws. Dots are refused only as the whole name: "..a" is allowed below.
  for (const char* name : {"..", ".", "a/b", "/a", "a\\b"}) {
    EXPECT_FALSE(SubAppManageUtil::IsSafeName(name)) << name;
    EXPECT_THROW(SubAppManageUtil::GetIntegrityFileName(folder, name), ArgumentException) << name;
  }
  EXPECT_FALSE(SubAppManageUtil::IsSafeName(""));
  // The length is given because the text would otherwise end at the zero character and pass as
  // "a".
  EXPECT_FALSE(SubAppManageUtil::IsSafeName(std::string_view("a\0b", 3)));
  for (const char* name : {"s997.module-user-experience", "..a", "片段"}) {
    EXPECT_TRUE(SubAppManageUtil::IsSafeName(name)) << name;
  }
}

TEST_F(FolderTest, ProjectsOwnLaunchOptionsComeFirst) {
  Whereabouts::Install();
  EXPECT_FALSE(SubAppManageUtil::ReadLaunchOptions(folder));
  Put(folder + "/launchOptions.json", R"({"jitFlags": 1})");
  EXPECT_EQ(SubAppManageUtil::ReadLaunchOptions(folder)->Get("jitFlags")->AsInt(), 1);
  Put(folder + "/launchOptions.x.json", R"({"jitFlags": 2})");
  EXPECT_EQ(SubAppManageUtil::ReadLaunchOptions(folder)->Get("jitFlags")->AsInt(), 2);
  // The project's own file wins even when it is blank: there is no return to the general file with
  // its flags of 1.
  Put(folder + "/launchOptions.x.json", " ");
  EXPECT_FALSE(SubAppManageUtil::ReadLaunchOptions(folder));
}

TEST_F(FolderTest, PolicyMeansTheSegmentsThatTheSubAppLists) {
  const auto manager = Whereabouts::Install();
  // Joins the names with a space after each, so that order and doubles show in the result.
  const auto segmentsOf = [](SegmentsDownloadPolicy policy, bool checkInstall = true) {
    std::string all;
    for (const Text& name : SegmentsDownloadUtil::GetPolicySegmentsComplex("s1", policy, checkInstall))
      all += name + " ";
    return all;
  };
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::All), "");
  Put(folder + "/launchOptions.json", R"({"subAppBaseSegments": ["s1", "", null], "otherBaseSegments": ["s1", "s2"]})");
  // All takes the base list and then the other one. The empty and null names are dropped, but s1
  // stays twice because it is in both lists. Optional takes the second list, Minimal the first.
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::All), "s1 s1 s2 ");
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::Optional), "s1 s2 ");
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::None), "");
  // A sub-app that isn't installed has no segments to fetch, unless the caller waives that check.
  manager->isInstalled = false;
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::Minimal), "");
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::Minimal, false), "s1 ");
  // A plain text where a list belongs yields no names. The install check is waived, so it can't be
  // the reason for the empty result.
  Put(folder + "/launchOptions.json", R"({"subAppBaseSegments": "s1"})");
  EXPECT_EQ(segmentsOf(SegmentsDownloadPolicy::All, false), "");
}

TEST_F(FolderTest, FindsVideosOfALanguage) {
  Whereabouts::Install();
  PutSubApp(folder);
  EXPECT_EQ(SubAppManageUtil::GetVideoRootPath("s1", "Default"), folder + "/video/default");
  EXPECT_EQ(SubAppManageUtil::GetVideoRootPath("s1"), folder + "/res/video/zh");
  // Traditional Chinese shares the resource folder of zh but has its own video folder. Indonesian
  // lies under "in", the older code that Android uses, while its video folder is called "id".
  for (const auto& [language, place] : {std::pair{"ZHT", "/res#lang_zh/video/zht"}, {"id", "/res#lang_in/video/id"}}) {
    Files::CreateDirectories(folder + place);
    EXPECT_EQ(SubAppManageUtil::GetVideoRootPath("s1", language), folder + place);
  }
  // Once the folder is gone, the same question leads to the package.
  Files::DeleteTree(folder);
  EXPECT_EQ(SubAppManageUtil::GetVideoRootPath("s1", "default"), InPackage("subapp/s1/video/default"));
  EXPECT_EQ(SubAppManageUtil::GetVideoRootPath("main", "default"), InPackage("app-launch/video/default"));
}

TEST_F(FolderTest, InterpreterFlagsComeFromTheRunningSubApp) {
  EXPECT_EQ(SubAppManageUtil::GetCurrentSubAppJitFlags(), 0);
  const auto arguments = std::make_shared<SubAppLaunchArgs>();
  Run("s1", arguments);
  // The arguments have no options yet: the answer is still 0, and the console shows an exception.
  EXPECT_EQ(SubAppManageUtil::GetCurrentSubAppJitFlags(), 0);
  EXPECT_THAT(console.Take(), Contains(HasSubstr("Exception")));
  // Set after the start and still found, so the flags are read from the running sub-app's
  // arguments at the time of the call.
  arguments->Options = LMJson::Deserialize(R"({"jitFlags": 3})")->AsDictionary();
  EXPECT_EQ(SubAppManageUtil::GetCurrentSubAppJitFlags(), 3);
}

}  // namespace
}  // namespace App::Main
