/*
 * Loads small guest programs into domains and checks what the host can do with their objects,
 * tasks and listeners while a domain lives, while it ends and afterwards. Circus is the usual
 * guest: Open ties it to the host through Stage, Port and a Boat, and disposal must undo those
 * ties. Stage and Port are static, so the tests share them and the fixture clears them. A dead
 * listener may stay in a host delegate until posted work runs or another listener is added.
 */
#include <thread>

#include <gmock/gmock.h>
#include <sanitizer/allocator_interface.h>

#include "adaptor_fixture.h"
#include "border_fixture.h"
#include "engine/scene/frame.h"
#include "engine/tasks/main_thread.h"
#include "guest.h"

/// Domains that come and go, and that meet each other, while the host holds what is theirs.
namespace Engine::Hot {
namespace {

using Harbour::Port;
using Theatre::IActor;
using Theatre::Stage;

// Open leaves references that run in circles across the border, and a task that can't finish by
// itself: Delay(-1) ends only by cancellation. Bow waits for a source that nobody completes.
constexpr const char* kTroupe = R"(
using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Harbour;
using Theatre;

class Clown : IActor {
  public List<Clown> friends = new List<Clown>();
  public Dictionary<string, Clown[]> acts;
  public IActor partner;
  public string Name => "clown";
  public Vector3 Move(Vector3 by, int times) => times > 0 ? partner.Move(new Vector3(by.x + 1, 0, 0), times - 1) : by;
  public async Task<int> Bow() => await new TaskCompletionSource<int>().Task;
}

class Hall : Component {
  readonly Scenery[] _scenery = new Scenery[10];
  protected override void OnCreate() {
    for (int i = 0; i < _scenery.Length; i++) _scenery[i] = new Scenery();
  }
}

static class Show {
  static readonly Boat boat = new Boat("");
  static async Task Open(Task<int> curtain, CancellationToken token) {
    var clown = new Clown();
    Stage.actor = clown;
    Stage.prop = new List<Clown> { clown };
    Port.listener = number => clown.friends.Add(clown);
    boat.rang += times => boat.name = clown.Name;
    await Task.WhenAll(curtain, Task.Delay(-1, token));
  }
  static void Listen(Boat where) {
    Port.listener += number => where.name += number;
    where.rang += times => where.name += times;
  }
  static void Interrupt(Action interruption) {
    try {
      Port.Pass(() => interruption());
    } finally {
      Console.Write("went on");
    }
  }
  static void Paint() {
    for (int i = 0; i < 1000; i++) new Scenery();
  }
  static void Rebuild() {
    SceneObject.Find("Hall")?.Destroy();
    SceneObject.Create("Hall").AddComponent<Hall>();
  }
  static int Count(List<Clown> clowns) => clowns[0].friends.Count;
  static string Greet(IActor actor) => actor.Name;
})";

// Compiled once, so that each Circus loads the very same bytes.
const std::string& Troupe() {
  static const std::string assembly = CompileGuest(kTroupe);
  return assembly;
}

class ActorAdaptor : public Adaptor, public IActor {
  Text Name() const override { return _name(); }
  Vector3 Move(Vector3 by, int times) override { return _move(by, times); }
  Task<int> Bow() override { return _bow(); }

  // A C# property is reached through its getter, hence get_Name.
  Bound<Text()> _name{*this, "get_Name"};
  Bound<Vector3(Vector3, int)> _move{*this, "Move"};
  Bound<Task<int>()> _bow{*this, "Bow"};
};

struct Circus : Guest {
  Circus() : Guest(Troupe()) { RegisterAdaptor<ActorAdaptor, IActor>(); }
  // A test may have disposed of the domain already, so Dispose must bear a second call.
  ~Circus() {
    Dispose();
    MainThread::RunPosted();  // the host's delegates lose its listeners in the next turn
  }
  Value Open() { return Call("Show", "Open", {TaskSource<int>().Get(), CancelSource().Token()}); }
};

class Lifetimes : public testing::Test {
 protected:
  // Listeners here capture locals of a test by reference and must not stay behind in a static.
  ~Lifetimes() override {
    Stage::actor = nullptr;
    Stage::prop = nullptr;
    Port::listener = nullptr;
  }
};

#if __has_feature(address_sanitizer)
// The first three loads fill what is made only once, such as Troupe's assembly. Thirty more must
// not raise the count of live bytes, which a small leak per domain would.
TEST_F(Lifetimes, MemoryComesBackAfterDomainsThatUsedTheWholeBorder) {
  auto bytesAfter = [](int loads) {
    for (int i = 0; i < loads; ++i) {
      Circus circus;
      const Value show = circus.Open();
      const Task<int> bow = Stage::actor->Bow();
      // Makes the clown its own friend, a cycle that counting references alone would never free.
      Port::listener(1);
      circus.LoadedTypes();
    }
    return __sanitizer_get_current_allocated_bytes();
  };
  const size_t before = bytesAfter(3);
  EXPECT_LE(bytesAfter(30), before);
  EXPECT_EQ(Harbour::Boat::afloat, 0);
}
#endif

TEST_F(Lifetimes, LargeThingsOfTheHostAreCollectedSoon) {
  Circus circus;
  circus.Call("Show", "Paint");  // a thousand megabytes in all
  EXPECT_LT(HeldMemory::Total(), 200u << 20);
}

// Fifty days make 500 Sceneries, of which only the last Hall's ten are still in use.
TEST_F(Lifetimes, WhatDestroyedComponentsHoldIsCollectedSoon) {
  Circus circus;
  for (int day = 0; day < 50; ++day) {
    circus.Call("Show", "Rebuild");
    Frame::Step(0.02f);
  }
  EXPECT_LT(HeldMemory::Total(), 200u << 20);
}

// The host's callback ends the domain and deletes its Circus while the guest's call is still on
// the stack below.
TEST_F(Lifetimes, ADomainMayEndInsideItsOwnCallOfTheHost) {
  auto circus = std::make_unique<Circus>();
  const Value show = circus->Open();
  const Action<> fire = [&] {
    // Keeps the actor, since disposal puts Stage::actor back.
    const auto actor = Stage::actor;
    circus->Dispose();
    EXPECT_THROW(actor->Name(), ObjectDisposedException);
    EXPECT_EQ(circus->printed, "");
    circus = nullptr;
  };
  EXPECT_THROW(circus->Call("Show", "Interrupt", {fire}), ObjectDisposedException);
  EXPECT_THROW(show.As<Task<>>().Wait(), ObjectDisposedException);
  EXPECT_EQ(Harbour::Boat::afloat, 0);
}

TEST_F(Lifetimes, WhatIsLeftOfADomainIsRefusedByTheNextOfItsAssembly) {
  std::optional<Circus> circus(std::in_place);
  circus->Open();
  const auto actor = Stage::actor;
  const auto prop = Stage::prop;
  const auto listener = Port::listener;
  circus.reset();
  EXPECT_FALSE(Stage::actor || Port::listener) << "what it has set is put back";
  Circus next;
  // Each domain has its own Clown, even from the same bytes, so the old list is no List<Clown>
  // here. An old actor still passes as an IActor and fails once its Name is asked for.
  EXPECT_THROW(next.Call("Show", "Count", {prop}), InvalidCastException);
  EXPECT_THROW(next.Call("Show", "Greet", {InterpretedInstance(actor)}), ObjectDisposedException);
  EXPECT_THROW(next.Call("Show", "Greet", {actor}), ObjectDisposedException);
  EXPECT_THROW(next.GetType("Clown")->FindProperty("Name")->Get(actor), TargetInvocationException);
  EXPECT_NO_THROW(listener(1));
}

TEST_F(Lifetimes, ListenersThatADomainLeavesBehindArePassedOver) {
  const auto boat = std::make_shared<Harbour::Boat>("");
  int heard = 0;
  const Action<int> hear = [&](int count) { heard += count; };
  Port::listener = hear;
  boat->rang += hear;
  Circus circus;
  circus.Call("Show", "Listen", {boat});
  // The list becomes hear, the guest's listener, hear. After the disposal joined(1) adds 2 and
  // Ring(1) adds 1, which makes 3.
  Action<int> joined = Port::listener;
  joined += hear;
  circus.Dispose();
  joined(1);
  boat->Ring(1);
  EXPECT_EQ(heard, 3);
  boat->rang += hear;
  EXPECT_EQ(boat->rang.Snapshot()->size(), 2) << "the dead one is forgotten";
}

TEST_F(Lifetimes, ThreadsOfTwoDomainsCallEachOthersObjects) {
  Circus circuses[2];
  const Value clowns[] = {circuses[0].Instantiate("Clown"), circuses[1].Instantiate("Clown")};
  // Each partner is the other clown's host side, so every step of Move crosses into the other
  // domain.
  for (int i : {0, 1}) clowns[i].Type()->FindField("partner")->Set(clowns[i], HostSide(clowns[1 - i]));
  EXPECT_EQ(clowns[0].Type()->FindField("partner")->Get(clowns[0]), HostSide(clowns[1]));

  auto tumble = [](const std::shared_ptr<IActor>& clown) {
    // Five steps take x from 0 to 5, and the sixth call, with times 0, returns it.
    for (int i = 0; i < 200; ++i) ASSERT_EQ(clown->Move({}, 5).x, 5);
  };
  // Declared last, so it is joined before the clowns and circuses go.
  const std::jthread other(tumble, clowns[0].As<std::shared_ptr<IActor>>());
  tumble(clowns[1].As<std::shared_ptr<IActor>>());
}

TEST_F(Lifetimes, WhatAMethodHasSetIsTakenBack) {
  Guest game(CompileGuest("static class Game { static void Play() => Theatre.Stage.curtain.Raise(\"up\"); }"));
  game.Call("Game", "Play");
  EXPECT_EQ(Stage::curtain->Height(), 4);
  // The fixture doesn't reset the curtain, so the disposal itself must bring it back.
  game.Dispose();
  EXPECT_EQ(Stage::curtain->Height(), 1);
}

TEST_F(Lifetimes, DelegatesOfTheHostLoseOnlyTheListenersOfTheGame) {
  const auto boat = std::make_shared<Harbour::Boat>("");
  int heard = 0;
  Port::listener = [&](int number) { heard += number; };
  {
    Circus circus;
    circus.Call("Show", "Listen", {boat});
    // Stands behind the guest's listener, which must go without taking its neighbours along. The
    // call with 1 adds 1 + 10, the later one with 2 adds 2 + 20: 33 in all.
    Port::listener += [&](int number) { heard += 10 * number; };
    Port::listener(1);
    EXPECT_EQ(boat->name, "1");
  }
  Port::listener(2);
  EXPECT_EQ(heard, 33);
  EXPECT_EQ(std::exchange(Port::listener, nullptr).Parts().size(), 2u);
}

}  // namespace
}  // namespace Engine::Hot
