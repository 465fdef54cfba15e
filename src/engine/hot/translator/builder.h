#pragma once

#include "engine/hot/heap/object.h"
#include "engine/hot/translator/entry.h"
#include "engine/hot/translator/outline.h"
#include "engine/hot/types/loader.h"

namespace Engine::Hot::Translation {

/// Writes steps for entries of the stack at the end of a block. It refuses what would mix types up.
class Builder {
 public:
  explicit Builder(Runtime& given);

  Runtime& runtime;
  Loader& loader;
  const KnownClasses& known;
  Graph graph;

  uint32_t block = kNone;  ///< Where steps go; `kNone` where control doesn't get.
  uint32_t guard = kNone;  ///< Of new blocks.
  uint32_t site = 0;       ///< Of new steps.

  uint32_t NewBlock();
  /// A step that ends its block leaves none to write to.
  void Emit(Step step);
  /// With a new temporary for the result, or the constant in its place.
  Entry Compute(Step step, Class& type);
  void EmitMove(uint32_t to, Class& type, const Entry& value);  ///< As registers have it.
  void EmitZero(uint32_t to, uint32_t size) { Emit({.op = Op::Zero, .result = to, .offset = size}); }

  static Entry Constant(Class& type, uint64_t bits) { return {&type, Operand::Constant(bits)}; }
  static Entry Constant(Object& object);  ///< That the heap keeps for good.
  Entry Zeroed(Class& type);
  Entry AddressOfCopy(const Entry& value, Class& type);
  Operand Use(const Entry& entry);

  /// As a `type`, but for the upper bits of a narrow integer. A reference that may not be one gets a cast.
  Entry Coerce(Entry entry, Class& type);
  Entry Fit(const Entry& entry, Class& type);  ///< Without that exception.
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
