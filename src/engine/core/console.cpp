#include "engine/core/console.h"

#include <cstdio>
#include <mutex>

namespace Engine::Console {
namespace {

struct Output {
  std::mutex mutex;
  Handler handler;
};

/// Never destroyed: threads may write until the very end.
Output& Get() {
  static auto& output = *new Output;
  return output;
}

void Write(const Line& line) {
  Handler handler;
  {
    std::lock_guard lock(Get().mutex);
    handler = Get().handler;
  }
  if (handler) handler(line);
  else Print(line);
}

Text TextOf(const Value& content) { return content.IsNone() ? "Null" : content.ToText(); }

}  // namespace

void Info(const Value& content) { Write({Level::Info, TextOf(content), nullptr}); }
void Warning(const Value& content) { Write({Level::Warning, TextOf(content), nullptr}); }
void Error(const Value& content) { Write({Level::Error, TextOf(content), nullptr}); }
void Exception(const Engine::Exception& error) { Exception(error.Share()); }
void Exception(const ErrorPtr& error) {
  if (error) Write({Level::Exception, error->ToText(), error});
}

Handler SetHandler(Handler handler) {
  std::lock_guard lock(Get().mutex);
  return std::exchange(Get().handler, std::move(handler));
}

void Print(const Line& line) {
  static constexpr std::string_view kPrefixes[] = {"", "Warning: ", "Error: ", ""};
  std::string text = fmt::format("{}{}\n", kPrefixes[static_cast<size_t>(line.level)], line.text);
  FILE* file = line.level >= Level::Error ? stderr : stdout;
  std::fwrite(text.data(), 1, text.size(), file);  // one call, so that threads' lines don't mix
  std::fflush(file);
}

}  // namespace Engine::Console
