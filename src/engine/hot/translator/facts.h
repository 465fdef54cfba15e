#pragma once

#include <algorithm>

#include "engine/hot/translator/graph.h"

namespace Engine::Hot::Translation {

/// "`result` holds what this step would give", for as long as none of the ranges and no memory that it read is written.
/// The fact of a `JumpIf` is that it would jump, and that of an `Initialize` that it has been done.
struct Fact {
  Op op;
  Kind kind, from;
  Cil::Relation relation;
  bool isChecked, isUnordered;
  bool isArray;  ///< The result.
  uint32_t offset;
  Class* type;  ///< Where it makes a difference.
  Operand a, b;
  Range result, readsA, readsB;

  static Fact Of(const Step& step);

  bool IsOfSameStep(const Fact& other) const {
    return op == other.op && a == other.a && offset == other.offset && kind == other.kind && b == other.b &&
           from == other.from && relation == other.relation && isChecked == other.isChecked &&
           isUnordered == other.isUnordered && type == other.type;
  }
  bool operator==(const Fact& other) const { return result == other.result && IsOfSameStep(other); }
  bool Reads(Range range) const { return readsA.Overlaps(range) || readsB.Overlaps(range); }
  bool ReadsMemory() const { return op == Op::Load || op == Op::LoadElement; }
};

/// Whether the store may write what the load reads. The `from` of both tells an object from a pointer.
bool MayChange(const Fact& store, const Fact& load);

/// What is sure to hold at one place in a routine. Old facts make room for new ones.
class Knowledge {
 public:
  explicit Knowledge(const Graph& graph) : _graph(&graph) {}

  size_t Size() const { return _facts.size() + _nonNull.size(); }
  /// The latest fact that passes the test, or null.
  template <class Test>
  const Fact* Find(const Test& test) const {
    const auto found = std::find_if(_facts.rbegin(), _facts.rend(), test);
    return found == _facts.rend() ? nullptr : &*found;
  }
  const Fact* FindSame(const Step& step) const;
  bool IsNonNull(const Operand& operand) const;

  void Add(const Fact& fact);
  void NoteNonNull(const Operand& operand);
  void Learn(const Step& step);   ///< That has just run.
  void Assume(const Step& jump);  ///< A `JumpIf` that has jumped.
  /// What a step may spoil that runs at any later time, when its registers may hold other things.
  void Beware(const Step& step);
  template <class Test>
  void ForgetIf(const Test& test) {
    std::erase_if(_facts, test);
  }
  void KeepOnly(const Knowledge& other);

 private:
  bool IsEscaped(Range range) const { return range.size && _graph->LocalAt(range.offset).isEscaped; }
  void Forget(const Step& step, bool hasSameRegisters);
  void Forget(Range written);
  void ForgetEscaped();

  const Graph* _graph;
  std::vector<Fact> _facts;
  std::vector<uint32_t> _nonNull;  ///< Registers.
};

/// Whether a fact can stand for the step.
bool IsRepeatable(const Step& step);

}  // namespace Engine::Hot::Translation
