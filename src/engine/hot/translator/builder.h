#pragma once

#include "engine/hot/heap/object.h"
#include "engine/hot/translator/entry.h"
#include "engine/hot/translator/outline.h"
#include "engine/hot/types/loader.h"

namespace Engine::Hot::Translation {

/// Adds steps that work on entries of the evaluation stack to the end of a block. It refuses steps that would confuse
/// types.
class Builder {
 public:
  explicit Builder(Runtime& given);

  Runtime& runtime;
  Loader& loader;
  const KnownClasses& known;
  Graph graph;

  uint32_t block = kNone;  ///< Where steps go; `kNone` where control doesn't get.
  uint32_t guard = kNone;  ///< The guard of new blocks.
  uint32_t site = 0;       ///< The site of new steps.

  uint32_t NewBlock();
  /// Adds a step. After one that ends its block, `block` is `kNone`.
  void Emit(Step step);
  /// Adds a step with a new temporary for its result. When the result is known already, it returns that constant and
  /// adds no step.
  Entry Compute(Step step, Class& type);
  void EmitMove(uint32_t to, Class& type, const Entry& value);  ///< As registers have it.
  void EmitZero(uint32_t to, uint32_t size) { Emit({.op = Op::Zero, .result = to, .offset = size}); }

  static Entry Constant(Class& type, uint64_t bits) { return {&type, Operand::Constant(bits)}; }
  static Entry Constant(Object& object);  ///< For an object that the heap keeps for good.
  Entry Zeroed(Class& type);
  Entry AddressOfCopy(const Entry& value, Class& type);
  Operand Use(const Entry& entry);

  /// Converts an entry to a `type`, but leaves the upper bits of a narrow integer as they are. A reference that may be
  /// of another class gets a cast.
  Entry Coerce(Entry entry, Class& type);
  Entry Fit(const Entry& entry, Class& type);  ///< Converts an entry like `Coerce`, and also sets those upper bits.
  Entry Convert(const Entry& number, Kind from, Class& to, bool isChecked = false);
  Entry Cast(Entry reference, Class& type, bool isChecked);
  Entry Box(const Entry& value, Class& type);
  void CheckNull(Entry& reference);

  // A `type` that the caller knows to be at `offset` from an object or a pointer.
  Entry Load(const Entry& base, uint32_t offset, Class& type, bool isVolatile = false);
  void Store(const Entry& base, uint32_t offset, Class& type, const Entry& value);
  void Clear(const Entry& pointer, Class& type);
  Entry AddressOf(const Entry& base, uint32_t offset, Class& type);
  Operand ForMemory(const Entry& value, Class& type);

 private:
  Step Access(Op op, const Entry& base, uint32_t offset, Class& type);
};

}  // namespace Engine::Hot::Translation
