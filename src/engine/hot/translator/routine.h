#pragma once

#include <vector>

#include "engine/cil/body.h"
#include "engine/hot/types/class.h"

/// A method in typed register form: what the translator makes of checked CIL, and the machine assembles into its code.
///
///     total += prices[i];      LoadElement Int32   t0 = prices, i
///                              Add Int32           total = total, t0 (dies)
///
/// A register is an offset in the frame. The arguments lie at its start as `Signature` has them; variables and
/// temporaries follow. A step reads and writes exactly the bytes of its kind, so a field of a struct in the frame is a
/// register like any other. It reads all its operands before it writes its result, which may therefore be one of them,
/// and it writes nothing when it throws. Kinds narrower than 32 bits exist only in memory: loading widens them,
/// storing cuts them.
///
/// A routine is safe as it stands. The machine checks what is said below and nothing else.
namespace Engine::Hot {

class Runtime;

// clang-format off
enum class Op : uint8_t {
  // `result = a` for all kinds; `type` tells the size of a struct. A narrow kind writes only its own bytes.
  Move,
  Zero,     ///< `offset` bytes from `result` on.
  Address,  ///< The address of the register `a`.

  // `result = a op b`. Integers wrap unless `isChecked`; signedness is the kind's; shifts take an `Int32` and mask it.
  // Division throws for zero and for the lowest number by -1.
  Add, Subtract, Multiply, Divide, Remainder, And, Or, Xor, ShiftLeft, ShiftRight,
  Negate, Not, SquareRoot, Absolute, Floor,  ///< These work on `a` alone; the last three for `Float` and `Double`.
  CheckFinite,                               ///< Throws unless `a` is.
  /// `a` from kind `from` to `kind`, widened again where that is narrow; `from` may be narrow, too. With `isChecked` it
  /// throws for what doesn't fit.
  Convert,
  /// `result` is the `Int32` 1 when `a relation b`, else 0. With `isUnordered` a NaN makes it true instead of false.
  Compare,

  Jump,    ///< To `target`.
  JumpIf,  ///< To `target`, on what `Compare` would say.
  Switch,  ///< To `targets[a]`; on to the next step when `a` is out of range.
  Return,  ///< `a`, unless the kind is `Void`.

  // Memory at `a + offset`, where `a` is an object, a pointer or the constant address of statics. Null throws. Stores of
  // references and of structs that hold some tell the heap.
  Load,          ///< `result`
  Store,         ///< `b`
  Clear,         ///< Stores the zero value of `type`.
  FieldAddress,  ///< `result` is the address itself; with offset 0 this is the check for null.

  // The plain array or string `a`, at the `Int32` index `b`; null and the bounds are checked. `type` is the element's.
  // With `isChecked` a stored reference has to fit the array's real element class, and for an address that class has
  // to be `type`. Arrays with a rank have their indices in `arguments` instead of `b`.
  LoadElement, StoreElement /* `c` */, ElementAddress,
  Length,  ///< An `Int32`; of any array or string.

  New,          ///< A zeroed object of `type`.
  NewArray,     ///< An array of the class `type` and the length `a`; with a rank the lengths are `arguments`.
  NewDelegate,  ///< A `type` that calls `method` on `a`; with `isVirtual`, its implementation in the class of `a`.
  Box,          ///< As `Heap::Box`: `a` is a value of `type`.
  Unbox,        ///< The address of the value in the box `a`, which has to hold a `type`.
  UnboxValue,   ///< As `Heap::Unbox`.
  Cast,         ///< `a` if it is null or `type` accepts it. Otherwise null, or with `isChecked` an error.

  /// `method` with `arguments`, to `result` unless it returns nothing. With `isVirtual` the implementation in the class of
  /// the first argument: null throws, so does an object that lacks the interface, and a box is opened for a struct's method.
  Call,
  CallDelegate,  ///< `method` is the `Invoke` of the delegate that is the first argument; null throws.
  Initialize,    ///< Runs the static constructor of `type` unless that has begun.
  CheckEscape,   ///< Throws if the pointer `a` leads into this frame.

  Throw,        ///< `a`, noting the stack in it; null throws what null does.
  Rethrow,      ///< `a`, as it is.
  CallFinally,  ///< Runs the block at `target`, whose `Handler::slot` is `result`, and goes on after this step.
  EndFinally,   ///< `a` is that slot.
  EndFilter,    ///< Takes the exception unless the `Int32` `a` is 0.
};
// clang-format on

struct Operand {
  enum class Form : uint8_t { None, Register, Constant };
  Form form = Form::None;
  /// A temporary that nobody reads after this step, by whatever way: its value need never reach the frame.
  bool dies = false;
  uint32_t offset = 0;
  uint64_t bits = 0;  ///< As they would lie in a register. Never of a struct.

  static Operand Register(uint32_t offset, bool dies = false) { return {Form::Register, dies, offset}; }
  static Operand Constant(uint64_t bits) { return {Form::Constant, false, 0, bits}; }
  bool IsRegister() const { return form == Form::Register; }
  bool IsConstant() const { return form == Form::Constant; }
  bool operator==(const Operand&) const = default;
};

struct Step {
  Op op;
  Kind kind = Kind::Void;
  Kind from = Kind::Void;
  Cil::Relation relation = Cil::Relation::Equal;
  bool isChecked = false;
  bool isUnordered = false;
  bool isVirtual = false;
  bool isNonNull = false;   ///< The step reaches memory through `a`, whose check for null can't fail.
  bool isVolatile = false;  ///< A `Load` and all after it must see what other threads have written.
  uint32_t result = 0;
  Operand a, b, c;
  uint32_t offset = 0;
  uint32_t target = 0;  ///< The index of a step.
  uint32_t site = 0;    ///< In `Routine::sites`.
  Class* type = nullptr;
  Method* method = nullptr;
  std::vector<Operand> arguments;
  std::vector<uint32_t> targets;
};

/// In indices of steps; inner ones stand first.
struct Handler {
  Cil::Clause::Kind kind;
  uint32_t begin, end;  ///< What it protects.
  uint32_t target;
  uint32_t filter = 0;
  Class* caught = nullptr;  ///< Null also for a class that is missing: such a block catches nothing.
  /// The register in which a filter and a catch block find the exception. A finally or fault block has `kFinallySize`
  /// bytes there, in which the machine notes how to go on.
  uint32_t slot = 0;
};
constexpr uint32_t kFinallySize = 4 * kSlot;

/// Whose code a step is: the routine's own method is the first, every inlined call adds one.
struct Site {
  Method* method;
  uint32_t caller = 0;
};

/// An argument or a variable of the routine's own method, for those who look for a fault. Only variables that keep their
/// place all along are listed: those that a handler or a pointer may reach.
struct Variable {
  std::string name;
  Class* type;
  uint32_t offset;
};

struct Routine {
  static constexpr uint32_t kLargestFrame = 32 * 1024;

  uint32_t frameSize = 0;  ///< In whole slots. Beyond the arguments it holds anything at first.
  std::vector<Step> steps;
  std::vector<Handler> handlers;
  std::vector<Site> sites;
  std::vector<Variable> variables;
  /// What its code uses that is missing or refused, and where. It throws that where it gets there.
  std::vector<std::string> gaps;
};

/// Checks the method's code and translates it. Runs no hot code. Throws `InvalidProgramException` for what isn't safe, and
/// the loader's errors when the method itself can't be had; each names the method and the reason.
Routine Translate(Runtime& runtime, Method& method);
/// The gaps of a generic method, with type arguments that only stand for others: its code needn't be safe with them.
std::vector<std::string> FindGaps(Runtime& runtime, Method& method);
std::string ToText(const Routine& routine);  ///< One step a line.

}  // namespace Engine::Hot
