/*
 * Turns the steps of a routine into one block of threaded code, in which operands follow the entry
 * of their instruction. Survey first finds the labels, the spare slots needed and the lowest slot
 * whose address is taken. Run then goes through the steps in order, tries joined and special forms
 * first and falls back to Lower, which loads constants into spare slots. Jump targets stay offsets
 * until Link writes the pointers, because the block may move while it grows.
 */
#include "engine/hot/machine/assembler.h"

#include <algorithm>

#include "engine/core/slow_assert.h"
#include "engine/hot/machine/instructions.h"

namespace Engine::Hot::Threaded {
namespace {

constexpr uint32_t kLeastSpares = 5;

// The count and a table of as many targets follow the index. An index beyond them skips the table
// and goes on with the next instruction; so does a negative one, as -1 is read as 4294967295.
struct Switch {
  HOT_INLINE static bool Run(Cpu& cpu) {
    const auto index = cpu.TakeValue<uint32_t>();
    const auto count = cpu.Take<uint32_t>();
    if (index < count) return cpu.Jump(Read<Pc>(cpu.pc + index * sizeof(Pc)));
    cpu.pc += count * sizeof(Pc);
    return true;
  }
};

size_t AccumulatorOf(Kind kind) { return kind == Kind::Float ? 1 : kind == Kind::Double ? 2 : 0; }

/// Whether the steps name only registers within the frame and steps of the routine. The machine looks at neither again. A
/// step without a value may name the frame's end.
[[maybe_unused]] bool IsClosed(const Routine& routine) {
  const auto isStep = [&](uint32_t index) { return index < routine.steps.size(); };
  const auto isRegister = [&](const Operand& operand) {
    return !operand.IsRegister() || operand.offset <= routine.frameSize;
  };
  return std::ranges::all_of(routine.steps,
                             [&](const Step& step) {
                               return isStep(step.target) && std::ranges::all_of(step.targets, isStep) &&
                                      step.site < routine.sites.size() && step.result <= routine.frameSize &&
                                      isRegister(step.a) && isRegister(step.b) && isRegister(step.c) &&
                                      std::ranges::all_of(step.arguments, isRegister);
                             }) &&
         std::ranges::all_of(routine.handlers, [&](const Handler& handler) {
           return handler.begin < handler.end && handler.end <= routine.steps.size() && isStep(handler.target) &&
                  isStep(handler.filter) && handler.slot < routine.frameSize;
         });
}

bool IsOnElement(const Step& step) {
  return step.op == Op::LoadElement || step.op == Op::StoreElement || step.op == Op::ElementAddress;
}

}  // namespace

Assembler::Assembler(Runtime& owner, Method& assembled, const Routine& source, uint32_t resume)
    : runtime(owner),
      method(assembled),
      routine(source),
      _code{.method = &assembled, .sites = source.sites, .variables = source.variables, .gaps = source.gaps},
      _isLabel(source.steps.size() + 1),
      _offsets(source.steps.size() + 1) {
  ENGINE_ASSERT_SLOW(IsClosed(source));
  // Code can be entered at the resume step, so nothing may be assumed or joined across it. The
  // mark past the last step lets AssembleFrom look one step ahead without reading beyond the
  // steps.
  _isLabel[resume] = _isLabel.back() = true;
  Survey();
}

void Assembler::Survey() {
  size_t spares = kLeastSpares;
  for (const Step& step : routine.steps) {
    if (step.op == Op::Jump || step.op == Op::JumpIf || step.op == Op::CallFinally) _isLabel[step.target] = true;
    for (uint32_t target : step.targets) _isLabel[target] = true;
    if (step.op == Op::Address) _lowestAddressed = std::min(_lowestAddressed, step.a.offset);
    // An element step with 3 arguments gets 5 + 3 = 8 spares.
    if (IsOnElement(step) || step.op == Op::NewArray) spares = std::max(spares, kLeastSpares + step.arguments.size());
  }
  for (const Handler& handler : routine.handlers) {
    // The bounds of a handler are labels as well, so that EmitListed joins no instructions across
    // them.
    for (uint32_t step : {handler.begin, handler.end, handler.target, handler.filter}) _isLabel[step] = true;
  }
  _code.frameSize = routine.frameSize + spares * kSlot;
  Above();
}

Code Assembler::Run() {
  _code.instructions.reserve(16 * routine.steps.size());
  for (size_t index = 0; index < routine.steps.size();) {
    // Control may arrive here from elsewhere: what the accumulators hold is unknown then, and a
    // jump needs the beginning of an instruction.
    if (_isLabel[index]) {
      Forget();
      _joinable.reset();
    }
    _offsets[index] = _code.instructions.size();
    _step = index;
    // Each step uses the same spares anew, so nothing in them lasts beyond it.
    _nextSpare = routine.frameSize;
    Blame(routine.steps[index]);
    index += AssembleFrom(index);
  }
  _offsets.back() = _code.instructions.size();
  Link();
  return std::move(_code);
}

size_t Assembler::AssembleFrom(size_t index) {
  const Step& step = routine.steps[index];
  if (IsSpent(step)) return 1;
  // The second step gets no offset of its own, so it mustn't be a label.
  if (!_isLabel[index + 1] && AssembleCheckedCall(*this, step, routine.steps[index + 1])) return 2;
  if (const size_t count = Select(*this, step, false)) return count;
  // clang-format off
  switch (step.op) {
    case Op::Jump: AssembleJump(step); break;
    case Op::Switch: AssembleSwitch(step); break;
    case Op::Call: case Op::CallDelegate: AssembleCall(*this, step); break;
    case Op::Initialize: AssembleInitialize(*this, step); break;
    case Op::New: case Op::NewArray: case Op::NewDelegate: case Op::Box: case Op::Unbox: case Op::UnboxValue:
    case Op::Cast: case Op::CheckEscape:
      AssembleObjectStep(*this, step);
      break;
    case Op::Throw: case Op::Rethrow: case Op::CallFinally: case Op::EndFinally: case Op::EndFilter:
      AssembleExceptionStep(*this, step);
      break;
    default:
      if (IsOnElement(step) && !step.arguments.empty()) AssembleRankedElement(*this, step);
      else Lower(step);
  }
  // clang-format on
  return 1;
}

void Assembler::AssembleJump(const Step& step) {
  if (step.target == _step + 1) return;
  EmitListed(Goto::kShape, false);
  PutTarget(step.target);
}

void Assembler::AssembleSwitch(const Step& step) {
  Emit(&Handle<Switch>, InRegister(step.a, Kind::Int32), static_cast<uint32_t>(step.targets.size()));
  for (uint32_t target : step.targets) PutTarget(target);
}

void Assembler::Link() {
  // Shrinking may move the block, so it has to come before the first pointer is taken. From here
  // on the bytes may move along with their vector, but not be copied or grown.
  _code.instructions.shrink_to_fit();
  std::byte* first = _code.instructions.data();
  for (const auto& [place, step] : _targets) Write<Pc>(first + place, first + _offsets[step]);
  for (const Handler& handler : routine.handlers)
    _code.guards.push_back({handler, first + _offsets[handler.target], first + _offsets[handler.filter]});
}

void Assembler::EmitListed(Shape shape, bool mayFail) {
  // An instruction has one place in stack traces.
  if (_joinable && (!_joinable->mayFail || !mayFail || _code.marks.back().site == _site)) {
    // The joined entry overwrites the one before, and the second instruction adds only its
    // operands, which its caller puts after those of the first. A joined pair isn't joined again.
    if (const Entry both = Catalog::Find(With(With(Head(Tag::Then), _joinable->shape), shape))) {
      Write(&_code.instructions[_code.marks.back().offset], both);
      if (mayFail) _code.marks.back().site = _site;
      return _joinable.reset();
    }
  }
  Emit(Catalog::Find(shape));
  _joinable = {shape, mayFail};
}

void Assembler::PutBytes(const void* bytes, size_t size) {
  const auto* first = static_cast<const std::byte*>(bytes);
  _code.instructions.insert(_code.instructions.end(), first, first + size);
}

void Assembler::PutTarget(uint32_t step) {
  _targets.emplace_back(_code.instructions.size(), step);
  Put(Pc());
}

/// Every step has an instruction that takes all its operands from registers.
void Assembler::Lower(const Step& step) {
  if (Select(*this, step, true)) return;
  Step plain = step;
  // Constants move to registers one at a time, with a new search after each, so that a form with
  // some constants left is still found.
  for (Operand* operand : {&plain.a, &plain.b, &plain.c}) {
    if (!operand->IsConstant()) continue;
    *operand = Operand::Register(InRegister(*operand, Kind::Int64));
    if (Select(*this, plain, true)) return;
  }
  throw InvalidProgramException(
      fmt::format("{} needs an instruction that there isn't: {}", method.FullName(), ToText(Routine{.steps = {step}})));
}

Slot Assembler::InRegister(const Operand& operand, Kind kind) {
  if (operand.IsRegister()) return operand.offset;
  const Slot spare = Spare();
  // Move has to have a form for each constant that comes here, or Lower would call this again
  // without end.
  Lower({.op = Op::Move, .kind = HeldKind(kind), .result = spare, .a = operand});
  return spare;
}

Slot Assembler::Spare() { return std::exchange(_nextSpare, _nextSpare + kSlot); }

Slot Assembler::Above(uint64_t size) const {
  if (_code.frameSize + size > std::numeric_limits<Slot>::max())
    throw InvalidProgramException(fmt::format("{} needs too large a frame.", method.FullName()));
  return _code.frameSize;
}

bool Assembler::IsSpent(const Step& step) {
  return step.op == Op::Initialize && step.type->initialization == Class::Initialization::Done;
}

bool Assembler::IsAccumulated(uint32_t offset, Kind kind) const {
  const Copy& copy = _accumulated[AccumulatorOf(kind)];
  return copy.offset == offset && copy.kind == HeldKind(kind);
}

void Assembler::Accumulated(uint32_t offset, Kind kind) {
  // Comes first, because it forgets all copies that overlap the slot and would drop the new one
  // too.
  Wrote(offset, SizeOf(HeldKind(kind)));
  _accumulated[AccumulatorOf(kind)] = {offset, HeldKind(kind)};
}

void Assembler::Wrote(uint32_t offset, uint32_t size) {
  for (Copy& copy : _accumulated) {
    // The end of the write is taken in 64 bits, since WroteThroughPointer passes UINT32_MAX as the
    // size. A write of 4 bytes at 12 drops a copy of 8 bytes at 8, as 8 < 16 and 12 < 16.
    if (copy.offset < uint64_t{offset} + size && offset < copy.offset + SizeOf(copy.kind)) copy = {};
  }
}

// A pointer may lead to any slot from the lowest addressed one up, so only copies that lie wholly
// below it stay known.
void Assembler::WroteThroughPointer() { Wrote(_lowestAddressed, UINT32_MAX); }

Pc Assemble(Runtime& runtime, Method& method, std::shared_ptr<const Routine> routine, uint32_t resume) {
  Assembler assembler(runtime, method, *routine, resume);
  Code code = assembler.Run();
  if (method.code) code.revision = method.code->revision + 1;
  auto isDue = [](const Step& step) { return step.op == Op::Initialize && !Assembler::IsSpent(step); };
  // A routine with initializations still due stays with its code. When it is assembled again after
  // they are done, IsSpent leaves them out.
  if (std::ranges::any_of(routine->steps, isDue)) code.routine = routine;
  return runtime.Part<Codes>().Add(std::move(code)).instructions.data() + assembler.OffsetOf(resume);
}

}  // namespace Engine::Hot::Threaded
