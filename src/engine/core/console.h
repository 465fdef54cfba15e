#pragma once

#include "engine/core/event.h"
#include "engine/core/value.h"

/// The engine's own log: what stands below every logger. Any thread may write.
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
  ErrorPtr error;  ///< Exceptions only.
};
using Handler = Delegate<void(const Line&)>;

// A caller that ended with a jump to one of these would be missing from the stack.
[[clang::not_tail_called]] void Info(const Value& content);
[[clang::not_tail_called]] void Warning(const Value& content);
[[clang::not_tail_called]] void Error(const Value& content);
[[clang::not_tail_called]] void Exception(const Engine::Exception& error);
[[clang::not_tail_called]] void Exception(const ErrorPtr& error);
[[clang::not_tail_called]] void Exception();  ///< Inside a `catch (...)`.
[[clang::not_tail_called]] void Write(const Line& line);

Text TextOf(const Value& content);  ///< "Null" for none.

/// Gets every line on the writing thread, and passes on to `Emit` what it makes of it. Returns the handler before.
Handler SetHandler(Handler handler);
/// Writes past the handler.
void Emit(const Line& line);
/// Takes the place of `Print`, on the writing thread. Returns the output before; none restores the default.
Handler SetOutput(Handler output);
/// One line each, errors to standard error.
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
