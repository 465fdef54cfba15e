/*
 * Starts the desktop's command line tools as child processes, and falls back to a console warning
 * when none starts. The environment tells which display there is, and that decides which tools are
 * tried. Success means only that a tool was started, as its exit code isn't looked at.
 */
#include "engine/application/desktop.h"

#include <algorithm>
#include <thread>

#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/console.h"
#include "engine/web/url.h"

namespace Engine::Desktop {
namespace {

bool IsSet(const char* variable) { return !Text(std::getenv(variable)).IsEmpty(); }
bool HasWayland() { return IsSet("WAYLAND_DISPLAY"); }
bool HasX() { return IsSet("DISPLAY"); }

/// xdg-open is a script, and some of its versions make several arguments for the browser of an address with blanks.
bool IsOnTheWeb(std::string_view url) {
  // The byte is unsigned because letters beyond ASCII would be negative in a signed char, and so
  // pass for blanks.
  return Url::IsOnWeb(url) && std::ranges::none_of(url, [](unsigned char byte) { return byte <= ' '; });
}

/// Whether the program was there to start. No shell reads the command.
bool Start(std::vector<const char*> command, std::string_view input = {}) {
  const int file = memfd_create("input", MFD_CLOEXEC);
  if (file < 0) return false;
  command.push_back(nullptr);
  posix_spawn_file_actions_t files;
  posix_spawn_file_actions_init(&files);
  posix_spawn_file_actions_adddup2(&files, file, STDIN_FILENO);
  pid_t child = 0;
  const bool started =
      pwrite(file, input.data(), input.size(), 0) == std::ssize(input) &&
      posix_spawnp(&child, command[0], &files, nullptr, const_cast<char**>(command.data()), environ) == 0;
  posix_spawn_file_actions_destroy(&files);
  close(file);
  // Somebody has to wait for the child, or it stays a zombie after its end.
  if (started) std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return started;
}

}  // namespace

bool IsThere() { return HasWayland() || HasX(); }

void CopyToClipboard(const Text& text) {
  // Where both displays are set, xclip still gets its turn when wl-copy can't be started.
  if (HasWayland() && Start({"wl-copy"}, text)) return;
  if (HasX() && Start({"xclip", "-selection", "clipboard"}, text)) return;
  Console::Warning("There is no clipboard for: " + text);
}

void OpenUrl(const Text& url) {
  if (!IsOnTheWeb(url)) throw ArgumentException(fmt::format("\"{}\" is no address on the web.", url), "url");
  if (IsThere() && Start({"xdg-open", url.CString()})) return;
  Console::Warning("There is no browser for: " + url);
}

}  // namespace Engine::Desktop
