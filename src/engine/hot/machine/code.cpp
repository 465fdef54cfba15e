#include "engine/hot/machine/code.h"

#include <algorithm>
#include <unordered_map>

#include "engine/core/assert.h"
#include "engine/hot/machine/assembler.h"
#include "engine/hot/machine/calls.h"
#include "engine/hot/natives/natives.h"
#include "engine/hot/translator/draft.h"

namespace Engine::Hot {
namespace {

/// A routine that does nothing yet but know its arguments. Its result has a register behind them.
struct Forwarding {
  explicit Forwarding(Method& method) : signature(method.GetSignature()), call{.op = Op::Call, .method = &method} {
    call.kind = signature.result->kind;
    call.result = signature.size;
    for (const Parameter& parameter : signature.parameters)
      call.arguments.push_back(Operand::Register(parameter.offset));
    routine.frameSize = signature.size + (call.kind == Kind::Void ? 0 : InSlots(signature.result->GetLayout().size));
    routine.sites = {{&method}};
  }

  Operand NewRegister() { return Operand::Register(std::exchange(routine.frameSize, routine.frameSize + kSlot)); }
  Step Return() const {
    return {.op = Op::Return, .kind = call.kind, .a = Operand::Register(call.result), .type = signature.result};
  }

  const Signature& signature;
  Step call;
  Routine routine;
};

/// For those who need an entry to jump to; a plain call goes to the native function at once.
Routine NativeRoutine(Runtime& runtime, Method& method) {
  if (!method.native) BindNative(runtime, method);
  Forwarding forwarding(method);
  forwarding.routine.steps = {forwarding.call, forwarding.Return()};
  return std::move(forwarding.routine);
}

/// The `Invoke` of a delegate: calls all of its list, or itself if it has none.
Routine InvokeRoutine(Method& method) {
  using enum Cil::Relation;
  Forwarding forwarding(method);
  const Operand self = Operand::Register(0), list = forwarding.NewRegister(), index = forwarding.NewRegister(),
                count = forwarding.NewRegister(), zero = Operand::Constant(0);
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Winvalid-offsetof"  // It is valid wherever there are no virtual bases.
  constexpr uint32_t kListOffset = offsetof(DelegateObject, list), kCountOffset = offsetof(DelegateObject, count);
#pragma clang diagnostic pop
  constexpr uint32_t kNext = 4, kCall = 6;
  forwarding.call.op = Op::CallDelegate;
  forwarding.routine.steps = {
      {.op = Op::Zero, .result = index.offset, .offset = 2 * kSlot},
      {.op = Op::Load, .kind = Kind::Object, .result = list.offset, .a = self, .offset = kListOffset},
      {.op = Op::JumpIf, .kind = Kind::Object, .relation = Equal, .a = list, .b = zero, .target = kCall},
      {.op = Op::Load, .kind = Kind::Int32, .result = count.offset, .a = self, .offset = kCountOffset},
      {.op = Op::LoadElement, .kind = Kind::Object, .result = self.offset, .a = list, .b = index},
      {.op = Op::Add, .kind = Kind::Int32, .result = index.offset, .a = index, .b = Operand::Constant(1)},
      forwarding.call,
      {.op = Op::JumpIf, .kind = Kind::Int32, .relation = Less, .a = index, .b = count, .target = kNext},
      forwarding.Return(),
  };
  const std::vector<Step>& steps = forwarding.routine.steps;
  ENGINE_ASSERT(count.offset == index.offset + kSlot);  // The first step sets both to zero.
  ENGINE_ASSERT(steps[kNext].op == Op::LoadElement && steps[kCall].op == Op::CallDelegate);
  return std::move(forwarding.routine);
}

Routine RoutineOf(Runtime& runtime, Method& method) {
  if (Threaded::IsInvoke(method)) return InvokeRoutine(method);
  return method.definition->isExtern ? NativeRoutine(runtime, method) : Translate(runtime, method);
}

/// Most of what runs while a game starts never runs again, so the first calls of a method have to do with a draft. Until its
/// own code is made, the method has no entry, and every call comes by to ask for one.
class Drafts {
 public:
  explicit Drafts(Runtime& runtime) : _runtime(runtime) {}

  /// Null when it is time for the method's own code.
  Threaded::Pc EntryOf(Method& method) {
    if (!method.code && !Make(method)) return nullptr;
    return ++_calls[&method] <= kFewCalls ? method.code->instructions.data() : nullptr;
  }

 private:
  /// Fewer than the times after which `Require` has code assembled again, which would make the draft the method's own.
  static constexpr int kFewCalls = 30;

  /// False also for code that is refused: the translator will say why.
  bool Make(Method& method) try {
    if (method.definition->isExtern) return false;
    std::optional<Routine> draft = Draft(_runtime, method);
    if (!draft) return false;
    Threaded::Assemble(_runtime, method, std::make_shared<Routine>(std::move(*draft)));
    method.entry = nullptr;
    return true;
  } catch (const Exception&) {
    return false;
  }

  Runtime& _runtime;
  std::unordered_map<const Method*, int> _calls;
};

}  // namespace

const Code::Mark& Code::MarkAt(Threaded::Pc pc) const {
  return std::ranges::lower_bound(marks, pc - instructions.data(), {}, &Mark::offset)[-1];
}

Code& Codes::Add(Code code) {
  const size_t steps = code.routine ? code.routine->steps.size() : 0;
  code.method->owner->loader->Charge(
      sizeof code + code.instructions.capacity() + steps * sizeof(Step) + code.marks.capacity() * sizeof(Code::Mark));
  const Threaded::Pc end = code.instructions.data() + code.instructions.size();
  Code& added = *(_byEnd[end] = std::make_unique<Code>(std::move(code)));
  added.method->code = &added;
  added.method->entry = added.instructions.data();
  return added;
}

Code* Codes::At(Threaded::Pc pc) const {
  const auto found = _byEnd.lower_bound(pc);
  return found != _byEnd.end() && std::less<Threaded::Pc>()(found->second->instructions.data(), pc)
             ? found->second.get()
             : nullptr;
}

Threaded::Pc Threaded::EntryOf(Runtime& runtime, Method& method) {
  if (method.entry) return method.entry;
  if (const Pc draft = runtime.Part<Drafts>().EntryOf(method)) return draft;
  Compile(runtime, method);
  return method.entry;
}

void Compile(Runtime& runtime, Method& method) {
  if (!method.entry) Threaded::Assemble(runtime, method, std::make_shared<Routine>(RoutineOf(runtime, method)));
}

const std::vector<std::string>& GapsOf(const Method& method) { return method.code->gaps; }

}  // namespace Engine::Hot
