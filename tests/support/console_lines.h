#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "engine/core/console.h"

/// Takes over the console while it lives.
///
///     ConsoleLines console;
///     Log(nullptr);
///     EXPECT_THAT(console.Take(), ElementsAre("Error: Nothing to log"));
class ConsoleLines {
 public:
  ConsoleLines() {
    _before = Engine::Console::SetOutput([this](const Engine::Console::Line& line) {
      static constexpr const char* kLevels[] = {"Info: ", "Warning: ", "Error: ", "Assert: ", "Exception: "};
      std::lock_guard lock(_mutex);
      _lines.push_back(kLevels[static_cast<int>(line.level)] + (line.error ? line.error->Message() : line.text));
    });
  }
  ConsoleLines(const ConsoleLines&) = delete;
  ~ConsoleLines() { Engine::Console::SetOutput(_before); }

  /// What was written since the last call; of exceptions the message.
  std::vector<std::string> Take() {
    std::lock_guard lock(_mutex);
    return std::exchange(_lines, {});
  }

 private:
  Engine::Console::Handler _before;
  std::mutex _mutex;
  std::vector<std::string> _lines;
};
