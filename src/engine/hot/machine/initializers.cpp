// Static constructors.

#include <thread>
#include <unordered_map>

#include "engine/hot/machine/assembler.h"
#include "engine/hot/machine/faults.h"
#include "engine/hot/machine/instructions.h"
#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

using namespace Threaded;
using State = Class::Initialization;

// Takes a class from `Due` through `Running` to `Done` or `Failed`. A class without a static
// constructor goes straight to `Done`.
class Initializers {
 public:
  explicit Initializers(Runtime&) {}

  // Returns with the class `Done`, or still `Running` if waiting for it would never end. Otherwise
  // it throws.
  void See(Thread& thread, Class& type) {
    if (type.initialization == State::Due) Run(thread, type);
    while (type.initialization == State::Running && !WaitsFor(type, thread)) Wait(thread, type);
    if (type.initialization == State::Failed) Fail(thread, type);
  }

 private:
  void Run(Thread& thread, Class& type) {
    if (Method* initializer = type.Initializer()) {
      Call call(thread, *initializer);
      // Every class that is `Running` needs an entry here, because `WaitsFor` looks it up with
      // `at`, which throws if there is none.
      _runners[&type] = &thread;
      type.initialization = State::Running;
      // The library uses its classes in exclusive sections, which must never have to wait for one.
      if (type.origin == Origin::Library) thread.BeginExclusive();
      Object* overflow = nullptr;
      try {
        call.Run();
      } catch (const Thrown& thrown) {
        if (thrown.exception->type->fullName == "System.StackOverflowException") {
          overflow = thrown.exception;
        } else {
          // Every later use of the class hands this object out again, so the heap has to keep it.
          thread.runtime.heap->Keep(*thrown.exception);
          _failures[&type] = thrown.exception;
        }
      }
      if (type.origin == Origin::Library) thread.EndExclusive();
      _runners.erase(&type);
      if (overflow) {  // not the class's fault: its next use tries again
        type.initialization = State::Due;
        throw Thrown{thread.exception = overflow};
      }
    }
    type.initialization = _failures.contains(&type) ? State::Failed : State::Done;
  }

  /// Whether the class can't be finished before this thread goes on. The thread then sees it as it is.
  bool WaitsFor(Class& type, Thread& thread) {
    // Follows the chain from class to runner to the class that runner awaits. If thread 1 runs A
    // and awaits B, and thread 2 runs B and asks for A, the walk goes A, thread 1, B, thread 2,
    // and gives true. A runner that awaits nothing yields null, which ends the walk.
    for (Class* next = &type; next && next->initialization == State::Running; next = _awaited[_runners.at(next)]) {
      if (_runners.at(next) == &thread) return true;
    }
    return false;
  }

  /// This is rare enough to look again and again.
  void Wait(Thread& thread, Class& type) {
    // Stands while this thread sleeps, so that others can follow the chain through it.
    _awaited[&thread] = &type;
    Unlocked(thread, [] { std::this_thread::sleep_for(std::chrono::microseconds(200)); });
    _awaited.erase(&thread);
  }

  [[noreturn]] void Fail(Thread& thread, Class& type) {
    Runtime& runtime = thread.runtime;
    Class& error = runtime.loader->Library("System.TypeInitializationException");
    Object* exception = runtime.heap->New(error);
    // Each use gets a new exception around the same first failure.
    Invoke(thread, *error.FindMethod(".ctor", 2), exception, ToString(*runtime.heap, type.fullName), _failures[&type]);
    Throw(thread, *exception);
  }

  std::unordered_map<Class*, Thread*> _runners;
  std::unordered_map<Thread*, Class*> _awaited;
  std::unordered_map<Class*, Object*> _failures;
};

/// Code that keeps asking for a finished class is assembled again without the question, and the frame changes over.
constexpr uint8_t kPatience = 50;
constexpr uint32_t kMostRevisions = 16;

// `MarkAt` gives the last mark before `after`, which is that of the asking instruction, so the
// frame goes on in the new code from that step. Past the limit the frame stays in its code. The
// limit looks at the method's current code, as the frame may still be in an older one.
[[gnu::noinline]] Pc Revise(Runtime& runtime, Pc after) {
  const Code& code = *runtime.Part<Codes>().At(after);
  if (code.method->code->revision >= kMostRevisions) return after;
  return Assemble(runtime, *code.method, code.routine, code.MarkAt(after).step);
}

struct Require {
  HOT_INLINE static bool Run(Cpu& cpu) {
    // The operands are rewritten in place, so this remembers where the instruction begins.
    auto* self = const_cast<std::byte*>(cpu.pc) - sizeof(Entry);
    Class& type = *cpu.Take<Class*>();
    const auto asked = cpu.Take<uint8_t>();
    cpu.Forget();
    if (type.initialization != State::Done) {
      cpu.Note();
      Settle(*cpu.thread);
      Initialize(*cpu.thread, type);
    } else if (asked < kPatience) {
      // The count lives in the instruction itself. It rises from 0 to 50 over fifty questions to a
      // finished class, and the next one revises.
      Write<uint8_t>(const_cast<std::byte*>(cpu.pc) - sizeof asked, asked + 1);
    } else {
      cpu.Note();
      cpu.pc = Revise(*cpu.runtime, cpu.pc);
      // Other frames in the old code get here too and then jump straight on. The target fits where
      // the class pointer was.
      Write<Entry>(self, &Handle<Goto>);
      Write(self + sizeof(Entry), cpu.pc);
    }
    return true;
  }
};

}  // namespace

void Threaded::AssembleInitialize(Assembler& assembler, const Step& step) {
  assembler.Emit(&Handle<Require>, step.type, uint8_t{0});
  // `Require` clears the accumulators at run time, so the code behind it must load from registers
  // again.
  assembler.Forget();
}

void Initialize(Thread& thread, Class& type) {
  if (type.initialization != State::Done) thread.runtime.Part<Initializers>().See(thread, type);
}

}  // namespace Engine::Hot
