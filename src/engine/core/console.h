#pragma once

#include "engine/core/event.h"
#include "engine/core/value.h"

/// The engine's own log, to which all loggers write. Any thread may use it.
///
///     Console::Error("Disk full");
///     Console::Exception(error);     // type, message and stack
///
/// A line goes from `Write` through the handler to `Emit`, and from there to the output and the listeners.
namespace Engine::Console {

enum class Level { Info, Warning, Error, Assert, Exception };

struct Line {
  Level level;
  Text text;
  ErrorPtr error;  ///< The error; set only at the level for exceptions.
};
using Handler = Delegate<void(const Line&)>;

// A caller that ended with a jump to one of these would be missing from the stack.
[[clang::not_tail_called]] void Info(const Value& content);
[[clang::not_tail_called]] void Warning(const Value& content);
[[clang::not_tail_called]] void Error(const Value& content);
[[clang::not_tail_called]] void Exception(const Engine::Exception& error);
[[clang::not_tail_called]] void Exception(const ErrorPtr& error);
/// Writes the error that is being handled. Call it inside a `catch (...)`.
[[clang::not_tail_called]] void Exception();
[[clang::not_tail_called]] void Write(const Line& line);

Text TextOf(const Value& content);  ///< The text that is written for a value; "Null" stands for none.

/// Sets the function that gets every line, on the thread that writes it, and passes the line, changed or not, on to
/// `Emit`. Returns the earlier handler.
Handler SetHandler(Handler handler);
/// Writes a line without calling the handler.
void Emit(const Line& line);
/// Sets the function that is called in place of `Print`, on the thread that writes. None restores `Print`. Returns the
/// earlier function.
Handler SetOutput(Handler output);
/// Prints a line to the standard output, or to the standard error output for errors.
void Print(const Line& line);

/// Text, stack and level of the lines that the main thread emits. The stack begins with the writer, has a frame a line,
/// and is only taken while somebody listens. A listener may write, and doesn't hear that itself.
Event<Text, Text, Level>& MessageReceived();

/// For loggers above the console: the stacks of the lines written in this scope begin at the logger's caller. Of nested
/// ones the outermost counts.
///
///     const Console::Caller caller(__builtin_return_address(0));
class Caller {
 public:
  explicit Caller(const void* returnAddress);
  Caller(const Caller&) = delete;
  ~Caller();

 private:
  const void* _outer;
};

}  // namespace Engine::Console
