/*
 * Exercises a file index over the assets of all installed packages, through which files are found,
 * listed and read by relative path. Each loader test installs small packages from pairs of entry
 * name and content, and Install has the loader build its index, so indexing errors come out of
 * Install. The loader is used through static calls, so its index is not tied to one test object.
 * File lookups ignore letter case, while folders keep it. The last test covers the stream wrapper
 * alone.
 */
#include "host/base/package/kelvane_loader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/io_exception.h"
#include "host/base/installation.h"
#include "host/base/package/kvl_stream.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::ThrowsMessage;
using Loader = KelvaneLoader;

namespace {

constexpr auto kAll = SearchOption::AllDirectories;

struct KelvaneLoaderTest : testing::Test {
  // Declared before app, so it is already capturing when app is set up and still there when app is
  // torn down.
  ConsoleLines console;
  Installation app;
};

}  // namespace

TEST_F(KelvaneLoaderTest, ReadsFilesOfAllPackages) {
  const std::string large(300'000, 'x');
  // Of these entries only Config.cfg appears in the full listing below. The folder entry, the file
  // under assets/bin/Data and the one outside assets are left out.
  app.Install("base.apk", {{"assets/Config.cfg",
                            "\xEF\xBB\xBF"
                            "a\r\nb\n"},
                           {"assets/sub/", ""},
                           {"assets/bin/Data/y", "y"},
                           {"res/z", "z"}});
  app.Install("split_a.apk", {{"assets/a#b%20c.txt", large}, {"assets/../up.txt", "up"}});
  EXPECT_EQ(Loader::Root(), app.folder / "base.apk");

  EXPECT_EQ(Loader::ReadAllText("Config.cfg"), "a\r\nb\n");
  EXPECT_THAT(Loader::ReadAllLines("config.CFG"), ElementsAre("a", "b"));
  // The size counts stored bytes: 3 for the byte order mark, which the text functions drop, and 5
  // for the text.
  EXPECT_EQ(Loader::FileSize("config.cfg"), 8);
  EXPECT_EQ(
      Loader::GetInfoOrThrow("config.cfg").fullPath, "jar:file://" + (app.folder / "base.apk") + "!/assets/Config.cfg");
  std::string line;
  auto reader = Loader::OpenText("config.cfg");
  // std::getline splits at the line feed alone, so the carriage return stays, while ReadAllLines
  // removes it.
  EXPECT_TRUE(std::getline(reader, line) && line == "a\r");
  // "#" and "%20" have a meaning in URLs, but here they belong to the name and must not be
  // decoded.
  auto stream = Loader::OpenRead("a#b%20c.txt");
  stream->SetPosition(100'000);
  EXPECT_EQ(stream->ReadToEnd().Length(), 200'000u);

  // The order ignores letter case; by character code "Config.cfg" would come first.
  EXPECT_THAT(Loader::GetFiles("/", nullptr, kAll), ElementsAre("a#b%20c.txt", "Config.cfg"));
  // The entry that climbs out of assets with ".." is not indexed. A missing file has size 0, but
  // reading it throws.
  EXPECT_EQ(Loader::FileSize("up.txt"), 0);
  EXPECT_THAT([] { Loader::ReadAllText("up.txt"); },
              ThrowsMessage<Exception>("System.IO.FileNotFoundException: File not found"));
}

TEST_F(KelvaneLoaderTest, FindsFilesByAnyFormOfTheirPath) {
  app.Install("base.apk", {{"assets/b.txt", "b"}, {"assets/...", "dots"}, {"assets/sub/\u00e4.txt", "umlaut"}});
  // Quotes are stripped, backslashes count as slashes, doubled slashes as one, and ".." takes back
  // one folder. Three dots are an ordinary name, and letter case is ignored beyond ASCII too, as
  // with the umlaut.
  for (const char* path :
       {"b.txt", "/b.txt", "\\b.txt", "\"b.txt\"", "./a/../b.txt", "a//..\\B.TXT", "...", "SUB/\u00c4.txt"}) {
    EXPECT_TRUE(Loader::FileExists(path)) << path;
  }

  // The number is the position just behind the ".." that leaves the root, counted in characters of
  // the path as given. In the second path the quote is 0, the umlaut 1 and the last ".." takes 6
  // and 7, so it says 8; counted in UTF-8 bytes it would be 9.
  const std::pair<Text, std::string> refused[] = {
      {"../b.txt", "System.IO.IOException: Invalid path: double dot error (before 2):../b.txt"},
      {"\"\u00e4/../..\"", "System.IO.IOException: Invalid path: double dot error (before 8):\"\u00e4/../..\""},
      {"a:b", "System.IO.IOException: Invalid characters:a:b"},
      {"", "System.ArgumentException: Empty or null\nParameter name: relative"},
      {nullptr, "System.ArgumentException: Empty or null\nParameter name: relative"}};
  for (const auto& [path, error] : refused)
    EXPECT_THAT([&] { Loader::FileExists(path); }, ThrowsMessage<Exception>(error));
  EXPECT_THAT([] { Loader::ReadAllText(""); },
              ThrowsMessage<Exception>("System.ArgumentException: Empty path\nParameter name: path"));
  EXPECT_THROW(Loader::ReadAllText(nullptr), ArgumentNullException);
  EXPECT_THROW(Loader::GetFiles(nullptr), ArgumentNullException);
}

TEST_F(KelvaneLoaderTest, ListsFolders) {
  app.Install("base.apk", {{"assets/sub/x1.txt", ""},
                           {"assets/sub/x12.txt", ""},
                           {"assets/sub/x.png", ""},
                           {"assets/sub/x\u6587.txt", ""},
                           {"assets/sub/deep/er/x2.TXT", ""},
                           {"assets/root.txt", ""}});
  EXPECT_THAT(Loader::GetFiles("/"), ElementsAre("root.txt"));
  // "?" stands for exactly one character, however many bytes it takes, so x12.txt does not match.
  EXPECT_THAT(Loader::GetFiles("sub\\/", "x?.txt"), ElementsAre("sub/x1.txt", "sub/x\u6587.txt"));
  EXPECT_THAT(Loader::GetFiles("sub", "X1.TXT"), ElementsAre("sub/x1.txt"));
  // Results start with the folder as the caller wrote it, here with its leading slash.
  EXPECT_THAT(
      Loader::GetFiles("/sub", "x?.txt", kAll), ElementsAre("/sub/deep/er/x2.TXT", "/sub/x1.txt", "/sub/x\u6587.txt"));

  // A folder without files of its own isn't listed, but it is there.
  EXPECT_TRUE(Loader::DirectoryExists("sub/deep"));
  EXPECT_THAT(Loader::GetFiles("sub/deep"), IsEmpty());
  EXPECT_THAT(Loader::GetDirectories("/"), ElementsAre("sub/"));
  EXPECT_THAT(Loader::GetDirectories("sub"), IsEmpty());
  EXPECT_THAT(Loader::GetDirectories("sub", "*", kAll), ElementsAre("sub/deep/er/"));
  EXPECT_THAT(Loader::GetDirectories("sub", "deep", kAll), IsEmpty());
  // The path of a file is not an empty folder; asking for its files throws.
  EXPECT_THROW(Loader::GetFiles("root.txt"), DirectoryNotFoundException);
}

TEST_F(KelvaneLoaderTest, KeepsFoldersApartThatDifferInLetterCase) {
  app.Install("base.apk", {{"assets/Sub/a", ""},
                           {"assets/sub/b", ""},
                           {"assets/Sub/c", ""},
                           {"assets/a_b", ""},
                           {"assets/ab/x", ""},
                           {"assets/aB", ""}});
  // In an order that ignores case, sub/b stands between Sub/a and Sub/c. The files of one folder
  // are therefore not always neighbours, and a listing must not stop at the first foreign one.
  EXPECT_THAT(Loader::GetFiles("Sub"), ElementsAre("Sub/a", "Sub/c"));
  EXPECT_THAT(Loader::GetFiles("sub"), ElementsAre("sub/b"));
  EXPECT_FALSE(Loader::DirectoryExists("SUB"));
  // "_" stands after the letters.
  EXPECT_THAT(Loader::GetFiles("/", nullptr, kAll), ElementsAre("aB", "ab/x", "a_b", "Sub/a", "sub/b", "Sub/c"));
}

TEST_F(KelvaneLoaderTest, KeepsTheIndexWhenANewOneFails) {
  app.Install("app.apk", {{"assets/a.txt", "first"}});
  EXPECT_EQ(Loader::Root(), app.folder / "app.apk");
  // a.txt and A.txt clash even across packages, because a lookup could not tell them apart.
  EXPECT_THAT([&] { app.Install("split_b.apk", {{"assets/b.txt", ""}, {"assets/A.txt", ""}}); },
              ThrowsMessage<Exception>("System.InvalidOperationException: Paths duplicate! /A.txt"));
  // An index is replaced as a whole or not at all: b.txt came before the clash and still isn't
  // visible.
  EXPECT_FALSE(Loader::FileExists("b.txt"));
  EXPECT_EQ(Loader::ReadAllText("a.txt"), "first");

  // The index holds places, not contents. With the package gone the path is still known, but
  // opening it fails.
  std::filesystem::remove((app.folder / "app.apk").View());
  EXPECT_THAT([] { Loader::ReadAllText("a.txt"); },
              ThrowsMessage<FileLoadException>(testing::HasSubstr(": a.txt: There is no jar:file://")));
}

TEST_F(KelvaneLoaderTest, IndexesOnce) {
  app.Install("base.apk", {{"assets/a.txt", ""}});
  EXPECT_THAT(
      console.Take(),
      ElementsAre(testing::MatchesRegex("Info: KVL initialize time: [0-9.]+ ms, mem usage: -?[0-9]+\\.[0-9][0-9] MB")));
  Loader::Initialize();
  // Drops whatever the first call may have logged, so the check below concerns the second call
  // alone.
  console.Take();
  Loader::Initialize();
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST(KvlStream, TellsAnotherLengthThanTheStreamInside) {
  KvlStream stream(OpenMemory(BytesOf("abc")), 7);
  EXPECT_EQ(stream.Length(), 7);
  // The claimed length of 7 does not affect reading, which ends with the 3 bytes inside.
  EXPECT_EQ(ViewOf(stream.ReadToEnd()), "abc");
  EXPECT_THROW(KvlStream(nullptr, 7), NullReferenceException);
}
