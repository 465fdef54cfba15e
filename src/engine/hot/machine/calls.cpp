// A call copies its arguments into the next frame and jumps to an entry that was looked up before. Whatever is missing
// or out of the ordinary takes a detour that finds the new frame ready.

#include "engine/hot/machine/calls.h"

#include "engine/hot/machine/assembler.h"
#include "engine/hot/machine/faults.h"
#include "engine/hot/machine/structs.h"
#include "engine/hot/natives/natives.h"

namespace Engine::Hot::Threaded {
namespace {

/// The part that all detours share. Until the method runs, whatever goes wrong does so at the call.
bool Admit(Cpu& cpu, Method& method) {
  Thread& thread = *cpu.thread;
  thread.at = CallerOf(cpu.frame);
  thread.top = cpu.frame + method.GetSignature().size;
  if (cpu.IsWanted()) thread.Attend();
  if (cpu.frame <= thread.ceiling) return true;
  cpu.pc = thread.at.pc;
  cpu.frame = thread.at.frame;
  return cpu.Fail<Stop::StackOverflow>();
}

struct Arrive {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Method& method = *PointerOf<Method>(cpu.word);
    if (!Admit(cpu, method)) return false;
    cpu.pc = EntryOf(*cpu.runtime, method);
    return true;
  }
};

struct OnBox {
  HOT_INLINE static bool Run(Cpu& cpu) {
    const auto box = Read<Word>(cpu.frame);
    Write(cpu.frame, box + sizeof(Object));
    cpu.pc = cpu.Take<Method*>()->entry;
    return true;
  }
};

/// Lets the frame begin one slot later.
HOT_INLINE void DropTarget(Cpu& cpu) {
  const volatile Position& caller = CallerOf(cpu.frame);
  const Position moved{caller.pc, caller.frame};
  cpu.frame += kSlot;
  CallerOf(cpu.frame) = moved;
}

struct WithoutTarget {
  HOT_INLINE static bool Run(Cpu& cpu) {
    DropTarget(cpu);
    cpu.pc = cpu.Take<Method*>()->entry;
    return true;
  }
};

/// Gives `Invoke` the delegate itself.
struct OnList {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Write(cpu.frame, cpu.word);
    cpu.pc = cpu.Take<Method*>()->entry;
    return true;
  }
};

template <class Adjustment>
Pc Through(Code::Thunk Code::* member, Runtime& runtime, Method& method) {
  Compile(runtime, method);
  Code::Thunk& thunk = method.code->*member;
  thunk = {&Handle<Adjustment>, &method};
  return reinterpret_cast<Pc>(&thunk);
}

Pc EntryOnObject(Runtime& runtime, Method& method) {
  return TakesOpenBox(method) ? Through<OnBox>(&Code::onBox, runtime, method) : EntryOf(runtime, method);
}

struct ArriveVirtually {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Method& declared = *PointerOf<Method>(cpu.word);
    if (!Admit(cpu, declared)) return false;
    Object& self = *Read<Object*>(cpu.frame);
    Method& method = ImplementationFor(self, declared);
    cpu.pc = EntryOnObject(*cpu.runtime, method);
    if (method.entry) cpu.runtime->Part<Codes>().Remember(self.type->entries, declared.selector, cpu.pc);
    return true;
  }
};

/// Calls the delegate's method on its own first argument.
struct OnFirstArgument {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Method& declared = *PointerOf<DelegateObject>(cpu.word)->method;
    DropTarget(cpu);
    if (!Admit(cpu, declared)) return false;
    auto* self = Read<Object*>(cpu.frame);
    if (!self) throw NullReferenceException();
    cpu.pc = EntryOnObject(*cpu.runtime, ImplementationFor(*self, declared));
    return true;
  }
};

Pc EntryOf(Runtime& runtime, DelegateObject& delegate, Method& invoke) {
  if (delegate.list) return Through<OnList>(&Code::onList, runtime, invoke);
  if (!delegate.method) throw NullReferenceException();
  Method& method = *delegate.method;
  if (IgnoresTarget(method, invoke)) {
    const bool asksObject = !method.IsStatic() && !method.owner->IsValueType();
    return asksObject ? Through<OnFirstArgument>(&Code::onFirstArgument, runtime, invoke)
                      : Through<WithoutTarget>(&Code::withoutTarget, runtime, method);
  }
  if (!delegate.target && !method.IsStatic()) throw NullReferenceException();
  return EntryOnObject(runtime, method);
}

struct ArriveByDelegate {
  HOT_INLINE static bool Run(Cpu& cpu) {
    auto& delegate = *PointerOf<DelegateObject>(cpu.word);
    Method& invoke = *Read<Method*>(CallerOf(cpu.frame).pc - sizeof(Slot) - sizeof(Method*));
    Write(cpu.frame, &delegate);
    if (!Admit(cpu, invoke)) return false;
    cpu.pc = delegate.entry ? static_cast<Pc>(delegate.entry) : EntryOf(*cpu.runtime, delegate, invoke);
    if (delegate.list || delegate.method->entry) delegate.entry = cpu.pc;
    Write(cpu.frame, delegate.target);
    return true;
  }
};

/// The end of every call of hot code. The register for the result is its last operand.
template <class Slow>
HOT_INLINE bool Enter(Cpu& cpu, std::byte* frame, Pc entry) {
  CallerOf(frame).pc = cpu.pc + sizeof(Slot);
  std::atomic_signal_fence(std::memory_order_seq_cst);  // One wide store would be slower to read back.
  CallerOf(frame).frame = cpu.frame;
  cpu.frame = frame;
  cpu.pc = entry;
  if (!entry || frame > cpu.thread->ceiling || cpu.IsWanted()) [[unlikely]]
    return cpu.Detour(&Handle<Slow>);
  return true;
}

struct Directly {
  HOT_INLINE static bool Run(Cpu& cpu, std::byte* frame) {
    Method* method = cpu.Take<Method*>();
    cpu.word = WordOf(method);
    return Enter<Arrive>(cpu, frame, method->entry);
  }
};

/// A call that includes the step before it, which checks `this` and copies it.
struct OnObject {
  HOT_INLINE static bool Run(Cpu& cpu, std::byte* frame) {
    Object* self = cpu.TakeValue<Object*>();
    if (!self) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    Write(cpu.TakeRegister(), self);
    Write(frame, self);
    return Directly::Run(cpu, frame);
  }
};

struct Virtually {
  HOT_INLINE static bool Run(Cpu& cpu, std::byte* frame) {
    Object* self = cpu.TakeValue<Object*>();
    if (!self) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    Write(frame, self);
    const auto selector = cpu.Take<uint32_t>();
    cpu.word = cpu.Take<Word>();
    const std::vector<Pc>& entries = self->type->entries;
    if (selector >= entries.size()) [[unlikely]]
      return Enter<ArriveVirtually>(cpu, frame, nullptr);
    return Enter<ArriveVirtually>(cpu, frame, entries[selector]);
  }
};

struct ByDelegate {
  HOT_INLINE static bool Run(Cpu& cpu, std::byte* frame) {
    auto* delegate = cpu.TakeValue<DelegateObject*>();
    if (!delegate) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    Write(frame, delegate->target);
    cpu.word = WordOf(delegate);
    cpu.Take<Method*>();
    return Enter<ArriveByDelegate>(cpu, frame, static_cast<Pc>(delegate->entry));
  }
};

/// The result lies behind the arguments at first, where it has whole slots.
struct Natively {
  HOT_INLINE static bool Run(Cpu& cpu, std::byte* arguments) {
    const bool hasThis = cpu.Take<bool>();
    if (hasThis && !Read<Word>(arguments)) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    Method& method = *cpu.Take<Method*>();
    std::byte* given = cpu.TakeRegister();
    cpu.Expose(cpu.TakeRegister());
    method.native(*cpu.thread, method, arguments, given);
    const auto size = cpu.Take<Slot>();
    std::byte* result = cpu.TakeRegister();
    if (size == 4) Write(result, Read<uint32_t>(given));
    else if (size == 8) Write(result, Read<uint64_t>(given));
    else CopyStruct(result, given, size);
    cpu.Forget();
    return true;
  }
};

/// How many arguments of each sort the call itself can bring: it takes one instruction more for each of the others.
constexpr size_t kMostWide = 3, kMostNarrow = 3, kMostConstant = 1;
constexpr size_t FormOf(size_t wide, size_t narrow, size_t constant) {
  return (wide * (kMostNarrow + 1) + narrow) * (kMostConstant + 1) + constant;
}

template <class How, size_t form>
struct Invocation {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Bring<Word, form / FormOf(1, 0, 0)>(cpu);
    Bring<uint32_t, form % FormOf(1, 0, 0) / FormOf(0, 1, 0)>(cpu);
    if constexpr (form % FormOf(0, 1, 0)) {
      const auto constant = cpu.Take<Word>();
      Write(cpu.TakeRegister(), constant);
    }
    return How::Run(cpu, cpu.TakeRegister());
  }

  template <class T, size_t count>
  HOT_INLINE static void Bring([[maybe_unused]] Cpu& cpu) {
    if constexpr (count > 0) {
      const T value = cpu.TakeValue<T>();
      Write(cpu.TakeRegister(), value);
      Bring<T, count - 1>(cpu);
    }
  }
};

template <class How>
constexpr auto kInvocations = []<size_t... forms>(std::index_sequence<forms...>) {
  return std::array<Entry, sizeof...(forms)>{&Handle<Invocation<How, forms>>...};
}(std::make_index_sequence<FormOf(kMostWide, kMostNarrow, kMostConstant) + 1>());

/// Shares the arguments out between a call and the moves before it.
class Arguments {
 public:
  Arguments(Assembler& assembler, const Step& step, size_t first) : _assembler(assembler) {
    const Signature& signature = step.method->GetSignature();
    frame = assembler.Above(sizeof(Position) + uint64_t{signature.size}) + sizeof(Position);
    for (size_t i = first; i < step.arguments.size(); ++i)
      Add(step.arguments[i], *signature.parameters[i].type, frame + signature.parameters[i].offset);
  }

  template <class How, class... Operands>
  void Emit(Operands... operands) {
    _assembler.Emit(kInvocations<How>[FormOf(_wide.size(), _narrow.size(), _constants.size())]);
    for (const auto& [from, to] : _wide) _assembler.Put(from, to);
    for (const auto& [from, to] : _narrow) _assembler.Put(from, to);
    for (const auto& [bits, to] : _constants) _assembler.Put(bits, to);
    _assembler.Put(frame, operands...);
    _assembler.Forget();
  }

  Slot frame;

 private:
  void Add(const Operand& argument, Class& type, Slot to) {
    const Kind kind = HeldKind(type.kind);
    if (argument.IsConstant() && _constants.size() < kMostConstant) return _constants.push_back({argument.bits, to});
    if (argument.IsRegister()) {
      if (AddPieces(kind == Kind::Struct ? PiecesOf(type) : std::vector<uint8_t>(1, SizeOf(kind)), argument.offset, to))
        return;
    }
    _assembler.Lower({.op = Op::Move, .kind = kind, .result = to, .a = argument, .type = &type});
  }

  bool AddPieces(const std::vector<uint8_t>& pieces, Slot from, Slot to) {
    const size_t wide = std::ranges::count(pieces, kSlot);
    if (pieces.empty() || _wide.size() + wide > kMostWide || _narrow.size() + pieces.size() - wide > kMostNarrow)
      return false;
    for (uint8_t width : pieces) {
      (width == kSlot ? _wide : _narrow).emplace_back(from, to);
      from += width;
      to += width;
    }
    return true;
  }

  Assembler& _assembler;
  std::vector<std::pair<Slot, Slot>> _wide, _narrow;
  std::vector<std::pair<Word, Slot>> _constants;
};

/// One that has no body is called like any other method, and fails then.
bool IsNative(Runtime& runtime, Method& method) try {
  if (!method.definition->isExtern || IsInvoke(method)) return false;
  if (!method.native) BindNative(runtime, method);
  return true;
} catch (const Exception&) {
  return false;
}

void AssembleNativeCall(Assembler& assembler, const Step& step) {
  const Signature& signature = step.method->GetSignature();
  const Kind kind = HeldKind(signature.result->kind);
  const uint32_t size = kind == Kind::Void     ? 0
                        : kind == Kind::Struct ? signature.result->GetLayout().size
                                               : SizeOf(kind);
  assembler.Above(sizeof(Position) + uint64_t{signature.size} + InSlots(size));
  Arguments arguments(assembler, step, 0);
  const Slot given = arguments.frame + signature.size;
  arguments.Emit<Natively>(
      !step.method->IsStatic(), step.method, given, Slot(given + InSlots(size)), Slot(size), Slot(step.result));
}

void AssembleLeafCall(Assembler& assembler, const Step& step) {
  std::vector<Slot> registers;
  for (size_t i = 0; i < step.arguments.size(); ++i)
    registers.push_back(assembler.InRegister(step.arguments[i], step.method->GetSignature().parameters[i].type->kind));
  assembler.Emit(reinterpret_cast<Entry>(step.method->leaf));
  for (Slot argument : registers) assembler.Put(argument);
  assembler.Put(Slot(step.result));
  assembler.Forget();
}

void ExpectResult(Assembler& assembler, const Step& call) {
  const Kind kind = call.method->GetSignature().result->kind;
  if (kind != Kind::Void && kind != Kind::Struct) assembler.Accumulated(call.result, kind);
}

bool ChecksThis(const Step& check, const Step& call) {
  if (check.op != Op::FieldAddress || check.offset != 0 || !check.a.IsRegister() || check.site != call.site)
    return false;
  if (call.op != Op::Call || call.isVirtual || call.method->IsStatic() || call.method->definition->isExtern)
    return false;
  const std::vector<Parameter>& parameters = call.method->GetSignature().parameters;
  for (size_t i = 1; i < parameters.size(); ++i) {
    const Operand& argument = call.arguments[i];
    if (argument.IsRegister() && argument.offset < check.result + kSlot &&
        check.result < argument.offset + InSlots(parameters[i].type->GetLayout().size))
      return false;
  }
  return call.arguments[0].IsRegister() && call.arguments[0].offset == check.a.offset;
}

struct Finish {
  HOT_INLINE static bool Run(Cpu& cpu) { return cpu.Fail<Stop::Finished>(); }
};

}  // namespace

void AssembleCall(Assembler& assembler, const Step& step) {
  Method& method = *step.method;
  const Slot result = step.result;
  if (step.op == Op::CallDelegate || step.isVirtual) {
    const Slot self = assembler.InRegister(step.arguments[0], Kind::Object);
    Arguments arguments(assembler, step, 1);
    if (step.op == Op::CallDelegate) arguments.Emit<ByDelegate>(self, &method, result);
    else arguments.Emit<Virtually>(self, assembler.runtime.Part<Codes>().SelectorOf(method), &method, result);
  } else if (IsNative(assembler.runtime, method)) {
    if (!method.leaf) return AssembleNativeCall(assembler, step);
    AssembleLeafCall(assembler, step);
  } else {
    Arguments(assembler, step, 0).Emit<Directly>(&method, result);
  }
  ExpectResult(assembler, step);
}

bool AssembleCheckedCall(Assembler& assembler, const Step& check, const Step& call) {
  if (!ChecksThis(check, call)) return false;
  Arguments(assembler, call, 1)
      .Emit<OnObject>(Slot(check.a.offset), Slot(check.result), call.method, Slot(call.result));
  ExpectResult(assembler, call);
  return true;
}

Pc Entrance() {
  static constexpr Entry kEntrance = &Handle<Arrive>;
  return reinterpret_cast<Pc>(&kEntrance);
}

Pc Exit() {
  static constexpr Entry kExit[] = {nullptr, &Handle<Finish>};
  return reinterpret_cast<Pc>(&kExit[1]);
}

Method& ImplementationFor(Object& object, Method& declared) {
  if (Method* method = object.type->Implementation(declared)) return *method;
  throw InvalidCastException(CastMessage(*object.type, *declared.owner));
}

bool TakesOpenBox(const Method& method) { return !method.IsStatic() && method.owner->IsValueType(); }

bool IgnoresTarget(Method& method, Method& invoke) {
  return method.GetSignature().parameters.size() < invoke.GetSignature().parameters.size();
}

bool IsInvoke(const Method& method) {
  return method.owner->form == Class::Form::Delegate && method.definition->isExtern && !method.IsStatic() &&
         method.Name() == "Invoke";
}

}  // namespace Engine::Hot::Threaded
