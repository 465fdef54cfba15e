/*
 * Turns a method's raw bytes into a Body whose branch targets and clause bounds are instruction
 * indices instead of byte offsets. Decode is the way in: it builds a Decoder, whose RawBody splits
 * the bytes into header, code and clauses, and runs it. Run first reads the whole code and notes
 * in _indices where instructions begin; only then can it resolve targets and clauses, as these may
 * point forward. The clauses are then checked for nesting and put innermost first. Malformed input
 * ends in Fail, and Decode puts the method's name before the message.
 */
#include "engine/cil/decoder.h"

#include <algorithm>
#include <numeric>

#include "engine/cil/encodings.h"

namespace Engine::Cil {
namespace {

// Marks a byte where no instruction begins, and serves DepthsOf as an end beyond that of every
// real block.
constexpr uint32_t kNowhere = UINT32_MAX;

bool IsBranch(Opcode opcode) { return opcode >= Opcode::Branch && opcode <= Opcode::BranchIf; }

// Tells whether control can pass to the instruction behind this one. Like IsBranch, it relies on
// the order of the Opcode enumerators.
bool GoesOn(const Instruction& instruction) {
  const Opcode opcode = instruction.opcode;
  return opcode != Opcode::Branch && opcode != Opcode::Leave && instruction.name != "jmp" &&
         !(opcode >= Opcode::Return && opcode <= Opcode::EndFilter);
}

/// Checks that the blocks form a tree, and gives for each clause how many blocks enclose it.
std::vector<size_t> DepthsOf(std::span<const Clause> clauses) {
  struct Block {
    uint32_t begin, end;
    size_t clause;
    bool isProtected = false;
  };
  std::vector<Block> blocks;
  for (size_t i = 0; i < clauses.size(); ++i) {
    const Clause& clause = clauses[i];
    blocks.push_back({clause.begin, clause.end, i, true});
    blocks.push_back({clause.handler, clause.handlerEnd, i});
    if (clause.kind == Clause::Kind::Filter) blocks.push_back({clause.filter, clause.handler, i});
  }
  // An enclosing block must come before those inside it: at the same begin, ~end puts the longer
  // one first. So 0–8 precedes 0–4, which then finds it open.
  std::ranges::sort(blocks, {}, [](const Block& block) { return std::pair(block.begin, ~block.end); });

  const Block method{0, kNowhere, 0};
  // `open` holds the blocks around the current one, outermost first. The method at its bottom is
  // never popped, since its end exceeds every begin. The pointers stay valid because `blocks` no
  // longer changes.
  std::vector<const Block*> open{&method}, outers(clauses.size());
  std::vector<size_t> depths(clauses.size());
  for (const Block& block : blocks) {
    if (block.begin >= block.end) Fail("A block of a clause is empty.");
    while (open.back()->end <= block.begin) open.pop_back();
    const Block& last = *open.back();
    const bool coincides = block.begin == last.begin && block.end == last.end;
    // Several clauses may protect the same instructions, so only protected blocks may coincide.
    // The later one isn't pushed again and gets the depth of the first.
    if (block.end > last.end || (coincides && !(block.isProtected && last.isProtected))) Fail("Two blocks overlap.");
    if (!coincides) open.push_back(&block);
    const Block* outer = open[open.size() - 2];
    // All blocks of a clause need the same direct encloser. If 0–4 is protected inside 0–8, a
    // handler at 4–6 passes, but one at 8–10 has only the method around it and fails.
    if (const Block* other = std::exchange(outers[block.clause], outer); other && other != outer)
      Fail("A handler doesn't lie beside the block that it protects.");
    // Neither the method nor the block itself counts.
    depths[block.clause] = open.size() - 2;
  }
  return depths;
}

std::vector<Clause> InnerFirst(std::span<const Clause> clauses) {
  const std::vector<size_t> depths = DepthsOf(clauses);
  std::vector<size_t> order(clauses.size());
  std::iota(order.begin(), order.end(), 0);
  // Stable, because the order in the file decides between several catches of one block. Depths 0,
  // 1, 1 give the order 1, 2, 0.
  std::ranges::stable_sort(order, std::greater(), [&](size_t clause) { return depths[clause]; });
  std::vector<Clause> sorted;
  for (size_t clause : order) sorted.push_back(clauses[clause]);
  return sorted;
}

class Decoder {
 public:
  Decoder(const MethodDef& method, const Tokens& tokens)
      : _method(method), _tokens(tokens), _raw(method.code), _code(_raw.code, "The code") {}

  // Can run only once, since it moves _body out. The locals must be in place before the first
  // instruction is read, because CheckVariable counts them.
  Body Run() {
    const std::span locals = _tokens.LocalsOf(_raw.locals);
    _body = {_raw.maxStack, {locals.begin(), locals.end()}};
    // Instructions of 1, 2 and 1 bytes give 0, 1, kNowhere, 2 and, for the end, 3.
    _indices.assign(_raw.code.size() + 1, kNowhere);
    _body.instructions.reserve(_raw.code.size() / 2 + 1);
    while (!_code.IsAtEnd()) {
      _indices[_code.Position()] = Count();
      _body.instructions.push_back(ReadInstruction());
    }
    _indices.back() = Count();
    if (_body.instructions.empty() || GoesOn(_body.instructions.back())) Fail("The code runs off its end.");

    for (Instruction& instruction : _body.instructions) {
      if (IsBranch(instruction.opcode)) instruction.number = InstructionAt(instruction.number);
      for (uint32_t& target : instruction.targets) target = InstructionAt(target);
    }
    for (Cursor clauses(_raw.clauses, "A clause"); !clauses.IsAtEnd();)
      _body.clauses.push_back(
          _raw.hasWideClauses ? ReadClause<uint32_t, uint32_t>(clauses) : ReadClause<uint16_t, uint8_t>(clauses));
    if (!_body.clauses.empty()) _body.clauses = InnerFirst(_body.clauses);
    return std::move(_body);
  }

 private:
  uint32_t Count() const { return static_cast<uint32_t>(_body.instructions.size()); }

  /// The end of the code is a boundary, too.
  uint32_t BoundaryAt(uint64_t offset) const {
    if (offset >= _indices.size() || _indices[offset] == kNowhere) Fail("No instruction begins at {:#x}.", offset);
    return _indices[offset];
  }
  // Stricter than BoundaryAt: in code of 10 bytes, offset 10 may end a block, but neither begin
  // one nor be a target.
  uint32_t InstructionAt(uint64_t offset) const {
    if (offset == _raw.code.size()) Fail("The code runs off its end.");
    return BoundaryAt(offset);
  }

  Instruction ReadInstruction() {
    // Taken before the prefixes, so a jump to the opcode behind a prefix finds no instruction.
    Instruction instruction{.offset = static_cast<uint32_t>(_code.Position())};
    const Encoding* encoding = &ReadEncoding(_code);
    for (; encoding->flags & Encoding::kPrefix; encoding = &ReadEncoding(_code)) {
      ReadOperand(encoding->operand, instruction);
      if (encoding->flags & Encoding::kReadOnly) instruction.isReadOnly = true;
      if (encoding->flags & Encoding::kVolatile) instruction.isVolatile = true;
    }
    // Has to precede the assignments below: up to here, a type can only stem from a prefix.
    if (instruction.type && encoding->opcode != Opcode::CallVirtual) Fail("{} can't be constrained.", encoding->name);

    instruction.opcode = encoding->opcode;
    instruction.name = encoding->name;
    instruction.relation = encoding->relation;
    // Replaces what a prefix's operand may have left here. An operand read below overrides it in
    // turn.
    instruction.number = encoding->number;
    instruction.isUnsigned = encoding->flags & Encoding::kUnsigned;
    instruction.isChecked = encoding->flags & Encoding::kChecked;
    if (encoding->type != Element::None) instruction.type = TypeOfCode(encoding->type);
    ReadOperand(encoding->operand, instruction);
    CheckVariable(instruction);
    return instruction;
  }

  void ReadOperand(Operand operand, Instruction& instruction) {
    auto token = [&] { return Token::Of(_code.Read<uint32_t>()); };
    // The distance is read before Position() is asked, so it counts from the operand's end: a
    // two-byte branch at 0 with distance 3 leads to 5.
    auto ahead = [&](int64_t distance) { return static_cast<int64_t>(_code.Position()) + distance; };
    switch (operand) {
      case Operand::None: break;
      case Operand::Int8: instruction.number = _code.Read<int8_t>(); break;
      case Operand::UInt8: instruction.number = _code.Read<uint8_t>(); break;
      case Operand::UInt16: instruction.number = _code.Read<uint16_t>(); break;
      case Operand::Int32: instruction.number = _code.Read<int32_t>(); break;
      case Operand::Int64: instruction.number = _code.Read<int64_t>(); break;
      case Operand::Float: instruction.real = _code.Read<float>(); break;
      case Operand::Double: instruction.real = _code.Read<double>(); break;
      case Operand::NearTarget: instruction.number = ahead(_code.Read<int8_t>()); break;
      case Operand::Target: instruction.number = ahead(_code.Read<int32_t>()); break;
      case Operand::Targets:
        // Take passes the whole table first, so distances count from its end. In 32 bits,
        // 0x40000001 entries would wrap to 4 bytes; size_t prevents that where it is wider.
        for (Cursor table(_code.Take(size_t{4} * _code.Read<uint32_t>()), "A switch"); !table.IsAtEnd();)
          instruction.targets.push_back(static_cast<uint32_t>(ahead(table.Read<int32_t>())));
        break;
      case Operand::String: instruction.text = _tokens.StringOf(token()); break;
      case Operand::Type: instruction.type = &_tokens.TypeOf(token()); break;
      case Operand::Field: instruction.field = &_tokens.FieldOf(token()); break;
      case Operand::Method: instruction.method = &_tokens.MethodOf(token()); break;
      // Peeks through a copy of the cursor, so that the chosen case can read the token itself.
      // OperandOf never returns Token, which ends the recursion.
      case Operand::Token: ReadOperand(OperandOf(Token::Of(Cursor(_code).Read<uint32_t>())), instruction); break;
    }
  }

  Operand OperandOf(Token token) const {
    if (_tokens.IsField(token)) return Operand::Field;
    const Table table = token.table;
    return table == Table::TypeDef || table == Table::TypeRef || table == Table::TypeSpec
               ? Operand::Type
               : Operand::Method;
  }

  // `this` counts as an argument: an instance method with two parameters accepts 0 to 2. A
  // negative number becomes huge as size_t and fails, too.
  void CheckVariable(const Instruction& instruction) const {
    if (instruction.opcode < Opcode::LoadArgument || instruction.opcode > Opcode::LocalAddress) return;
    const bool isLocal = instruction.opcode >= Opcode::LoadLocal;
    const size_t count =
        isLocal ? _body.locals.size() : _method.signature.parameters.size() + _method.signature.hasThis;
    if (static_cast<size_t>(instruction.number) >= count)
      Fail("There is no {} {}.", isLocal ? "variable" : "argument", instruction.number);
  }

  // Reads 12 bytes with the narrow types and 24 with the wide ones, which RawBody's rounding must
  // match.
  template <class Offset, class Length>
  Clause ReadClause(Cursor& cursor) const {
    auto block = [&] {
      // Held in 64 bits so that adding the length can't wrap.
      const uint64_t begin = cursor.Read<Offset>();
      return std::pair(InstructionAt(begin), BoundaryAt(begin + cursor.Read<Length>()));
    };
    const auto kind = cursor.Read<Offset>();
    Clause clause{};
    std::tie(clause.begin, clause.end) = block();
    std::tie(clause.handler, clause.handlerEnd) = block();
    // Read for every kind, or the next clause would start four bytes early. It is a token for
    // Catch, an offset for Filter, and otherwise ignored.
    const auto detail = cursor.Read<uint32_t>();
    switch (kind) {
      case 0: clause.kind = Clause::Kind::Catch; break;
      case 1: clause.kind = Clause::Kind::Filter; break;
      case 2: clause.kind = Clause::Kind::Finally; break;
      case 4: clause.kind = Clause::Kind::Fault; break;
      default: Fail("A clause is of the unknown kind {}.", kind);
    }
    if (clause.kind == Clause::Kind::Catch) clause.caught = &_tokens.TypeOf(Token::Of(detail));
    if (clause.kind == Clause::Kind::Filter) clause.filter = InstructionAt(detail);
    return clause;
  }

  const MethodDef& _method;
  const Tokens& _tokens;
  // Must be declared before _code, which is initialized from it.
  const RawBody _raw;
  Cursor _code;
  std::vector<uint32_t> _indices;  ///< For each byte of the code, the instruction that begins there.
  Body _body;
};

}  // namespace

RawBody::RawBody(std::string_view bytes) {
  constexpr uint8_t kFormat = 3, kTiny = 2, kFat = 3, kHasClauses = 8;
  constexpr uint8_t kSmallClauses = 0x01, kWideClauses = 0x41;
  Cursor cursor(bytes, "A method's body");
  const auto flags = cursor.Read<uint8_t>();
  if ((flags & kFormat) == kTiny) {
    // The upper six bits are the size: 0x2A has the format 2 and 10 bytes of code.
    code = cursor.Take(flags >> 2);
  } else {
    if ((flags & kFormat) != kFat || cursor.Read<uint8_t>() != 0x30) Fail("A method's body has a malformed header.");
    maxStack = cursor.Read<uint16_t>();
    const auto size = cursor.Read<uint32_t>();
    locals = Token::Of(cursor.Read<uint32_t>());
    code = cursor.Take(size);
    if (flags & kHasClauses) {
      // Alignment counts from the start of the body: 12 bytes of header and 5 of code lead to 20.
      const auto header = cursor.Align(4).Read<uint32_t>();
      hasWideClauses = (header & 0xFF) == kWideClauses;
      if (!hasWideClauses && (header & 0xFF) != kSmallClauses)
        Fail("A method's body has a section of an unknown kind.");
      // Rounds down to whole clauses, dropping the four header bytes that the size includes: 28
      // gives 24, two small clauses or one wide.
      clauses = cursor.Take(hasWideClauses ? (header >> 8) / 24 * 24 : (header >> 8 & 0xFF) / 12 * 12);
    }
  }
  whole = bytes.substr(0, cursor.Position());
}

// The Decoder is constructed inside the try, so a malformed header is reported with the method's
// name as well.
Body Decode(const MethodDef& method, const Tokens& tokens) {
  try {
    return Decoder(method, tokens).Run();
  } catch (const BadImageFormatException& error) {
    Fail("{}.{}: {}", method.owner->fullName, method.name, error.Message());
  }
}

}  // namespace Engine::Cil
