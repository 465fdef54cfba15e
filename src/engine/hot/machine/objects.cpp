// Instructions that make objects and ask for their classes.

#include "engine/hot/machine/assembler.h"
#include "engine/hot/machine/calls.h"
#include "engine/hot/machine/faults.h"
#include "engine/hot/machine/operands.h"

namespace Engine::Hot::Threaded {
namespace {

/// When the heap is full it gets one chance to make room: nothing is under way here that the frames don't show.
template <class Make>
[[gnu::noinline]] Object* Allocate(Thread& thread, Position at, Make make) {
  // `Settle` looks up the running method by this position, so it must be set before anything can
  // fail.
  thread.at = at;
  try {
    return make(*thread.runtime.heap);
  } catch (const OutOfMemoryException&) {
    Settle(thread);
  }
  thread.runtime.heap->Collect();
  // Outside the `try`, so a second failure goes on to the caller as an exception. `make` may thus
  // run twice and must not use up what it captured.
  return make(*thread.runtime.heap);
}

// Null from `TryNew` is no failure yet: the slow path records the position, tries again and may
// collect.
HOT_INLINE Object* NewObject(Cpu& cpu, Class& type) {
  if (Object* object = cpu.runtime->heap->TryNew(type)) [[likely]]
    return object;
  return Allocate(*cpu.thread, {cpu.pc, cpu.frame}, [type = &type](Heap& heap) { return heap.New(*type); });
}

/// The end of all instructions here that give a reference.
HOT_INLINE bool Give(Cpu& cpu, const void* object) {
  // The register of the result is the last operand in the code, so a handler must have taken all
  // its others before it comes here.
  cpu.Forget();
  cpu.Yield(cpu.TakeRegister(), WordOf(object));
  return true;
}

struct New {
  HOT_INLINE static bool Run(Cpu& cpu) { return Give(cpu, NewObject(cpu, *cpu.Take<Class*>())); }
};

struct NewArray {
  HOT_INLINE static bool Run(Cpu& cpu) {
    // Both operands go into locals because taking them moves on through the code, and the slow
    // path needs them a second time.
    Class* type = cpu.Take<Class*>();
    const auto length = cpu.TakeValue<int32_t>();
    if (Object* array = cpu.runtime->heap->TryNewArray(*type, length)) [[likely]]
      return Give(cpu, array);
    return Give(
        cpu, Allocate(*cpu.thread, {cpu.pc, cpu.frame}, [=](Heap& heap) { return heap.NewArray(*type, length); }));
  }
};

/// The lengths are in a row of spare registers.
struct NewRankedArray {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class* type = cpu.Take<Class*>();
    // Points into the frame, not into the heap, so the lengths are still there when `Allocate`
    // collects and tries again.
    const auto* lengths = reinterpret_cast<const int32_t*>(cpu.TakeRegister());
    return Give(cpu, Allocate(*cpu.thread, {cpu.pc, cpu.frame},
                              [=](Heap& heap) { return heap.NewArray(*type, std::span(lengths, type->rank)); }));
  }
};

// `Static` also serves methods that ignore their target. It is the one binding that lets a null
// target pass.
enum class Binding : uint8_t { Static, Instance, Virtual };

template <Binding binding>
struct NewDelegate {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class& type = *cpu.Take<Class*>();
    Method* method = cpu.Take<Method*>();
    const bool needsNoThunk = cpu.Take<bool>();
    Object* target = cpu.TakeValue<Object*>();
    if (binding != Binding::Static && !target) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    if constexpr (binding == Binding::Virtual) {
      cpu.Note();
      method = &ImplementationFor(*target, *method);
    }
    // The allocation may collect while `target` is a bare pointer here. That works because its
    // register in the frame still refers to it, and it requires that a collection leaves objects
    // in place.
    auto* delegate = static_cast<DelegateObject*>(NewObject(cpu, type));
    delegate->target = target;
    delegate->method = method;
    // The entry is copied only where a call can go straight to the method. Otherwise the field
    // stays as the new object has it.
    if (needsNoThunk) delegate->entry = method->entry;
    return Give(cpu, delegate);
  }
};

// `T` is chosen by size alone, so a `float` travels as the bits of a `uint32_t` and a `double` as
// those of a `Word`.
template <class T>
struct BoxNumber {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Object* box = NewObject(cpu, *cpu.Take<Class*>());
    Write(box->Boxed(), cpu.TakeValue<T>());
    return Give(cpu, box);
  }
};

struct Box {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class* type = cpu.Take<Class*>();
    const std::byte* value = cpu.TakeRegister();
    return Give(cpu, Allocate(*cpu.thread, {cpu.pc, cpu.frame}, [=](Heap& heap) { return heap.Box(*type, value); }));
  }
};

[[noreturn, gnu::noinline]] void RefuseCast(Class& actual, Class& type) {
  throw InvalidCastException(CastMessage(actual, type));
}

// Lets an enum and its number type unbox as each other: a boxed Int32 and an enum over Int32 both
// come down to Int32.
Class& Underlying(Class& type) { return type.form == Class::Form::Enum ? *type.element : type; }

struct Unbox {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class& type = *cpu.Take<Class*>();
    Object* box = cpu.TakeValue<Object*>();
    if (!box) [[unlikely]]
      return cpu.Fail<Stop::NullReference>();
    if (box->type != &type && &Underlying(*box->type) != &Underlying(type)) [[unlikely]] {
      // Noted before the throw, since `Execute` finds the frame through the thread's position when
      // it catches.
      cpu.Note();
      RefuseCast(*box->type, type);
    }
    return Give(cpu, box->Boxed());
  }
};

// Serves nullable types, so a null box isn't refused here but handed to the heap. The result is a
// whole struct in its registers rather than one reference, which is why this ends with `Forget`
// and not with `Give`.
struct UnboxValue {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class& type = *cpu.Take<Class*>();
    Object* box = cpu.TakeValue<Object*>();
    cpu.Note();
    cpu.runtime->heap->Unbox(type, box, cpu.TakeRegister());
    cpu.Forget();
    return true;
  }
};

template <bool isChecked>
struct Cast {
  HOT_INLINE static bool Run(Cpu& cpu) {
    Class& type = *cpu.Take<Class*>();
    Object* object = cpu.TakeValue<Object*>();
    // Null passes both kinds of cast. For an object of another class the unchecked kind gives null
    // and the checked one throws.
    if (!object || IsA(cpu, *object, type)) return Give(cpu, object);
    if (!isChecked) return Give(cpu, nullptr);
    cpu.Note();
    RefuseCast(*object->type, type);
  }
};

[[noreturn, gnu::noinline]] void RefuseEscape() {
  throw InvalidProgramException("A reference to a variable can't outlive its method.");
}

struct CheckEscape {
  HOT_INLINE static bool Run(Cpu& cpu) {
    const auto pointer = cpu.TakeValue<Word>();
    // Only this method's frame and what lies above it are refused. With the frame at 1000 and the
    // limit at 5000, 999 belongs to a caller and passes, 1000 and 4999 are refused, and 5000
    // passes.
    if (pointer < WordOf(cpu.frame) || pointer >= WordOf(cpu.thread->limit)) return true;
    cpu.Note();
    RefuseEscape();
  }
};

/// The address of an element of an array of any rank.
struct Locate {
  // `Value` is for stores of references, whose object must fit the element class. `Class` is for
  // addresses, where the element class must be exactly the one named.
  enum class Check : uint8_t { Nothing, Value, Class };

  HOT_INLINE static bool Run(Cpu& cpu) {
    auto* array = cpu.TakeValue<ArrayObject*>();
    if (!array) return cpu.Fail<Stop::NullReference>();
    Word index = 0;
    // Goes row by row: in an array of 3 by 4 the indices 2 and 1 give 0 * 3 + 2 = 2, then 2 * 4 +
    // 1 = 9. Indices are compared unsigned, so -1 becomes 4294967295 and is out of range.
    for (uint32_t length : std::span(array->Lengths(), cpu.Take<uint8_t>())) {
      const auto next = cpu.TakeValue<uint32_t>();
      if (next >= length) return cpu.Fail<Stop::IndexOutOfRange>();
      index = index * length + next;
    }
    Class& element = *array->type->element;
    const auto check = cpu.Take<Check>();
    // The class is an operand only with this check, and `&&` keeps it from being taken otherwise.
    if (check == Check::Class && cpu.Take<Class*>() != &element) return cpu.Fail<Stop::ArrayTypeMismatch>();
    if (check == Check::Value) {
      Object* value = cpu.TakeValue<Object*>();
      if (value && !IsA(cpu, *value, element)) return cpu.Fail<Stop::ArrayTypeMismatch>();
    }
    return Give(cpu, array->Data() + index * cpu.Take<uint32_t>());
  }
};

template <class I, class... Operands>
void EmitGiving(Assembler& assembler, Slot result, Operands... operands) {
  // Mirrors `Give`: the handler forgets and then yields, and the assembler forgets and then notes
  // the result as accumulated. Change one only together with the other.
  assembler.Emit(&Handle<I>, operands..., result);
  assembler.Forget();
  assembler.Accumulated(result, Kind::Object);
}

/// Handlers that allocate count on it.
Class* Prepared(Class* type) {
  type->Prepare();
  return type;
}

void AssembleNewArray(Assembler& assembler, const Step& step) {
  if (step.arguments.empty())
    return EmitGiving<NewArray>(assembler, step.result, Prepared(step.type), assembler.InRegister(step.a, Kind::Int32));
  const Slot lengths = assembler.Spare();
  // Lengths are packed four bytes apart, not one to a register, because the handler reads them as
  // a row of `int32_t`. From offset 64 three of them go to 64, 68 and 72.
  for (uint32_t offset = lengths; const Operand& length : step.arguments) {
    assembler.Lower({.op = Op::Move, .kind = Kind::Int32, .result = offset, .a = length});
    offset += sizeof(int32_t);
  }
  EmitGiving<NewRankedArray>(assembler, step.result, step.type, lengths);
}

void AssembleNewDelegate(Assembler& assembler, const Step& step) {
  Method& method = *step.method;
  const Slot target = assembler.InRegister(step.a, Kind::Object);
  const bool ignoresTarget = IgnoresTarget(method, step.type->Invoker());
  // A thunk is needed when the method is found by the target's class, when the target is to be
  // dropped, or when the method wants the inside of a box.
  const bool needsNoThunk = !step.isVirtual && !ignoresTarget && !TakesOpenBox(method);
  auto emit = [&]<Binding binding> {
    EmitGiving<NewDelegate<binding>>(assembler, step.result, Prepared(step.type), &method, needsNoThunk, target);
  };
  if (step.isVirtual) emit.operator()<Binding::Virtual>();
  else if (method.IsStatic() || ignoresTarget) emit.operator()<Binding::Static>();
  else emit.operator()<Binding::Instance>();
}

void AssembleBox(Assembler& assembler, const Step& step) {
  const Kind kind = step.type->kind;
  const Slot value = assembler.InRegister(step.a, kind);
  // Zero sends structs and references to the general `Box`. Narrow numbers go there too, as an
  // Int16 has 2 bytes, neither 4 nor 8.
  const uint32_t size = kind == Kind::Struct || kind == Kind::Object ? 0 : SizeOf(kind);
  if (size == 4) EmitGiving<BoxNumber<uint32_t>>(assembler, step.result, Prepared(step.type), value);
  else if (size == 8) EmitGiving<BoxNumber<Word>>(assembler, step.result, Prepared(step.type), value);
  else EmitGiving<Box>(assembler, step.result, step.type, value);
}

// For a reference type unboxing is a checked cast, a nullable is filled in by the heap, and any
// other value is loaded from the address that `Unbox` leaves in a spare register.
void AssembleUnboxValue(Assembler& assembler, const Step& step, Slot box) {
  Class& type = *step.type;
  if (type.kind == Kind::Object) return EmitGiving<Cast<true>>(assembler, step.result, &type, box);
  if (type.form == Class::Form::Nullable) {
    assembler.Emit(&Handle<UnboxValue>, &type, box, Slot(step.result));
    return assembler.Forget();
  }
  const Slot address = assembler.Spare();
  EmitGiving<Unbox>(assembler, address, &type, box);
  assembler.Lower(
      {.op = Op::Load, .kind = type.kind, .result = step.result, .a = Operand::Register(address), .type = &type});
}

}  // namespace

bool Judge(Runtime& runtime, Class& actual, Class& type) {
  const bool accepts = type.Accepts(actual);
  Codes& codes = runtime.Part<Codes>();
  // Stored as 1 or -1, so that 0 in the table still means unknown to `IsA`.
  codes.Remember<int8_t>(actual.verdicts, codes.SelectorOf(type), accepts ? 1 : -1);
  return accepts;
}

void AssembleObjectStep(Assembler& assembler, const Step& step) {
  switch (step.op) {
    case Op::New: return EmitGiving<New>(assembler, step.result, Prepared(step.type));
    case Op::NewArray: return AssembleNewArray(assembler, step);
    case Op::NewDelegate: return AssembleNewDelegate(assembler, step);
    case Op::Box: return AssembleBox(assembler, step);
    default: break;
  }
  // From here on `a` is an object. An op that isn't named below is assembled as a cast. None of
  // these need `Prepared`, as they make no objects.
  const Slot object = assembler.InRegister(step.a, Kind::Object);
  if (step.op == Op::CheckEscape) assembler.Emit(&Handle<CheckEscape>, object);
  else if (step.op == Op::UnboxValue) AssembleUnboxValue(assembler, step, object);
  else if (step.op == Op::Unbox) EmitGiving<Unbox>(assembler, step.result, step.type, object);
  else if (step.isChecked) EmitGiving<Cast<true>>(assembler, step.result, step.type, object);
  else EmitGiving<Cast<false>>(assembler, step.result, step.type, object);
}

void AssembleRankedElement(Assembler& assembler, const Step& step) {
  const Slot array = assembler.InRegister(step.a, Kind::Object);
  std::vector<Slot> indices;
  // Everything is brought into registers before `Emit`, because from there to the last `Put` the
  // operands of one instruction follow each other.
  for (const Operand& index : step.arguments) indices.push_back(assembler.InRegister(index, Kind::Int32));
  const bool checksValue = step.isChecked && step.op == Op::StoreElement && step.kind == Kind::Object;
  const Slot value = checksValue ? assembler.InRegister(step.c, Kind::Object) : 0;
  const bool wantsAddress = step.op == Op::ElementAddress;
  const Slot address = wantsAddress ? step.result : assembler.Spare();

  // The order must be the one in which `Locate` takes them: array, rank, indices, check with its
  // class or value, element size, result.
  assembler.Emit(&Handle<Locate>, array, static_cast<uint8_t>(indices.size()));
  for (Slot index : indices) assembler.Put(index);
  if (checksValue) assembler.Put(Locate::Check::Value, value);
  else if (step.isChecked && wantsAddress) assembler.Put(Locate::Check::Class, step.type);
  else assembler.Put(Locate::Check::Nothing);
  assembler.Put(step.type->GetLayout().size, address);
  assembler.Forget();
  if (wantsAddress) return;
  // A load or store goes through the address just found. The load uses `result` and the store uses
  // `b`.
  assembler.Lower({.op = step.op == Op::LoadElement ? Op::Load : Op::Store,
                   .kind = step.kind,
                   .result = step.result,
                   .a = Operand::Register(address),
                   .b = step.c,
                   .type = step.type});
}

}  // namespace Engine::Hot::Threaded
