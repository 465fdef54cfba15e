/*
 * Starts the app on a desktop from its command line. `main` times the run and decides whether the
 * process begins anew, while `Play` does the rest. It installs the native shell, gives the script
 * its commands, reads the options, and only then starts the script and the app. When the app has
 * ended, the script's problem and the last screenshot can still change the exit code. Wrong
 * arguments, an unreadable package and a faulty script file end it earlier, with code 2.
 */
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <mutex>
#include <span>

#include "device_commands.h"
#include "engine/application/app.h"
#include "engine/application/desktop.h"
#include "engine/audio/audio_output.h"
#include "engine/content/scene_loading.h"
#include "engine/core/fault_trace.h"
#include "engine/core/late_library.h"
#include "engine/core/numbers.h"
#include "engine/core/program_thread.h"
#include "engine/files/zip_reader.h"
#include "engine/gpu/screen.h"
#include "engine/gpu/screen_picture.h"
#include "engine/hot/domain.h"
#include "engine/window/window.h"
#include "host/base/startup/app_startup_system.h"
#include "shell/device_shell.h"
#include "shell_screens/drawn_screens.h"

using namespace Engine;

namespace {

constexpr const char* kUsage = R"(nimbra-app --package FILE [options]

  --package FILE     the app package to run
  --data DIR         where progress is kept; ~/.local/share/nimbra unless given
  --frames N         end after so many frames
  --size WxH         of the screen, in pixels; 1280x720 unless given
  --debug            have a debug panel, behind the tab at the upper edge, report how long each step of the start takes,
                     and send the log to NIMBRA_LOG_SERVER
  --screenshot FILE  a PNG file of what the screen shows at the end
  --script FILE      what happens meanwhile: see below
  --shell-log FILE   write every call to the native shell there, as a line of JSON

Where there is a display, the app has a window.

A script has a command a line:

  wait SECONDS
  tap PLACE
  drag PLACE to PLACE
  see PLACE            wait for it
  key NAME             Escape, which is the device's back key, Return, Left, A and so on
  type TEXT            writes into the input field that was tapped
  pause SECONDS        the app is in the background for so long
  size WxH             the screen gets another size, as when it is turned
  screenshot FILE.png
  quit
  reply NAME [JSON]    a method of the native shell gives this, or nothing; a path succeeds with it
  refuse PATH          a path fails
  raw PATH [TEXT]      a path answers exactly this
  forget               the shell answers as it does without a script
  send MESSAGE [JSON]  the shell sends the app a message

A PLACE is a point, such as 400 300 in pixels from the upper left corner, or the middle of a scene object, by its name or
path: Menu/Play. The script waits until the object is on the screen and nothing covers it, at most a minute. Only the end
of a drag may be covered.

The exit code is 1 when a command fails, and when the app ends before the script does.
)";

Text DefaultDataFolder() {
  // An empty variable counts as unset. With XDG_DATA_HOME=/tmp/x the folder is /tmp/x/nimbra, and
  // without HOME either it lies below the current directory.
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/nimbra";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/nimbra";
}

int64_t ReadCount(std::string_view name, std::string_view value) {
  const auto count = Numbers::TryInt64(value);
  // Zero is accepted, but a negative number gets the same error as text that is no number.
  if (!count || *count < 0) throw ArgumentException(fmt::format("{} needs a number, not {}.", name, value));
  return *count;
}

/// The window's library brings many others along, so it is loaded only where there is a display.
void OpenWindowOnDisplay() {
  if (!Desktop::IsThere()) return;
  try {
    LateFunction<decltype(OpenWindow)>("engine_window", "OpenWindow")("Nimbra");
  } catch (const InvalidOperationException& error) {
    // A window that can't be opened is no reason to stop, so the app goes on after a warning.
    Console::Warning(fmt::format("The app runs without a window. {}", error.Message()));
  }
}

/// Has the shell write its calls to a file. They may come from several threads.
void RecordCalls(Shell::DeviceShell& shell, const std::string& path) {
  struct Record {
    std::mutex mutex;
    std::ofstream file;
  };
  // The recorder shares ownership, so the file and its mutex outlive this function for as long as
  // the recorder is kept.
  const auto record = std::make_shared<Record>();
  record->file.open(path);
  // Checked now, so that a bad path is reported like any other wrong argument, before the app
  // starts.
  if (!record->file) throw ArgumentException(fmt::format("{} can't be written.", path));
  shell.SetRecorder([record](const Text& line) {
    std::lock_guard lock(record->mutex);
    record->file << line.View() << std::endl;  // a kill loses none
  });
}

/// The shell's commands are the script's, too.
void AddShellCommands(Script& script, const std::shared_ptr<Shell::DeviceShell>& shell) {
  for (const char* name : {"reply", "refuse", "raw", "forget", "send"}) {
    script.Add(name, [shell, name](std::string_view arguments) {
      // The script has split the name off, so the line is put together again: "wait" apart, `send`
      // with "HELLO 1" reaches the shell as "send HELLO 1".
      shell->Run(fmt::format("{} {}", name, arguments));
      return Task<>::Completed();
    });
  }
}

// What the command line asks for. Only `settings` goes to the app, while the script and the
// screenshot are left to `Play`.
struct Options {
  App::Settings settings;
  Text script;
  Text screenshot;
};

// Some options act at once: --size sets the screen and --shell-log opens its file while later
// arguments are still unread. The others are only stored, so the last one wins when an option is
// repeated.
Options ReadArguments(std::span<char*> arguments, Shell::DeviceShell& shell) {
  Options options;
  App::Settings& settings = options.settings;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string_view name = arguments[i];
    // Moves the loop's own index, so the value isn't read as an option next. For "--frames 5" it
    // goes from the name to "5", and the loop continues after that. An option at the very end
    // throws.
    auto value = [&] {
      if (++i == arguments.size()) throw ArgumentException(fmt::format("{} needs a value.", name));
      return std::string_view(arguments[i]);
    };
    // Ends with 0, or with 1 when the text couldn't be written. Options after it aren't read.
    if (name == "--help") std::exit((std::cout << kUsage).fail());
    else if (name == "--package") settings.package = value();
    else if (name == "--data") settings.data = value();
    else if (name == "--frames") settings.frames = ReadCount(name, value());
    else if (name == "--debug") settings.isDebugBuild = true;
    else if (name == "--shell-log") RecordCalls(shell, std::string(value()));
    else if (name == "--size") std::apply(&Screen::SetSize, ReadScreenSize(name, value()));
    else if (name == "--script") options.script = value();
    else if (name == "--screenshot") options.screenshot = value();
    else throw ArgumentException(fmt::format("{} is no option.", name));
  }
  if (settings.package == nullptr) throw ArgumentException("--package is missing.");
  if (settings.data == nullptr) settings.data = DefaultDataFolder();
  return options;
}

/// An app that shows nothing would only look broken. This ends the process from another thread, because the main one may
/// be waiting for the device, and would only add an error of its own. So early, nothing is unsaved.
void EndUndrawable(const Text& problem) {
  std::cerr << problem.View() << std::endl;
  // Unlike exit, this runs no destructors of static objects and no exit handlers, which could
  // collide with the main thread still at work.
  std::_Exit(1);
}

/// The start-up begins when the first scene is there.
Task<> StartWithLaunchScene() {
  co_await *SceneLoading::LoadAsync("__Launch__");
  Lumora::Corla::AppStartupSystem::StartProcess();
}

// Returns the exit code: 2 when the start is refused, otherwise the app's own code unless the
// script or the screenshot turns it into 1.
int Play(int count, char** arguments) {
  ProgramThread::Begin();
  TraceFaults();
  Options options;
  const auto shell = std::make_shared<Shell::DeviceShell>();
  Native::Install(shell);
  Shell::IScreens::Install(std::make_shared<Shell::DrawnScreens>());
  Script script;
  // Both sets of commands must be there before the script is read, as reading refuses unknown
  // names.
  AddShellCommands(script, shell);
  AddDeviceCommands(script);
  try {
    options = ReadArguments(std::span(arguments, static_cast<size_t>(count)).subspan(1), *shell);
    ZipReader::Shared(options.settings.package);  // without a package there is nothing to start
    // Commands before the first wait run right here, so a `reply` at the top of a script is in
    // force before the app starts.
    if (!options.script.IsEmpty()) script.Play(options.script);
  } catch (const ArgumentException& error) {
    // Only wrong arguments and script files bring up the help text. Other errors get just their
    // message.
    std::cerr << error.Message().View() << "\n\n" << kUsage;
    return 2;
  } catch (const Exception& error) {
    std::cerr << error.Message().View() << "\n";
    return 2;
  }
  ScreenPicture::Prepare(&EndUndrawable);
  AudioOutput::OpenSoundCard();
  Hot::Domain::Prepare();
  // Only the settings are moved away; `options.screenshot` is still needed below.
  int code = App::Run(std::move(options.settings), [] {
    OpenWindowOnDisplay();
    Forget(StartWithLaunchScene());
  });
  ScreenPicture::Finish();
  // Also set when the app ended in the middle of the script. A code other than 0 from the app
  // itself is kept.
  if (const Text& problem = script.Problem(); problem != nullptr) {
    std::cerr << problem.View() << "\n";
    if (code == 0) code = 1;
  }
  if (options.screenshot.IsEmpty()) return code;
  try {
    SaveScreenshot(options.screenshot);
    return code;
  } catch (const Exception& error) {
    std::cerr << error.Message().View() << "\n";
    // A picture that can't be saved makes the code 1, whatever the app returned.
    return 1;
  }
}

}  // namespace

int main(int count, char** arguments) {
  using std::chrono::steady_clock;
  const auto begin = steady_clock::now();
  const int code = Play(count, arguments);
  // What failed at once would do so again and again.
  const bool hasPlayed = steady_clock::now() - begin > std::chrono::seconds(10);
  // An app that asks to begin anew after 3 seconds simply ends, and after 11 seconds it gets its
  // arguments again.
  const bool beginsAnew = App::BeginsAnew() && hasPlayed;
  if (beginsAnew) Console::Info("The app begins anew.");
  ProgramThread::End(code, beginsAnew ? arguments : nullptr);
}
