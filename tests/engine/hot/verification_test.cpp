/*
 * Checks that the translator refuses broken instructions, or guards them with a check at run time
 * where it can't decide beforehand. A `Case` pairs a C# method with an edit and the error expected
 * of it. `Edited` compiles a list of cases into one assembly and applies each edit when the method
 * is decoded, so the rest of the engine sees the changed body as if it had been loaded that way.
 * `ExpectOutcomes` then takes the cases one by one, and each test says what to do with the method:
 * translate it, or run it as well.
 */
#include <algorithm>
#include <functional>

#include <gtest/gtest.h>

#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "engine/hot/translator/routine.h"
#include "support/csharp.h"

/// Code that no compiler writes: sound methods, each with one instruction changed.
namespace Engine::Hot {
namespace {

using Cil::Body;
using Cil::Instruction;
using enum Cil::Opcode;
using Edit = std::function<void(Body&)>;

// Throws if the opcode is missing, instead of leaving the body as it was: a case whose edit finds
// nothing to change would test nothing.
Instruction& First(Body& body, Cil::Opcode opcode) {
  const auto found = std::ranges::find(body.instructions, opcode, &Instruction::opcode);
  if (found == body.instructions.end()) throw std::logic_error("The compiler wrote other code.");
  return *found;
}

// Changes the opcode alone. The operands stay, so a `Call` turned into `New` still names the same
// method. Both opcodes are captured by value, since the edit runs long after this call.
Edit Change(Cil::Opcode from, Cil::Opcode to) {
  return [=](Body& body) { First(body, from).opcode = to; };
}

// What the number means depends on the opcode: the index of an argument for `LoadArgument`, the
// target for a branch or `Leave`.
Edit Renumber(Cil::Opcode opcode, int64_t number) {
  return [=](Body& body) { First(body, opcode).number = number; };
}

/// The first argument that the method loads is the one named `other` instead.
const Edit kOther = Renumber(LoadArgument, 1);

struct Case {
  std::string_view method;  ///< Without its name, for which `M` stands.
  Edit edit;
  std::string_view outcome;  ///< Part of the error.
};

// `Cases` is partial, so that each case can add its method to it. No helper here may have a name
// that starts with `M`, because `Edited::Decode` takes what follows that letter for the number of
// a case.
constexpr std::string_view kTypes = R"(
  using System;
  struct Pair { public int a, b; }
  struct Holder { public object o; }
  interface IThing { int Size(); }
  abstract class Shape { public int sides; public abstract int Area(); }
  class Square : Shape { public override int Area() => 1; }
  partial class Cases {
    static int count;
    static object shared;
    static void Take(ref object o) {}
    static void Clear(ref object o) => o = null;
    static int Twice(int n) => 2 * n;
    static string Name(string s) => s;
  })";

// The methods are static, so argument 0 is the first parameter. With `kOther`, `object M(object o,
// long other) => o;` loads argument 1 and returns a number as an object. `-n` with `Duplicate` for
// `Negate` leaves two values at the return. In `Twice(b ? 1 : 2)` the first constant becomes
// either a null, so that a reference meets a number, or nothing, so that one branch arrives with
// one value less. In the last case `begin + 1` is just past the first instruction of the `try`.
const Case kRefused[] = {
    {"object M(object o, long other) => o;", kOther, "System.Int64 is used as System.Object"},
    {"long M(long n, object other) => n;", kOther, "System.Object is used as System.Int64"},
    {"long M(int n, object other) => n;", kOther, "takes no System.Object"},
    {"int M(int n, ref int other) => n + 1;", kOther, "takes no System.Int32&"},
    {"int M(int n, float other) => n + 1;", kOther, "takes no System.Single"},
    {"int M(ref int n, long other) => n;", kOther, "takes no System.Int64"},
    {"long M(ref long n, ref int other) => n;", kOther, "System.Int32& is used as System.Int64&"},
    {"void M(ref long n, ref object other) { n = 1; }", kOther, "System.Object& is used as System.Int64&"},
    {"void M(ref object o, ref string other) => Take(ref o);", kOther, "System.String& is used as System.Object&"},
    {"object M(ref Holder h, ref Pair other) => h.o;", kOther, "Pair& is used as Holder&"},
    {"Holder M(Holder h, Pair other) => h;", kOther, "Pair is used as Holder"},
    {"int M(Shape s, long other) => s.sides;", kOther, "System.Int64 is used as Shape"},
    {"int M(int[] a, long other) => a[0];", kOther, "System.Int64 is used as System.Int32[]"},
    {"int M(int n) => n;", Renumber(LoadArgument, 7), "no variable 7"},
    {"int M(int n) => -n;", Change(LoadArgument, Nothing), "stack is empty"},
    {"int M(int n) => -n;", Change(Negate, Duplicate), "returns with 2 values"},
    {"int M(int n) => n + n;", [](Body& body) { body.maxStack = 1; }, "deeper"},
    {"object M(ref int n) => n;", Change(LoadArgument, ArgumentAddress), "address of a reference"},
    {"int M(bool b) => Twice(b ? 1 : 2);", Change(Int32, Null), "meet on the stack"},
    {"int M(bool b) => Twice(b ? 1 : 2);", Change(Int32, Nothing), "different depths"},
    {"int M(Shape s) => s.sides;", Change(LoadField, LoadStatic), "can't be used so"},
    {"int M(Shape s) => s.Area();", Change(CallVirtual, Cil::Opcode::Call), "is abstract"},
    {"int M(IThing t) => t.Size();", Change(CallVirtual, Cil::Opcode::Call), "is abstract"},
    {"int M(int n) => Twice(n);", Change(Cil::Opcode::Call, CallVirtual), "is static"},
    {"int M(int n) => Twice(n);", Change(Cil::Opcode::Call, New), "no constructor"},
    {"object M() => new Func<int, int>(Twice);", Change(New, Pop), "only for a delegate"},
    {"object M() => new Func<int, int>(Twice);", Change(MethodAddress, Int64), "can be made so"},
    {"object M(Shape s) => new Func<int>(s.Area);", Change(VirtualMethodAddress, MethodAddress), "doesn't fit"},
    {"object M() { Name(null); return new Func<int, int>(Twice); }",
     [](Body& body) { First(body, MethodAddress).method = First(body, Cil::Opcode::Call).method; }, "doesn't fit"},
    {"object M(Cases own, Type other) => own.MemberwiseClone();", kOther, "only for the classes that derive"},
    {"object M(Cases own, IThing other) => own.MemberwiseClone();", kOther, "only for the classes that derive"},
    {"object M(Cases own, Type other) => new Func<object>(own.MemberwiseClone);", kOther, "only for the classes that"},
    {"object M(Random r) => Equals(r, new Random());", Change(New, Cil::Opcode::Call), "only for the classes that"},
    {"object M(string s) => s + bool.TrueString;", Change(LoadStatic, StoreStatic), "TrueString is only for reading"},
    {"void M(object[] a) => Take(ref a[0]);", [](Body& body) { First(body, ElementAddress).isReadOnly = true; },
     "only for reading"},
    {"void M() { try { count++; } finally { count--; } }", Change(Leave, Branch), "without 'leave'"},
    {"void M() { try { count++; } finally { count--; } }", Change(Leave, Return), "returns from within"},
    {"void M() { try { count++; } finally { count--; } }", Change(Leave, EndFinally), "outside its kind of handler"},
    {"void M() { try { count++; } finally { count--; } }", Change(EndFinally, Rethrow), "outside its kind of handler"},
    {"void M() { try { count++; } finally { count--; } }", Change(EndFinally, Nothing), "without 'leave'"},
    {"void M() { try { count++; } finally { count--; } }", Change(EndFinally, Leave), "leaves a finally block"},
    {"void M() { try { count++; } catch { count--; } }",
     [](Body& body) { First(body, Leave).number = body.clauses[0].handler; }, "enters a handler"},
    {"void M(bool b) { if (b) count++; try { count++; } catch {} }",
     [](Body& body) { First(body, BranchIfFalse).number = body.clauses[0].begin + 1; }, "middle of a protected block"},
};

/// These are let through with a check. Each runs with a new `object` for all its arguments.
const Case kCaught[] = {
    {"int M(object o) => ((Shape)o).sides;", Change(Cast, Nothing), "InvalidCastException"},
    {"int M(object o) => ((string)o).Length;", Change(Cast, Nothing), "InvalidCastException"},
    {"long M(object o) => ((long[])o)[0];", Change(Cast, Nothing), "InvalidCastException"},
    {"int M(object o) => ((int[,])o)[0, 0];", Change(Cast, Nothing), "InvalidCastException"},
    {"int M(object o) => ((IThing)o).Size();", Change(Cast, Nothing), "InvalidCastException"},
    {"int M(object o) => ((Func<int>)o)();", Change(Cast, Nothing), "InvalidCastException"},
    {"void M(object o) { throw (Exception)o; }", Change(Cast, Nothing), "InvalidCastException"},
    {"void M(object o) { string s = null; ref string r = ref s; r = (string)o; }", Change(Cast, Nothing),
     "InvalidCastException"},
    {"ref int M(object o) { int n = o.GetHashCode(); return ref count; }",
     [](Body& body) { First(body, StaticAddress) = {.opcode = LocalAddress}; }, "InvalidProgramException"},
    {"void M(object o) { o = Type.Missing; Clear(ref shared); if (Type.Missing == o) throw new TimeoutException(); }",
     [](Body& body) { First(body, StaticAddress).field = First(body, LoadStatic).field; }, "TimeoutException"},
    {"void M(object o) { ref object r = ref o; Take(ref r); Take(ref r); }", Change(StoreLocal, Pop),
     "NullReferenceException"},
    {"int M(object o) => -o.GetHashCode();",
     [](Body& body) { First(body, Negate) = {.opcode = Refused, .name = "localloc"}; }, "NotSupportedException"},
};

/// An assembly whose method `M<n>` is the nth case.
class Edited : public Cil::Image {
 public:
  explicit Edited(std::span<const Case> cases) : _cases(cases) {
    std::string source(kTypes);
    for (size_t i = 0; i < cases.size(); ++i) {
      std::string method(cases[i].method);
      // Puts the number right behind the `M`: for case 13, `int M(int n)` becomes `int M13(int
      // n)`. The search includes the space and the parenthesis, so that it can't hit a longer name
      // such as `MemberwiseClone`.
      source +=
          fmt::format("partial class Cases {{ static {} }}", method.insert(method.find(" M(") + 2, std::to_string(i)));
    }
    // Optimization may drop or merge instructions that the edits look for, so it is switched off.
    _image = Read(CompileSource(source, "-target:library -optimize-"));
  }

  // These pass on what the compiled image gives. The definitions therefore belong to that image,
  // and `Decode` can hand them back to it.
  std::string_view Name() const override { return _image->Name(); }
  std::span<const Cil::TypeDef> Types() const override { return _image->Types(); }
  const Cil::TypeDef* Find(std::string_view fullName) const override { return _image->Find(fullName); }
  const Cil::MethodDef* EntryPoint() const override { return nullptr; }
  Body Decode(const Cil::MethodDef& method) const override {
    Body body = _image->Decode(method);
    // The edit works on the copy decoded just now, so decoding a method twice doesn't edit it
    // twice. `M12` gives index 12, which isn't checked against the number of cases.
    if (method.name.starts_with('M')) _cases[std::stoi(std::string(method.name.substr(1)))].edit(body);
    return body;
  }

 private:
  // Refers to the cases without owning them, so their array has to outlive the image, as the
  // constants above do.
  std::span<const Case> _cases;
  std::shared_ptr<const Image> _image;
};

/// `use(thread, method)` has to fail as each case says.
void ExpectOutcomes(std::span<const Case> cases, const std::function<void(Thread&, Method&)>& use) {
  Domain domain;
  Runtime& runtime = domain.Inside();
  // Has to come before the loop, which looks `Cases` up in this assembly.
  Visit(runtime, [&](Thread&) { runtime.loader->SetGuest(std::make_shared<Edited>(cases)); });
  for (size_t i = 0; i < cases.size(); ++i) {
    // Stays if nothing is thrown. It contains neither the outcome nor the method's name, so a case
    // that gets through fails both checks below and shows this text.
    std::string error = "No error.";
    try {
      // Each case gets a visit of its own, so an error ends that visit and the loop goes on with
      // the next case in the same runtime.
      Visit(runtime, [&](Thread& thread) {
        Class& owner = *runtime.loader->Find("Cases");
        // The parts of a partial class are one class in the assembly, so the methods of all cases
        // are found here under the names that `Edited` gave them.
        use(thread, owner.MethodOf(
                        *std::ranges::find(owner.definition->methods, fmt::format("M{}", i), &Cil::MethodDef::name)));
      });
    } catch (const Exception& thrown) {
      // Only the engine's exceptions are compared. Another kind, such as the `logic_error` of
      // `First` if it gets this far, leaves the function and fails the whole test.
      error = thrown.Message().View();
    }
    EXPECT_TRUE(error.find(cases[i].outcome) != error.npos) << cases[i].method << "\n" << error;
    // The error must also name the method at fault. The parenthesis keeps `M1` from matching
    // `M10`.
    EXPECT_TRUE(error.find(fmt::format("Cases.M{}(", i)) != error.npos) << cases[i].method << "\n" << error;
  }
}

TEST(Verification, RefusesWhatMixesTypesUpOrBreaksOutOfBlocks) {
  // Translation alone has to throw; the method is never invoked.
  ExpectOutcomes(kRefused, [](Thread& thread, Method& method) { Translate(thread.runtime, method); });
}

// Without its cast, `((Shape)o).sides` reads a field of what is a plain `object`, and that shows
// only when it runs. With `StoreLocal` turned into `Pop`, the reference `r` is never set and is
// still null when used. The case with `Type.Missing` passes the address of that field to `Clear`;
// it throws `TimeoutException` only if the field still has its old value afterwards, so the write
// must not have reached it.
TEST(Verification, ChecksAtRunTimeWhatItCannotProve) {
  ExpectOutcomes(kCaught, [](Thread& thread, Method& method) {
    Runtime& runtime = thread.runtime;
    try {
      Invoke(thread, method, runtime.heap->New(runtime.loader->Known().object));
    } catch (const Thrown& thrown) {
      // Turns the guest's exception into one that `ExpectOutcomes` catches. The type's name
      // carries the outcome, and the stack trace carries the name of the method.
      throw Exception(fmt::format("{}{}", thrown.exception->type->fullName, StackTraceOf(runtime, *thrown.exception)));
    }
  });
}

}  // namespace
}  // namespace Engine::Hot
