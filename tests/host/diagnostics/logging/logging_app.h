/*
 * Sets up an app with a working log and a local log server for the tests, and reads back what was
 * sent and filed. InLoggingApp builds one in a new process and hands it to the test. There,
 * Start() gets past the opening lines, Upload() gives the entries of one attempt and Filed() those
 * on the disk.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/files/files.h"
#include "host/base/installation.h"
#include "host/base/json/lm_json.h"
#include "host/diagnostics/logging/bootstrapper.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/services/save/bootstrapper.h"
#include "support/cheat_buttons.h"
#include "support/console_lines.h"
#include "support/new_process.h"
#include "support/test_device.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using namespace testing;
using Engine::Value;
using Lumora::Nimbra::NimbraLogHandler;
using Level = Log::LogLevel;
using Lines = std::vector<std::string>;

/// A debug build on a local network, before its first line, with a log server that takes everything. Nothing takes a
/// log away again, so each needs a process of its own.
struct LoggingApp {
  using Answer = WebServer::Answer;

  LoggingApp() {
    device->isDebugBuild = true;
    installation.Install("base.apk", {{"assets/corla.cfg", "[app]\nlog_server = " + server.Url("/")}});
    // A server named in the environment would win over the one just written into the package.
    unsetenv("NIMBRA_LOG_SERVER");
    Serve({.body = R"({"code":0})"});
    CheatButtons::Register();
    Pivra::Bootstrapper::AddBootstrapper("Save", std::make_shared<Impl::Save::Bootstrapper>());
    Pivra::Bootstrapper::AddBootstrapper("Log", std::make_shared<Bootstrapper>());
    NimbraLogHandler::Initialize();
  }

  /// Starts the log, and forgets what that wrote.
  void Start() {
    Log::DefaultLogger();
    Upload();
    // Taken last, so that anything the upload printed is forgotten too.
    console.Take();
  }

  void Serve(Answer answer) { server.Serve("/log/send", std::move(answer)); }
  static void Finish(const Task<>& attempt) {
    // Runs the main loop until the attempt ends, as its remaining steps may be posted there. A
    // timeout fails the test but leaves only this function.
    ASSERT_TRUE(RunUntil([&] { return attempt.IsCompleted(); }));
    attempt.Wait();
  }

  /// Makes an attempt, and gives the entries that it sent.
  std::vector<LogEntry> Upload() {
    const size_t before = server.Requests().size();
    Finish(LogUploader::UploadEntriesAsync());
    // Compares the number of requests, so an attempt that sent nothing gives no entries instead of
    // the previous batch again.
    return server.Requests().size() == before ? std::vector<LogEntry>() : LastBatch();
  }
  std::vector<LogEntry> LastBatch() const {
    std::vector<LogEntry> entries;
    const auto body = Lumora::Corla::LMJson::Deserialize(server.Requests().back().body);
    for (const auto& json : *body->AsDictionary()->Get("LogEntries")->AsList()) {
      auto text = [&](const char* key) {
        const auto member = json->AsDictionary()->Get(key);
        // A missing member becomes a null text, which lets tests tell an entry without a stack
        // trace from one with a trace.
        return member ? member->AsString() : nullptr;
      };
      // The time is left at its default; entries read back cannot be compared by it.
      entries.push_back(
          {Level(json->AsDictionary()->Get("Level")->AsInt()), text("Tag"), {}, text("Content"), text("StackTrace")});
    }
    return entries;
  }

  Text Data(std::string_view path) const { return fmt::format("{}/{}", Engine::App::PersistentDataPath(), path); }
  std::string FileText() const {
    std::string text;
    // The folder does not exist until something is filed, and listing it is avoided until then.
    if (!Files::DirectoryExists(Data("logs"))) return text;
    for (const Files::Entry& file : Files::List(Data("logs"), false)) text += ViewOf(Files::ReadAll(file.path));
    return text;
  }
  /// The first line of each entry in the files.
  Lines Filed() const {
    Lines contents;
    const std::string text = FileText();
    // An entry's header ends in " |" and a line break, and its content starts right after. Content
    // used in tests must therefore have no line ending that way, or it would count as another
    // entry.
    for (size_t end = 0; (end = text.find(" |\n", end)) != std::string::npos;) {
      end += 3;
      contents.push_back(text.substr(end, text.find('\n', end) - end));
    }
    return contents;
  }

  Installation installation;
  ConsoleLines console;
  WebServer server;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
};

template <class Life>
void InLoggingApp(Life life) {
  InNewProcess([&] {
    LoggingApp app;
    life(app);
  });
}

inline Lines Contents(const std::vector<LogEntry>& entries) {
  Lines contents;
  for (const LogEntry& entry : entries) contents.push_back(entry.Content.String());
  return contents;
}

}  // namespace Pivra::Impl::Log::Default
