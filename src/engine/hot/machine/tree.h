#pragma once

#include <array>
#include <initializer_list>

#include "engine/hot/machine/assembler.h"

namespace Engine::Hot::Threaded {

/// An instruction that the selector would like to have, or a part of one: what the templates are to the catalog.
///
/// Some nodes can be spelled in a second way: a register whose value an accumulator has, too, and two operands that may
/// change places. Each of those has a bit, and a set of bits is one spelling of the whole tree.
struct Tree {
  Tree() = default;
  Tree(Shape what, std::initializer_list<const Tree*> given = {});

  template <class T>
  Tree& operator<<(T operand) {
    Write(operands.data() + size, operand);
    size += sizeof operand;
    return *this;
  }

  std::optional<uint8_t> BestSpelling() const;  ///< The best of the spellings that the catalog has.
  Shape Spell(uint8_t spelling) const;
  void PutOperands(Assembler& assembler, uint8_t spelling) const;
  bool IsLike(const Tree& other) const;

  Shape head;
  Shape otherHead;  ///< The second spelling: the accumulator, which is the first choice, or the operands swapped.
  uint8_t bit;
  uint8_t bits;  ///< The alternatives of this node and of all nodes below it.
  uint8_t count;
  uint8_t size;
  std::array<const Tree*, 3> parts;
  std::array<std::byte, 20> operands;

 private:
  bool IsOther(uint8_t spelling) const { return bit && (count == 0) != bool(spelling & bit); }
  const Tree& Part(size_t index, bool isOther) const { return *parts[isOther ? count - 1 - index : index]; }
};

}  // namespace Engine::Hot::Threaded
