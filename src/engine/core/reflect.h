#pragma once

/// How to mark a header, so that JSON, the container, scenes, look-ups by name and C# know its classes. Nobody lists
/// members a second time: `tools/typegen` reads them from here. The marks cost nothing in the program.
///
///     struct SubAppEntry {
///       REFLECT()
///       Text name;                          // a public field
///       PROPERTY int Version = 1;           // plain data that the outside sees as a read-write property
///       MARK(Unsaved) int scratch = 0;      // a mark; tools/typegen/marks.py lists them all
///     };
///     class Clock : public Object {
///       REFLECT(MainThread)                 // and one of the class itself
///      public:
///       PROPERTY float Speed() const;       // with SetSpeed(float): a read-write property; alone: a read-only one
///       void SetSpeed(float speed);
///       Event<int> ticked;                  // `event Action<int>` in C#
///       HIDDEN void Advance();              // neither JSON, scenes nor C# know it
///     };
///
/// `REFLECT()` comes first in the class. In its parentheses, in any order, stand marks and
/// - `struct`: a value type, copied wherever C# copies one. Everything else is shared by reference.
/// - `interface` or `class`, where the rule guesses wrong: a class named `IName` without data is an interface.
/// - `name("System.Exception")`: what the outside calls it. Otherwise it is "Namespace.Outer+Inner".
///
/// What is taken
/// - All members, unless `HIDDEN`. A public one that C# can't have stops the build, and the error names it. Private ones
///   are for reflection; those that the table can't hold are left out. An override is a property, or hidden, when its
///   base is.
/// - What a class has from a template above it, as if it were its own.
/// - Events: an `Event` that is a field or given by a `PROPERTY`. An interface that C# implements has a `PROPERTY` pair
///   instead: `AddDone(listener)` and `RemoveDone(listener)`.
/// - Enumerations, without any mark. `enum class MARK(Flags) Access` prints as "Read, Write".
/// - Marked base classes; unmarked ones in between are looked through. At most one may be no interface.
/// - Constructors, inherited ones too. A plain struct gets one over all its fields.
/// - Constants: `static constexpr int kMost = 5` is a `const` in C#, and so are texts.
/// - Operators of structs, conversions, and `operator[]`. C# has both of a pair where C++ has one. They may also stand
///   outside the class.
/// - `Find<T>()` for C#, where a `Find(const TypeInfo&)` stands beside the template.
/// - The functions of a `namespace STATIC_CLASS Time`, as a static class.
///
/// `tools/typegen/marks.py` tells what each mark does, and who reads it. Any other stops the build. An override has the
/// marks of what it overrides.
///
/// How types look from C#
/// - `Text`, `std::string_view`: string. `Value`: object. `const TypeInfo&`: Type. `Task<T>`, `Delegate`: their namesakes.
/// - `Array`: T[]. It is one array on both sides.
/// - `std::vector`, `Dictionary`: List, Dictionary. In a `shared_ptr`, or in a `Value` that the host keeps, both sides see
///   one container; as a parameter or result it is copied. So C# may pass any `IEnumerable<T>` for a `std::vector`. A
///   parameter with the default `= {}` may also be null, which stands for an empty one.
/// - A class: `std::shared_ptr<T>`, or `Ref<T>` for engine objects. `T&` takes one that can't be none. A result `T&` is
///   lent, so its owner must outlive the users.
/// - `int&`, `std::shared_ptr<T>&`: ref int, ref T. `MARK(Out) int& count`: out int; it is 0 when the call begins.
/// - `std::optional<int>`: `int?`.
///
/// Any object that C# passes may be null; a destroyed one arrives as null. Using an empty `shared_ptr`, `Ref`, `Array` or
/// `Delegate` throws `NullReferenceException`, so check only where null has a meaning, and where you take a plain pointer.
///
/// What only C# can say stands in C#, in a file beside the header with its name: `res.cs` beside `res.h`. It can use all
/// that C# authors can, and it belongs to the library like the header does. There go generic classes, extensions of
/// `List<T>`, and further members of the header's own classes:
///
///     partial class Res {
///       public static Loading<T> Load<T>(string key) => new Loading<T>(Load(typeof(T), key));
///     }
///
/// Such members may be anything but fields of an instance. An interface may get generic ones above it, whose members are
/// those that it has already: `partial interface ITextResponse : IResponse<string> {}`.
///
/// Where C# is to replace a member of the header, hide that one. If games call it already, mark it `Former` instead: they
/// go on doing so, and only the C# beside the header sees it, as `FormerLoad`.
///
/// The folder's CMakeLists.txt says `TYPES`. The names then compile into hot code from <build>/gen/<target>/*.cs.
#ifdef NIMBRA_TYPEGEN
#define REFLECT(...) [[clang::annotate("reflect:" #__VA_ARGS__)]] void ReflectMark();
#define PROPERTY [[clang::annotate("property")]]
#define HIDDEN [[clang::annotate("hidden")]]
#define MARK(...) [[clang::annotate("mark:" #__VA_ARGS__)]]
#define STATIC_CLASS [[clang::annotate("static class")]]
#else
#define REFLECT(...)                \
  using ReflectMark = void;         \
  template <class>                  \
  friend struct ::Engine::IsMarked; \
  template <class>                  \
  friend struct ::Engine::Members;
#define PROPERTY
#define HIDDEN
#define MARK(...)
#define STATIC_CLASS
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

/// Whether `REFLECT()` stands in a class or one above it.
template <class T>
struct IsMarked {
  static constexpr bool value = requires { typename T::ReflectMark; };
};

/// Generated code reaches a marked type's private members from here.
template <class T>
struct Members;

}  // namespace Engine
