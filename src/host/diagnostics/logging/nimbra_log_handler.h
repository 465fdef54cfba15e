#pragma once

#include "engine/core/console.h"

namespace Lumora::Nimbra {

/// The one place that every line of the app passes. Plain lines go on as they are; an error becomes a record:
///
///     s12-1.2.0@InvalidOperationException: boom
///     --- Begin StackTrace ---
///     Zoo.Keeper:Feed (int)
///     --- End StackTrace ---
///
/// Any thread may call it.
class NimbraLogHandler {
 public:
  struct SubAppTag {
    Engine::Text id;  ///< Empty while no sub-app is current.
    Engine::Text version;
  };

  /// Takes over the engine's console. Only the first call does anything.
  static void Initialize();
  /// Sets the function that tells which sub-app is running, for the records. It is called on the thread that logs, and
  /// must not log itself.
  static void SetCurrentSubApp(Engine::Delegate<SubAppTag()> currentSubApp);

  static void LogFormat(Engine::Console::Level logType, const Engine::Text& message);
  static void LogException(const Engine::ErrorPtr& exception);

  /// The record of an error, or none without an error.
  static Engine::Text GetFormatedExceptionString(const Engine::ErrorPtr& exception);
  /// Wraps an error of hot code into a `NimbraHotfixException`. Gives any other error back as it is.
  static Engine::ErrorPtr CheckException(const Engine::ErrorPtr& exception);

  /// Frames that begin so belong to the log itself. Repeats do no harm.
  static void AddPrunePrefix(const Engine::Text& prefix);
  /// What follows the last of the log's own frames. The search ends when it has found as many as there are prefixes.
  static Engine::Text PruneStrackTrace(const Engine::Text& stackTrace, bool truncate);
};

}  // namespace Lumora::Nimbra
