#pragma once

#include "engine/core/event.h"
#include "engine/core/value.h"

/// The engine's own log: what stands below every logger. Any thread may write.
///
///     Console::Error("Disk full");
///     Console::Exception(error);     // type, message and stack
namespace Engine::Console {

enum class Level { Info, Warning, Error, Exception };

struct Line {
  Level level;
  Text text;
  ErrorPtr error;  ///< Exceptions only.
};

void Info(const Value& content);
void Warning(const Value& content);
void Error(const Value& content);
void Exception(const Engine::Exception& error);
void Exception(const ErrorPtr& error);
inline void Exception() { Exception(CurrentError()); }  ///< Inside a `catch (...)`.

/// Takes over every line in place of standard output and standard error; returns the handler before. None restores the
/// default. Called on the writing thread.
using Handler = Delegate<void(const Line&)>;
Handler SetHandler(Handler handler);
/// The default: one line each, errors to standard error.
void Print(const Line& line);

}  // namespace Engine::Console
