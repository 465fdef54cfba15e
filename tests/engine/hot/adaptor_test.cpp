/*
 * Loads C# classes into a hot domain and checks that host code can use them through C++ adaptors
 * as if they were its own objects. The C# class Play puts instances into the static members of
 * Stage; the tests then call through those pointers, or cast them to the adaptor type to reach
 * methods that the interface lacks. Calls, results, errors, tasks and event handlers cross in both
 * directions. Later tests cover identity, lifetime, and what still works once the domain is
 * disposed. Stage outlives a single test, so whatever is left in it has to be cleared before the
 * next one.
 */
#include "engine/hot/adaptor.h"

#include <gmock/gmock.h>

#include "adaptor_fixture.h"
#include "engine/hot/domain.h"
#include "engine/scene/routine.h"
#include "guest.h"
#include "support/console_lines.h"

namespace Engine::Hot {
namespace {

using namespace Theatre;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Property;
using testing::Throws;

// Takes the interface as a parameter so that the adaptor of a derived interface can reuse these
// forwards. Each override passes its arguments on with Ask, under the name that the C# method has.
template <class Interface>
class ActorAdaptorOf : public Adaptor, public Interface {
 public:
  // A C# property is reached through its getter, whose name is the property's with "get_" in
  // front.
  Text Name() const override { return this->template Ask<Text>("get_Name"); }
  Vector3 Move(Vector3 by, int times) override { return this->template Ask<Vector3>("Move", by, times); }
  Task<int> Bow() override { return this->template Ask<Task<int>>("Bow"); }

  // Matches by exact types. Extra.Learn returns long, so this int signature doesn't find it and
  // the call gives 0, while Diva.Learn returns int and is found.
  Bound<int(Text)> learn{*this, "Learn"};
  // Matches by name and number of arguments alone, so it finds a C# method that takes object, even
  // a private one.
  ByCount<Value(Value)> improvise{*this, "Improvise"};
  ByCount<Task<std::shared_ptr<IActor>>()> callBack{*this, "CallBack"};
  BridgedEvent<int> applauded{*this, "Applauded"};
};
using ActorAdaptor = ActorAdaptorOf<IActor>;

// Derives from ActorAdaptorOf<IStar>, which is unrelated to ActorAdaptor. A Diva in Stage::actor
// must therefore be cast to StarAdaptor; a dynamic_cast to ActorAdaptor& would throw.
class StarAdaptor : public ActorAdaptorOf<IStar> {
  bool Shines() override { return Ask<bool>("Shines"); }
};

class DisposableAdaptor : public Adaptor, public IDisposable {
  void Dispose() override { Ask("Dispose"); }
};

// Prompter is a class with code of its own, so these overrides hide the host's versions. Where C#
// overrides nothing, as with Aside, the caller gets null and not the base's result.
class PrompterAdaptor : public Adaptor, public Prompter {
  Text Cue() override { return Ask<Text>("Cue"); }
  Text Aside() override { return Ask<Text>("Aside"); }
};

class ScriptAdaptor : public Adaptor, public Script {
  int Length() const override { return Ask<int>("get_Length"); }
  Text Line(int index) override { return Ask<Text>("Line", index); }
};

// Several details here carry the tests. Applauded starts with a handler that prints, so its field
// isn't null before the host adds one. Applaud can run once per Extra, because SetResult throws
// the second time. Diva.Learn hides a method with another result type, and Improvise and CallBack
// are private. Move and Balls are explicit implementations, reachable only through their
// interfaces.
constexpr const char* kCast = R"(
using System;
using System.Threading.Tasks;
using Engine;
using Theatre;

class Extra : IActor {
  public readonly TaskCompletionSource<int> applause = new TaskCompletionSource<int>();
  public virtual string Name => "extra";
  Vector3 IActor.Move(Vector3 by, int times) {
    if (times < 0) throw new ArgumentOutOfRangeException("times");
    return new Vector3(by.x * times, by.y * times, by.z * times);
  }
  public async Task<int> Bow() => await applause.Task + 1;
  public event Action<int> Applauded = claps => Console.Write("thanks");
  public void Applaud(int claps) {
    Applauded(claps);
    applause.SetResult(claps);
  }
  async Task<IActor> CallBack() => await applause.Task > 0 ? this : null;
  public long Learn(string line) => 5;
  string Improvise(object cue) => "well, " + cue;
}
class Diva : Extra, IStar, IDisposable {
  public bool hasLeft;
  public override string Name => "diva";
  public bool Shines() => !hasLeft;
  public void Dispose() => hasLeft = true;
  public new int Learn(string line) => line.Length;
}
class Mumbler : Prompter {
  public override string Cue() => base.Cue().ToUpper() + " of " + cues;
}
class Comedy : Script {
  readonly string[] _lines = { "Knock!", "Who?" };
  public override int Length => _lines.Length * pages;
  public override string Line(int index) => index < 0 ? base.Line(index) : _lines[index];
}
class Both : Prompter, IDisposable, ICrew {
  public string Trade => "prompter";
  public void Dispose() => cues = -1;
}
class Juggler : IJuggler {
  public string Trade { get; set; } = "juggler";
  int IJuggler.Balls { get; set; } = 3;
  public event Action<int> Dropped;
  public IJuggler Juggle(string what, Vector3 where, ref int count, Type kind, int[] heights, Prompter prompter) {
    Trade = $"{what} {where.y} {kind.Name} {prompter.Cue()}";
    heights[0] += count;
    Dropped?.Invoke(count);
    count = -count;
    return this;
  }
  public async Task<string> Rest() => await Task.FromResult("zzz");
}
class Agent { public Agent(string name) {} public Agent(Extra client) {} public Agent(int? fee, bool up) {} }
class Stranger : ISealed {}

static class Play {
  static object kept;
  static void Hire(bool star) => Stage.actor = star ? new Diva() : new Extra();
  static void Keep() => kept = Stage.actor;
  static bool IsKept(IDisposable other) => ReferenceEquals(kept, other) && ReferenceEquals(kept, Stage.actor);
  static string Prompt() => (Stage.prompter = new Mumbler()).Whisper();
  static System.Collections.IEnumerator Rehearse() { yield break; }
  static Script written, held;
  static void Write() => (Stage.script = held = new Comedy()).pages = 3;
  static bool IsWritten() {
    written = written ? written : Stage.script;
    return written != null && written is Comedy && written == Stage.script && written.Line(0) == "Knock!";
  }
  static void Sneak() => Stage.@sealed = new Stranger();
  static void Juggle() => Stage.crew = new Juggler();
  static void HireBoth() => Stage.prompter = new Both();
  static bool IsBoth(ICrew crew) => crew is Both && ReferenceEquals(crew, Stage.prompter);
})";

class Adaptors : public testing::Test {
 protected:
  // The static keeps the compiled bytes, so the C# source is compiled once per process while each
  // test loads it into a fresh domain.
  Adaptors() {
    domain.RegisterAdaptor<ActorAdaptor, IActor>();
    domain.RegisterAdaptor<DisposableAdaptor, IDisposable>();
    domain.RegisterAdaptor<StarAdaptor, IStar>();
    domain.RegisterAdaptor<PrompterAdaptor, Prompter>();
    domain.RegisterAdaptor<ScriptAdaptor, Script>();
    static const std::string assembly = CompileGuest(kCast);
    domain.Load(assembly);
  }
  // Runs before the members are destroyed, so the adaptors in Stage are let go while the domain
  // still exists, and the next test doesn't find this one's actors.
  ~Adaptors() override {
    Stage::actor = nullptr;
    Stage::prompter = nullptr;
  }

  // Looks the method up by name and argument count, so overloads with equal counts can't be told
  // apart here. The method must exist, since the result is dereferenced. The empty Value stands
  // where an instance would go, because the methods of Play are static.
  Value Play(std::string_view method, std::vector<Value> arguments = {}) {
    return domain.Invoke(*domain.GetType("Play")->FindMethod(method, arguments.size()), {}, arguments);
  }

  // Declared before the domain, and so destroyed after it: the domain's output callback appends to
  // this string.
  std::string printed;
  Domain domain{{.output = [this](std::string_view text) { printed += text; }}};
};

TEST_F(Adaptors, ForwardTheHostsCallsWithResultsErrorsAndTasks) {
  Play("Hire", {false});
  EXPECT_EQ(Stage::actor->Name(), "extra");
  EXPECT_EQ(Stage::actor->Move({1, 2, 3}, 2), (Vector3{2, 4, 6}));
  // An error thrown in C# arrives as the host's exception type, with its parameter name intact.
  EXPECT_THAT([] { Stage::actor->Move({}, -1); },
              Throws<ArgumentOutOfRangeException>(Property(&ArgumentException::ParamName, "times")));

  // Bow awaits applause, which nobody has set yet, so the task comes back pending.
  const Task<int> bow = Stage::actor->Bow();
  EXPECT_FALSE(bow.IsCompleted());
  // InterpretedInstance goes from the adaptor to the C# object and HostSide leads back. The round
  // trip must end at the same pointer, not at a second adaptor.
  const Value extra = InterpretedInstance(Stage::actor);
  EXPECT_EQ(HostSide(extra), Value(Stage::actor));
  // Applaud(41) sets the result that Bow awaits; Bow adds 1 and its task holds 42 as soon as this
  // call returns.
  domain.Invoke(*extra.Type()->FindMethod("Applaud", 1), extra, {41});
  ASSERT_TRUE(bow.IsCompleted());
  EXPECT_EQ(bow.Result(), 42);
}

TEST_F(Adaptors, FindOtherMethodsByExactTypesOrByCount) {
  Play("Hire", {false});
  auto& extra = dynamic_cast<ActorAdaptor&>(*Stage::actor);
  EXPECT_EQ(extra.learn("to be"), 0) << "the method of that name has another result";
  EXPECT_EQ(extra.improvise(7), Value("well, 7"));
  EXPECT_TRUE(extra.improvise.Exists());
  // Improvise takes one argument, so a signature with none doesn't find it. Calling such a missing
  // method gives null where the result type has one, as Text does, and throws for int, which has
  // none.
  EXPECT_FALSE(ByCount<void()>(extra, "Improvise").Exists());
  EXPECT_EQ(ByCount<Text()>(extra, "Improvise")(), nullptr);
  EXPECT_THROW(ByCount<int()>(extra, "Improvise")(), NullReferenceException);
  // The count fits, so the method is found and runs; it is its string result that can't become an
  // int.
  EXPECT_THROW(ByCount<int(int)>(extra, "Improvise")(1), InvalidCastException);

  // CallBack waits for the applause too. With 1 clap, 1 > 0 holds and it returns this, which must
  // reach the host as the adaptor already in Stage::actor.
  const auto called = extra.callBack();
  ByCount<void(int)>(extra, "Applaud")(1);
  ASSERT_TRUE(called.IsCompleted());
  EXPECT_EQ(called.Result(), Stage::actor);

  Play("Hire", {true});
  auto& diva = dynamic_cast<StarAdaptor&>(*Stage::actor);
  EXPECT_EQ(diva.learn("to be"), 5);
  EXPECT_EQ(diva.improvise("no"), Value("well, no")) << "a private one of the base class";
}

TEST_F(Adaptors, KeepTheHostsHandlersInTheFieldOfAnEvent) {
  struct Audience {
    void Hear(int claps) { heard += claps; }
    int heard = 0;
  } stalls, gallery;
  Play("Hire", {false});
  auto& extra = dynamic_cast<ActorAdaptor&>(*Stage::actor);
  // The stalls are added twice and the gallery once. After the gallery is removed, 3 claps are
  // heard twice by the stalls, which makes 6.
  for (Audience* audience : {&stalls, &gallery, &stalls}) extra.applauded += {audience, &Audience::Hear};
  // The handlers now sit in the field of a C# object and have to survive a collection there.
  domain.Collect();
  // Built anew, yet it removes the handler added above: the two are matched by object and method.
  extra.applauded -= {&gallery, &Audience::Hear};
  ByCount<void(int)>(extra, "Applaud")(3);
  EXPECT_EQ(stalls.heard, 6);
  EXPECT_EQ(gallery.heard, 0);
  EXPECT_EQ(printed, "thanks");

  // The field holds an Action<int>, so an event without arguments can't be added to it. The next
  // line names a field that holds no delegate at all.
  EXPECT_THROW(BridgedEvent<>(extra, "Applauded") += [] {}, InvalidCastException);
  EXPECT_THROW(BridgedEvent<>(extra, "applause") += [] {}, InvalidCastException);
  Play("Hire", {true});
  // Keeps the adaptor alive past the disposal below, where it is touched once more.
  const auto held = Stage::actor;
  auto& diva = dynamic_cast<StarAdaptor&>(*held);
  EXPECT_THROW(diva.applauded += [](int) {}, NullReferenceException) << "the field is its base's";
  domain.Dispose();
  // Adding threw above, but removing after the disposal has to return quietly; an exception here
  // would fail the test.
  diva.applauded -= {&stalls, &Audience::Hear};
}

TEST_F(Adaptors, StandForTheirInstanceWhereTheHostReflects) {
  Play("Hire", {false});
  // Holds the host's pointer, not the C# object. Reflection on the C# types has to find the
  // instance behind it by itself.
  const Value actor = Stage::actor;
  const TypeInfo& extra = *domain.GetType("Extra");
  EXPECT_EQ(extra.FindProperty("Name")->Get(actor), Value("extra"));
  // Reflection gives the result with its declared type, so the C# long arrives as int64_t.
  EXPECT_EQ(extra.FindMethod("Learn", 1)->Invoke(actor, std::array{Value("")}), Value(int64_t{5}));
  // Shines belongs to Diva and the actor is an Extra, so the instance is refused before the method
  // runs.
  EXPECT_THROW(domain.GetType("Diva")->FindMethod("Shines", 0)->Invoke(actor, {}), InvalidCastException);
  // The first call has to choose the constructor that takes an Extra over the one that takes a
  // string. In the second, null has to fit int?.
  EXPECT_TRUE(domain.Instantiate("Agent", {actor}) && domain.Instantiate("Agent", {nullptr, true}));
}

TEST_F(Adaptors, OfTheHostTakeOverFromTheOneForIterators) {
  // Answers by itself without asking C#, which shows whose adaptor was used. Before it is
  // registered, the C# iterator runs and its yield break makes MoveNext false.
  struct Stepper : Adaptor, IRoutine {
    bool MoveNext() override { return true; }
    Value Current() const override { return "the host's own"; }
  };
  EXPECT_FALSE(Play("Rehearse").As<RoutinePtr>()->MoveNext());
  domain.RegisterAdaptor<Stepper, IRoutine>();
  EXPECT_EQ(Play("Rehearse").As<RoutinePtr>()->Current(), Value("the host's own"));
  // The built-in adaptor can be replaced, but one that the host has registered can't.
  EXPECT_THROW((domain.RegisterAdaptor<Stepper, IRoutine>()), InvalidOperationException);
}

TEST_F(Adaptors, AreTheMostDerivedOneAndLeadBackToOneObject) {
  Play("Hire", {true});
  Play("Keep");
  // Stage::actor is declared as IActor, for which an adaptor is registered too. The cast succeeds
  // only if the one for the more derived IStar was chosen.
  const auto star = std::dynamic_pointer_cast<IStar>(Stage::actor);
  ASSERT_TRUE(star);
  EXPECT_EQ(star->Name(), "diva");

  const Value diva = InterpretedInstance(star);
  EXPECT_EQ(diva.Type(), domain.GetType("Diva"));
  EXPECT_EQ(HostSide(diva).As<std::shared_ptr<IStar>>(), star);
  // StarAdaptor isn't an IDisposable, so this is a second adaptor for the same Diva. IsKept
  // receives it and must still see the object it kept, and disposing through it must change what
  // Shines says through the first.
  const auto disposable = diva.As<std::shared_ptr<IDisposable>>();
  EXPECT_EQ(Play("IsKept", {disposable}), Value(true));
  disposable->Dispose();
  EXPECT_FALSE(star->Shines());
}

TEST_F(Adaptors, OfClassesReachTheBaseWithoutLooping) {
  // Mumbler.Cue calls base.Cue(). If that went to the adaptor's override, it would ask C# again
  // without end; it has to run the host's own code.
  EXPECT_EQ(Play("Prompt"), Value("(CUE 1 of 1)"));
  EXPECT_EQ(Stage::prompter->Cue(), "CUE 2 of 2");
  EXPECT_EQ(Stage::prompter->Aside(), nullptr) << "a forwarded member that hot code doesn't override";
  // Only an adaptor that is owned by the shared pointer in Stage can hand out that pointer itself.
  EXPECT_EQ(Stage::prompter->shared_from_this(), Stage::prompter);
}

TEST_F(Adaptors, OfEngineObjectsGoWithTheDomain) {
  Play("Write");
  domain.Collect();
  ASSERT_TRUE(Stage::script);
  // Two lines times the 3 pages that Write has set on the host's own field.
  EXPECT_EQ(Stage::script->Length(), 6);
  EXPECT_EQ(Stage::script->Line(1), "Who?");
  // A negative index makes Comedy call base.Line, so this text comes from the host's class.
  EXPECT_EQ(Stage::script->Line(-1), "line -1");
  EXPECT_EQ(Play("IsWritten"), Value(true));
  Stage::script->Burn();
  EXPECT_FALSE(Stage::script);
  // After Burn, written converts to false, so IsWritten reads Stage.script again, finds null there
  // and returns false.
  EXPECT_EQ(Play("IsWritten"), Value(false));

  Play("Write");
  // The first script ended by Burn, this one by the disposal: engine objects made by hot code
  // don't outlive their domain.
  domain.Dispose();
  EXPECT_FALSE(Stage::script);
}

TEST_F(Adaptors, AreNotNeededForInterfaces) {
  Play("Juggle");
  EXPECT_EQ(Stage::crew->Trade(), "juggler");
  // The exchange empties Stage::crew, so juggler is the host's only hold on the object during the
  // collection that follows.
  const auto juggler = std::dynamic_pointer_cast<IJuggler>(std::exchange(Stage::crew, nullptr));
  ASSERT_TRUE(juggler);
  domain.Collect();
  juggler->SetBalls(juggler->Balls() + 1);
  EXPECT_EQ(juggler->Balls(), 4);

  // The first call raises heights[0] from 1 to 6, drops 5 and turns count into -5. The second adds
  // -5, which brings heights[0] back to 1, and turns count into 5. The handler is gone by then, so
  // dropped stays 5. Both calls ask the prompter, hence "cue 2".
  int dropped = 0, count = 5;
  const Action<int> drop = [&](int balls) { dropped += balls; };
  Array<int> heights{1, 2};
  Prompter prompter;
  juggler->AddDropped(drop);
  EXPECT_EQ(juggler->Juggle("clubs", {0, 7, 0}, count, TypeOf<Prompter>(), heights, prompter), juggler);
  juggler->RemoveDropped(drop);
  EXPECT_EQ(juggler->Juggle("rings", {0, 8, 0}, count, TypeOf<Prompter>(), heights, prompter), juggler);
  EXPECT_EQ(juggler->Trade(), "rings 8 Prompter cue 2");
  EXPECT_EQ(count, 5);
  EXPECT_EQ(dropped, 5);
  EXPECT_EQ(heights[0], 1);
  EXPECT_EQ(juggler->Rest().Result(), "zzz");
  domain.Dispose();
  EXPECT_THROW(juggler->Balls(), ObjectDisposedException);
}

TEST_F(Adaptors, OfAClassAndItsInterfacesAreOneObject) {
  Play("HireBoth");
  const auto crew = Value(Stage::prompter).As<std::shared_ptr<ICrew>>();
  EXPECT_EQ(crew->Trade(), "prompter");
  EXPECT_EQ(Play("IsBoth", {crew}), Value(true));
  // Goes from the crew interface to another one of the same object. Both.Dispose writes cues, a
  // field of the host's class, so the prompter in Stage shows the change.
  Value(crew).As<std::shared_ptr<IDisposable>>()->Dispose();
  EXPECT_EQ(Stage::prompter->cues, -1);
}

TEST(DomainCheck, NamesTheClassesThatLackAnAdaptor) {
  // A domain of its own, since the fixture's adaptors would hide the complaints. The classes from
  // Lamp on must pass without any: no adaptor has to be registered for what they derive from or
  // implement.
  Domain domain;
  domain.Load(CompileGuest(R"(
      class Play : Theatre.Script {}
      class Souffleur : Theatre.Prompter {}
      class Safe : Theatre.ISealed {}
      class Lamp : Engine.Component {}
      class Extra : Lamp, Theatre.ICrew, System.IDisposable { public string Trade => "extra"; public void Dispose() {} }
      class Mistake : Theatre.StageFright {}
      class Props : System.Collections.Generic.List<int> { System.Collections.Generic.IEnumerator<int> All() { yield return 1; } })"));
  const Text souffleur = "Souffleur can't derive from Theatre.Prompter, which only classes of the host can.";
  const Text safe = "Safe can't implement Theatre.ISealed, which only classes of the host can.";
  EXPECT_THAT(domain.Check(), ElementsAre("Play can't derive from Theatre.Script, which only classes of the host can.",
                                          souffleur, safe));
  domain.RegisterAdaptor<ScriptAdaptor, Script>();
  EXPECT_THAT(domain.Check(), ElementsAre(souffleur, safe));
}

TEST_F(Adaptors, RefuseWhatTheyCantBe) {
  // The fixture has already registered an adaptor for IActor.
  EXPECT_THROW((domain.RegisterAdaptor<StarAdaptor, IActor>()), InvalidOperationException);
  // Loading a class that implements ISealed is allowed; the error comes when an instance has to
  // cross to the host.
  EXPECT_THAT([&] { Play("Sneak"); }, testing::ThrowsMessage<NotSupportedException>(HasSubstr("Theatre.ISealed")));
}

TEST_F(Adaptors, LiveWhileEitherSideHoldsThem) {
  Play("Hire", {true});
  domain.Collect();
  EXPECT_EQ(Stage::actor->Name(), "diva");

  // Now C# holds the instance and the host lets go. The adaptor itself has to stay, or the weak
  // pointer would expire.
  Play("Keep");
  const std::weak_ptr<IActor> kept = std::exchange(Stage::actor, nullptr);
  domain.Collect();
  ASSERT_FALSE(kept.expired());
  EXPECT_EQ(kept.lock()->Name(), "diva");

  // Stage::actor is null by now, so this overwrites kept with null and nobody holds the Diva any
  // more.
  Play("Keep");
  domain.Collect();
  EXPECT_TRUE(kept.expired());
}

TEST_F(Adaptors, StaySafeToTouchAfterTheDomain) {
  Play("Hire", {false});
  const auto held = Stage::actor;
  auto& extra = dynamic_cast<ActorAdaptor&>(*held);
  EXPECT_EQ(extra.Name(), "extra");
  EXPECT_TRUE(extra.IsAlive());
  domain.Dispose();

  ConsoleLines console;
  EXPECT_FALSE(extra.IsAlive());
  // A forwarded interface call throws after the disposal, while a ByCount call only warns and
  // returns an empty result.
  EXPECT_THROW(extra.Name(), ObjectDisposedException);
  EXPECT_EQ(extra.improvise(1), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre("Warning: Improvise isn't called: its domain has been disposed."));
  EXPECT_EQ(extra.InterpretedInstance().Type()->FullName(), "Extra");
}

}  // namespace
}  // namespace Engine::Hot
