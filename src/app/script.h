#pragma once

#include "engine/core/dictionary.h"
#include "engine/tasks/task.h"

namespace Engine {

/// What happens to the device while the app runs: a text with a command a line, in their order. Lines that begin with "#"
/// don't count.
///
///     # The child's parent passes the gate after two seconds.
///     reply business/showVerify
///     wait 2
///     send VERIFY_CALLBACK 1
///     quit
class Script {
 public:
  /// Gets what follows the command's name. It throws what is wrong with that.
  using Command = Delegate<Task<>(std::string_view arguments)>;

  Script();  ///< With `wait SECONDS` and `quit`.
  void Add(const Text& name, Command command) { _commands.Set(name, std::move(command)); }

  /// Runs everything before the first wait inside this call, and the rest while the app runs. `ArgumentException` for a
  /// file that can't be read or names a command that there isn't. Whatever fails later ends the app.
  void Play(const Text& path);
  bool HasFailed() const { return _hasFailed; }

 private:
  struct Line {
    int number;
    Command command;
    Text arguments;
  };
  std::vector<Line> Read(const Text& path) const;
  Task<> Run(Text path, std::vector<Line> lines);

  Dictionary<Text, Command> _commands;
  bool _hasFailed = false;
};

}  // namespace Engine
