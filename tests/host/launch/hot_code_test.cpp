/*
 * Runs compiled C# guests against the host's services and compares what they print or return with
 * fixed texts. The cases cover plain calls, awaited tasks, timers, downloads, the cache and JSON
 * mapping. A last test walks through the reference assembly and resolves and compiles what a guest
 * could name in it. Tasks advance only while the test steps frames or runs turns, so the loops
 * come before the results are read.
 */
#include <deque>
#include <filesystem>

#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "engine/hot/runtime.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/task.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "host/launch/startup/pivra_bootstrapper.h"
#include "support/console_lines.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine::Hot {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

// Compiled at the first call and kept for the rest of the process, since several tests load the
// same assembly into guests of their own.
const std::string& Facades() {
  static const std::string assembly = CompileGuestFiles("tests/host/launch/Facades.cs");
  return assembly;
}

TEST(HotCode, UsesTheFacades) {
  const Installation app;
  ConsoleLines console;
  AppStartup::RegisterServices();
  Guest guest(Facades());

  const std::pair<const char*, const char*> cases[] = {
      {"Remember", R"(hello?3; False; 2; ["rope","lamp"]; )"},
      {"SaveTogether", R"({"purse":{"coins":2},"level":3}; {"purse":{"coins":2},"level":3}; )"},
      {"Look", "1; "},
      {"Stray", "0 1 2 3 4; "},
      {"Tell", "won Cave; False; "},
      {"Map", R"(1.5 Reef 0; 3; {"ids":[1,2]}; )"},
      {"Pack", "2 True 5 4; 6 1 9; "},
      {"Count", R"({"Lost":{"row":2}}; )"},
      {"Resolve", "True; hoot True; True 5; mind the rules; "},
      {"Reflect", "2 hoot; no column; hoot; "},
      {"Lean", "900150983cd24fb0d6963f7d28e17f72; 7; True False; True; True; {}; "},
  };
  // The methods run in this order in one guest, so what one leaves behind is there for the next.
  for (auto [method, printed] : cases) {
    guest.Call("Game", method);
    // The exchange empties the output, so that a case is compared with its own text only.
    EXPECT_EQ(std::exchange(guest.printed, ""), printed);
  }
  EXPECT_THAT(console.Take(), Contains("Warning: game: Lost"));

  const auto answer = guest.Call("Game", "Wait").As<Task<int>>();
  // Allows at most 20 frames of 0.1 seconds, thus two seconds of game time. A task that never ends
  // fails the assertion below instead of hanging the test.
  for (int frame = 0; frame < 20 && !answer.IsCompleted(); ++frame) Frame::Step(0.1f);
  ASSERT_TRUE(answer.IsCompleted());
  EXPECT_EQ(answer.Result(), 5);
  EXPECT_EQ(guest.printed, "clang; blink; ");

  const auto threads = guest.Call("Game", "ComeHome").As<Task<Text>>();
  for (int frame = 0; frame < 20 && !threads.IsCompleted(); ++frame) Frame::Step(0.1f);
  ASSERT_TRUE(threads.IsCompleted());
  EXPECT_EQ(threads.Result(), "1 1 1 1");
}

TEST(HotCode, EndsItsTimersWhileItIsDestroyed) {
  const Installation app;
  Guest guest(Facades());
  // The same guest lights a second lantern for the second round, so the count goes on and only its
  // growth is compared.
  for (const bool atOnce : {false, true}) {
    const auto lantern = guest.Call("Game", "Light").As<Ref<SceneObject>>();
    const auto blinks = [&] { return guest.Call("Game", "Blinks").As<int32_t>(); };
    const int32_t before = blinks();
    for (int i = 0; i < 3; ++i) Frame::Step(0.1f);
    // Proves that the timer runs at all; otherwise the standstill checked below would mean
    // nothing.
    EXPECT_GT(blinks(), before);
    atOnce ? DestroyNow(lantern) : Destroy(lantern);
    // A frame without any time gives the deferred Destroy its chance to happen before the count is
    // taken.
    Frame::Step(0);
    const int32_t last = blinks();
    Frame::Step(0.1f);
    EXPECT_EQ(blinks(), last);
  }
}

TEST(HotCode, AwaitsAQueueOfFiles) {
  const Installation app;
  ConsoleLines console;
  AppStartup::RegisterServices();
  const TemporaryFolder folder;
  WebServer server;
  server.Serve("/map", {.body = "treasure"});
  Guest guest(Facades());

  const auto fetched = guest.Call("Game", "Fetch", {server.Url("/"), folder.Path()}).As<Task<>>();
  ASSERT_TRUE(RunUntil([&] { return fetched.IsCompleted(); }));
  fetched.Wait();
  // The body "treasure" has 8 bytes, which gives "Success 8". The other request asks for something
  // that isn't served and gets 404, and the queue still comes to its end.
  EXPECT_EQ(guest.printed, "Success 8; HttpError 404; ");
  for (const char* name : {"map", "copy"}) EXPECT_EQ(ViewOf(Files::ReadAll(folder / name)), "treasure");
}

TEST(HotCode, UsesTheCacheEvenWithoutAPackage) {
  const TemporaryFolder data;
  // Only a data folder is configured here, where the other tests use an Installation. The caching
  // is therefore set up by hand two lines below.
  App::Configure({.data = data.Path()});
  AppStartup::RegisterServices();
  Pivra::Impl::PivraBootstrapper::InitializeCaching();
  WebServer server;
  server.Serve("/a.txt", {.body = "hello"});
  Guest guest(Facades());
  const auto text = guest.Call("Game", "Fetch", {server.Url("/a.txt")}).As<Task<Text>>();
  ASSERT_TRUE(RunUntil([&] { return text.IsCompleted(); }));
  EXPECT_EQ(text.Result(), "hello");
  EXPECT_EQ(guest.printed, "HttpCacheItem True 30; ");
}

TEST(HotCode, HasItsClassesMappedToJsonAndBack) {
  Guest guest(Facades());
  // The text goes through the guest's classes and back, so the differences show the mapping. The
  // name "Lost" returns as 1 and "Won" as 0, the empty object in "chests" gains a reason of 1,
  // "heard" returns as "Heard", and "secret" and "edition" are not written.
  const Value written = guest.Call("Game", "MapBack", {R"({
    "best": 3, "worst": null, "last": "Lost", "tries": [1, null], "spots": [{"row": 4}], "grid": [[1], []],
    "prizes": [{"reason": 1}], "hints": ["a"], "chests": {"gold": [{}]}, "anything": {"x": [true]},
    "secret": "told", "edition": 2, "heard": [1, "Won"]})"});
  EXPECT_EQ(guest.printed, "kept1; ");
  EXPECT_EQ(written.ToText(),
            R"({"best":3,"worst":null,"last":1,"tries":[1,null],"spots":[{"row":4}],"grid":[[1],[]],)"
            R"("prizes":[{"reason":1}],"hints":["a"],"chests":{"gold":[{"reason":1}]},"anything":{"x":[true]},)"
            R"("Heard":[1,0]})");
}

// Relies on the order of the Access values, where those from Protected upwards can be seen by
// guests. The owners are checked outwards, so a public member of a private nested class is not
// reachable.
bool IsReachable(const Cil::Member& member) {
  return member.access >= Cil::Access::Protected && (!member.owner || IsReachable(*member.owner));
}

/// As a guest names it: by its name alone.
Cil::Type Foreign(const Cil::Type& type, std::deque<Cil::Type>& types,
                  std::deque<std::vector<const Cil::Type*>>& lists) {
  Cil::Type foreign = type;
  // Without the definition the loader has to find the type by its name, as it does for a guest's
  // assembly.
  foreign.definition = nullptr;
  // This reference must survive the recursive calls below, which append to the same container. A
  // deque leaves references to its elements valid when it grows at the end; a vector would not.
  auto& arguments = lists.emplace_back();
  for (const Cil::Type* argument : type.arguments)
    arguments.push_back(&types.emplace_back(Foreign(*argument, types, lists)));
  foreign.arguments = arguments;
  return foreign;
}

TEST(Reference, ComesWithTheCommentsOfTheHeaders) {
  const Bytes documentation = Files::ReadAll(std::filesystem::path(ReferencePath()).replace_extension("xml").string());
  EXPECT_THAT(std::string(ViewOf(documentation)),
              HasSubstr("<summary>Called once, before the first of the next four callbacks.</summary>"));
}

TEST(HotCode, FindsAllThatTheCompilerWasShown) {
  const auto reference = Cil::Image::Read(ViewOf(Files::ReadAll(ReferencePath())));
  Guest guest(CompileSource("class Nothing {}"));
  Runtime& runtime = guest.Inside();
  const Entered entered(runtime);
  Loader& loader = *runtime.loader;
  std::vector<std::string> faults;
  size_t bound = 0;

  // Turns an exception into a fault with the member's name, so that one run reports all the
  // members that fail. Members that a guest can't reach are skipped.
  auto check = [&](const Cil::Member& member, const auto& resolve) {
    try {
      if (IsReachable(member)) resolve();
    } catch (const Exception& error) {
      faults.push_back(fmt::format("{}: {}", member.name, error.Message()));
    }
  };
  // Compiles the method, which shows more than finding it. Null is accepted and isn't counted.
  auto bind = [&](Method* method) {
    if (method) Compile(runtime, *method);
    bound += method != nullptr;
  };
  std::deque<Cil::Type> types;
  std::deque<std::vector<const Cil::Type*>> lists;
  auto foreign = [&](const Cil::Type& type) { return &types.emplace_back(Foreign(type, types, lists)); };
  const Scope scope{Origin::Guest};
  // A generic method takes as many of these as it has type parameters, so four is the limit; a
  // plain method takes none.
  const std::vector<const Cil::Type*> texts(4, foreign({.name = "System.String"}));  // for any type parameters

  for (const Cil::TypeDef& type : reference->Types()) {
    // Generic classes come from C# files of ours, which are compiled into both.
    if (type.fullName.find('`') != type.fullName.npos) continue;
    const Cil::Type* owner = foreign({.name = type.fullName});
    check(type, [&] {
      Class& own = loader.Resolve(*owner, scope);
      own.Prepare();
      // Compares addresses: the base must be the very same Class that the loader gives for its
      // name.
      if (type.base) EXPECT_EQ(own.Base(), &loader.Resolve(*foreign(*type.base), scope)) << type.fullName;
      for (const Cil::Type* named : type.interfaces) {
        Class& implemented = loader.Resolve(*foreign(*named), scope);
        EXPECT_TRUE(implemented.Accepts(own)) << type.fullName;
        for (const Cil::MethodDef& method : implemented.definition->methods) {
          // Interfaces have no implementations to bind, and generic methods would need type
          // arguments here.
          if (!type.isInterface && method.typeParameters.empty())
            bind(own.Implementation(implemented.MethodOf(method)));
        }
      }
    });
    for (const Cil::FieldDef& field : type.fields) {
      check(field, [&] {
        Field& found = loader.Resolve(Cil::FieldRef{owner, field.name, foreign(*field.type)}, scope);
        // Loading, storing and taking the address have separate accessors, so each is bound on its
        // own.
        for (auto use : {Border::Use::Load, Border::Use::Store, Border::Use::Address})
          bind(runtime.border->Accessor(found, use));
      });
    }
    for (const Cil::MethodDef& method : type.methods) {
      const auto isRefusal = [](const Cil::Attribute& each) {
        return each.constructor->owner->name == "System.ObsoleteAttribute";
      };
      if (std::ranges::any_of(method.attributes, isRefusal)) continue;  // the compiler lets nobody call it
      check(method, [&] {
        // The signature is copied from the definition, then its parameters and its result are
        // replaced by types that are known by name alone.
        Cil::MethodRef named{owner, method.name, method.signature};
        auto& parameters = lists.emplace_back();
        for (const Cil::Type* parameter : method.signature.parameters) parameters.push_back(foreign(*parameter));
        named.signature.parameters = parameters;
        named.signature.result = foreign(*method.signature.result);
        named.arguments = std::span(texts).first(method.typeParameters.size());
        Method& found = loader.Resolve(named, scope);
        if (!method.isAbstract) bind(&found);  // interfaces written in C# have no code
      });
    }
  }
  EXPECT_THAT(faults, IsEmpty());
  // Guards against an empty pass: if nothing had been read from the reference, there would be no
  // faults either.
  EXPECT_GT(bound, 1000u);
}

}  // namespace
}  // namespace Engine::Hot
