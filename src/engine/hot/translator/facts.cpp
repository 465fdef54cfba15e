#include "engine/hot/translator/facts.h"

namespace Engine::Hot::Translation {
namespace {

constexpr size_t kMostFacts = 48;

template <class T>
void AddTo(std::vector<T>& list, const T& item) {
  if (list.size() == kMostFacts) list.erase(list.begin(), list.begin() + kMostFacts / 4);
  list.push_back(item);
}

template <class T>
bool Has(const std::vector<T>& list, const T& item) {
  return std::ranges::find(list, item) != list.end();
}

/// A pointer may lead anywhere; an object or a constant address, only to its own fields.
bool IsThroughPointer(const Fact& access) { return access.from == Kind::Pointer && access.a.IsRegister(); }

bool GivesNonNull(Op op) {
  return op == Op::Address || op == Op::FieldAddress || op == Op::ElementAddress || op == Op::New ||
         op == Op::NewArray || op == Op::NewDelegate;
}

}  // namespace

Fact Fact::Of(const Step& step) {
  return {step.op,
          step.kind,
          step.from,
          step.relation,
          step.isChecked,
          step.isUnordered,
          step.type && step.type->form == Class::Form::Array,
          step.offset,
          step.kind == Kind::Struct || step.op > Op::Length || step.op == Op::ElementAddress ? step.type : nullptr,
          step.a.IsRegister() ? Operand::Register(step.a.offset) : step.a,
          step.b.IsRegister() ? Operand::Register(step.b.offset) : step.b,
          Written(step),
          step.a.IsRegister() ? Range{step.a.offset, SizeOfA(step)} : Range(),
          step.b.IsRegister() ? Range{step.b.offset, SizeOfB(step)} : Range()};
}

bool MayChange(const Fact& store, const Fact& load) {
  const bool areScalars = store.kind != Kind::Struct && load.kind != Kind::Struct;
  if (areScalars && (store.kind == Kind::Object) != (load.kind == Kind::Object)) return false;
  const bool storesElement = store.op == Op::StoreElement, loadsElement = load.op == Op::LoadElement;
  const bool isAnywhere = IsThroughPointer(store) || IsThroughPointer(load);
  if (storesElement || loadsElement) return isAnywhere || storesElement == loadsElement;
  if (isAnywhere && store.a != load.a) return true;
  auto start = [](const Fact& access) { return access.offset + (access.from == Kind::Pointer ? access.a.bits : 0); };
  return start(store) < start(load) + SizeOf(load.kind, load.type) &&
         start(load) < start(store) + SizeOf(store.kind, store.type);
}

bool IsRepeatable(const Step& step) {
  switch (step.op) {
    case Op::Address:
    case Op::CheckFinite: return false;
    case Op::Load: return !step.isVolatile;
    case Op::FieldAddress:
    case Op::Length:
    case Op::Cast:
    case Op::Initialize: return true;
    case Op::LoadElement:
    case Op::ElementAddress: return step.arguments.empty();
    default: return step.op <= Op::Compare;
  }
}

const Fact* Knowledge::FindSame(const Step& step) const {
  const Fact wanted = Fact::Of(step);
  return Find([&](const Fact& fact) { return fact.IsOfSameStep(wanted); });
}

bool Knowledge::IsNonNull(const Operand& operand) const {
  return operand.IsRegister() ? Has(_nonNull, operand.offset) : operand.bits != 0;
}

void Knowledge::NoteNonNull(const Operand& operand) {
  if (operand.IsRegister() && !IsNonNull(operand)) AddTo(_nonNull, operand.offset);
}

void Knowledge::Add(const Fact& fact) { AddTo(_facts, fact); }

void Knowledge::Learn(const Step& step) {
  if (Dereferences(step)) NoteNonNull(step.a);
  if (step.op == Op::Call && step.isVirtual) NoteNonNull(step.arguments[0]);
  const bool movesReference = step.op == Op::Move && (step.kind == Kind::Object || step.kind == Kind::Pointer);
  const bool isNonNull = GivesNonNull(step.op) || (movesReference && IsNonNull(step.a));
  Forget(step, true);
  if (isNonNull) NoteNonNull(Operand::Register(step.result));

  Fact fact = Fact::Of(step);
  // To load a number again costs less than to keep it: the machine does `place += value` as one only when the sum dies.
  const bool isKept =
      step.kind == Kind::Object || step.kind == Kind::Struct || (step.a.IsConstant() && !IsNarrow(step.kind));
  if (step.op == Op::Store && step.b.IsRegister() && isKept && !IsEscaped(fact.readsA)) {
    fact.op = Op::Load;
    fact.b = {};
    fact.result = std::exchange(fact.readsB, {});
  } else if (!IsRepeatable(step) || fact.Reads(fact.result)) {
    return;
  }
  if (fact.op != Op::Load || !IsEscaped(fact.result)) Add(fact);
}

void Knowledge::Assume(const Step& jump) {
  const bool isNullTest = jump.kind == Kind::Object && jump.b == Operand::Constant(0);
  if (isNullTest && jump.relation == Cil::Relation::NotEqual) NoteNonNull(jump.a);
  else Add(Fact::Of(jump));
}

void Knowledge::Beware(const Step& step) { Forget(step, false); }

void Knowledge::KeepOnly(const Knowledge& other) {
  ForgetIf([&](const Fact& fact) { return !Has(other._facts, fact); });
  std::erase_if(_nonNull, [&](uint32_t offset) { return !Has(other._nonNull, offset); });
}

void Knowledge::Forget(const Step& step, bool hasSameRegisters) {
  if (WritesMemory(step)) {
    Fact store = Fact::Of(step);
    if (!hasSameRegisters && store.a.IsRegister()) store.a.offset = kNone;
    ForgetIf([&](const Fact& fact) { return fact.ReadsMemory() && MayChange(store, fact); });
    if (IsThroughPointer(store)) ForgetEscaped();
  } else if (RunsOtherCode(step) || step.isVolatile) {
    ForgetIf([](const Fact& fact) { return fact.ReadsMemory(); });
    ForgetEscaped();
  } else if (step.op == Op::CallFinally) {
    *this = Knowledge(*_graph);
  }
  if (const Range written = Written(step); written.size) Forget(written);
}

void Knowledge::Forget(Range written) {
  const bool isEscaped = IsEscaped(written);
  ForgetIf([&](const Fact& fact) {
    return fact.result.Overlaps(written) || fact.Reads(written) ||
           (isEscaped && fact.op == Op::Load && IsThroughPointer(fact));
  });
  std::erase_if(_nonNull, [&](uint32_t offset) { return written.Overlaps({offset, sizeof(void*)}); });
}

void Knowledge::ForgetEscaped() {
  ForgetIf([&](const Fact& fact) {
    return IsEscaped(fact.result) || IsEscaped(fact.readsA) || IsEscaped(fact.readsB);
  });
  std::erase_if(_nonNull, [&](uint32_t offset) { return _graph->LocalAt(offset).isEscaped; });
}

}  // namespace Engine::Hot::Translation
