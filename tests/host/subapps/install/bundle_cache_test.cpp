#include "host/subapps/install/sub_app_caching_system.h"
#include "host/subapps/install/sub_app_version_modifier.h"
#include "host/subapps/installations.h"

namespace App::Main {
namespace {

struct BundleCacheTest : InstallTest {
  BundleCacheTest() : InstallTest({{"assets/corla.cfg", "[app]\n"}, {"assets/a/b.bundle", "bundle"}}) {}
  static Text Localize(const Text& path) { return SubAppCachingSystem::Localize(path, "Test"); }
};

TEST_F(BundleCacheTest, CopiesABundleOnceAndWhole) {
  const Text copy = At("abcache/a/b.bundle"), bundle = InPackage("a/b.bundle");
  EXPECT_EQ(Localize(At("subapp/s1/x.bundle")), At("subapp/s1/x.bundle"));
  EXPECT_EQ(Localize("!/assets/a"), "!/assets/a");
  EXPECT_EQ(Localize(bundle), copy);
  EXPECT_EQ(Content(copy), "bundle");

  Put(copy, "same l");
  Localize(bundle);
  EXPECT_EQ(Content(copy), "same l");
  Put(copy, "bund");  // broken off by an earlier app
  Localize(bundle);
  EXPECT_EQ(Content(copy), "bundle");

  EXPECT_THROW(Localize(InPackage("../../x")), ArgumentException);
  EXPECT_EQ(Localize(InPackage("missing")), At("abcache/missing"));
  EXPECT_THAT(Names(At("abcache")), ElementsAre("a/b.bundle"));
}

TEST_F(BundleCacheTest, AnotherVersionClearsIt) {
  const auto version = std::make_shared<SubAppVersionInfo>("1.2.0", "5");
  const Text root = SubAppCachingSystem::GetCachingRootPath();
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  EXPECT_FALSE(SubAppCachingSystem::CachingVersionDontMatch(std::make_shared<SubAppVersionInfo>(), root));
  SubAppManageUtil::WriteVersion(version, root + "/version.json");
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  SubAppCachingSystem::CreateIntegrityFile(root);
  EXPECT_FALSE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(std::make_shared<SubAppVersionInfo>("1.2.0", "05"), root));
}

TEST_F(BundleCacheTest, TestersChangeOnlyARealCopysVersion) {
  const auto modify = [&](const char* version) {
    console.Take();
    SubAppVersionModifier::DoModify(version);
    return fmt::format("{}", fmt::join(console.Take(), "\n"));
  };
  EXPECT_THAT(modify(""), HasSubstr("版本号为空."));
  EXPECT_THAT(modify("0.0.1"), HasSubstr("无法修改版本号."));
  MainSubAppFolder::SetIsBuiltIn(false);
  for (const char* wrong : {"1.2", "v1.2.3", "1.2.3\n", "1.2.3.4"})
    EXPECT_THAT(modify(wrong), HasSubstr("版本号格式错误"));
  EXPECT_FALSE(Files::FileExists(At("app-launch/app.version.json")));
  EXPECT_THAT(modify("0.0.1"), HasSubstr("版本号修改完毕，请重启App！"));
  EXPECT_THAT(shell->calls.back(), HasSubstr(R"("isForce":true)"));
  EXPECT_THAT(Content(At("app-launch/app.version.json")), HasSubstr(R"({"version":"0.0.1","revision":"20)"));
}

}  // namespace
}  // namespace App::Main
