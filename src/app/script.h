#pragma once

#include "engine/core/dictionary.h"
#include "engine/tasks/task.h"

namespace Engine {

/// Says what happens to the device while the app runs. A script is a text with one command a line, run in order. Lines
/// that begin with "#" are ignored.
///
///     # The child's parent passes the gate after two seconds.
///     reply business/showVerify
///     wait 2
///     send VERIFY_CALLBACK 1
///     quit
class Script {
 public:
  /// A command gets the text that follows its name, and throws when that text is wrong.
  using Command = Delegate<Task<>(std::string_view arguments)>;

  Script();  ///< A new script knows the commands `wait SECONDS` and `quit`.
  void Add(const Text& name, Command command) { _commands.Set(name, std::move(command)); }

  /// Runs all commands before the first wait inside this call, and the others while the app runs. Throws
  /// `ArgumentException` when the file can't be read or names an unknown command. A command that fails later ends the
  /// app.
  void Play(const Text& path);
  /// Lets the next command wait for `rest`. What a command does may end the app at once, and then nobody waits for that.
  void WaitBeforeNext(Task<> rest) { _rest = std::move(rest); }
  /// Why the script hasn't come to its end: one of its commands has failed, or the app has ended before the last one.
  /// Absent when all went well.
  const Text& Problem() const { return _problem; }

 private:
  struct Line {
    int number;
    Command command;
    Text arguments;
  };
  std::vector<Line> Read(const Text& path) const;
  Task<> Run(Text path, std::vector<Line> lines);

  Dictionary<Text, Command> _commands;
  Task<> _rest;
  Text _problem;
};

}  // namespace Engine
