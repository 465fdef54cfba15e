/*
 * Translates the CIL of one method into steps of the builder's graph by running it on `_stack`,
 * whose entries say where each value is to be found instead of holding it. ImportRoutine sets up
 * the arguments of an outermost method; Import() then declares the locals and takes the
 * instructions in order, and for each one pops its operands, lets the builder emit steps and
 * pushes the result. `_builder.block` is the block being written, and kNone there means that
 * control can't get to this point. Errors that IsGap accepts become a throw on the spot in an
 * outermost method, while an inlined one passes them to its caller.
 */
#include "engine/hot/translator/importer.h"

#include <array>
#include <bit>

#include "engine/core/unicode.h"
#include "engine/hot/runtime.h"
#include "engine/hot/translator/synchronizer.h"

namespace Engine::Hot::Translation {

using Cil::Opcode;

bool IsGap(const Exception& error) {
  return dynamic_cast<const TypeLoadException*>(&error) || dynamic_cast<const MissingMemberException*>(&error) ||
         dynamic_cast<const NotSupportedException*>(&error);
}

// The table is keyed by definition, so all methods made from one generic definition share an
// outline. Nothing in it may depend on type arguments; each importer resolves the types with its
// own `_scope`.
const Outline& OutlineOf(Runtime& runtime, const Method& method) {
  struct Outlines : std::unordered_map<const Cil::MethodDef*, Outline> {
    explicit Outlines(Runtime&) {}
  };
  Outlines& outlines = runtime.Part<Outlines>();
  if (auto found = outlines.find(method.definition); found != outlines.end()) return found->second;
  // A throw here or in the decoding leaves no entry behind, so the next request fails in the same
  // way.
  if (method.definition->code.empty()) Refuse("It has no code.");
  Cil::Body body = runtime.loader->BodyOf(method);
  // This has to come before the outline is made, because the outline takes the body over and is
  // what later requests get.
  if (method.definition->isSynchronized) runtime.Part<Synchronizer>().Wrap(*method.definition, body);
  // An unordered_map keeps its elements in place when it grows, so an importer can hold its
  // `_outline` reference while inlined calls add more.
  return outlines.try_emplace(method.definition, std::move(body)).first->second;
}

// The outermost importer is its own root.
Importer::Importer(Builder& builder, Method& method, size_t inliningBudget)
    : _builder(builder),
      _method(method),
      _scope(Scope::Of(method)),
      _outline(OutlineOf(builder.runtime, method)),
      _root(*this),
      _inliningBudget(inliningBudget) {}

// The root is handed down, so that at any depth `_root` is the outermost importer. `_outline`
// reads `_builder`, which is ready because it is declared first.
Importer::Importer(Importer& caller, Method& method)
    : _builder(caller._builder),
      _method(method),
      _scope(Scope::Of(method)),
      _outline(OutlineOf(_builder.runtime, method)),
      _caller(&caller),
      _root(caller._root) {}

void Importer::ImportRoutine() {
  Graph& graph = _builder.graph;
  graph.sites.push_back({&_method});
  _builder.block = _builder.NewBlock();
  // The signature counts `this` as a parameter but the definition doesn't, so in an instance
  // method parameter 1 takes its name from definition->parameters[0].
  const size_t first = _method.IsStatic() ? 0 : 1;
  for (const Parameter& parameter : _method.GetSignature().parameters) {
    const size_t index = _arguments.size();
    Slot& slot = _arguments.emplace_back(NewSlot(*parameter.type, Local::Role::Argument, _outline.arguments, index));
    const std::string_view name = index < first ? "this" : _method.definition->parameters[index - first].name;
    graph.variables.push_back({std::string(name), slot.type, slot.offset});
    if (index < first || slot.type->kind == Kind::Pointer) graph.nonNullArguments.push_back(slot.offset);
    // An argument that is written keeps its slot and is loaded anew for each use.
    if (index < _outline.arguments.size() && _outline.arguments[index].isWritten) continue;
    slot.value = {.type = slot.type, .operand = Operand::Register(slot.offset), .isNonNull = index < first};
    // The offset may only be cleared here, after the lines above have used it. From now on
    // LoadSlot pushes `value` without emitting a step.
    slot.offset = kNone;
  }
  DeclareGuards();
  Import();
  LinkFinallyCalls();
}

std::string Importer::Position() const {
  if (_index >= _outline.body.instructions.size()) return "";
  const Instruction& instruction = _outline.body.instructions[_index];
  return fmt::format(" at IL_{:04x} ({})", instruction.offset, instruction.name);
}

void Importer::Import() {
  for (const Cil::Type* local : _outline.body.locals) {
    try {
      _locals.push_back(Declare(*local));
    } catch (const Exception& error) {
      // A local of an unsupported form fails even an outermost method at once, where other gaps
      // wait until the local is used.
      const bool isUnsafe = local->form == Cil::Type::Form::Unsupported;
      if (_caller || isUnsafe || !IsGap(error)) throw;
      // An empty slot keeps the numbers of the later locals right.
      _locals.emplace_back();
    }
  }
  Class& owner = *_method.owner;
  // CIL asks that the class initializer runs before a static method, a constructor or a struct's
  // method is entered, unless the class is marked beforefieldinit.
  const bool triggers = _method.IsStatic() || _method.Name() == ".ctor" || owner.IsValueType();
  if (triggers && !owner.definition->isBeforeFieldInit) RequireInitialized(owner);
  // An object's constructor has seen to it.
  _hasInitializedOwner = !owner.definition->isBeforeFieldInit || owner.Initializer() == &_method;

  const std::vector<Instruction>& instructions = _outline.body.instructions;
  // The opening block becomes an edge to instruction 0, so Arrive can treat the start like a
  // label. The locals are zeroed in that block, ahead of the edge, so a loop back to instruction 0
  // doesn't clear them again.
  _edges[0].push_back({std::exchange(_builder.block, kNone)});
  for (_index = 0; _index < instructions.size(); ++_index) {
    if (_index == 0 || _outline.marks[_index].isLabel) Arrive();
    if (_builder.block == kNone) {
      // Code may be out of reach merely because FailThere put a throw before it, so once there is
      // a gap the rest is still searched for more.
      if (!_builder.graph.gaps.empty()) LookUp(instructions[_index]);
      continue;
    }
    try {
      Import(instructions[_index]);
    } catch (const Exception& error) {
      // A method that isn't inlined for this is called instead.
      if (_caller || !IsGap(error)) throw;
      FailThere(error);
    }
    if (_stack.size() > _outline.body.maxStack) Refuse("The stack grows deeper than the method says.");
    // Falling into a label counts as a branch to it, so that this way too is among its edges when
    // Arrive gets there. After the last instruction this reads the mark one past it, so `marks`
    // must have that extra element.
    if (_builder.block != kNone && _outline.marks[_index + 1].isLabel) Branch(_index + 1);
  }
  if (_builder.block != kNone) Refuse("Control runs off its end.");
}

Importer::Slot Importer::Declare(const Cil::Type& local) {
  Class& type = _builder.loader.ResolveHolder(local, _scope);
  // The caller appends the slot only afterwards, so `_locals.size()` is the number of the local
  // being declared.
  Slot slot = NewSlot(type, Local::Role::Variable, _outline.locals, _locals.size());
  slot.mayBeNull = type.kind == Kind::Pointer;
  if (!_caller && !slot.mayBeNull)
    _builder.graph.variables.push_back({fmt::format("V_{}", _locals.size()), &type, slot.offset});
  // Locals start as zero. The steps go to the current block, so a method inlined within a loop
  // gets fresh zeros on every round.
  if (type.kind == Kind::Struct) _builder.EmitZero(slot.offset, WidenedSize(type));
  else _builder.EmitMove(slot.offset, type, Builder::Constant(type, 0));
  return slot;
}

/// Throws the error where the instruction would run, so that a program which never gets there can do without.
void Importer::FailThere(const Exception& gap) {
  StringObject& message = *_builder.runtime.heap->Intern(Unicode::ToUtf16(NoteGap(gap)));
  // The class is found by the gap's own type name, so the running program can catch the same kind
  // of exception that was raised here.
  Class& type = _builder.loader.Library(gap.TypeName());
  const Entry exception = _builder.Compute({.op = Op::New, .type = &type}, type);
  EmitCall(Op::Call, *type.FindMethod(".ctor", 1), std::array{exception, Builder::Constant(message)}, false);
  _builder.Emit({.op = Op::Throw, .a = exception.operand});
  // Nothing after the throw can use these entries.
  _stack.clear();
}

/// Keeps one for everything that is missing. Gives the whole message.
std::string Importer::NoteGap(const Exception& gap) {
  std::vector<std::string>& gaps = _builder.graph.gaps;
  const std::string what = gap.Message().String(),
                    message = fmt::format("{} In {}{}.", what, _method.FullName(), Position());
  // Gaps are compared without their place: a second use of the same missing type adds nothing to
  // the list, yet the message returned names the current instruction.
  if (std::ranges::none_of(gaps, [&](const std::string& known) { return known.starts_with(what); }))
    gaps.push_back(message);
  return message;
}

void Importer::LookUpAll() {
  try {
    _method.GetSignature();
  } catch (const Exception& error) {
    if (!IsGap(error)) throw;
    NoteGap(error);
  }
  for (const Cil::Type* local : _outline.body.locals) {
    // A local of a missing class isn't a gap by itself, but one of a missing value type is.
    if (local->isValueType || !_builder.loader.Lacks(*local, _scope)) LookUp({.type = local});
  }
  for (_index = 0; _index < _outline.body.instructions.size(); ++_index) LookUp(_outline.body.instructions[_index]);
}

/// Behind a gap nothing is imported, but the author wants to hear of all of them at once.
void Importer::LookUp(const Instruction& instruction) {
  try {
    // Importing a refused instruction does nothing but throw, and the handler below notes that.
    if (instruction.opcode == Opcode::Refused) Import(instruction);
    // These two can do with a type that is missing; PushToken, for one, has a class to push for
    // it.
    const bool mayLack = instruction.opcode == Opcode::IsInstance || instruction.opcode == Opcode::Token;
    if (instruction.type && !(mayLack && _builder.loader.Lacks(*instruction.type, _scope)))
      _builder.loader.Resolve(*instruction.type, _scope);
    if (instruction.field) _builder.loader.Resolve(*instruction.field, _scope);
    // A method can be found while a type in its signature is missing, so the signature is asked
    // for as well. The first error ends the lookup, which gives at most one gap for each
    // instruction.
    if (instruction.method) _builder.loader.Resolve(*instruction.method, _scope).GetSignature();
  } catch (const Exception& error) {
    if (!IsGap(error)) throw;
    NoteGap(error);
  }
}

void Importer::Import(const Instruction& instruction) {
  const KnownClasses& known = _builder.known;
  const uint32_t target = instruction.number;
  auto compareTwo = [&] {
    // The right operand is on top. It is popped in a statement of its own because C++ doesn't fix
    // the order in which arguments are evaluated. After pushing 1 and then 2, "less" has to ask
    // whether 1 < 2.
    const Entry b = Pop();
    return Comparison(Pop(), b, instruction.relation, instruction.isUnsigned);
  };
  switch (instruction.opcode) {
    case Opcode::Nothing: return;
    case Opcode::Duplicate: {
      Entry entry = Pop();
      // Called before the pushes, so that both copies carry its effect.
      entry.Share();
      Push(entry);
      return Push(entry);
    }
    case Opcode::Pop: return void(Pop());
    // The cast clears the upper half: -1 is kept as 0x00000000FFFFFFFF.
    case Opcode::Int32: return Push(Builder::Constant(known.int32, static_cast<uint32_t>(instruction.number)));
    case Opcode::Int64: return Push(Builder::Constant(known.int64, instruction.number));
    // The number is rounded to a float before its bits are taken, so 1.0 gives 0x3F800000 and not
    // half of a double.
    case Opcode::Float: return Push(Builder::Constant(known.float32, std::bit_cast<uint32_t, float>(instruction.real)));
    case Opcode::Double: return Push(Builder::Constant(known.float64, std::bit_cast<uint64_t>(instruction.real)));
    case Opcode::Null: return Push(Builder::Constant(known.object, 0));
    case Opcode::String:
      // Long texts cost more: 800 characters spend 100, and fewer than 8 spend nothing.
      _builder.graph.Spend(instruction.text.size() / 8);
      return Push(Builder::Constant(*_builder.runtime.heap->Intern(instruction.text)));
    case Opcode::Token: return PushToken(instruction);
    case Opcode::SizeOf: {
      Class& type = TypeOf(*instruction.type);
      return Push(Builder::Constant(known.int32, SizeOf(type.kind, &type)));
    }

    case Opcode::LoadArgument:
    case Opcode::LoadLocal: return LoadSlot(SlotOf(instruction));
    case Opcode::StoreArgument:
    case Opcode::StoreLocal: {
      const Slot& slot = SlotOf(instruction);
      return _builder.EmitMove(slot.offset, *slot.type, _builder.Fit(Pop(), *slot.type));
    }
    case Opcode::ArgumentAddress:
    case Opcode::LocalAddress: return PushAddress(SlotOf(instruction));

    case Opcode::Add:
    case Opcode::Subtract:
    case Opcode::Multiply:
    case Opcode::Divide:
    case Opcode::Remainder:
    case Opcode::And:
    case Opcode::Or:
    case Opcode::Xor:
    case Opcode::ShiftLeft:
    case Opcode::ShiftRight: return Calculate(instruction);
    case Opcode::Negate:
    case Opcode::Not:
    case Opcode::CheckFinite: return CalculateUnary(instruction);
    case Opcode::Convert: return Convert(instruction);
    case Opcode::Compare: return Push(_builder.Compute(compareTwo(), known.boolean));

    case Opcode::Branch: return Branch(target);
    case Opcode::BranchIfTrue: return BranchIf(Test(Pop(), true), target);
    case Opcode::BranchIfFalse: return BranchIf(Test(Pop(), false), target);
    case Opcode::BranchIf: return BranchIf(compareTwo(), target);
    case Opcode::Leave: return Leave(target);
    case Opcode::Switch: return Switch(instruction);
    case Opcode::Return: return Return();
    case Opcode::Throw: return _builder.Emit({.op = Op::Throw, .a = _builder.Coerce(Pop(), known.exception).operand});
    case Opcode::Rethrow: return _builder.Emit({.op = Op::Rethrow, .a = HandlerSlot(Zone::Kind::Catch, true)});
    case Opcode::EndFinally: return _builder.Emit({.op = Op::EndFinally, .a = HandlerSlot(Zone::Kind::Finally, false)});
    case Opcode::EndFilter:
      HandlerSlot(Zone::Kind::Filter, false);
      return _builder.Emit({.op = Op::EndFilter, .a = Pop(Kind::Int32).operand});

    case Opcode::Call:
    case Opcode::CallVirtual: return Call(instruction);
    case Opcode::New: return New(_builder.loader.Resolve(*instruction.method, _scope));
    case Opcode::MethodAddress:
    case Opcode::VirtualMethodAddress: return NewDelegate(instruction);

    case Opcode::LoadField:
    case Opcode::StoreField:
    case Opcode::FieldAddress:
    case Opcode::LoadStatic:
    case Opcode::StoreStatic:
    case Opcode::StaticAddress: return AccessField(instruction);
    case Opcode::LoadIndirect: return Push(LoadIndirect(Pop(Kind::Pointer), instruction.type));
    case Opcode::StoreIndirect:
    case Opcode::CopyObject: {
      const bool copies = instruction.opcode == Opcode::CopyObject;
      // The value, or for a copy the source address, lies above the destination address and must
      // leave the stack first. Hence it isn't popped within the call below.
      const Entry value = copies ? LoadIndirect(Pop(Kind::Pointer), instruction.type) : Pop();
      return StoreIndirect(Pop(Kind::Pointer), instruction.type, value);
    }
    case Opcode::Initialize: {
      const Entry pointer = Pop(Kind::Pointer);
      return _builder.Clear(pointer, Pointee(pointer, instruction.type));
    }
    case Opcode::LoadElement:
    case Opcode::StoreElement:
    case Opcode::ElementAddress: return AccessElement(instruction);
    case Opcode::NewArray: return NewArray(_builder.loader.ArrayOf(TypeOf(*instruction.type)), PopMany(1));
    case Opcode::Length: {
      const Entry array = _builder.Coerce(Pop(), known.array);
      return Push(_builder.Compute({.op = Op::Length, .isNonNull = array.isNonNull, .a = array.operand}, known.int32));
    }
    case Opcode::Box: return Push(_builder.Box(Pop(), TypeOf(*instruction.type)));
    case Opcode::Unbox:
    case Opcode::UnboxAny: return Unbox(instruction);
    case Opcode::Cast:
    case Opcode::IsInstance: return Cast(instruction);
    case Opcode::Refused:
      // IsGap accepts this error, so an outermost method only fails where control reaches the
      // instruction.
      throw NotSupportedException(fmt::format("The instruction {} is not supported.", instruction.name));
  }
}

Importer::Slot Importer::NewSlot(Class& type, Local::Role role, std::span<const Outline::Usage> usage, size_t index) {
  if (type.kind == Kind::Void || type.form == Class::Form::Open) Refuse("No value is a {}.", type.fullName);
  // The usage list may be shorter than the list of variables; those beyond its end count as not
  // addressed.
  return {&type, _builder.graph.NewLocal(role, WidenedSize(type)), index < usage.size() && usage[index].isAddressed};
}

Importer::Slot& Importer::SlotOf(const Instruction& instruction) {
  // Relies on the order of Opcode: the three argument instructions must come no later than
  // ArgumentAddress, and the three for locals after it.
  std::vector<Slot>& slots = instruction.opcode <= Opcode::ArgumentAddress ? _arguments : _locals;
  // The cast turns a negative number into a huge one, so a single comparison rejects both ends.
  if (static_cast<uint64_t>(instruction.number) >= slots.size()) Refuse("There is no variable {}.", instruction.number);
  Slot& slot = slots[instruction.number];
  // Only locals can lack a type, since NewSlot gives every argument one, so the number is good for
  // `body.locals`.
  if (!slot.type) Declare(*_outline.body.locals[instruction.number]);  // Throws again.
  return slot;
}

void Importer::LoadSlot(const Slot& slot) {
  if (slot.offset == kNone) return Push(slot.value);
  const Entry variable = {.type = slot.type, .operand = Operand::Register(slot.offset), .isInFrame = true};
  // Only a store through a pointer leaves the upper bits of a narrow variable behind.
  const bool isWide = IsNarrow(slot.type->kind) && !slot.isAddressed;
  // A narrow variable that is only stored to directly already fills its widened slot properly, so
  // it can be read as a whole int32.
  Entry value = _builder.Load(variable, 0, isWide ? _builder.known.int32 : *slot.type);
  // Puts the declared type back after a wide load, so that later steps still see, say, a character
  // and not an int32.
  value.type = slot.type;
  if (slot.mayBeNull) _builder.CheckNull(value);
  Push(value);
}

void Importer::PushAddress(const Slot& slot) {
  if (slot.type->kind == Kind::Pointer) Refuse("The address of a reference is taken.");
  // No step is emitted for the address. The entry names the slot itself, in the form that LoadSlot
  // gives to Load.
  Push(
      {.type = &_builder.loader.ReferenceTo(*slot.type), .operand = Operand::Register(slot.offset), .isInFrame = true});
}

void Importer::PushToken(const Instruction& instruction) {
  Loader& loader = _builder.loader;
  auto push = [&](std::string_view handle, const void* entity) {
    // The handle's bits are the address of the loader's own object, so that object must stay where
    // it is for as long as the code can run.
    const Operand address = Operand::Constant(reinterpret_cast<uint64_t>(entity));
    Push(_builder.Compute({.op = Op::Move, .kind = Kind::Int64, .a = address}, loader.Library(handle)));
  };
  if (instruction.field) return push("System.RuntimeFieldHandle", &loader.Resolve(*instruction.field, _scope));
  if (instruction.method) return push("System.RuntimeMethodHandle", &loader.Resolve(*instruction.method, _scope));
  Class& type = loader.Lacks(*instruction.type, _scope) ? loader.Missing(*instruction.type)
                                                        : loader.Resolve(*instruction.type, _scope);
  push("System.RuntimeTypeHandle", &type);
  // Remembers the class at import time, which lets the intrinsics turn typeof expressions into
  // constants.
  _stack.back().denoted = &type;
}

Class& Importer::TypeOf(const Cil::Type& type) {
  Class& resolved = _builder.loader.Resolve(type, _scope);
  // Relies on the order of Form: everything from Reference on is no type for a value here.
  if (resolved.form >= Class::Form::Reference) Refuse("No value is a {}.", resolved.fullName);
  return resolved;
}

Entry Importer::Pop() {
  if (_stack.empty()) Refuse("The stack is empty.");
  const Entry top = _stack.back();
  _stack.pop_back();
  return top;
}

Entry Importer::Pop(Kind kind) {
  const Entry top = Pop();
  if (top.StackKind() != kind) Refuse("The instruction takes no {}.", top.type->fullName);
  return top;
}

// Gives the entries oldest first, which is the order of a call's arguments: from x, a, b a count
// of 2 takes a, b and leaves x. The size is checked first because the iterator would otherwise
// point before the start.
std::vector<Entry> Importer::PopMany(size_t count) {
  if (_stack.size() < count) Refuse("The stack is empty.");
  std::vector<Entry> entries(_stack.end() - count, _stack.end());
  _stack.resize(_stack.size() - count);
  return entries;
}

}  // namespace Engine::Hot::Translation
