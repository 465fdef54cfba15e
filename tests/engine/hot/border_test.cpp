/*
 * Drives compiled C# against the Harbour types and checks what crosses the border between the two
 * languages. One test runs whole classes of checks written in C#. The others call a single method
 * of the C# class Calls through the Border fixture and look at the effect from the host:
 * allocations, lifetimes, threads, background state, cancellation, disposal, stack traces and
 * redirected methods. Tests that count boats rely on earlier ones having freed theirs, since that
 * counter is static.
 */
#include <thread>

#include <gmock/gmock.h>

#include "border_fixture.h"
#include "engine/files/io_exception.h"
#include "engine/files/temporary_folder.h"
#include "engine/hot/runtime.h"
#include "engine/tasks/background.h"
#include "engine/tasks/manual_clock.h"
#include "guest.h"
#include "sharing_fixture.h"
#include "support/allocations.h"
#include "support/console_lines.h"
#include "support/turns.h"

using namespace Engine;

namespace Harbour {

// Tug is local and not marked for reflection, so C# can know the object only as a Boat. A call to
// Kind must still reach the override and say "tug".
std::shared_ptr<Boat> Port::Unmarked() {
  struct Tug : Boat {
    using Boat::Boat;
    Text Kind() const override { return "tug"; }
  };
  return std::make_shared<Tug>("Tom");
}

// Logs isn't marked either and has two interfaces as bases. Dispose sets the berth to 0, so its
// effect can be seen through the other interface.
std::shared_ptr<IMoored> Port::Raft() {
  struct Logs : IDisposable, IMoored {
    void Dispose() override { berth = 0; }
    int Berth() const override { return berth; }
    Text Hail(Text words) override { return words; }
    int berth = 2;
  };
  return std::make_shared<Logs>();
}

// The number picks the error: 0 to 2 are engine errors with different data, 3 is a plain C++
// exception that the engine doesn't define, and any other number means a disposed object.
void Port::Fail(int how) {
  // The inner exception is shared because the outer one has to own it; Catch reads its message.
  if (how == 0) throw ArgumentNullException("rope", "No rope.", FormatException().Share());
  if (how == 1) throw AgroundException(2);
  if (how == 2) throw FileNotFoundException("No chart.", "chart.png");
  if (how == 3) throw std::runtime_error("foreign");
  throw ObjectDisposedException();
}

// Handles two kinds of error and lets any other pass on to the caller. The first handler reads the
// message of the inner exception, so an argument error must carry one.
Text Port::Catch(Action<> action) {
  try {
    action();
    return "nothing";
  } catch (const ArgumentException& error) {
    return fmt::format("argument {} {} {}", error.ParamName(), error.TypeName(), error.InnerException()->Message());
  } catch (const AgroundException& error) {
    return fmt::format("aground {}", error.Depth());
  }
}

Text Store::Kept() const {
  // A lambda can't name itself, so it receives itself as the first argument in order to print
  // nested containers. A dictionary that maps a to the list 1, 2 becomes {a:[1,2]}.
  auto print = [](auto& self, const Value& value) -> std::string {
    const ContainerInfo* info = value ? value.Type()->container : nullptr;
    if (!info) return value.ToText().String();
    std::vector<std::string> parts;
    const void* key = nullptr;
    // next moves the cursor and returns null at the end. For a container with keys it also points
    // key at the key that belongs to the item.
    for (size_t cursor = 0; const void* item = info->next(value.Instance(), cursor, key);) {
      Value loaded, name;
      info->element->load(item, loaded);
      // Containers without keys have no info->key, and key then stays null.
      if (info->key) info->key->load(key, name);
      parts.push_back((info->key ? name.ToText().String() + ":" : "") + self(self, loaded));
    }
    const std::string all = fmt::format("{}", fmt::join(parts, ","));
    return info->key ? "{" + all + "}" : "[" + all + "]";
  };
  return print(print, anything);
}

void Store::AddToKept(Value item) {
  // Whatever is kept must be a container already, as neither the type nor the container is
  // checked.
  const ContainerInfo& info = *anything.Type()->container;
  // add makes room and returns the address of the new element, and store then writes the item
  // there. The null key means that this suits lists, not dictionaries.
  info.element->store(info.add(anything.Instance(), nullptr), item);
}

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Property;
using testing::Throws;

// Compiles the C# files at the first call and keeps the bytes, so each guest loads the same
// assembly without compiling it again.
const std::string& Crossings() {
  static const std::string assembly =
      CompileGuestFiles("tests/engine/hot/border/*.cs tests/engine/hot/checks/Check.cs");
  return assembly;
}

class Border : public testing::Test {
 protected:
  // The listener may be a C# delegate. It is dropped here, before the guest member is destroyed,
  // and so doesn't stay behind for the next test.
  ~Border() override { Port::listener = nullptr; }
  Value Call(std::string_view method, std::vector<Value> arguments = {}) {
    return guest.Call("Calls", method, std::move(arguments));
  }

  Guest guest{Crossings()};
};

TEST(Crossings, HoldWhetherOrNotTheHeapIsStressed) {
  // The second round repeats the checks with the heap under stress, to show up objects that
  // survived the first round by luck.
  for (bool stressesHeap : {false, true}) {
    std::string printed;
    Hot::Options options{.allowsAllDelegates = true, .output = [&](std::string_view text) { printed += text; }};
    options.stressesHeap = stressesHeap;
    Hot::Domain domain(options);
    domain.Load(Crossings());
    for (const char* checks : {"Crossings", "Sharing"}) {
      for (const MethodInfo& check : domain.GetType(checks)->methods) {
        if (!check.isPublic) continue;
        try {
          domain.Invoke(check, {});
        } catch (const Exception& error) {
          // An escaped error goes into the same text as a failed check's output, so the one
          // expectation below reports both with the name of the check.
          printed += error.ToText();
        }
        EXPECT_TRUE(printed.empty()) << check.name << ":\n" << printed;
        // Without this, one failure would be blamed on the checks after it as well.
        printed.clear();
      }
    }
  }
  // Both domains are gone by now, so a boat still afloat was kept by something outside them.
  EXPECT_EQ(Boat::afloat, 0);
}

TEST(Crossings, RunGamesThatWereCompiledBefore) {
  const TemporaryFolder folder;
  // An assembly with an earlier shape of Harbour: Anchor has a constructor with one argument, and
  // Heaviest takes only the crates. The game is compiled against it but runs against today's
  // types.
  Files::WriteAll(folder / "before.dll", BytesOf(CompileSource(R"(
      using System.Collections.Generic;
      namespace Harbour {
        public class Anchor { public int weight; public Anchor(string name) {} }
        public struct Crate { public string label; public int weight; }
        public class Port {
          public static List<List<int>> Grow(List<List<int>> rows) => null;
          public static Crate Heaviest(List<Crate> crates) => new Crate();
        }
      })")));
  Guest guest(CompileSource(R"(
      using System.Collections.Generic;
      using Harbour;
      static class Game {
        static int Grow() => Port.Grow(new List<List<int>> { new List<int> { 1 } }).Count;
        static int Make() => new Anchor("bow").weight;
        static string Weigh() => Port.Heaviest(new List<Crate> { new Crate { label = "tea", weight = 1 } }).label;
      })",
                            "-target:library -r:" + (folder / "before.dll").String()));
  // The old Grow returned null, so a count of 2 shows that the host's function ran: it added a row
  // to the one given. The weight of 3 is the host's default for an argument the old constructor
  // didn't have.
  EXPECT_EQ(guest.Call("Game", "Grow"), Value(2));
  EXPECT_EQ(guest.Call("Game", "Make"), Value(3));
  EXPECT_EQ(guest.Call("Game", "Weigh"), Value("tea"));
}

TEST_F(Border, PlainStructsCrossWithoutAllocation) {
  const Allocations allocations;
  const auto boat = std::make_shared<Boat>("Gull");
  auto costOf = [&](int rounds) {
    // Adds the allocations of C++ and those of the C# heap, so a cost can't hide by moving from
    // one to the other.
    const size_t before = allocations.Count() + guest.Inside().heap->GetFigures().allocations;
    Call("Steer", {boat, rounds});
    return allocations.Count() + guest.Inside().heap->GetFigures().allocations - before;
  };
  // Shows that the counters count at all; otherwise the comparison below would hold with zeros on
  // both sides. That one demands equal cost for 1000 rounds and for 2, so a round itself may
  // allocate nothing.
  ASSERT_GT(costOf(2), 0u);
  EXPECT_EQ(costOf(1000), costOf(2));
  // The three calls make 2 + 1000 + 2 = 1004 rounds, and each moves the boat by (0.5, 1, 1).
  EXPECT_EQ(boat->position, (Vector3{502, 1004, 1004}));
}

TEST_F(Border, LetsGoOfObjectsButNotOfOwnersOfWhatWasLent) {
  Call("Launch", {100});
  guest.Collect();
  // One boat of the hundred stays, because C# still holds something that was lent from it. After
  // Forget that hold is gone too.
  EXPECT_EQ(Boat::afloat, 1);
  Call("Forget");
  guest.Collect();
  EXPECT_EQ(Boat::afloat, 0);
}

TEST_F(Border, EngineObjectsThatHotCodeHasMadeGoWithIt) {
  Call("Anchor");
  guest.Collect();
  // The buoy outlives a collection and goes only with the guest. Port::buoy then turns false by
  // itself, though nobody has reset it.
  ASSERT_TRUE(Port::buoy);
  EXPECT_EQ(Port::buoy->number, 3);
  guest.Dispose();
  EXPECT_FALSE(Port::buoy);
}

TEST_F(Border, AReferenceIntoAnObjectKeepsIt) {
  EXPECT_EQ(Call("OutliveOwners"), Value(500.0f));
  guest.Collect();
  EXPECT_LT(Boat::afloat, 100);
}

TEST_F(Border, ArraysOfHotCodeOutliveTheDomain) {
  const auto numbers = Call("Count", {100'000}).As<Array<int>>();
  const auto names = Call("Name", {2}).As<Array<Text>>();
  guest.Dispose();
  ASSERT_EQ(numbers.Length(), 100'000u);
  EXPECT_EQ(numbers[99'999], 99'999);
  numbers[0] = 7;
  // The array still has to be writable after the disposal: 7 + 1 + 2 = 10.
  EXPECT_EQ(std::accumulate(numbers.begin(), numbers.begin() + 3, 0), 10);
  EXPECT_EQ(names[1], "1");
}

TEST_F(Border, WhatTheHostWritesBetweenTwoCallsIsNotLost) {
  const auto names = Call("Name", {3}).As<Array<Text>>();
  // Two rounds, because a change made after C# has already read the array once must arrive as
  // well.
  for (const char* name : {"a", "b"}) {
    names.Set(1, name);
    EXPECT_EQ(Call("Names").ToText(), fmt::format("0 {} 2", name));
  }
}

TEST_F(Border, DelegatesRunOnAnyThreadAndDoNothingAfterDisposal) {
  Call("Listen");
  // From here on Port::listener alone keeps the C# delegate alive.
  guest.Collect();
  std::thread(Port::listener, 4).join();
  EXPECT_EQ(guest.printed, "4");
  // A copy that stays callable after the disposal; calling it must neither throw nor print.
  const auto listener = Port::listener;
  guest.Dispose();
  EXPECT_NO_THROW(listener(5));
  EXPECT_EQ(guest.printed, "4");
}

TEST_F(Border, NamesASignatureThatIsNotRegistered) {
  // The second argument turns off the permission for all delegates, so each signature has to be
  // registered. The error names the C# type, and registering void(int) is enough to make the same
  // call work.
  Guest strict(Crossings(), false);
  EXPECT_THAT([&] { strict.Call("Calls", "Listen"); },
              Throws<NotSupportedException>(Property(&Exception::what, HasSubstr("System.Action`1[System.Int32]"))));
  strict.RegisterDelegate<void(int)>();
  strict.Call("Calls", "Listen");
  Port::listener(1);
  EXPECT_EQ(strict.printed, "1");
}

TEST_F(Border, TheHostsTaskMayEndOnAnotherThread) {
  TaskSource<int> number;
  const auto relayed = Call("Relay", {number.Get()}).As<Task<Text>>();
  // The C# method is suspended in the middle and waits for the host's task; the collection mustn't
  // free it.
  guest.Collect();
  std::thread([&] { number.SetResult(7); }).join();
  // The result is set on another thread, so the rest of the C# method may need some turns of the
  // main thread before it ends.
  ASSERT_TRUE(RunUntil([&] { return relayed.IsCompleted(); }));
  EXPECT_EQ(relayed.Result(), "got 7");
}

TEST_F(Border, TheMainThreadDoesWhatOthersNeedNothingBackFrom) {
  ConsoleLines console;
  Call("Anchor");
  std::thread([&] { Call("Tow"); }).join();
  // Takes the text and empties it, so the next check sees only what the main thread adds.
  EXPECT_EQ(std::exchange(guest.printed, ""), "IIIIN");
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Buoy.Count"), HasSubstr("Buoy.number"), HasSubstr("Buoy is for")));
  // Runs the calls that the other thread could only leave behind. Their output and errors appear
  // now, not while Tow was running.
  MainThread::RunPosted();
  EXPECT_EQ(guest.printed, "3x1 y0 z0 5");
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("not set to an instance"), HasSubstr("has been destroyed")));
  std::thread([&] { EXPECT_THROW(Call("Tow"), NullReferenceException); }).join();
}

TEST_F(Border, AGameStandsStillInTheBackgroundWhateverItAwaits) {
  TaskSource<int> number;
  const auto relayed = Call("Relay", {number.Get()}).As<Task<Text>>();
  Call("Walk");
  const auto steps = [&] { return Call("Steps").As<int>(); };
  MainThread::RunPosted();
  ASSERT_EQ(steps(), 2);
  Background::Set(true);
  bool isHostAtWork = false;
  // The host's own work has to go on in the background. It completes the task that C# awaits, yet
  // the C# code behind it mustn't continue.
  MainThread::Post([&] { isHostAtWork = number.SetResult(7); });
  for (int i = 0; i < 5; ++i) Background::RunPosted();
  EXPECT_TRUE(isHostAtWork);
  EXPECT_EQ(steps(), 2);
  EXPECT_FALSE(relayed.IsCompleted());
  EXPECT_EQ(Call("Blocks").As<int>(), 3) << "a game that blocks there still gets on";
  // Read again, because the blocking call above may have moved the game on.
  const int before = steps();
  Background::Set(false);
  // A single run is enough for one more step and for the relayed result that has been ready since
  // the background.
  MainThread::RunPosted();
  EXPECT_EQ(steps(), before + 1);
  EXPECT_EQ(relayed.Result(), "got 7");
}

TEST_F(Border, ItsTimersStandStillThereToo) {
  ManualClock clock;
  // Asking is itself a C# call with a task. Wait drives it to its end, so the question can be
  // answered even in the background.
  const auto ticks = [&] {
    const auto answer = Call("Ticks").As<Task<int>>();
    answer.Wait();
    return answer.Result();
  };
  Call("Tick");
  Background::Set(true);
  for (int i = 0; i < 20; ++i) {
    clock.Advance(1);
    Background::RunPosted();
    ASSERT_EQ(ticks(), 0);
  }
  Background::Set(false);
  // The test doesn't advance the clock again: the tick that fell due in the background comes once
  // the game is back.
  EXPECT_TRUE(RunUntil([&] { return ticks() == 1; }));
}

TEST_F(Border, TheHostsTokenCancelsHotCode) {
  CancelSource source;
  const auto sleep = Call("Sleep", {source.Token()}).As<Task<>>();
  guest.Collect();
  EXPECT_FALSE(sleep.IsCompleted());
  source.Cancel();
  // Checked right after Cancel, without running any turns in between, so the cancellation has to
  // take effect at once.
  EXPECT_EQ(sleep.Status(), TaskStatus::Cancelled);
}

TEST_F(Border, DisposalEndsAllWaiting) {
  TaskSource<int> number;
  CancelSource source;
  // Three kinds of waiting: for nothing that will ever come, for a task of the host and for its
  // token. The disposal has to fail them all, or a host that waits for one would hang.
  const Value waits[] = {Call("Never"), Call("Relay", {number.Get()}), Call("Sleep", {source.Token()})};
  guest.Dispose();
  for (const Value& wait : waits) EXPECT_THROW(wait.As<Task<>>().Wait(), ObjectDisposedException);
  // The host's sources end after the domain that listened to them; neither call may reach into it.
  number.SetResult(1);
  source.Cancel();
}

TEST_F(Border, AHotErrorStaysReadableAfterDisposal) {
  ErrorPtr error;
  try {
    Call("Dock");
  } catch (...) {
    // Takes shared ownership, so the error outlives both this handler and the guest.
    error = CurrentError();
  }
  guest.Dispose();
  ASSERT_TRUE(error);
  // The names of the frames must have been stored as text before the disposal, since the methods
  // they come from are gone.
  EXPECT_EQ(error->ToText(),
            "System.Collections.Generic.KeyNotFoundException: No such pier.\n"
            "  at Calls.Deeper()\n  at Calls.Dock()");
  EXPECT_EQ(error->Data().Get("StackTrace"), Value(error->StackTrace()));
}

TEST_F(Border, TheHostsErrorsShowTheFramesOfHotCode) {
  const std::string caught = Call("Complain").As<Text>().String();
  EXPECT_THAT(caught, HasSubstr("\n  at Calls.Complain()\n"));
  // The trace shows the game's methods, not the engine code that runs them.
  EXPECT_THAT(caught, Not(HasSubstr("Engine.Hot")));
  try {
    Call("RunAground");
    ADD_FAILURE();
  } catch (const AgroundException& error) {
    // The host's error has travelled through C# and back with its own type, and the C# frame
    // follows its message.
    EXPECT_THAT(error.ToText().String(), testing::EndsWith("Aground at 2.\n  at Calls.RunAground()"));
  }
}

TEST_F(Border, TheFirstRedirectionRunsInsteadOfTheMethod) {
  const auto ferry = std::make_shared<Ferry>("Tern");
  EXPECT_EQ(Call("Hail", {ferry}), Value("Tern: ahoy -1"));
  for (const char* word : {"first", "second"}) {
    // The method of the interface is redirected, while the object is a Ferry. word is captured by
    // value, since the loop variable is gone when the handler runs. The handler's own call to Hail
    // is a plain C++ call and doesn't come back here.
    guest.Redirect(TypeOf<IMoored>().FindMethod("Hail", 1), [&, word](const Value& self, std::span<const Value> given) {
      EXPECT_THAT(guest.StackText().String(), HasSubstr("Calls.Hail"));
      return Value(self.As<std::shared_ptr<IMoored>>()->Hail(given[0].As<Text>() + word));
    });
  }
  guest.Redirect(TypeOf<Port>().FindMethod("Negate", 1), [](auto&&...) { return Value(int8_t{-9}); });
  // Only "first" is added, so the second registration had no effect. The -9 replaces the -1 that
  // Negate gave before.
  EXPECT_EQ(Call("Hail", {ferry}), Value("Tern: ahoyfirst -9"));
}

}  // namespace
}  // namespace Harbour
