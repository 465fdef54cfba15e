#pragma once

#include <string>
#include <vector>

#include "engine/core/console.h"

/// Catches what is written to the console while it lives: "Error: text", and of exceptions their messages.
class ConsoleLines {
 public:
  ConsoleLines() {
    _before = Engine::Console::SetHandler([this](const Engine::Console::Line& line) {
      constexpr const char* levels[] = {"Info: ", "Warning: ", "Error: ", "Exception: "};
      Engine::Text text = line.error ? line.error->Message() : line.text;
      _lines.push_back(levels[static_cast<int>(line.level)] + text);
    });
  }
  ~ConsoleLines() { Engine::Console::SetHandler(_before); }

  std::vector<std::string> Take() { return std::exchange(_lines, {}); }

 private:
  Engine::Console::Handler _before;
  std::vector<std::string> _lines;
};
