/*
 * Checks that C# objects can stand in for the host's interfaces and base classes, and what remains
 * of them when their domain ends. Each test starts with a guest that has loaded Toys and has been
 * passed to the initializer, which has to happen before the host can use its objects. Make then
 * runs a static C# method and takes the result as a host type, so calls on it lead back into C#.
 * Tests about several domains load further guests from the same assembly and pass each to an
 * initializer by hand. What the host or a guest writes is read from `console`.
 */
#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/hot/guest.h"
#include "host/assets/catalog_id_transformer.h"
#include "host/base/json/lm_json.h"
#include "host/launch/adaptors/app_main_app_domain_initializer.h"
#include "host/launch/switching/bundle_go_back_manager.h"
#include "host/launch/switching/localization.h"
#include "host/lifecycle/sub_app_manager.h"
#include "host/lifecycle/sub_app_strategies.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/scenes/bootstrapper.h"
#include "host/services/aud/sounds.h"
#include "host/services/cast/cast.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/save/lm_json_region.h"
#include "host/subapps/schedule/super_download.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace App::Main {
namespace {

using namespace Engine;
using Pivra::Scene;
using testing::ElementsAre;
using testing::HasSubstr;

// Compiled once and shared by all guests that load it.
const std::string& Toys() {
  static const std::string assembly = CompileGuestFiles("tests/host/launch/adaptors/Toys.cs");
  return assembly;
}

class HotAdaptors : public testing::Test {
 protected:
  HotAdaptors() {
    ConsoleLog::Register();
    initializer.OnAppDomainLoaded(guest);
    // Drops what loading has written, since the tests expect exact lines.
    console.Take();
  }
  template <class T>
  std::shared_ptr<T> Make(std::string_view method) {
    return guest.Call("Toys", method).As<std::shared_ptr<T>>();
  }

  ConsoleLines console;
  AppMainAppDomainInitializer initializer;
  // Declared last and so destroyed first, while the initializer and the console still exist.
  Guest guest{Toys(), false};
};

TEST_F(HotAdaptors, AreThereForEveryInterfaceOfTheHost) {
  for (const TypeInfo* type :
       {&TypeOf<ISubAppManager>(), &TypeOf<ISubAppDownloadManager>(), &TypeOf<ISubAppDownloadDetail>(),
        &TypeOf<ISubAppSegmentDownloadDetail>(), &TypeOf<IDownloadStageHandler>(), &TypeOf<IDownloadableMiddleware>(),
        &TypeOf<Scene::ISwitchSceneAnimation>(), &TypeOf<Scene::ISwitchSceneMiddleware>(),
        &TypeOf<Scene::ISceneGoBackManager>(), &TypeOf<Lumora::Nimbra::Assets::ICustomIdTransormer>(),
        &TypeOf<Pivra::Cast::IQueryProcessor>(), &TypeOf<Pivra::Aud::IAudioLoader>(), &TypeOf<ILocalizable>(),
        &TypeOf<ISubAppStageHandler>(), &TypeOf<Pivra::IYieldableAndAwaitable>()}) {
    // Goes on after a failure, so one run names every interface that has no adaptor.
    EXPECT_TRUE(type->implement) << type->FullName();
  }
}

TEST_F(HotAdaptors, LetHotCodeKeepTheSubApps) {
  const auto store = Make<ISubAppManager>("MakeStore");
  EXPECT_EQ(store->ProjectCode(), "toys");
  store->SetIsTestMode(true);
  EXPECT_TRUE(store->IsTestMode());
  EXPECT_TRUE(store->IsInstalled("one"));
  EXPECT_TRUE(store->IsInstalled("one", "zh"));
  auto installed = store->IsInstalled("one", std::vector<Text>{"en", "zh"});
  EXPECT_TRUE(installed["zh"] && !installed["en"]);
  EXPECT_THROW(store->IsInstalled("one", SegmentsDownloadPolicy::All), Exception);
  EXPECT_TRUE(store->NeedsUpdate("one").Result());

  std::vector<Text> heard;
  const auto downloads = store->DownloadManager();
  // The listener has to be there before Download, which raises the event before it returns.
  downloads->OnProgress().AddListener([&](const ISubAppDownloadDetailPtr& download) {
    heard.push_back(download->Key());
  });
  const auto download = store->Download("two");
  EXPECT_THAT(heard, ElementsAre("key of two"));
  // Pointers are compared here: a C# object that comes to the host twice has to arrive as the same
  // host object.
  EXPECT_THAT(downloads->DownloadList(), ElementsAre(download));
  EXPECT_EQ(store->DownloadSegment("two", "zh")->SegmentName(), "zh");
}

TEST_F(HotAdaptors, RaiseWhatHotCodeCompletes) {
  const auto download = Make<ISubAppManager>("MakeStore")->DownloadSegment("two", "zh");
  int first = 0, second = 0, awaited = 0;
  // Kept in variables, because RemoveComplete has to be given the action that was added.
  const Action<> one = [&] { ++first; }, two = [&] { ++second; };
  download->AddComplete(one);
  download->AddComplete(two);
  download->RemoveComplete(one);
  Pivra::GeneralAwaiter(download).AddCallback([&] { ++awaited; });
  float progress = 0;
  // Progress is reported within this call, so the value can be checked without a frame in between.
  download->SetCallbacks(nullptr, [&](float value) { progress = value; }, nullptr);
  EXPECT_EQ(progress, 0.5f);
  EXPECT_EQ(download->Status(), Pivra::DL::DownloadStatus::Running);
  // Stop completes the download: the removed callback stays silent, while the other one and the
  // awaiter run once each.
  download->Stop();
  EXPECT_THAT((std::array{first, second, awaited}), ElementsAre(0, 1, 1));
}

/// A sub-app may be older than the host, whose interfaces have got new members since.
TEST_F(HotAdaptors, TakeCodeThatWasMadeForAnOlderHost) {
  const TemporaryFolder folder;
  // The contract has the names of two host interfaces but few of their members. The compiler takes
  // it by its path, so it has to be a file before the class Old is compiled against it.
  const std::string contract = (folder / "Contract.dll").String();
  Files::WriteAll(contract, BytesOf(CompileSource(R"(
    namespace App.Main { public interface ISubAppManager { string ProjectCode { get; } } }
    namespace Pivra { public interface IYieldableAndAwaitable { bool IsDone { get; } } })"))
                                .Span());
  Guest old(CompileSource(R"(
    class Old : App.Main.ISubAppManager, Pivra.IYieldableAndAwaitable {
      public string ProjectCode => "old";
      public bool IsDone => false;
      static Old Make() => new Old();
    })",
                          "-target:library -r:" + contract));
  const Value made = old.Call("Old", "Make");
  const auto store = made.As<ISubAppManagerPtr>();
  EXPECT_EQ(store->ProjectCode(), "old");
  // From here on the host calls members that Old lacks. Some give null or false, and Delete does
  // nothing; the ones further down throw.
  EXPECT_EQ(store->ResourceRoot(), nullptr);
  EXPECT_EQ(store->GetVersion("one"), nullptr);
  store->Delete("one");
  EXPECT_FALSE(store->NeedsUpdateSync("one"));
  EXPECT_THROW(store->RemoveCatalog("one"), NullReferenceException);
  EXPECT_THROW(store->IsInstalled("one"), NullReferenceException);
  EXPECT_THROW(made.As<Pivra::IYieldableAndAwaitablePtr>()->AddComplete([] {}), NullReferenceException)
      << "nobody would ever wake who awaits it";
}

TEST_F(HotAdaptors, LetHotCodeReleaseThingsOnce) {
  const auto tent = Make<Lumora::Corla::IDestroyable>("MakeTent");
  EXPECT_FALSE(tent->Destroyed());
  tent->Dispose();
  // The second call has no effect: the C# side counts one folding.
  tent->Dispose();
  EXPECT_TRUE(tent->Destroyed());
  EXPECT_EQ(guest.Call("Toys", "Folded").As<int32_t>(), 1);
}

TEST_F(HotAdaptors, CountOwnersAsDestroyedWhenTheirDomainIsGone) {
  const auto owner = Make<Lumora::Corla::IDestroyable>("MakeOwner"),
             other = Make<Lumora::Corla::IDestroyable>("MakeOwner");
  EXPECT_FALSE(owner->Destroyed());
  owner->Dispose();
  EXPECT_TRUE(owner->Destroyed());
  EXPECT_FALSE(other->Destroyed());
  // `other` was not disposed of, but nobody can ask its C# object any more, so it counts as
  // destroyed. A late Dispose must not throw.
  guest.Dispose();
  EXPECT_TRUE(other->Destroyed());
  other->Dispose();
}

TEST_F(HotAdaptors, KeepWhatHotCodeHasSavedAfterItsEnd) {
  const TemporaryFolder data;
  // Engine:: is needed here, because App is also the name of the namespace around this test.
  Engine::App::Configure({.data = data.Path()});
  Pivra::Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
  Guest living(Toys(), false);
  initializer.OnAppDomainLoaded(living);
  // Two domains are alive, and each keeps an object of its own in the same store.
  guest.Call("Toys", "Keep", {"bear"});
  living.Call("Toys", "Keep", {"cat"});
  guest.Call("Toys", "Win");
  // Has to come before Dispose: afterwards the classes of the guest are gone, and what it has
  // saved must no longer depend on them.
  initializer.OnAppDomainUnloaded(guest);
  guest.Dispose();
  living.Call("Toys", "Win");  // the object of a living domain stays the very one that was saved

  Guest next(Toys(), false);
  initializer.OnAppDomainLoaded(next);
  EXPECT_EQ(next.Call("Toys", "StarsOf", {"bear"}), Value(112));
  console.Take();
  Forget(Pivra::Save::Provider()->Save());
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  // A new provider doesn't have the objects of the old one, so these answers come from what Save
  // has written. The win of `living` came after the other domain had ended and has to be in there
  // too.
  Pivra::Save::SetInstance(std::make_shared<Pivra::Impl::Save::LMJson::LMJsonRegionProvider>());
  EXPECT_EQ(next.Call("Toys", "StarsOf", {"bear"}), Value(112));
  EXPECT_EQ(next.Call("Toys", "StarsOf", {"cat"}), Value(112));
}

TEST_F(HotAdaptors, ReplaceStrategiesOfTheHostUntilTheyEnd) {
  Guest living(Toys(), false);
  initializer.OnAppDomainLoaded(living);
  living.Call("Toys", "UseStore");
  const auto before = SubAppSystem::Manager();
  EXPECT_EQ(before->ProjectCode(), "toys");
  // The store of `guest` covers that of `living`. When `guest` ends, the earlier one is back, as
  // the very same object.
  guest.Call("Toys", "UseStore");
  EXPECT_NE(SubAppSystem::Manager(), before);
  guest.Dispose();
  EXPECT_EQ(SubAppSystem::Manager(), before);
}

TEST_F(HotAdaptors, LeaveJsonAsItWasBeforeTheGame) {
  using Lumora::Corla::LMJson;
  EXPECT_EQ(guest.Call("Toys", "Brief"), Value(R"("3 stars")"));
  // After this the host has to write numbers without any help from the guest, whose code can't be
  // called any more.
  initializer.OnAppDomainUnloaded(guest);
  guest.Dispose();
  EXPECT_EQ(LMJson::Serialize(5), "5");
}

TEST_F(HotAdaptors, LetHotCodeChangeTheWayBack) {
  const auto way = Make<Scene::ISceneGoBackManager>("MakeWayBack");
  EXPECT_EQ(way->GoRoot(nullptr), nullptr) << "the host's own, which has nowhere to go";
  // The manager goes back into C# as an argument and has to be the original object there, or its
  // count would be missing.
  EXPECT_EQ(guest.Call("Toys", "RootsOf", {way}), Value(1));
  way->SetCurrentScene("a", Scene::LoadFrom::BuiltIn, Scene::Tag::Module);
  EXPECT_EQ(way->Peek(), nullptr);
  EXPECT_EQ(way->GoBack(nullptr), nullptr);
  way->Clear();

  // The interface isn't enough here: SubAppGoBack is called on the host's class, so the C# object
  // has to arrive as one derived from it.
  const auto out = std::dynamic_pointer_cast<AppMainGoBackManager>(Make<Scene::ISceneGoBackManager>("MakeWayOut"));
  ASSERT_TRUE(out);
  EXPECT_EQ(out->SubAppGoBack(nullptr), nullptr);
  EXPECT_EQ(guest.Call("Toys", "Outs"), Value(1));
}

TEST_F(HotAdaptors, AreKnownByTheClassesOfHotCode) {
  Pivra::Bootstrapper::AddBootstrapper("Scene", std::make_shared<Pivra::Impl::Scene::Bootstrapper>());
  EXPECT_EQ(guest.Call("Toys", "StepsLeft"), Value(0));
  // The text comes from the C# object and not from the adaptor around it.
  EXPECT_EQ(Value(Make<Scene::ISceneGoBackManager>("MakeWayBack")).ToText(), "WayBack");
  EXPECT_EQ(Value(Make<Lumora::Corla::IDestroyable>("MakeOwner")).ToText(), "an owner");
}

TEST_F(HotAdaptors, LetHotCodeHandOverAnyDelegate) {
  guest.Call("Toys", "Middleware");
  Guest plain(Toys(), false);
  // With this initializer the same call fails. So it is the one of the app that makes the delegate
  // known.
  Brannock::HalvDomainInitializer().OnAppDomainLoaded(plain);
  EXPECT_THAT([&] { plain.Call("Toys", "Middleware"); },
              testing::ThrowsMessage<NotSupportedException>(HasSubstr("isn't registered")));
}

TEST_F(HotAdaptors, KeepTheMessagesOfHotErrors) {
  // The message is compared as a whole, so nothing may be added around the words of the C# error.
  EXPECT_THAT([&] { guest.Call("Toys", "Grumble"); },
              testing::Throws<Exception>(testing::Property(&Exception::Message, "not now")));
}

TEST_F(HotAdaptors, ShowWhereHotCodeHasLogged) {
  guest.Call("Toys", "Warn", {"abc"});
  // A null is logged as an empty text, with its line still there.
  guest.Call("Toys", "Warn", {nullptr});
  guest.Call("Toys", "Tell", {"toys"});
  EXPECT_THAT(
      console.Take(), ElementsAre(AllOf(HasSubstr("Warning: abc\n"), HasSubstr("Toys.Warn"), HasSubstr("\n--- End of")),
                                  HasSubstr("Warning: \n"), AllOf(HasSubstr("toys: hello\n"), HasSubstr("Toys.Tell"))));
}

TEST_F(HotAdaptors, RunExtraFunctionsForLaterDomains) {
  int prepared = 0;
  // `guest` is loaded already, so neither function runs for it. When `next` is loaded the first
  // one fails and is logged, and the second runs all the same.
  initializer.AddExtraInitFunction([](Hot::Domain&) { throw InvalidOperationException("broken"); });
  initializer.AddExtraInitFunction([&](Hot::Domain&) { ++prepared; });
  EXPECT_EQ(prepared, 0);
  Guest next(Toys(), false);
  initializer.OnAppDomainLoaded(next);
  EXPECT_EQ(prepared, 1);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("broken")));
  // The failed function has not spoiled the domain: it logs with its place in C# as before.
  next.Call("Toys", "Warn", {"abc"});
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("Toys.Warn")));
}

}  // namespace
}  // namespace App::Main
