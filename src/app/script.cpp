/*
 * Reads a script and runs its commands one after the other. The whole file is checked first, so an
 * unknown command stops it before anything has happened. `Run` then awaits each command and keeps
 * in `_problem` why the end hasn't been reached.
 */
#include "script.h"

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"

namespace Engine {

Script::Script() {
  Add("wait", [](std::string_view seconds) { return Delay(Numbers::ParseDouble(seconds)); });
  Add("quit", [](std::string_view) {
    App::Quit();
    return Task<>::Completed();
  });
}

std::vector<Script::Line> Script::Read(const Text& path) const {
  Text content;
  try {
    content = ViewOf(Files::ReadAll(path));
  } catch (const Exception& error) {
    throw ArgumentException(error.Message());
  }
  std::vector<Line> lines;
  int number = 0;
  for (std::string_view rest = content; !rest.empty();) {
    const size_t end = std::min(rest.find('\n'), rest.size());
    const std::string_view line = Unicode::Trim(rest.substr(0, end));
    // A last line without a line break ends at the text's size, and the limit keeps this from
    // removing more than is left.
    rest.remove_prefix(std::min(end + 1, rest.size()));
    // Counted before blank lines and remarks are skipped, so that errors name the line as an
    // editor shows it.
    ++number;
    if (line.empty() || line[0] == '#') continue;
    const std::string_view name = line.substr(0, line.find(' '));
    const Command* command = _commands.Find(name);
    if (!command) throw ArgumentException(fmt::format("{}:{}: there is no command '{}'.", path, number, name));
    // For "wait 2" the name is "wait" and the argument "2". For "quit" the argument is empty.
    lines.push_back({number, *command, Unicode::Trim(line.substr(name.size()))});
  }
  return lines;
}

void Script::Play(const Text& path) { Forget(Run(path, Read(path))); }

// Takes its parameters by value, because it goes on after `Play` has returned.
Task<> Script::Run(Text path, std::vector<Line> lines) {
  for (const Line& line : lines) {
    // Set in advance: if the app ends while the command is waiting, this is already the right
    // message.
    _problem = fmt::format("{}:{}: The app has ended before this was done.", path, line.number);
    // Emptied before the wait, so that each rest is awaited only once.
    if (_rest) co_await std::exchange(_rest, {});
    try {
      co_await line.command(line.arguments);
      continue;
    } catch (const Exception& error) {
      _problem = fmt::format("{}:{}: {}", path, line.number, error.Message());
    }
    App::Quit();
    co_return;
  }
  _problem = nullptr;
}

}  // namespace Engine
