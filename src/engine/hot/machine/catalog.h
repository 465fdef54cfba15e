#pragma once

#include <span>

#include "engine/hot/machine/cpu.h"
#include "engine/hot/translator/routine.h"

/// Most instructions are small trees, put together from templates:
///
///     Assign<Binary<Operation<Op::Add, double>, Accumulator<double>, Field<double>>>      // x = (last result) + a.b
///
/// Each tree has a number for its shape. The catalog lists those that are worth a handler, as products of lists; the
/// selector spells runs of steps in the same way and takes the longest that is listed. So a new fused instruction is
/// one more entry in a list. The operands of a node follow those of its parts.
namespace Engine::Hot::Threaded {

/// The nodes that no `Op` names.
// clang-format off
enum class Tag : uint8_t {
  Register = 128, Accumulator, Constant, Keep, Assign, Update, Then, ByConstant,
  Element, Strided, Grid, Fitting, Exactly, Overwritten, Result, Copy,
};
// clang-format on

using Shape = uint64_t;

/// What a node is, without its parts.
template <class Name>
constexpr Shape Head(Name name, Kind kind = Kind::Void, uint64_t detail = 0) {
  return static_cast<Shape>(name) | static_cast<Shape>(kind) << 8 | detail << 16;
}

constexpr Shape With(Shape shape, Shape part) {
  const Shape mixed = (std::rotl(shape * 0x9e3779b97f4a7c15, 29) ^ part) * 0xbf58476d1ce4e5b9;
  return mixed ^ mixed >> 32;
}

template <class... Parts>
constexpr Shape ShapeOf(Shape head) {
  ((head = With(head, Parts::kShape)), ...);
  return head;
}

template <class T>
constexpr Kind kKindOf = [] {
  if constexpr (std::is_pointer_v<T>) return Kind::Object;
  else if constexpr (std::is_floating_point_v<T>) return sizeof(T) == 4 ? Kind::Float : Kind::Double;
  else return Kind(int(Kind::Int8) + 2 * std::countr_zero(sizeof(T)) + std::is_unsigned_v<T>);
}();

/// Values have four types, `uint32_t`, `Word`, `float` and `double`; a sign is the business of operations.
template <class T>
using Held = std::conditional_t<std::is_floating_point_v<T>, T, std::conditional_t<sizeof(T) == 8, Word, uint32_t>>;

constexpr Kind HeldKind(Kind kind) {
  if (kind == Kind::Float || kind == Kind::Double || kind == Kind::Struct || kind == Kind::Void) return kind;
  return kind <= Kind::UInt32 ? Kind::UInt32 : Kind::UInt64;
}

constexpr uint32_t SizeOf(Kind kind) {
  if (kind >= Kind::Int8 && kind <= Kind::UInt64) return 1 << (int(kind) - int(Kind::Int8)) / 2;
  return kind == Kind::Float ? 4 : 8;
}

template <class... T>
struct List {};

template <class... A, class... B>
constexpr List<A..., B...> operator+(List<A...>, List<B...>) {
  return {};
}

template <template <class...> class Node, class Chosen, class... Lists>
struct Combinations;
template <template <class...> class Node, class... Chosen>
struct Combinations<Node, List<Chosen...>> {
  using All = List<Node<Chosen...>>;
};
template <template <class...> class Node, class... Chosen, class... Next, class... Lists>
struct Combinations<Node, List<Chosen...>, List<Next...>, Lists...> {
  using All = decltype((typename Combinations<Node, List<Chosen..., Next>, Lists...>::All() + ...));
};

/// `Node<A, B>` for every `A` of the first list and every `B` of the second, and so on.
template <template <class...> class Node, class... Lists>
constexpr auto Each(Lists...) {
  return typename Combinations<Node, List<>, Lists...>::All();
}

/// Adds instructions as the program loads.
class Catalog {
 public:
  template <class... Lists>
  explicit Catalog(Lists... lists) {
    (Add(lists), ...);
  }
  static Entry Find(Shape shape);  ///< Null when it isn't listed.

 private:
  struct Listed {
    Shape shape;
    Entry handler;
  };
  template <class... I>
  static void Add(List<I...>) {
    static constexpr Listed kAll[] = {{I::kShape, &Handle<I>}...};
    Add(kAll);
  }
  static void Add(std::span<const Listed> instructions);
};

}  // namespace Engine::Hot::Threaded
