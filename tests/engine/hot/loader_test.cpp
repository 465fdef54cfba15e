/*
 * Checks how a Loader turns an assembly's definitions into classes, and which definitions it
 * refuses. Valid C# is compiled once; each Forgery reads it into a domain of its own, and a test
 * may then change the definitions in place to get metadata that a compiler wouldn't write. Such a
 * change comes before the class is first asked for, because the loader builds the class from the
 * definition. Failures are compared by a part of their message, so that a type refused for the
 * wrong reason still fails the test.
 */
#include "engine/hot/types/loader.h"

#include <deque>

#include <gmock/gmock.h>

#include "engine/hot/domain.h"
#include "engine/hot/natives/natives.h"
#include "support/csharp.h"

namespace Engine::Hot {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Tests refer to fields by their index here, so their order matters: in Inner, b is 1 and shared
// is 3. Offsets and sizes expected below follow from these declarations too.
constexpr std::string_view kSource = R"(
  using System;
  using System.Runtime.InteropServices;

  public class Base { public byte a; public string b; public virtual void Take(long x) {} }
  public class Derived : Base { public short c; public Inner d; public sealed override void Take(long x) {} }
  public class Last : Derived { public virtual void Other(long x) {} }
  public struct Inner { public byte a; public object b; public int? c; public static Inner shared; }
  public struct Outer { public Inner inner; public char last; }
  public enum Small : byte {}
  public delegate void Handler();
  public interface IFirst {}
  public interface ISecond : IFirst {}
  public interface ICell<T> { T Get(); void Set(T value); }
  public interface IMaker<T> { ICell<T> Make(); }
  public interface ITaker { void Take(string x); }
  public class Taker : ITaker { void ITaker.Take(string x) {} public virtual void Take(long x) {} }
  public class Implicit : ITaker { public void Take(string x) {} }
  public class Wrapper<T> : Base { public T value; }
  public abstract class Abstract { public abstract void Missing(); }
  public class Outside { [DllImport("c")] public static extern void Exit(); }
  [StructLayout(LayoutKind.Explicit)] public struct Union { [FieldOffset(0)] public long a; [FieldOffset(0)] public long b; }
  [StructLayout(LayoutKind.Sequential, Size = 20)] public struct Padded { public int a; }
)";

/// An assembly as a compiler writes it, whose definitions a test then bends into what none would write.
struct Forgery {
  // The compiled bytes are shared, but the image is read anew, so what one test bends doesn't
  // reach the next.
  Forgery() {
    static const std::string assembly = CompileSource(kSource);
    loader.SetGuest(Cil::Image::Read(assembly));
  }

  // Definitions are handed out as const. Casting that away is valid only because the objects
  // themselves weren't created const.
  template <class T>
  static T& Bend(const T& definition) {
    return const_cast<T&>(definition);
  }
  Cil::TypeDef& Type(std::string_view name) { return Bend(*loader.Guest()->Find(name)); }
  Cil::FieldDef& Field(std::string_view type, size_t index) { return Bend(Type(type).fields[index]); }
  // Takes the first method of that name, which must exist. For Taker and Take this is the public
  // one with a long, as the explicit one carries its interface's name as well.
  Cil::MethodDef& Method(std::string_view type, std::string_view name) {
    return Bend(*std::ranges::find(Type(type).methods, name, &Cil::MethodDef::name));
  }
  // Looks for the definition in the guest's image only, so a library type such as System.String is
  // known just by its name. Arguments stay empty, which makes Wrapper`1 an open type here.
  const Cil::Type* Named(std::string_view name, bool isValueType = false) {
    return &spelled.emplace_back(
        Cil::Type{.name = name, .definition = loader.Guest()->Find(name), .arguments = {}, .isValueType = isValueType});
  }
  void MakeCovariant(std::string_view type) {
    Bend(Type(type).typeParameters[0]).variance = Cil::TypeParameter::Variance::Out;
  }

  /// As the first call of each of its interfaces' methods does.
  void Use(std::string_view name) {
    // An open generic type can't be prepared as it is, so it is closed over one library class
    // first. Asking for each implementation matters because some faults show up only there, not in
    // Prepare.
    Class* type = loader.Find(name);
    if (type->form == Class::Form::Open) type = &loader.Instance(*type, {&loader.Known().valueType});
    type->Prepare();
    for (Class* implemented : type->Interfaces()) {
      for (const Cil::MethodDef& method : implemented->definition->methods)
        type->Implementation(implemented->MethodOf(method));
    }
  }

  // A deque, because Named hands out pointers and growth at the end doesn't move the elements. It
  // comes before the domain and so is destroyed after it, when no class can refer to a spelled
  // type any more.
  std::deque<Cil::Type> spelled;
  Domain domain;
  Entered entered{domain.Inside()};
  Loader& loader = *domain.Inside().loader;
};

// Returns "none" on success, which the controls below compare with. Only an Exception is turned
// into text; anything else escapes and fails the test.
std::string FailureOf(const std::function<void()>& work) {
  try {
    work();
    return "none";
  } catch (const Exception& error) {
    return error.Message().String();
  }
}

std::vector<uint32_t> OffsetsOf(Class& type) {
  std::vector<uint32_t> offsets;
  for (const Field& field : type.Fields()) offsets.push_back(field.offset);
  return offsets;
}

// In Inner the reference b is aligned to 8 and c follows at 16; shared is static and has its own
// count from 0. Inner takes 24 bytes, so Outer's char ends at 26 and alignment rounds that up to
// 32. Derived holds an Inner at 32, whose b is therefore a reference at 32 + 8 = 40, beside the
// inherited one at 16. Padded keeps its declared 20 bytes although its int needs 4.
TEST(Loader, LaysFieldsOutAsCppDoes) {
  Forgery guest;
  Class &inner = *guest.loader.Find("Inner"), &derived = *guest.loader.Find("Derived");
  EXPECT_THAT(OffsetsOf(inner), ElementsAre(0, 8, 16, 0));
  EXPECT_EQ(guest.loader.Find("Outer")->GetLayout().size, 32);
  EXPECT_THAT(OffsetsOf(derived), ElementsAre(24, 32));
  EXPECT_THAT(derived.layout.objectReferences, ElementsAre(16, 40));
  EXPECT_EQ(guest.loader.Find("Padded")->GetLayout().size, 20);
  EXPECT_EQ(guest.loader.Find("Union")->GetLayout().size, 8);
}

TEST(Loader, RefusesTypesThatWouldBreakMemory) {
  struct Case {
    std::string_view type, reason;
    std::function<void(Forgery&)> bend;
  };
  // These two return the change instead of making it, since each case is applied to a Forgery that
  // doesn't exist yet.
  auto base = [](std::string_view type, std::string_view name) {
    return [=](Forgery& guest) { guest.Type(type).base = guest.Named(name); };
  };
  auto field = [](std::string_view type, std::string_view name) {
    return [=](Forgery& guest) { guest.Field(type, 0).type = guest.Named(name); };
  };
  // Each row names the type to use, a part of the expected message and the change. Some changes
  // close a circle: Last already derives from Base through Derived, and Outer already contains
  // Inner. Others reach for the edge of 32 bits: a long at 0xFFFFFFF8 would end at exactly 2^32.
  // Offset 16 in Derived would put its short over the reference b of Base. ICell can't be
  // covariant because Set takes a T, nor IMaker because it returns an ICell, which is invariant.
  const Case cases[] = {
      {"Base", "depends on itself", base("Base", "Last")},
      {"Base", "can't derive", base("Base", "System.String")},
      {"Base", "can't derive", base("Base", "System.Array")},
      {"Base", "can't derive", base("Base", "System.Delegate")},
      {"Base", "can't derive", base("Base", "System.Type")},
      {"Base", "can't derive", base("Base", "Inner")},
      {"Base", "can't derive", base("Base", "IFirst")},
      {"Base", "can't have the field", base("Base", "System.MulticastDelegate")},
      {"Base", "without one integer", base("Base", "System.Enum")},
      {"Last", "doesn't implement Abstract.Missing", base("Last", "Abstract")},
      {"Wrapper`1", "can't derive",
       [](Forgery& guest) { guest.Type("Wrapper`1").base = guest.Field("Wrapper`1", 0).type; }},
      {"Outer", "depends on itself", field("Inner", "Outer")},
      {"Base", "can't be that of a field", field("Base", "System.Void")},
      {"Base", "can't be that of a field", field("Base", "Wrapper`1")},
      {"Base", "nor in the host. Base derives from it.", base("Base", "Lost")},
      {"Base", "nor in the host. Base needs it for the field a.",
       [](Forgery& guest) { guest.Field("Base", 0).type = guest.Named("System.RuntimeType", true); }},
      {"Small", "without one integer", field("Small", "System.Object")},
      {"Union", "explicit layout", field("Union", "System.Object")},
      {"Union", "explicit layout", field("Union", "System.RuntimeTypeHandle")},
      {"Union", "too large", [](Forgery& guest) { guest.Field("Union", 0).offset = 0xFFFFFFF8; }},
      {"Padded", "too large", [](Forgery& guest) { guest.Type("Padded").size = 0xFFFFFFFF; }},
      {"Derived", "explicit layout", [](Forgery& guest) { guest.Field("Derived", 0).offset = 16; }},
      {"IFirst", "depends on itself",
       [](Forgery& guest) { guest.Type("IFirst").interfaces = guest.Type("ISecond").interfaces; }},
      {"ICell`1", "wrong way round", [](Forgery& guest) { guest.MakeCovariant("ICell`1"); }},
      {"IMaker`1", "wrong way round", [](Forgery& guest) { guest.MakeCovariant("IMaker`1"); }},
      {"Wrapper`1", "can't have variant", [](Forgery& guest) { guest.MakeCovariant("Wrapper`1"); }},
      {"Handler", "other members", [](Forgery& guest) { guest.Method("Handler", "EndInvoke").name = "Invoke"; }},
      {"Taker", "can't let Take stand",
       [](Forgery& guest) { Forgery::Bend(guest.Type("Taker").overrides[0]).body = &guest.Method("Taker", "Take"); }},
      {"Implicit", "doesn't implement",
       [](Forgery& guest) { guest.Method("Implicit", "Take").signature = guest.Method("Base", "Take").signature; }},
  };
  for (const Case& one : cases) {
    // The control: without the change the same type must load, so the failure below comes from the
    // change alone.
    EXPECT_EQ(FailureOf([&] { Forgery().Use(one.type); }), "none") << one.type;
    Forgery guest;
    one.bend(guest);
    // A failure leaves nothing behind that would let a second try through.
    for (int tries = 0; tries < 2; ++tries)
      EXPECT_THAT(FailureOf([&] { guest.Use(one.type); }), HasSubstr(one.reason)) << one.type;
  }
}

TEST(Loader, FailsOnlyTheStaticFieldWhoseTypeIsMissing) {
  Forgery guest;
  // A missing type of a static field must not spoil the class: b, made static beside it, and the
  // statics as a whole stay usable, and only asking for shared fails.
  guest.Field("Inner", 3).type = guest.Named("Lost", true);
  guest.Field("Inner", 1).isStatic = true;
  Class& inner = *guest.loader.Find("Inner");
  EXPECT_EQ(inner.FindField("b")->type, &guest.loader.Known().object);
  EXPECT_NE(inner.Statics(), nullptr);
  EXPECT_THAT(FailureOf([&] { inner.FindField("shared"); }), HasSubstr("Inner needs it for the field shared"));
}

TEST(Loader, OverridesNeitherWhatIsSealedNorByANameAlone) {
  Forgery guest;
  Cil::MethodDef& other = guest.Method("Last", "Other");
  other.name = "Take";
  // Without a new slot, Last's method would override the Take it inherits, but Derived has sealed
  // that one. The call through Base must still end in Derived.
  other.isNewSlot = false;
  Method& take = *guest.loader.Find("Base")->FindMethod("Take", 1);
  EXPECT_EQ(guest.loader.Find("Last")->Implementation(take)->owner->fullName, "Derived");

  Forgery impostor;
  // Has the name of the library's long but the definition of a guest's struct. If signatures were
  // compared by name alone, Derived's Take would replace Base's and read a long as an Outer.
  Cil::Type ownLong{.name = "System.Int64", .definition = &impostor.Type("Outer"), .arguments = {}};
  const Cil::Type* parameters[] = {&ownLong};
  impostor.Method("Derived", "Take").signature.parameters = parameters;
  Method& real = *impostor.loader.Find("Base")->FindMethod("Take", 1);
  EXPECT_EQ(impostor.loader.Find("Derived")->Implementation(real), &real);
}

TEST(Loader, KeepsTheLibrarysOwnFromGuests) {
  Forgery guest;
  const Cil::FieldRef target{guest.Named("System.Action"), "_target", guest.Named("System.Object")};
  const Cil::MethodRef text{
      .owner = guest.Named("System.Type"),
      .name = "get_Text",
      .signature = {.hasThis = true, .result = guest.Named("System.String"), .parameters = {}},
      .arguments = {}};
  // The same references are resolved for both origins, which shows that they are well formed and
  // that only the asker makes the difference. The offset is sizeof(Object) as _target is the first
  // field after the header.
  EXPECT_EQ(guest.loader.Resolve(target, {Origin::Library}).offset, sizeof(Object));
  EXPECT_EQ(guest.loader.Resolve(text, {Origin::Library}).FullName(), "System.Type.get_Text()");
  EXPECT_THROW(guest.loader.Resolve(target, {Origin::Guest}), MissingFieldException);
  EXPECT_THROW(guest.loader.Resolve(text, {Origin::Guest}), MissingMethodException);

  // Reflection gives away such types, for instance as the class of an object.
  const Cil::Type* parameter = guest.Field("Wrapper`1", 0).type;
  // Stands for T when the references below are resolved, so a guest would reach a hidden type
  // without ever naming it.
  Class* const hidden[] = {&guest.loader.Library("System.Reflection.Declaration")};
  const Cil::FieldRef pointer{parameter, "Member", guest.Named("System.Int64")};
  const Cil::MethodRef reader{
      .owner = parameter,
      .name = "ValueOf",
      .signature = {.result = guest.Named("System.Object"), .parameters = {&pointer.type, 1}},
      .arguments = {}};
  EXPECT_NO_THROW(guest.loader.Resolve(pointer, {Origin::Library, hidden}));
  EXPECT_NO_THROW(guest.loader.Resolve(reader, {Origin::Library, hidden}));
  EXPECT_THROW(guest.loader.Resolve(pointer, {Origin::Guest, hidden}), TypeLoadException);
  EXPECT_THROW(guest.loader.Resolve(reader, {Origin::Guest, hidden}), TypeLoadException);
  // Wrapper now derives from its own type argument. The definition alone doesn't show the hidden
  // base; it appears only once the instance is made, so the check must be made there.
  guest.Type("Wrapper`1").base = parameter;
  Class& heir = guest.loader.Instance(*guest.loader.Find("Wrapper`1"), {&guest.loader.Library("System.Linq.Ranking")});
  EXPECT_THAT(FailureOf([&] { heir.Prepare(); }), HasSubstr("which isn't public"));

  // A guest's type that takes a library name must not get the library's native method: binding has
  // to go by the origin, not by the name.
  guest.Type("Outside").fullName = "System.GC";
  guest.Method("Outside", "Exit").name = "CollectAll";
  Method& outside = *guest.loader.Of(guest.Type("Outside"), Origin::Guest).FindMethod("CollectAll", 0);
  EXPECT_THROW(BindNative(guest.domain.Inside(), outside), MissingMethodException);
}

}  // namespace
}  // namespace Engine::Hot
