/*
 * Checks that the clipboard and links go to the tools xclip and xdg-open if PATH has them, and to
 * the console otherwise. It all happens in a new process because it changes the environment.
 */
#include "engine/application/desktop.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "support/console_lines.h"
#include "support/new_process.h"
#include "support/turns.h"

namespace Engine {
namespace {

TEST(Desktop, HandsOverToItsToolsOrElseToTheConsole) {
  InNewProcess([] {
    ConsoleLines console;
    TemporaryFolder tools;
    // The capital in the scheme must be accepted, and a shell that got to see the rest would act
    // on it.
    const Text url = "Http://example.org/a;$(id)";
    setenv("PATH", tools.Path().CString(), true);
    setenv("DISPLAY", ":9", true);
    Desktop::CopyToClipboard(url);
    Desktop::OpenUrl(url);
    EXPECT_THAT(console.Take(), testing::ElementsAre(testing::EndsWith(url.String()), testing::EndsWith(url.String())));
    for (const char* hostile : {"--help", "file:///etc/passwd", "http://a/ --proxy-server=b", "http://a/\n-b"})
      EXPECT_THROW(Desktop::OpenUrl(hostile), ArgumentException) << hostile;

    for (auto [tool, told] : {std::pair("xclip", "/bin/cat"), {"xdg-open", "printf %s \"$1\""}}) {
      // The tool writes under another name and then renames, so the wait below can't find a
      // half-written file. The paths to cat and mv are absolute because PATH holds nothing but the
      // tools' folder.
      Files::WriteAll(tools / tool, BytesOf(fmt::format("#!/bin/sh\n{} >$0.new; /bin/mv $0.new $0.got", told)).Span());
      std::filesystem::permissions((tools / tool).String(), std::filesystem::perms::owner_all);
    }
    Desktop::CopyToClipboard(url);
    Desktop::OpenUrl(url);
    for (const char* got : {"xclip.got", "xdg-open.got"}) {
      ASSERT_TRUE(RunUntil([&] { return Files::FileExists(tools / got); }));
      EXPECT_EQ(ViewOf(Files::ReadAll(tools / got)), url);
    }
  });
}

}  // namespace
}  // namespace Engine
