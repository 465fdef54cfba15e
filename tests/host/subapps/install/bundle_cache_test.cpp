/*
 * Checks the cache that copies bundles out of the app package into abcache before they are opened,
 * and the version that decides whether those copies are still good. Open calls the loader
 * directly; the content test reaches it through a catalog. Initialize has to run when the version
 * may have changed, since it clears old copies and writes the marker and version. The last test
 * changes the app's own version as testers do.
 */
#include "engine/content/content_system.h"
#include "engine/content/data_asset.h"
#include "host/subapps/catalog/whereabouts.h"
#include "host/subapps/install/sub_app_caching_system.h"
#include "host/subapps/install/sub_app_version_modifier.h"
#include "host/subapps/installations.h"

namespace App::Main {
namespace {

/// The app package has one bundle. The configured sub-app is "s1".
struct BundleCacheTest : InstallTest {
  BundleCacheTest()
      : InstallTest({{"assets/corla.cfg", "[app]\ncode_name = s1\n"}, {"assets/a/b.bundle", Archive()}}) {}
  static const Text& Archive() {
    // Made once, so the bundle in the package and the content expected later are the same bytes.
    static const Text archive = PackageServer::Archive({{"hello.txt", "Hello"}});
    return archive;
  }
  /// Where it was opened.
  static std::string Open(const Text& path) {
    const auto bundle = SubAppCachingSystem::OnAssetBundleLoader(path, 0);
    return bundle ? bundle->Path().String() : "nowhere";
  }
  const Text copy = At("abcache/a/b.bundle"), bundle = InPackage("a/b.bundle");
};

TEST_F(BundleCacheTest, CopiesABundleOnceAndWhole) {
  Put(At("subapp/s1/x.bundle"), Archive());
  // A bundle outside the package is opened where it lies, without a copy.
  EXPECT_EQ(Open(At("subapp/s1/x.bundle")), At("subapp/s1/x.bundle").String());
  EXPECT_EQ(Open(bundle), copy.String());
  EXPECT_EQ(Content(copy), Archive().String());

  // The same length with other content passes for a finished copy: it is neither replaced nor can
  // it be opened. The two bytes "PK" have another length, so the bundle is copied again.
  const std::string other(Archive().Length(), 'x');
  Put(copy, other);
  EXPECT_EQ(Open(bundle), "nowhere");
  EXPECT_EQ(Content(copy), other);
  Put(copy, "PK");  // broken off by an earlier app
  EXPECT_EQ(Open(bundle), copy.String());

  // A path that leads out of the package is an error, while a missing bundle is merely not found.
  // Neither leaves a trace in the cache.
  EXPECT_THROW(Open(InPackage("../../x")), ArgumentException);
  EXPECT_EQ(Open(InPackage("missing")), "nowhere");
  EXPECT_THAT(Names(At("abcache")), ElementsAre("a/b.bundle"));
}

TEST_F(BundleCacheTest, ContentIsLoadedFromTheCopies) {
  Whereabouts::Install();
  PutSubApp(folder, "1.2.0", "5");
  Put(copy, "of another version");
  // The cache has no version yet, so the old copy is deleted, and the marker and version are
  // written.
  SubAppCachingSystem::Initialize().Wait();
  EXPECT_THAT(Names(At("abcache")), ElementsAre(".integrity", "version.json"));

  Put(At("catalog.json"), fmt::format(R"({{"id": "game", "bundles": {{"b": {{"path": "{}"}}}},
      "assets": {{"hello.txt": {{"bundle": "b", "types": ["Engine.TextAsset"]}}}}}})",
                                      bundle));
  // Loads once by running turns and once by blocking, as both ways have to end up at the copy. The
  // second round finds the copy already there.
  for (const bool waits : {false, true}) {
    const auto content = std::make_shared<ContentSystem>("game");
    content->LoadCatalogAsync(At("catalog.json"))->Wait();
    const auto hello = content->LoadAsync("hello.txt", TypeOf<TextAsset>());
    if (waits) hello->Wait();
    else EXPECT_TRUE(RunUntil([&] { return hello->IsDone(); }));
    EXPECT_TRUE(hello->Succeeded());
    // The catalog names the path in the package, but what is open is the copy.
    EXPECT_EQ(Bundle::AllOpen().at(0)->Path(), copy);
    hello->Release();
    SubAppCachingSystem::Initialize().Wait();
    EXPECT_THAT(Names(At("abcache")), ElementsAre(".integrity", "a/b.bundle", "version.json"));
  }
}

TEST_F(BundleCacheTest, AnotherVersionClearsIt) {
  const auto version = std::make_shared<SubAppVersionInfo>("1.2.0", "5");
  const Text root = SubAppCachingSystem::GetCachingRootPath();
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  // An empty version says nothing about the copies, so it is no reason to clear them, even when
  // the cache has no version of its own.
  EXPECT_FALSE(SubAppCachingSystem::CachingVersionDontMatch(std::make_shared<SubAppVersionInfo>(), root));
  SubAppManageUtil::WriteVersion(version, root + "/version.json");
  // The version file alone isn't enough. Without the marker the cache counts as unfinished.
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  SubAppCachingSystem::CreateIntegrityFile(root);
  EXPECT_FALSE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
  // Revisions are compared as text, so "05" differs from "5".
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(std::make_shared<SubAppVersionInfo>("1.2.0", "05"), root));
  Put(root + "/version.json", "{\"version\"");  // broken off by a power cut
  EXPECT_TRUE(SubAppCachingSystem::CachingVersionDontMatch(version, root));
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
  // The whole text must be three numbers with dots. Even a line break at the end or a fourth
  // number is refused, and the check below shows that none of these wrote the file.
  for (const char* wrong : {"1.2", "v1.2.3", "1.2.3\n", "1.2.3.4"})
    EXPECT_THAT(modify(wrong), HasSubstr("版本号格式错误"));
  EXPECT_FALSE(Files::FileExists(At("app-launch/app.version.json")));
  EXPECT_THAT(modify("0.0.1"), HasSubstr("版本号修改完毕，请重启App！"));
  EXPECT_THAT(shell->calls.back(), HasSubstr(R"("isForce":true)"));
  EXPECT_THAT(Content(At("app-launch/app.version.json")), HasSubstr(R"({"version":"0.0.1","revision":"20)"));
}

}  // namespace
}  // namespace App::Main
