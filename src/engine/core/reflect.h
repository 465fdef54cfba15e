#pragma once

/// Marks that `tools/typegen` reads. They cost nothing in the program.
///
///     struct SubAppEntry {
///       REFLECT()
///       Text name;                        // a public field
///       PROPERTY int Version = 1;         // plain data that the outside sees as a read-write property
///       MARK(LMJsonIgnore) int scratch = 0;
///     };
///     class Clock {
///       REFLECT(CorlaExecutionOrder(-5))  // marks of the class itself
///      public:
///       PROPERTY float Speed() const;     // with SetSpeed(float): a read-write property; alone: a read-only one
///       void SetSpeed(float speed);
///     };
///
/// `REFLECT()` stands in every class, struct or interface that the type table shall know: whatever JSON maps,
/// the container builds, scenes hold, or hot code calls. `REFLECT(struct)` makes it a value type: boxed by copy.
/// `REFLECT(name("System.Exception"))` gives it another name outside. Enumerations of a library's headers are
/// always known. All members are taken, private ones too, except those under `HIDDEN`.
#ifdef NIMBRA_TYPEGEN
#define REFLECT(...) [[clang::annotate("reflect:" #__VA_ARGS__)]] void ReflectMark();
#define PROPERTY [[clang::annotate("property")]]
#define HIDDEN [[clang::annotate("hidden")]]
#define MARK(...) [[clang::annotate("mark:" #__VA_ARGS__)]]
#else
#define REFLECT(...)   \
  template <class>     \
  friend struct ::Engine::Members;
#define PROPERTY
#define HIDDEN
#define MARK(...)
#endif

namespace Engine {

struct TypeInfo;

/// The type table's entry of a marked type. Generated code defines it; a type that is used in the table without its
/// mark is a link error that names it.
template <class T>
struct Described {
  using Type = T;
  static const TypeInfo info;
};

/// Generated code reaches a marked type's private members from here.
template <class T>
struct Members;

}  // namespace Engine
