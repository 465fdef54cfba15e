/*
 * Picks a spelling of an instruction tree by trying sets of alternative bits, gathered from the
 * parts as the tree is built, against the catalog; whoever then writes the operands has to pass
 * the same set, or they won't match the shape.
 */
#include "engine/hot/machine/tree.h"

#include <algorithm>

namespace Engine::Hot::Threaded {

Tree::Tree(Shape what, std::initializer_list<const Tree*> given)
    : head(what), otherHead(what), bit(0), bits(0), count(0), size(0) {
  for (const Tree* part : given) {
    parts[count++] = part;
    bits |= part->bits;
  }
}

std::optional<uint8_t> Tree::BestSpelling() const {
  uint8_t spelling = 0;
  do {
    if (Catalog::Find(Spell(spelling))) return spelling;
    // Steps through the subsets of `bits` alone: with 0b101 it goes 0, 1, 4, 5 and back to 0,
    // which ends the loop.
    spelling = (spelling - bits) & bits;
  } while (spelling);
  return std::nullopt;
}

bool Tree::IsLike(const Tree& other) const {
  return head == other.head &&
         std::ranges::equal(std::span(operands).first(size), std::span(other.operands).first(other.size)) &&
         std::ranges::equal(std::span(parts).first(count), std::span(other.parts).first(other.count),
                            [](const Tree* a, const Tree* b) { return a->IsLike(*b); });
}

Shape Tree::Spell(uint8_t spelling) const {
  const bool isOther = IsOther(spelling);
  Shape shape = isOther ? otherHead : head;
  for (size_t i = 0; i < count; ++i) shape = With(shape, Part(i, isOther).Spell(spelling));
  return shape;
}

void Tree::PutOperands(Assembler& assembler, uint8_t spelling) const {
  const bool isOther = IsOther(spelling);
  for (size_t i = 0; i < count; ++i) Part(i, isOther).PutOperands(assembler, spelling);
  // In its second spelling a node adds no bytes of its own, only those of its parts.
  if (!isOther) assembler.PutBytes(operands.data(), size);
}

}  // namespace Engine::Hot::Threaded
