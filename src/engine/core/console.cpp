/*
 * Sends each log line through two replaceable stages, the handler and the output, and then to the
 * listeners. The public functions note their caller and give the line to the handler stage, whose
 * standard step is `Emit`. That passes it to the output stage, whose standard step is `Print`. On
 * the program thread `Emit` then tells the listeners, with a stack that starts at the noted
 * caller.
 */
#include "engine/core/console.h"

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "engine/core/call_stack.h"
#include "engine/core/guarded.h"
#include "engine/core/program_thread.h"

namespace Engine::Console {
namespace {

/// A step on a line's way that can be replaced while others write.
class Stage {
 public:
  explicit Stage(void (*standard)(const Line&)) : _standard(standard) {}

  Handler Replace(Handler handler) {
    std::lock_guard lock(_mutex);
    return std::exchange(_handler, std::move(handler));
  }
  void Take(const Line& line) {
    std::unique_lock lock(_mutex);
    // The call is made on a copy, outside the lock: a handler that writes or replaces the handler
    // would otherwise wait for a mutex that its own thread holds.
    const Handler handler = _handler;
    lock.unlock();
    if (handler) handler(line);
    else _standard(line);
  }

 private:
  void (*_standard)(const Line&);
  std::mutex _mutex;
  Handler _handler;
};

// Never destroyed: threads may write until the very end.
Stage& Handling() {
  static auto& stage = *new Stage(&Emit);
  return stage;
}
Stage& Output() {
  static auto& stage = *new Stage(&Print);
  return stage;
}

thread_local const void* writer = nullptr;

/// The call of one listener. They nest when a listener writes.
struct Hearing {
  // One for all threads is enough, since `Emit` tells listeners on the program thread only.
  static inline const Hearing* innermost = nullptr;

  explicit Hearing(const void* who) : listener(who) { innermost = this; }
  ~Hearing() {
    innermost = outer;
    writer = outerWriter;
  }
  static bool IsUnderWay(const void* who) {
    const Hearing* hearing = innermost;
    while (hearing && hearing->listener != who) hearing = hearing->outer;
    return hearing;
  }

  const void* listener;
  // This runs before the constructor's body, so it still gets the earlier hearing. Clearing
  // `writer` below lets a line that the listener writes note its own caller.
  const Hearing* outer = innermost;
  const void* outerWriter = std::exchange(writer, nullptr);
};

// Kept out of line so that its return address lies in `Emit`. For a nested line the search for
// that address starts at the inner writer, so it meets the outer line's `Emit` and ends the stack
// there.
[[gnu::noinline]] void TellListeners(const Line& line,
                                     const std::vector<Delegate<void(Text, Text, Level)>>& listeners) {
  // The stack of a listener's own line ends with the listener: below it lies another line's way through the log.
  const Text stack = CallStack(writer, __builtin_return_address(0)).ToText();
  for (const auto& listener : listeners) {
    if (Hearing::IsUnderWay(listener.GetTarget().get())) continue;
    const Hearing hearing(listener.GetTarget().get());
    Guarded([&] { listener(line.text, stack, line.level); });
  }
}

void WriteFor(const void* returnAddress, const Line& line) {
  const Caller caller(returnAddress);
  Handling().Take(line);
}
void WriteFor(const void* returnAddress, const ErrorPtr& error) {
  if (error) WriteFor(returnAddress, {Level::Exception, error->ToText(), error});
}

}  // namespace

// The return address has to be read here: inside `WriteFor` it would lead back to this function,
// not to the writer.
void Info(const Value& content) { WriteFor(__builtin_return_address(0), {Level::Info, TextOf(content)}); }
void Warning(const Value& content) { WriteFor(__builtin_return_address(0), {Level::Warning, TextOf(content)}); }
void Error(const Value& content) { WriteFor(__builtin_return_address(0), {Level::Error, TextOf(content)}); }
void Exception(const Engine::Exception& error) { WriteFor(__builtin_return_address(0), error.Share()); }
void Exception(const ErrorPtr& error) { WriteFor(__builtin_return_address(0), error); }
void Exception() { WriteFor(__builtin_return_address(0), CurrentError()); }
void Write(const Line& line) { WriteFor(__builtin_return_address(0), line); }

Text TextOf(const Value& content) { return content.IsNone() ? "Null" : content.ToText(); }

Handler SetHandler(Handler handler) { return Handling().Replace(std::move(handler)); }
Handler SetOutput(Handler output) { return Output().Replace(std::move(output)); }

[[gnu::noinline]] void Emit(const Line& line) {
  const Caller caller(__builtin_return_address(0));
  Output().Take(line);
  if (!ProgramThread::IsCurrent()) return;
  if (auto listeners = MessageReceived().Snapshot(); listeners && !listeners->empty()) TellListeners(line, *listeners);
}

void Print(const Line& line) {
  // Indexed by `Level`, so the order must follow the enum: `Level::Warning` is 1 and gives
  // "Warning: ".
  static constexpr std::string_view kPrefixes[] = {"", "Warning: ", "Error: ", "Assert: ", ""};
  fmt::memory_buffer text;
  text.append(kPrefixes[static_cast<size_t>(line.level)]);
  text.append(line.text.View());
  text.push_back('\n');
  FILE* file = line.level >= Level::Error ? stderr : stdout;
  std::fwrite(text.data(), 1, text.size(), file);  // one call, so that threads' lines don't mix
  std::fflush(file);
}

Event<Text, Text, Level>& MessageReceived() {
  static auto& event = *new Event<Text, Text, Level>();
  return event;
}

Caller::Caller(const void* returnAddress) : _outer(writer) {
  // An address that an outer scope has noted stays, so a logger's own `Caller` wins over the one
  // that `WriteFor` makes.
  if (!writer) writer = returnAddress;
}
Caller::~Caller() { writer = _outer; }

}  // namespace Engine::Console
