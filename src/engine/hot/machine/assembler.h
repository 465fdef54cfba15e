#pragma once

#include <array>
#include <optional>

#include "engine/hot/machine/catalog.h"
#include "engine/hot/machine/code.h"

namespace Engine::Hot::Threaded {

/// Makes the method's code. Gives the instruction for the step `resume`, at which a running frame may come in.
Pc Assemble(Runtime& runtime, Method& method, std::shared_ptr<const Routine> routine, uint32_t resume = 0);

/// Writes the instructions of one routine, and knows meanwhile what the accumulators hold.
class Assembler {
 public:
  Assembler(Runtime& owner, Method& assembled, const Routine& source, uint32_t resume);
  Code Run();
  uint32_t OffsetOf(uint32_t step) const { return _offsets[step]; }

  Runtime& runtime;
  Method& method;
  const Routine& routine;

  /// Begins an instruction. The types of the operands are those that the handler takes.
  template <class... Operands>
  void Emit(Entry handler, Operands... operands) {
    _joinable.reset();
    _code.marks.push_back({static_cast<uint32_t>(_code.instructions.size()), _step, _site});
    Put(handler, operands...);
  }
  /// Begins one of the catalog, or makes it the second half of the one before.
  void EmitListed(Shape shape, bool mayFail);
  template <class... Operands>
  void Put(Operands... operands) {
    (PutBytes(&operands, sizeof operands), ...);
  }
  void PutBytes(const void* bytes, size_t size);
  void PutTarget(uint32_t step);

  /// Emits one instruction for a step that the routine doesn't have.
  void Lower(const Step& step);
  /// The operand's register; a constant is brought to a spare one, which lasts for this step.
  Slot InRegister(const Operand& operand, Kind kind);
  Slot Spare();
  /// The end of the frame, with room for so many bytes above it.
  Slot Above(uint64_t size = 0) const;
  uint32_t CurrentStep() const { return _step; }

  bool IsLabel(size_t step) const { return _isLabel[step]; }
  static bool IsSpent(const Step& step);  ///< It has nothing left to do.
  void Blame(const Step& step) { _site = step.site; }

  bool IsAccumulated(uint32_t offset, Kind kind) const;
  void Accumulated(uint32_t offset, Kind kind);  ///< A result went there.
  void Wrote(uint32_t offset, uint32_t size);
  void WroteThroughPointer();
  void Forget() { _accumulated = {}; }

 private:
  struct Copy {
    uint32_t offset = 0;
    Kind kind = Kind::Void;
  };

  struct Listed {
    Shape shape;
    bool mayFail;
  };

  void Survey();
  size_t AssembleFrom(size_t index);
  void AssembleJump(const Step& step);
  void AssembleSwitch(const Step& step);
  void Link();

  Code _code;
  std::vector<bool> _isLabel;
  std::vector<uint32_t> _offsets;                       ///< Where the labels' instructions begin.
  std::vector<std::pair<uint32_t, uint32_t>> _targets;  ///< Where an operand names which step.
  std::array<Copy, 3> _accumulated;
  std::optional<Listed> _joinable;  ///< The latest instruction, unless a label has come since.
  uint32_t _lowestAddressed = UINT32_MAX;
  uint32_t _nextSpare = 0;
  uint32_t _step = 0;
  uint32_t _site = 0;
};

/// Emits the instruction of the catalog that does the most steps from `first` on, and says how many; 0 when there is
/// none. `first` needn't be the routine's own, and is then taken alone.
size_t Select(Assembler& assembler, const Step& first, bool isAlone);

// The steps that aren't trees. Each stands beside the handlers that read what it writes.
void AssembleCall(Assembler& assembler, const Step& step);
/// One instruction for both, if the first is the check for null before the second.
bool AssembleCheckedCall(Assembler& assembler, const Step& check, const Step& call);
void AssembleObjectStep(Assembler& assembler, const Step& step);
void AssembleRankedElement(Assembler& assembler, const Step& step);
void AssembleInitialize(Assembler& assembler, const Step& step);
void AssembleExceptionStep(Assembler& assembler, const Step& step);

bool IsInvoke(const Method& method);  ///< Whether it is a delegate's `Invoke`.

}  // namespace Engine::Hot::Threaded
