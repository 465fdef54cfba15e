// What the stack looks like to people. A throw only notes positions; most of them never become text.

#include "engine/core/call_stack.h"
#include "engine/hot/machine/code.h"
#include "engine/hot/machine/faults.h"
#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

using namespace Threaded;

constexpr size_t kMostFrames = 100;
/// When finally blocks throw one exception after another without end, long traces would fill the heap. From this number
/// of unfinished ones on, traces have few frames.
constexpr size_t kManyUnwindings = 1000;
constexpr size_t kFewFrames = 8;

/// The fields of the library's `Exception`.
struct TraceFields {
  explicit TraceFields(Runtime& runtime)
      : exception(runtime.loader->Known().exception),
        numbers(runtime.loader->ArrayOf(runtime.loader->Known().int64)),
        positions(exception.FindField("_positions")->offset),
        text(exception.FindField("_stackTrace")->offset) {}

  Class& exception;
  Class& numbers;
  uint32_t positions, text;
};

/// The innermost first, and one more than is shown where the stack is deeper.
class Positions {
 public:
  explicit Positions(Thread& thread) {
    const size_t most = thread.unwindings.size() < kManyUnwindings ? _all.size() : kFewFrames;
    for (Position at = thread.at; at.pc && _count < most; at = CallerOf(at.frame)) _all[_count++] = at.pc;
  }
  std::span<const Pc> All() const { return std::span(_all).first(_count); }

 private:
  std::array<Pc, kMostFrames + 1> _all;
  size_t _count = 0;
};

/// Inlined ones too.
std::vector<Method*> MethodsAt(Runtime& runtime, std::span<const Pc> positions) {
  std::vector<Method*> methods;
  for (Pc pc : positions.first(std::min(positions.size(), kMostFrames))) {
    const Code* code = runtime.Part<Codes>().At(pc);
    if (!code) continue;
    for (uint32_t site = code->MarkAt(pc).site;; site = code->sites[site].caller) {
      methods.push_back(code->sites[site].method);
      if (site == 0) break;
    }
  }
  return methods;
}

/// The library's inner workings mean nothing to an author.
bool IsShown(const Method& method) {
  return method.owner->origin != Origin::Library ||
         (method.owner->IsVisible() && method.definition->access >= Cil::Access::Protected);
}

std::string Describe(Runtime& runtime, std::span<const Pc> positions) {
  std::vector<std::string> lines;
  for (Method* method : MethodsAt(runtime, positions)) {
    if (IsShown(*method)) lines.push_back("  at " + method->FullName());
  }
  if (positions.size() > kMostFrames) lines.push_back("  ...");
  return fmt::format("{}", fmt::join(lines, "\n"));
}

StringObject* DescribePositions(Thread& thread, ArrayObject* positions) {
  return ToString(*thread.runtime.heap, Describe(thread.runtime, positions->Items<Pc>()));
}

/// The handles of the methods at these positions, or without positions of those that are running.
ArrayObject* MethodHandles(Thread& thread, ArrayObject* positions) {
  Runtime& runtime = thread.runtime;
  const std::vector<Method*> methods = MethodsAt(runtime, positions ? positions->Items<Pc>() : Positions(thread).All());
  ArrayObject* handles = runtime.heap->NewArray(runtime.Part<TraceFields>().numbers, std::ssize(methods));
  std::ranges::copy(methods, handles->Data<Method*>());
  return handles;
}

/// From the author's innermost method on: above it may stand the one of the host that it has called.
Text RunningFrames() {
  Runtime* runtime = Entered::Innermost();
  if (!runtime) return nullptr;
  try {
    const Entered entered(*runtime);
    std::string lines;
    for (Method* method : MethodsAt(*runtime, Positions(entered.thread).All())) {
      if (lines.empty() ? method->owner->origin == Origin::Guest : IsShown(*method)) lines += method->FullName() + '\n';
    }
    return lines;
  } catch (const ObjectDisposedException&) {
    return nullptr;
  }
}

const void* RunningPlace() {
  Runtime* runtime = Entered::Innermost();
  const Thread* thread = runtime ? runtime->threads.Current() : nullptr;
  return thread ? thread->at.pc : nullptr;
}

constexpr CallStack::HotFrames kHotFrames{&RunningPlace, &RunningFrames};
[[maybe_unused]] const bool showsInLogs = (CallStack::SetHotFrames(&kHotFrames), true);

const Natives exceptions("System.Exception", {{"Describe", Native<DescribePositions>}});
const Natives traces("System.Diagnostics.StackTrace", {{"MethodsAt", Native<MethodHandles>}});

}  // namespace

void Threaded::NoteStack(Thread& thread, Object& exception, bool keepsOld) {
  Heap& heap = *thread.runtime.heap;
  const auto& fields = thread.runtime.Part<TraceFields>();
  if (!fields.exception.Accepts(*exception.type)) return;
  Object*& noted = *exception.At<Object*>(fields.positions);
  Object*& text = *exception.At<Object*>(fields.text);
  if (keepsOld && (noted || text)) return;
  heap.Store(text, nullptr);
  heap.Store(noted, nullptr);
  try {
    const Positions positions(thread);
    ArrayObject* copy = heap.NewArray(fields.numbers, std::ssize(positions.All()));
    std::ranges::copy(positions.All(), copy->Data<Pc>());
    noted = copy;
  } catch (const OutOfMemoryException&) {
    // The exception matters more than its trace.
  }
}

std::string StackText(Thread& thread) { return Describe(thread.runtime, Positions(thread).All()); }

Text StackTraceOf(Runtime& runtime, Object& exception) {
  const auto& fields = runtime.Part<TraceFields>();
  if (!fields.exception.Accepts(*exception.type)) return nullptr;
  if (auto* text = *exception.At<StringObject*>(fields.text)) return ToText(text);
  auto* positions = *exception.At<ArrayObject*>(fields.positions);
  return positions ? Text(Describe(runtime, positions->Items<Pc>())) : nullptr;
}

std::vector<Watched> VariablesOf(Thread& thread) {
  std::vector<Watched> watched;
  for (Position at = thread.at; at.pc; at = CallerOf(at.frame)) {
    const Code* code = thread.runtime.Part<Codes>().At(at.pc);
    if (!code || code->method->owner->origin != Origin::Guest || code->method->definition->isExtern) continue;
    for (const auto& [name, type, offset] : code->variables) watched.push_back({name, type, at.frame + offset});
    break;
  }
  return watched;
}

}  // namespace Engine::Hot
