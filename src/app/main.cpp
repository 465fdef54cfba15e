#include <cstdlib>
#include <fstream>
#include <iostream>
#include <mutex>
#include <span>

#include "engine/application/app.h"
#include "engine/core/numbers.h"
#include "engine/files/zip_reader.h"
#include "host/base/startup/app_startup_system.h"
#include "script.h"
#include "shell/device_shell.h"

using namespace Engine;

namespace {

constexpr const char* kUsage = R"(nimbra-app --package FILE [options]

  --package FILE   the app package to run
  --data DIR       where progress is kept; ~/.local/share/nimbra unless given
  --frames N       end after so many frames
  --debug          report how long each step of the start takes, and send the log to NIMBRA_LOG_SERVER
  --script FILE    what happens meanwhile: see below
  --shell-log FILE write every call to the native shell there, as a line of JSON

A script has a command a line:

  wait SECONDS
  quit
  reply NAME [JSON]    a method of the native shell gives this, or nothing; a path succeeds with it
  refuse PATH          a path fails
  raw PATH [TEXT]      a path answers exactly this
  forget               the shell answers as it does without a script
  send MESSAGE [JSON]  the shell sends the app a message
)";

Text DefaultDataFolder() {
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/nimbra";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/nimbra";
}

int64_t ReadCount(std::string_view name, std::string_view value) {
  const auto count = Numbers::TryInt64(value);
  if (!count || *count < 0) throw ArgumentException(fmt::format("{} needs a number, not {}.", name, value));
  return *count;
}

/// Has the shell write its calls to a file. They may come from several threads.
void RecordCalls(Shell::DeviceShell& shell, const std::string& path) {
  struct Record {
    std::mutex mutex;
    std::ofstream file;
  };
  const auto record = std::make_shared<Record>();
  record->file.open(path);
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
      shell->Run(fmt::format("{} {}", name, arguments));
      return Task<>::Completed();
    });
  }
}

App::Settings ReadArguments(std::span<char*> arguments, Shell::DeviceShell& shell, Script& script) {
  App::Settings settings;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string_view name = arguments[i];
    auto value = [&] {
      if (++i == arguments.size()) throw ArgumentException(fmt::format("{} needs a value.", name));
      return std::string_view(arguments[i]);
    };
    if (name == "--package") settings.package = value();
    else if (name == "--data") settings.data = value();
    else if (name == "--frames") settings.frames = ReadCount(name, value());
    else if (name == "--debug") settings.isDebugBuild = true;
    else if (name == "--shell-log") RecordCalls(shell, std::string(value()));
    else if (name == "--script") script.Play(value());
    else throw ArgumentException(fmt::format("{} is no option.", name));
  }
  if (settings.package == nullptr) throw ArgumentException("--package is missing.");
  if (settings.data == nullptr) settings.data = DefaultDataFolder();
  return settings;
}

}  // namespace

int main(int count, char** arguments) {
  App::Settings settings;
  const auto shell = std::make_shared<Shell::DeviceShell>();
  Native::Install(shell);
  Script script;
  AddShellCommands(script, shell);
  try {
    settings = ReadArguments(std::span(arguments, static_cast<size_t>(count)).subspan(1), *shell, script);
    ZipReader::Shared(settings.package);  // without a package there is nothing to start
  } catch (const ArgumentException& error) {
    std::cerr << error.Message().View() << "\n\n" << kUsage;
    return 2;
  } catch (const Exception& error) {
    std::cerr << error.Message().View() << "\n";
    return 2;
  }
  const int code = App::Run(std::move(settings), &Lumora::Corla::AppStartupSystem::StartProcess);
  return code == 0 && script.HasFailed() ? 1 : code;
}
