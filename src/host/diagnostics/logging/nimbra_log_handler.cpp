#include "host/diagnostics/logging/nimbra_log_handler.h"

#include <algorithm>
#include <mutex>

#include "host/base/time/stopwatch.h"
#include "host/diagnostics/logging/log_text.h"
#include "host/diagnostics/logging/nimbra_hotfix_exception.h"

namespace Lumora::Nimbra {

using namespace Engine;

namespace {

struct State {
  std::atomic<bool> isInitialized{false};
  std::mutex mutex;
  Delegate<NimbraLogHandler::SubAppTag()> currentSubApp;
  std::vector<Text> prunePrefixes{"Lumora.Nimbra.NimbraLogHandler"};
};

/// Never destroyed: threads may log until the very end.
State& TheState() {
  static auto& state = *new State();
  return state;
}

std::string SubAppPrefix() {
  std::unique_lock lock(TheState().mutex);
  const auto currentSubApp = TheState().currentSubApp;
  lock.unlock();
  const auto [id, version] = currentSubApp ? currentSubApp() : NimbraLogHandler::SubAppTag();
  return id.IsEmpty() ? "" : fmt::format("{}-{}@", id, version == nullptr ? "0.0.0" : version);
}

/// Where the stack goes on after the log's own frames.
size_t EndOfOwnFrames(std::string_view stack) {
  const std::string_view separator = stack.find("\r\n") != std::string_view::npos ? "\r\n" : "\n";
  std::lock_guard lock(TheState().mutex);
  const std::vector<Text>& prefixes = TheState().prunePrefixes;
  size_t cut = 0, matches = 0;
  for (size_t start = 0, end;
       matches < prefixes.size() && (end = stack.find(separator, start)) != std::string_view::npos;) {
    const std::string_view line = stack.substr(start, end - start);
    start = end + separator.size();
    const auto found = std::ranges::count_if(prefixes, [&](const Text& prefix) { return line.starts_with(prefix); });
    if (found > 0) cut = start;
    matches += found;
  }
  return cut;
}

}  // namespace

void NimbraLogHandler::Initialize() {
  if (TheState().isInitialized.exchange(true)) return;
  {
    const Corla::Stopwatch stopwatch("NimbraLogHandler Initialize Time");
    Console::SetHandler([](const Console::Line& line) {
      if (line.error) LogException(line.error);
      else Console::Emit(line);
    });
  }
  LogFormat(Console::Level::Info, "NimbraLogHandlerInitialized");
}

void NimbraLogHandler::SetCurrentSubApp(Delegate<SubAppTag()> currentSubApp) {
  std::lock_guard lock(TheState().mutex);
  std::swap(TheState().currentSubApp, currentSubApp);
}

void NimbraLogHandler::LogFormat(Console::Level logType, const Text& message) { Console::Emit({logType, message}); }

void NimbraLogHandler::LogException(const ErrorPtr& exception) {
  if (exception)
    Console::Emit({Console::Level::Exception, GetFormatedExceptionString(CheckException(exception)), exception});
}

Text NimbraLogHandler::GetFormatedExceptionString(const ErrorPtr& exception) {
  if (!exception) return nullptr;
  const bool isWrapped = dynamic_cast<const NimbraHotfixException*>(exception.get());
  std::string record =
      SubAppPrefix() + (isWrapped ? exception->Message() : NimbraHotfixException::Headline(*exception));
  if (const Text stack = exception->StackTrace(); stack != nullptr)
    record +=
        fmt::format("\n--- Begin StackTrace ---\n{}\n--- End StackTrace ---", LogText::Replaced(stack, "  at ", ""));
  if (const ErrorPtr inner = exception->InnerException())
    record += "\n--- Inner Exception ---\n" + LogText::WithShortFrames(inner->ToText());
  return record;
}

ErrorPtr NimbraLogHandler::CheckException(const ErrorPtr& exception) {
  if (!exception || !exception->Data().Has(NimbraHotfixException::kStackKey)) return exception;
  return std::make_shared<NimbraHotfixException>(exception);
}

void NimbraLogHandler::AddPrunePrefix(const Text& prefix) {
  std::lock_guard lock(TheState().mutex);
  std::vector<Text>& prefixes = TheState().prunePrefixes;
  if (std::ranges::find(prefixes, prefix) == prefixes.end()) prefixes.push_back(prefix);
}

Text NimbraLogHandler::PruneStrackTrace(const Text& stackTrace, bool truncate) {
  const size_t cut = EndOfOwnFrames(stackTrace);
  const Text pruned = cut > 0 ? Text(stackTrace.View().substr(cut)) : stackTrace;
  return truncate ? LogText::Truncated(pruned, "\n--- Truncated ---") : pruned;
}

}  // namespace Lumora::Nimbra
