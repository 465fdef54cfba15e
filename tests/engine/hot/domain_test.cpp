/*
 * Checks a domain from the host's side: C# source is compiled and loaded, then its classes are
 * reached through the engine's type table, with Value carrying objects across. The first tests
 * share the Zoo assembly, and the fixture gives each a new domain, so that counts of statics start
 * afresh. Later tests compile small sources of their own for the check of unsupported features,
 * embedded resources, unhandled errors and interpolated strings. Errors are part of what is
 * tested: which exception a mistake raises, and what is left to call once a domain is disposed.
 */
#include "engine/hot/domain.h"

#include <gmock/gmock.h>

#include "adaptor_fixture.h"
#include "engine/core/enum.h"
#include "engine/files/base64.h"
#include "guest.h"
#include "support/console_lines.h"

namespace Engine::Hot {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

// Expected numbers in the tests depend on details here: _count starts at 100 and each Animal adds
// one, and Otter.Feed adds twice its portions. Each Endless refers to larger forms of itself, so
// describing every type that its fields lead to would never end.
constexpr const char* kZoo = R"(
using System;
using System.Collections.Generic;
using System.Threading.Tasks;

namespace Zoo {
  class UnsavedAttribute : Attribute {}
  [Flags] enum Diet : sbyte { Grass = 1, Fish = 2, Nothing = -128 }
  struct Cage { public int row; public string sign; }
  interface IFed { void Feed(int portions); }

  abstract class Animal : IFed {
    public const string Kingdom = "animals";
    static int _count = 100;
    public Cage cage;
    [Unsaved] protected int eaten;
    public Animal() { _count++; }
    public static int Count => _count;
    public Diet Diet { get; private set; }
    public virtual void Feed(int portions) => eaten += portions;
    public class Tag {}
  }

  class Otter : Animal {
    public List<Otter> pups = new List<Otter>();
    public string name;
    public Otter() {}
    Otter(string name) { this.name = name; }
    Otter(int pups) { while (pups-- > 0) this.pups.Add(new Otter("pup")); }
    public override void Feed(int portions) {
      if (portions > 9) throw new InvalidOperationException("too much");
      eaten += 2 * portions;
    }
    public override string ToString() => "otter " + name;
    static void Swap(ref Cage cage, ref int row) { int was = cage.row; cage.row = row; row = was; }
    string Squeak(int times) { string sound = "eek"; return Theatre.Stage.Announce(sound) + sound; }
  }

  static class Keeper {
    static Version Version => new Version(1, 2, 3);
    static object Ticket(int seat) => new KeyValuePair<string, int>("row", seat);
    static object[] Redirect(string gate) => new object[] { gate, Diet.Fish, new Otter(), typeof(Otter) };
    static async Task<Otter> Find(Task<string> name) => new Otter { name = await name };
    static Task _search;
    static void Search(Task<string> name) => _search = Find(name);
    static void Note(object options) => ((Dictionary<string, int>)options)["seen"]++;
  }

  class Map { public Cage[] cages; List<Otter> _otters; public static object Legend() => typeof(List<Otter>); }

  class Endless<T> { public Endless<Endless<T>> deeper; public Endless<T[]> wider; }
  class Start { public Endless<int> endless; }
})";

// Compiled once for the whole process; the domains each load the same bytes.
const std::string& Zoo() {
  static const std::string assembly = CompileGuest(kZoo);
  return assembly;
}

// The views borrow the names, so the members must outlive the result.
template <class Members>
std::vector<std::string_view> NamesOf(const Members& members) {
  std::vector<std::string_view> names;
  for (const auto& member : members) names.push_back(member.name);
  return names;
}

class Domains : public testing::Test {
 protected:
  Domains() { domain.Load(Zoo()); }
  // The name must exist, since the pointer is followed unchecked. Tests of unknown names call
  // GetType themselves.
  const TypeInfo& Type(std::string_view name) { return *domain.GetType(name); }

  Domain domain;
};

TEST_F(Domains, ShowTheirClassesAsEntriesOfTheTypeTable) {
  const TypeInfo &animal = Type("Zoo.Animal"), &otter = Type("Zoo.Otter");
  // Names are matched with their case, and a type of the system isn't found among the guest's own.
  EXPECT_EQ(domain.GetType("zoo.otter"), nullptr);
  EXPECT_EQ(domain.GetType("System.String"), nullptr);
  EXPECT_EQ(Type("Zoo.Animal+Tag").Name(), "Tag");
  EXPECT_THAT(domain.LoadedTypes(), testing::IsSupersetOf({&animal, &otter, &Type("Zoo.Endless`1")}));

  EXPECT_EQ(otter.Base(), &animal);
  EXPECT_EQ(animal.Base(), nullptr);
  // Accepts is asked of the wider type: IFed takes an otter, while Otter doesn't take just any
  // animal.
  EXPECT_TRUE(Type("Zoo.IFed").Accepts(otter));
  EXPECT_FALSE(otter.Accepts(animal));
  // Animal's constructor is public, but an abstract class can't be made with it.
  EXPECT_FALSE(animal.HasPublicDefaultConstructor());

  // These lists hold what the class itself declares, without constructors or accessors. The Find
  // methods also look in the base classes, as eaten shows, which Otter inherits from Animal.
  EXPECT_THAT(NamesOf(otter.methods), ElementsAre("Feed", "ToString", "Swap", "Squeak"));
  EXPECT_THAT(NamesOf(animal.properties), ElementsAre("Count", "Diet"));
  const FieldInfo& eaten = *otter.FindField("eaten");
  // A mark goes by the attribute's short name, so UnsavedAttribute is asked for as Unsaved.
  EXPECT_TRUE(eaten.HasMark("Unsaved") && !eaten.isPublic && !eaten.isStatic);
  // A C# int is described by the engine's own entry for int, not by one of the domain's.
  EXPECT_EQ(eaten.storage->type, &TypeOf<int>());
  EXPECT_THAT(otter.FindField("pups")->storage->type->genericArguments, ElementsAre(&otter));
  // The property counts as public by its getter, although its setter is private.
  EXPECT_TRUE(animal.FindProperty("Diet")->isPublic && !animal.FindProperty("Diet")->setter.isPublic);

  // The value 3 is 1 | 2, so a flags enum gives both names. The -128 shows that the sign of an
  // sbyte survives.
  EXPECT_EQ(Type("Zoo.Diet").MemberText(3), "Grass, Fish");
  EXPECT_EQ(Type("Zoo.Diet").ParseMember("Nothing"), -128);
}

TEST(Domain, DescribesNoMoreOfAnAssemblyThanTheHostCanNeed) {
  // The appended text makes these bytes differ from those of the other tests, so no earlier
  // description can stand in for this one.
  Guest guest(Zoo() + "a copy that no other domain has described");
  const TypeInfo& map = *guest.GetType("Zoo.Map");
  // A public array field leads to a full description of its element type.
  EXPECT_TRUE(map.FindField("cages")->storage->type->genericArguments[0]->FindField("sign"));
  const TypeInfo& otter = *map.FindField("_otters")->storage->type->genericArguments[0];
  // The private list only yields Otter's name at first, with no fields.
  EXPECT_TRUE(otter.FullName() == "Zoo.Otter" && otter.fields.empty());
  guest.Call("Zoo.Map", "Legend");
  // Legend hands the host typeof(List<Otter>), after which Otter's fields are there. The reference
  // taken before stays valid, because the same entry is filled in.
  EXPECT_TRUE(otter.FindField("eaten"));
}

TEST_F(Domains, MakeObjectsByTheConstructorThatFits) {
  // An unknown class gives null, whereas a known class without a fitting constructor throws.
  EXPECT_EQ(domain.Instantiate("Zoo.Unicorn"), nullptr);
  // The argument's type picks the constructor, and a private one will do: "Olga" leads to the one
  // that takes a string, and 3 below to the one that takes an int.
  EXPECT_EQ(domain.Instantiate("Zoo.Otter", {"Olga"}).ToText(), "otter Olga");
  EXPECT_EQ(Type("Zoo.Otter").Create().ToText(), "otter ");
  domain.Instantiate("Zoo.Otter", {3});
  // From 100, Olga makes 101 and the nameless otter 102. The otter with three pups adds itself and
  // each pup, which makes 106.
  EXPECT_EQ(Type("Zoo.Otter").FindProperty("Count")->Get({}), Value(106));
  // The number 1.5 fits neither the string nor the int, and it isn't cut down to 1.
  EXPECT_THROW(domain.Instantiate("Zoo.Otter", {1.5}), MissingMemberException);
  EXPECT_THROW(domain.Instantiate("Zoo.Animal"), MissingMemberException);
}

TEST_F(Domains, ReadAndWriteFieldsAndProperties) {
  const TypeInfo &type = Type("Zoo.Otter"), &cageType = Type("Zoo.Cage");
  // Nothing of the class has been used yet, so without the initialiser this would read 0.
  EXPECT_EQ(type.FindField("_count")->Get({}), Value(100)) << "the initialiser runs first";
  EXPECT_EQ(type.FindField("Kingdom")->Get({}), Value("animals"));

  const Value otter = type.Create(), cage = cageType.Create();
  // Setting a field of a boxed struct changes that box. Storing the box in the otter's field
  // copies its contents, so the second change to sign must not reach the otter.
  cageType.FindField("sign")->Set(cage, "No fishing");
  type.FindField("cage")->Set(otter, cage);
  cageType.FindField("sign")->Set(cage, "changed in the copy");
  // Only the host's values hold the otter and the cage here, so this shows that they keep them
  // alive.
  domain.Collect();
  EXPECT_EQ(cageType.FindField("sign")->Get(type.FindField("cage")->Get(otter)), Value("No fishing"));

  // A plain int is accepted for an enum property, and the private setter is no obstacle. Reading
  // gives an enum value again, with 2 as Fish.
  type.FindProperty("Diet")->Set(otter, 2);
  EXPECT_EQ(Enum(type.FindProperty("Diet")->Get(otter)).Name(), "Fish");

  // The three mistakes differ: a value of the wrong type, a target of another class, and no target
  // at all.
  EXPECT_THROW(type.FindField("name")->Set(otter, 5), InvalidCastException);
  EXPECT_THROW(type.FindField("name")->Get(cage), InvalidCastException);
  EXPECT_THROW(type.FindField("name")->Get({}), NullReferenceException);
}

TEST_F(Domains, CallMethodsVirtuallyAndPassErrorsOn) {
  const Value otter = domain.Instantiate("Zoo.Otter");
  // The calls go through the interface and the base class, yet both must reach Otter.Feed: 2 * 3 +
  // 2 * 1 = 8. Had the second run Animal.Feed, the sum would be 7.
  const MethodInfo& feed = *Type("Zoo.IFed").FindMethod("Feed", 1);
  domain.Invoke(feed, otter, {3});
  Type("Zoo.Animal").FindMethod("Feed", 1)->Invoke(otter, std::array{Value(1)});
  EXPECT_EQ(otter.Type()->FindField("eaten")->Get(otter), Value(8));

  // What C# throws arrives as the engine's exception of the same kind, with its message.
  EXPECT_THAT(
      [&] { domain.Invoke(feed, otter, {10}); }, ThrowsMessage<InvalidOperationException>(HasSubstr("too much")));
  // Arguments and target are checked before the method runs: a wrong type, a wrong count, a target
  // that doesn't implement the interface, and null.
  EXPECT_THROW(domain.Invoke(feed, otter, {"ten"}), InvalidCastException);
  EXPECT_THROW(domain.Invoke(feed, otter), ArgumentException);
  EXPECT_THROW(domain.Invoke(feed, domain.Instantiate("Zoo.Start"), {1}), InvalidCastException);
  EXPECT_THROW(domain.Invoke(feed, {}, {1}), NullReferenceException);
}

TEST_F(Domains, GiveBackWhatAMethodLeavesInItsRefParameters) {
  const MethodInfo& swap = *Type("Zoo.Otter").FindMethod("Swap", 2);
  Value cage = Type("Zoo.Cage").Create(), row = 7;
  // The thunk takes pointers to the caller's values and writes back through them. The cage's row
  // starts as 0 and row as 7, and afterwards they have changed places.
  void* arguments[] = {&cage, &row};
  swap.thunk(swap, nullptr, arguments, nullptr);
  EXPECT_EQ(cage.Type()->FindField("row")->Get(cage), Value(7));
  EXPECT_EQ(row, Value(0));
}

TEST_F(Domains, GiveResultsThatTheHostCanTakeApart) {
  const TypeInfo &keeper = Type("Zoo.Keeper"), &otter = Type("Zoo.Otter");
  auto call = [&](std::string_view name, Value given) {
    return domain.Invoke(*keeper.FindMethod(name, 1), {}, {given});
  };

  const Value version = keeper.FindProperty("Version")->Get({});
  // A system type without an entry among the guest's classes still tells its full name and its
  // text.
  EXPECT_EQ(fmt::format("{} {}", version.Type()->FullName(), version.ToText()), "System.Version 1.2.3");
  // Each call boxes a new pair, so equality here compares contents and not identity.
  EXPECT_EQ(call("Ticket", 1), call("Ticket", 1));
  EXPECT_NE(call("Ticket", 1), call("Ticket", 2));

  // An object[] arrives as an array of values. Each element keeps its own kind: text, enum,
  // object, and a typeof as a pointer to the type's entry.
  const auto redirect = call("Redirect", "north").As<Array<Value>>();
  ASSERT_EQ(redirect.Length(), 4);
  EXPECT_EQ(redirect[0].ToText() + Enum(redirect[1]).Name(), "northFish");
  EXPECT_TRUE(redirect[2].Type() == &otter && redirect[3] == Value(&otter));

  // The name isn't known yet when both searches start, so each stops at its await. One task comes
  // back as a result and the other through a static field. SetResult must run both continuations
  // before it returns, for they are expected to be complete right after it.
  TaskSource<Text> name;
  call("Search", name.Get());
  const Value tasks[] = {call("Find", name.Get()), keeper.FindField("_search")->Get({})};
  name.SetResult("Olga");
  for (const Value& task : tasks) {
    ASSERT_TRUE(task.As<Task<>>().IsCompleted());
    EXPECT_EQ(task.Type()->FindProperty("Result")->Get(task).ToText(), "otter Olga");
  }

  // The guest gets the host's dictionary itself and not a copy, so its increment turns the host's
  // 1 into 2.
  const auto options = std::make_shared<Dictionary<Text, int>>(Dictionary<Text, int>{{"seen", 1}});
  call("Note", options);
  EXPECT_EQ(options->Get("seen"), 2);
}

TEST_F(Domains, TellARedirectionWhereHotCodeIs) {
  std::vector<Text> seen;
  const MethodInfo* announce = TypeOf<Theatre::Stage>().FindMethod("Announce", 1);
  // A redirection of no method is accepted, and must never be called.
  domain.Redirect(nullptr, [](const Value&, std::span<const Value>) { return Value("never"); });
  domain.Redirect(announce, [&](const Value&, std::span<const Value> arguments) {
    // The texts are taken inside the redirection because they describe the hot code that is
    // running at that moment. Once the call is over the stack text is empty.
    seen = {domain.StackText(), domain.ThisText(), domain.LocalsText()};
    return Value(arguments[0].ToText() + "!");
  });
  // The first redirection of a method wins, so this one must have no effect.
  domain.Redirect(announce, [](const Value&, std::span<const Value>) { return Value("too late"); });

  const Value otter = domain.Instantiate("Zoo.Otter", {"Olga"});
  // Announce gives "eek!", and Squeak appends its own "eek".
  EXPECT_EQ(domain.Invoke(*otter.Type()->FindMethod("Squeak", 1), otter, {2}), Value("eek!eek"));
  ASSERT_EQ(seen.size(), 3);
  EXPECT_THAT(seen[0].String(), HasSubstr("at Zoo.Otter.Squeak(System.Int32)"));
  EXPECT_EQ(seen[1], "otter Olga");
  EXPECT_THAT(seen[2].String(), HasSubstr("times = 2"));
  EXPECT_EQ(domain.StackText(), "");
}

TEST_F(Domains, LiveSideBySideWithStaticsOfTheirOwn) {
  // The second domain also runs with every JIT flag set, so that the two differ in more than their
  // statics.
  Domain other({.jitFlags = -1});
  other.Load(Zoo());
  const Value otter = other.Instantiate("Zoo.Otter");
  // One otter in the other domain makes 101 there, while this one keeps its 100.
  EXPECT_EQ(other.GetType("Zoo.Animal")->FindProperty("Count")->Get({}), Value(101));
  EXPECT_EQ(Type("Zoo.Animal").FindProperty("Count")->Get({}), Value(100));
  // The same class loaded in two domains makes two types, so an otter of one is no valid target in
  // the other.
  EXPECT_THROW(domain.Invoke(*Type("Zoo.Otter").FindMethod("Feed", 1), otter, {1}), InvalidCastException);
  EXPECT_THROW(other.Load(Zoo()), InvalidOperationException);
}

TEST_F(Domains, LeaveWhatTheHostHoldsSafeToTouch) {
  const Value otter = domain.Instantiate("Zoo.Otter");
  const TypeInfo& type = *otter.Type();
  const MethodInfo& feed = *type.FindMethod("Feed", 1);
  domain.Dispose();
  // Disposing twice is allowed.
  domain.Dispose();

  ConsoleLines console;
  EXPECT_TRUE(domain.IsDisposed());
  // After disposal a call gives null and logs a warning, while looking at fields or types throws.
  // Console capture starts after Dispose, so the warning is the only line expected.
  EXPECT_EQ(domain.Invoke(feed, otter, {1}), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Warning: Feed")));
  EXPECT_THROW(type.FindField("name")->Get(otter), ObjectDisposedException);
  EXPECT_THROW(domain.GetType("Zoo.Otter"), ObjectDisposedException);

  Domain next;
  next.Load(Zoo());
  EXPECT_EQ(next.GetType("Zoo.Otter")->FullName(), type.FullName());
  // A later domain with the same assembly must not take the old otter for one of its own, nor make
  // the old handle usable again.
  EXPECT_THROW(next.Invoke(*next.GetType("Zoo.Otter")->FindMethod("Feed", 1), otter, {1}), Exception);
  EXPECT_THROW(type.FindField("name")->Get(otter), ObjectDisposedException);
}

TEST(DomainCheck, NamesTheFeaturesThatAreRefusedAsTheirAuthorKnowsThem) {
  Domain domain;
  domain.Load(CompileSource(R"(
    class Uses {
      unsafe int Pointer(int* at) => *at;
      unsafe void Fixed(int[] all) { fixed (int* first = all) *first = 1; }
      object Dynamic(dynamic d) => d + 1;
      System.Linq.Expressions.Expression<System.Func<int>> Tree() => () => 1;
      ~Uses() {}
    })",
                            "-target:library -unsafe"));
  // The list is matched in order and in number. The two unsafe methods give one fault each, while
  // the single method with `dynamic` gives four and the expression tree two.
  EXPECT_THAT(
      domain.Check(),
      ElementsAre(HasSubstr("unsafe code"), HasSubstr("unsafe code"), HasSubstr("`dynamic`"), HasSubstr("`dynamic`"),
                  HasSubstr("`dynamic`"), HasSubstr("`dynamic`"), HasSubstr("expression trees"),
                  HasSubstr("expression trees"), HasSubstr("finalizer of Uses")));
}

TEST(DomainCheck, SearchesGenericCode) {
  // Nothing here is run or instantiated, so Check has to search the generic definitions
  // themselves.
  Domain domain;
  domain.Load(CompileSource(R"(
    using System.Runtime.Remoting;
    class Pool<T> where T : struct {
      T? _first;
      bool InClass(T x) => RemotingServices.IsTransparentProxy(_first ?? x);
      dynamic Dynamic(dynamic d) => d + 1;
    }
    class Uses {
      bool InMethod<T>(T x) where T : System.IComparable<T> => x.CompareTo(x) == 0 && RemotingServices.IsTransparentProxy(x);
      object Tree<T>() { System.Linq.Expressions.Expression<System.Func<T>> made = () => default(T); return made; }
    })"));
  const std::vector<Text> faults = domain.Check();
  EXPECT_THAT(faults, Contains(AllOf(HasSubstr("RemotingServices"), HasSubstr("Pool`1"))));
  EXPECT_THAT(faults, Contains(AllOf(HasSubstr("RemotingServices"), HasSubstr("Uses.InMethod"))));
  EXPECT_THAT(faults, Contains(AllOf(HasSubstr("`dynamic`"), HasSubstr("Pool`1"))));
  EXPECT_THAT(faults, Contains(HasSubstr("expression trees")));
  // Nothing else may be reported: the nullable T? and the CompareTo call on a constrained T are
  // supported.
  EXPECT_THAT(
      faults, Each(AnyOf(HasSubstr("RemotingServices"), HasSubstr("`dynamic`"), HasSubstr("expression trees"))));
}

TEST(EmbeddedFiles, AreReadAsStreamsAndAsTexts) {
  // What the framework's `ResourceWriter` makes of Greeting = "hallo" and Count = 3.
  constexpr std::string_view kResources =
      "zsrvvgEAAACRAAAAbFN5c3RlbS5SZXNvdXJjZXMuUmVzb3VyY2VSZWFkZXIsIG1zY29ybGliLCBWZXJzaW9uPTQuMC4wLjAsIEN1bHR1cmU9bm"
      "V1dHJhbCwgUHVibGljS2V5VG9rZW49Yjc3YTVjNTYxOTM0ZTA4OSNTeXN0ZW0uUmVzb3VyY2VzLlJ1bnRpbWVSZXNvdXJjZVNldAIAAAACAAAA"
      "AAAAAFBBRFBBRFDGLakMZKvLWgAAAAAPAAAA6AAAAApDAG8AdQBuAHQAAAAAABBHAHIAZQBlAHQAaQBuAGcABQAAAAgDAAAAAQVoYWxsbw==";
  // The files are needed only while the compiler embeds them; the guest reads them from its own
  // assembly.
  const TemporaryFolder folder;
  Files::WriteAll((folder / "note.txt").String(), BytesOf("a note").Span());
  Files::WriteAll((folder / "Texts.resources").String(), Base64::Decode(kResources).Span());
  std::string printed;
  Domain domain({.output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(R"(
    using System;
    using System.IO;
    using System.Reflection;
    using System.Resources;
    static class Program {
      static void Main() {
        Assembly own = Assembly.GetExecutingAssembly();
        Console.Write(string.Join(" ", own.GetManifestResourceNames()));
        Console.Write("|" + new StreamReader(own.GetManifestResourceStream("note.txt")).ReadToEnd());
        var texts = new ResourceManager("Texts", own);
        Console.Write("|" + texts.GetString("Greeting") + texts.GetObject("Count") + texts.GetString("Other"));
        Console.Write(own.GetManifestResourceStream("other") == null);
        try {
          new ResourceManager("Other", own).GetString("x");
        } catch (MissingManifestResourceException) {
          Console.Write("|missing");
        }
      }
    })",
                            fmt::format("-target:exe -resource:{0}/note.txt,note.txt -resource:{0}/Texts.resources",
                                        folder.Path().String())));
  domain.RunMain({});
  // The missing text "Other" is null and adds nothing between 3 and True. A missing stream is null
  // as well, but a missing resource set throws.
  EXPECT_EQ(printed, "note.txt Texts.resources|a note|hallo3True|missing");
}

TEST(DomainCheck, ListsAllThatAMethodLacksOnce) {
  Domain domain;
  domain.Load(CompileSource(R"(
    using System.Runtime.Remoting;
    class Uses {
      void Much(System.AppDomain domain) {
        try {
          domain.SetData("", domain.BaseDirectory);
          domain.SetData("", null);
        } catch (RemotingException) {
          new System.Runtime.Remoting.Messaging.Header("", 1);
        }
      }
    })"));
  // SetData is called twice but listed once. The caught type comes before the calls, and
  // BaseDirectory before SetData, since it is evaluated as an argument.
  EXPECT_THAT(domain.Check(), ElementsAre(HasSubstr("RemotingException"), HasSubstr("AppDomain.get_BaseDirectory"),
                                          HasSubstr("AppDomain.SetData"), HasSubstr("Header")));
}

TEST(UnhandledErrors, AreToldToTheProgramFirst) {
  std::string printed;
  Domain domain({.output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(R"(
    using System;
    static class Program {
      static void Main() {
        AppDomain.CurrentDomain.UnhandledException += (sender, e) => {
          Console.Write(((Exception)e.ExceptionObject).Message);
          throw new InvalidOperationException("dropped");
        };
        throw new FormatException("lost");
      }
    })",
                            "-target:exe"));
  // The handler sees the error first, and what it throws itself is dropped, so the host still gets
  // the original FormatException.
  EXPECT_THROW(domain.RunMain({}), FormatException);
  EXPECT_EQ(printed, "lost");
}

TEST(Interpolation, RunsAsCurrentCompilersCompileIt) {
  // This compiler makes something else of one, so the calls are spelled out, against declarations without bodies.
  const TemporaryFolder folder;
  // The empty bodies serve only to compile against. This assembly isn't loaded into the domain, so
  // the output can only come from the domain's own implementation.
  Files::WriteAll((folder / "handler.dll").String(), BytesOf(CompileSource(R"(
    namespace System.Runtime.CompilerServices {
      public struct DefaultInterpolatedStringHandler {
        public DefaultInterpolatedStringHandler(int literalLength, int formattedCount) {}
        public void AppendLiteral(string value) {}
        public void AppendFormatted<T>(T value) {}
        public void AppendFormatted<T>(T value, int alignment, string format) {}
        public void AppendFormatted(string value) {}
        public string ToStringAndClear() => null;
      }
    })"))
                                                         .Span());
  std::string printed;
  Domain domain({.output = [&](std::string_view text) { printed += text; }});
  domain.Load(CompileSource(R"(
    static class Program {
      static void Main() {
        var text = new System.Runtime.CompilerServices.DefaultInterpolatedStringHandler(2, 3);
        text.AppendFormatted("a");
        text.AppendLiteral("{|");
        text.AppendFormatted(255, -4, "x4");
        text.AppendFormatted(1.5);
        text.AppendFormatted<object>(null);
        System.Console.Write(text.ToStringAndClear());
      }
    })",
                            "-target:exe -r:" + (folder / "handler.dll").String()));
  domain.RunMain({});
  // The literal "{|" passes unchanged. 255 as x4 is 00ff, which already fills the width of 4, and
  // null adds nothing.
  EXPECT_EQ(printed, "a{|00ff1.5");
}

}  // namespace
}  // namespace Engine::Hot
