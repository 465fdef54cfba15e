#pragma once

#include <map>

#include "engine/hot/translator/builder.h"

namespace Engine::Hot::Translation {

/// Checks the code of one method and writes its steps, in one pass from its first instruction to its last. A call that
/// is inlined has an importer of its own, which writes to the same graph. Code that control can't reach is skipped.
///
/// Its parts: `importer.cpp` for variables and the choice of instruction, then `import_*.cpp` by subject.
class Importer {
 public:
  /// Imports the routine's own method. Up to `inliningBudget` instructions of other methods may join it.
  Importer(Builder& builder, Method& method, size_t inliningBudget);

  void ImportRoutine();
  void LookUpAll();              ///< Only notes the gaps.
  std::string Position() const;  ///< " at IL_002a (stfld)", or nothing.

 private:
  using Instruction = Cil::Instruction;
  using Zone = Outline::Zone;

  /// An argument or a local.
  struct Slot {
    Class* type = nullptr;    ///< Null for a local whose type is missing.
    uint32_t offset = kNone;  ///< `kNone` for an argument that is `value` all along.
    bool isAddressed = false;
    bool mayBeNull = false;  ///< A pointer that starts so.
    Entry value = {};
  };

  /// A way to a label that is still ahead. Its block is open for moves.
  struct Edge {
    uint32_t block;
    std::vector<Entry> stack;
  };

  Importer(Importer& caller, Method& method);

  void Import();
  void Import(const Instruction& instruction);
  void FailThere(const Exception& gap);
  std::string NoteGap(const Exception& gap);
  void LookUp(const Instruction& instruction);
  Slot Declare(const Cil::Type& local);
  Slot NewSlot(Class& type, Local::Role role, std::span<const Outline::Usage> usage, size_t index);
  Slot& SlotOf(const Instruction& instruction);
  void LoadSlot(const Slot& slot);
  void PushAddress(const Slot& slot);
  void PushToken(const Instruction& instruction);
  Class& TypeOf(const Cil::Type& type);  ///< One that values can have.

  void Push(Entry entry) { _stack.push_back(entry); }
  Entry Pop();
  Entry Pop(Kind kind);
  std::vector<Entry> PopMany(size_t count);

  // import_control.cpp
  void DeclareGuards();
  void LinkFinallyCalls();
  void Arrive();
  void EnterHandler(const Zone& zone);
  void Join(std::vector<Edge> edges);
  void GoTo(uint32_t target);
  void Branch(uint32_t target);
  uint32_t Detour(uint32_t target);
  void BranchIf(Step test, uint32_t target);
  void Switch(const Instruction& instruction);
  void Leave(uint32_t target);
  void Return();
  Operand HandlerSlot(Zone::Kind kind, bool mayBeNested);

  // import_arithmetic.cpp
  Kind Balance(Entry& a, Entry& b);
  void Calculate(const Instruction& instruction);
  void CalculateUnary(const Instruction& instruction);
  void Convert(const Instruction& instruction);
  Step Comparison(Entry a, Entry b, Cil::Relation relation, bool isUnsigned);
  Step Test(const Entry& entry, bool isTrue);

  // import_memory.cpp
  void RequireInitialized(Class& type);
  void AccessField(const Instruction& instruction);
  Entry OwnerOf(Entry entry, Field& field, bool isLoad);
  std::optional<Entry> FixedValue(Field& field);
  Class& Pointee(const Entry& pointer, const Cil::Type* named);
  Entry LoadIndirect(const Entry& pointer, const Cil::Type* named);
  void StoreIndirect(const Entry& pointer, const Cil::Type* named, const Entry& value);
  Operand Index(const Entry& entry);
  void AccessElement(const Instruction& instruction);
  void AccessElement(Op op, const Entry& array, std::span<const Entry> indices, Class& named, const Entry* value);
  void NewArray(Class& type, std::span<const Entry> lengths);
  void Unbox(const Instruction& instruction);
  void Cast(const Instruction& instruction);

  // import_calls.cpp
  void Call(const Instruction& instruction);
  void RequireHeir(const Class& owner, const Cil::Member& member, const Entry& self) const;
  Method& Constrain(Class& type, Method& method, Entry& self);
  Method* Devirtualize(Method& method, Entry& self);
  void Invoke(Method& method, std::vector<Entry> arguments, bool isVirtual = false);
  void EmitCall(Op op, Method& method, std::span<const Entry> arguments, bool isVirtual);
  void New(Method& constructor);
  void NewDelegate(const Instruction& instruction);

  // import_inlining.cpp
  bool IsWorthInlining(Method& method, const Outline& outline, std::span<const Entry> arguments) const;
  bool Inline(Method& method, std::span<const Entry> arguments);
  void ImportInlined(std::span<const Entry> arguments);

  Builder& _builder;
  Method& _method;
  const Scope _scope;
  const Outline& _outline;
  Importer* const _caller = nullptr;
  Importer& _root;
  size_t _inliningBudget =
      0;  ///< How many instructions may still be inlined. Only the outermost importer's value is used.

  uint32_t _index = kNone;  ///< The index of the instruction that is being imported.
  std::vector<Entry> _stack;
  std::vector<Slot> _arguments, _locals;
  std::map<uint32_t, std::vector<Edge>>
      _edges;  ///< The ways to each instruction; an inlined method returns to the one after its last.
  std::map<uint32_t, uint32_t> _loopHeads;  ///< The block of each loop's head.
  std::map<Class*, Entry> _structsInMaking;
  bool _hasInitializedOwner = false;
};

/// Whether the error says that something is missing or refused. That harms only those who use it; all other errors say
/// that the code isn't safe.
bool IsGap(const Exception& error);

/// Decoded once for each domain.
const Outline& OutlineOf(Runtime& runtime, const Method& method);

/// What stands for a call of one of the library's methods that steps do better. The arguments fit it.
std::optional<Entry> Intrinsic(Builder& builder, Method& method, std::span<const Entry> arguments);

}  // namespace Engine::Hot::Translation
