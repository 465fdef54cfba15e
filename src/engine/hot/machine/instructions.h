/*
 * Completes an instruction by storing, branching or returning with the values that its operand
 * trees work out. Each root's `Run` reads its operands from the instruction in a fixed order, does
 * its work and leaves `pc` at the next instruction, where `Handle` jumps. A false result means
 * that a detour was chosen, and has to be passed up at once. `kShape` is built from the same parts
 * as the instruction.
 */
#pragma once

#include "engine/hot/machine/operations.h"

/// The roots of trees: what an instruction does with the values that it has worked out.
namespace Engine::Hot::Threaded {

template <class Value>
struct Assign {
  static constexpr Shape kShape = ShapeOf<Value>(Head(Tag::Assign));
  HOT_INLINE static bool Run(Cpu& cpu) {
    typename Value::Type value;
    if (!Value::Get(cpu, value)) return false;
    cpu.Yield(cpu.TakeRegister(), value);
    return true;
  }
};

template <class Stored, class Value, class Address>
struct Put {
  static constexpr Shape kShape = ShapeOf<Value, Address>(Head(Op::Store, kKindOf<Stored>));
  HOT_INLINE static bool Run(Cpu& cpu) {
    // `Held<Stored>` is the form in which the value is worked out; `Write<Stored>` below then
    // writes only as many bytes as the place has.
    Held<Stored> value;
    Word address;
    if (!Value::Get(cpu, value) || !Address::Get(cpu, address)) return false;
    if constexpr (std::is_pointer_v<Stored>) {
      // References go through the heap's own `Store`, and the position has to be noted before it.
      cpu.Note();
      cpu.runtime->heap->Store(*PointerOf<Object*>(address), PointerOf<Object>(value));
    } else {
      Write<Stored>(PointerOf(address), value);
    }
    return true;
  }
};

/// `place += value` and its like.
template <class What, class Address, class Value>
struct Update {
  static constexpr Shape kShape = ShapeOf<Address, Value>(Head(Tag::Update, Kind::Void, What::kHead));
  HOT_INLINE static bool Run(Cpu& cpu) {
    Word address;
    typename What::Type value;
    // Both operands come before the place is read, so a failure in either leaves it unchanged.
    if (!Address::Get(cpu, address) || !Value::Get(cpu, value)) return false;
    Write(PointerOf(address), What::Calculate(Read<typename What::Type>(PointerOf(address)), value));
    return true;
  }
};

struct Goto {
  static constexpr Shape kShape = Head(Op::Jump);
  HOT_INLINE static bool Run(Cpu& cpu) { return cpu.Jump(cpu.Take<Pc>()); }
};

template <class Condition>
struct Branch {
  static constexpr Shape kShape = ShapeOf<Condition>(Head(Op::JumpIf));
  HOT_INLINE static bool Run(Cpu& cpu) {
    uint32_t holds;
    if (!Condition::Get(cpu, holds)) return false;
    // Taken even if the condition doesn't hold, since `pc` must get past it to the next
    // instruction.
    const Pc target = cpu.Take<Pc>();
    return !holds || cpu.Jump(target);
  }
};

template <class Value>
struct Return {
  static constexpr Shape kShape = ShapeOf<Value>(Head(Op::Return));
  HOT_INLINE static bool Run(Cpu& cpu) {
    typename Value::Type value;
    if (!Value::Get(cpu, value)) return false;
    // The value has to be read before `Leave`, which changes `frame` to the caller's.
    cpu.Yield(cpu.Leave(), value);
    return true;
  }
};

struct ReturnNothing {
  static constexpr Shape kShape = Head(Op::Return);
  HOT_INLINE static bool Run(Cpu& cpu) {
    cpu.Leave();
    return true;
  }
};

/// Does two instructions in one, which saves a jump.
template <class First, class Second>
struct Then {
  static constexpr Shape kShape = ShapeOf<First, Second>(Head(Tag::Then));
  // No handler address lies between the halves: the second takes its operands right where the
  // first stopped, and doesn't run if the first took a detour.
  HOT_INLINE static bool Run(Cpu& cpu) { return First::Run(cpu) && Second::Run(cpu); }
};

/// A branch is the only first half that may jump.
template <class Condition, class Second>
struct Then<Branch<Condition>, Second> {
  // The general form would be wrong here, as `Branch::Run` also gives true after a jump, and
  // `Second` would then read its operands at the target.
  static constexpr Shape kShape = ShapeOf<Branch<Condition>, Second>(Head(Tag::Then));
  HOT_INLINE static bool Run(Cpu& cpu) {
    uint32_t holds;
    if (!Condition::Get(cpu, holds)) return false;
    const Pc target = cpu.Take<Pc>();
    return holds ? cpu.Jump(target) : Second::Run(cpu);
  }
};

}  // namespace Engine::Hot::Threaded
