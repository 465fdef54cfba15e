// An exception takes two passes over the stack. The first finds the catch block and leaves all frames as they are; the
// second runs the finally blocks up to there, as ordinary code that knows from its slot how to go on.

#include "engine/hot/machine/unwinding.h"

#include "engine/hot/machine/assembler.h"
#include "engine/hot/machine/faults.h"

namespace Engine::Hot::Threaded {
namespace {

using Clause = Cil::Clause::Kind;

constexpr uint32_t kNobody = UINT32_MAX;

/// What a finally block has in its slot.
struct FinallyState {
  Pc pc;              ///< Where the exception passes this frame. Without one: where to go on.
  Object* exception;  ///< Null when the block was reached by leaving the protected one.
  std::byte* catcher;
  uint32_t guard;      ///< The catcher's; nobody's when that frame is the boundary.
  uint32_t next : 31;  ///< The first of this frame's that is still to be looked at.
  bool hasAsked : 1;   ///< A filter decided, which may decide otherwise the next time.
};
static_assert(sizeof(FinallyState) == kFinallySize);

/// The guards of the code at a position.
class Guards {
 public:
  Guards(const Codes& codes, Pc pc) : code(*codes.At(pc)), _step(code.guards.empty() ? 0 : code.MarkAt(pc).step) {}

  /// The first from `index` on that protects the position, or nobody.
  uint32_t From(uint32_t index) const {
    for (; index < code.guards.size(); ++index) {
      if (code.guards[index].begin <= _step && _step < code.guards[index].end) return index;
    }
    return kNobody;
  }

  const Code& code;

 private:
  uint32_t _step;
};

/// Forgets the notes about the frames from `frame` on, which are about to end or to be moved.
void ForgetUnwindings(Thread& thread, const std::byte* frame) {
  while (!thread.unwindings.empty() && thread.unwindings.back().frame >= frame) thread.unwindings.pop_back();
}

/// A filter runs in its own frame, and its calls need the room above that. So the frames there go aside until the first
/// pass is over, each of them once.
class Filters {
 public:
  Filters(Thread& thread, Object& exception) : _thread(thread), _exception(&exception), _top(thread.top) {}
  Filters(const Filters&) = delete;

  ~Filters() {
    for (; !_parts.empty(); _parts.pop_back()) {
      std::ranges::copy(std::span(_thread.aside).last(_parts.back().size()), _parts.back().begin());
      _thread.aside.resize(_thread.aside.size() - _parts.back().size());
    }
  }

  bool HaveRun() const { return !_parts.empty(); }

  /// Runs a filter. A filter that has no room to run, or that throws, doesn't take the exception.
  bool Accept(const Code& code, const Code::Guard& guard, std::byte* frame) {
    if (IsNativeStackFull()) return false;
    // The heap finds the exception there, too.
    if (_parts.empty()) SetAside(std::as_writable_bytes(std::span(&_exception, 1)));
    std::byte* end = frame + code.frameSize;
    ForgetUnwindings(_thread, end);
    SetAside({end, _top});
    _thread.top = _top = end;
    Write(frame + guard.slot, _exception);
    return Execute(_thread, {guard.test, frame}, 0, frame) == Stop::Finished;
  }

 private:
  void SetAside(std::span<std::byte> part) {
    _thread.aside.insert(_thread.aside.end(), part.begin(), part.end());
    _parts.push_back(part);
  }

  Thread& _thread;
  Object* _exception;
  std::byte* _top;
  std::vector<std::span<std::byte>> _parts;
};

/// A class that can't be loaded has no objects.
bool Catches(Class* caught, Object& exception) try {
  return caught && caught->Accepts(*exception.type);
} catch (const Exception&) {
  return false;
}

FinallyState FindCatcher(Thread& thread, const Codes& codes, Object& exception, std::byte* boundary) {
  const Position origin = thread.at;
  Filters filters(thread, exception);
  for (Position at = origin; at.frame != boundary; at = CallerOf(at.frame)) {
    const Guards guards(codes, at.pc);
    for (uint32_t index = guards.From(0); index != kNobody; index = guards.From(index + 1)) {
      const Code::Guard& guard = guards.code.guards[index];
      if (guard.kind == Clause::Catch ? Catches(guard.caught, exception)
                                      : guard.kind == Clause::Filter && filters.Accept(guards.code, guard, at.frame))
        return {origin.pc, &exception, at.frame, index, 0, filters.HaveRun()};
    }
    // A finally block that throws again and again would otherwise have the whole stack searched each time.
    const auto known = std::ranges::lower_bound(thread.unwindings, at.frame, {}, &Thread::Unwinding::frame);
    if (known != thread.unwindings.end() && known->frame == at.frame && known->thrown == exception.type)
      return {origin.pc, &exception, known->catcher, known->guard, 0, filters.HaveRun()};
  }
  return {origin.pc, &exception, boundary, kNobody, 0, filters.HaveRun()};
}

Position Unwind(Thread& thread, const Codes& codes, std::byte* frame, FinallyState state) {
  while (frame != state.catcher || state.guard != kNobody) {
    ForgetUnwindings(thread, frame);
    const Guards guards(codes, state.pc);
    for (uint32_t index = guards.From(state.next); index != kNobody; index = guards.From(index + 1)) {
      const Code::Guard& guard = guards.code.guards[index];
      if (frame == state.catcher && index == state.guard) {
        if (frame <= UsualCeiling(thread)) thread.ceiling = UsualCeiling(thread);
        Write(frame + guard.slot, state.exception);
        return {guard.block, frame};
      }
      if (guard.kind == Clause::Finally || guard.kind == Clause::Fault) {
        state.next = index + 1;
        if (!state.hasAsked && frame != state.catcher)
          thread.unwindings.push_back({frame, state.exception->type, state.catcher, state.guard});
        Write(frame + guard.slot, state);
        return {guard.block, frame};
      }
    }
    state.next = 0;
    state.pc = CallerOf(frame).pc;
    frame = CallerOf(frame).frame;
  }
  thread.exception = state.exception;
  return {};
}

template <bool notesStack>
struct Raise {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Object* exception = cpu.TakeValue<Object*>();
    if (!exception) return cpu.Fail<Stop::NullReference>();
    cpu.Note();
    if (notesStack) NoteStack(*cpu.thread, *exception);
    cpu.thread->exception = exception;
    return cpu.Fail<Stop::Thrown>();
  }
};

struct CallFinally {
  HOT_INLINE static bool Run(Cpu& cpu) {
    std::byte* slot = cpu.TakeRegister();
    const Pc block = cpu.Take<Pc>();
    Write(slot + offsetof(FinallyState, pc), cpu.pc);
    Write<Object*>(slot + offsetof(FinallyState, exception), nullptr);
    return cpu.Jump(block);
  }
};

[[gnu::noinline]] Position FlyOn(Thread& thread, std::byte* frame, const std::byte* slot) {
  return Unwind(thread, thread.runtime.Part<Codes>(), frame, Read<FinallyState>(slot));
}

struct EndFinally {
  HOT_INLINE static bool Run(Cpu& cpu) {
    const std::byte* slot = cpu.TakeRegister();
    if (!Read<Object*>(slot + offsetof(FinallyState, exception))) [[likely]] {
      cpu.pc = Read<Pc>(slot + offsetof(FinallyState, pc));
      return true;
    }
    const Position next = FlyOn(*cpu.thread, cpu.frame, slot);
    if (!next.pc) return cpu.Fail<Stop::Unhandled>();
    cpu.frame = next.frame;
    return cpu.Jump(next.pc);
  }
};

struct EndFilter {
  HOT_INLINE static bool Run(Cpu& cpu) {
    return cpu.TakeValue<int32_t>() ? cpu.Fail<Stop::Finished>() : cpu.Fail<Stop::Declined>();
  }
};

}  // namespace

Position Dispatch(Thread& thread, Object& exception, std::byte* boundary) {
  const Codes& codes = thread.runtime.Part<Codes>();
  std::byte* frame = thread.at.frame;
  return Unwind(thread, codes, frame, FindCatcher(thread, codes, exception, boundary));
}

void AssembleExceptionStep(Assembler& assembler, const Step& step) {
  switch (step.op) {
    case Op::Throw: return assembler.Emit(&Handle<Raise<true>>, assembler.InRegister(step.a, Kind::Object));
    case Op::Rethrow: return assembler.Emit(&Handle<Raise<false>>, assembler.InRegister(step.a, Kind::Object));
    case Op::EndFinally: return assembler.Emit(&Handle<EndFinally>, Slot(step.a.offset));
    case Op::EndFilter: return assembler.Emit(&Handle<EndFilter>, assembler.InRegister(step.a, Kind::Int32));
    default:
      assembler.Emit(&Handle<CallFinally>, Slot(step.result));
      assembler.PutTarget(step.target);
      assembler.Forget();
  }
}

}  // namespace Engine::Hot::Threaded
