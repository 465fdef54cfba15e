/*
 * Checks where Back and Quit lead when a game sends them through its caster. A casting handler
 * receives the message and asks the go-back manager, which searches the history of scenes for a
 * target; if there is none, or it cannot be loaded, the main sub-app is launched. Manager runs the
 * real search but notes the answer and normally holds the switch back, while EmptyLoader records
 * which sub-apps were asked for and provides none.
 */
#include "host/launch/switching/bundle_go_back_manager.h"

#include <thread>

#include "host/launch/standalone/standalone_strategies.h"
#include "host/launch/switching/host_app.h"
#include "host/lifecycle/message_names.h"
#include "host/scenes/sub_app_startup_scene_switch_session.h"

namespace App::Main {
namespace {

using Tag = Switch::Tag;
using Pivra::Impl::Scene::Nimbra::SceneGoBackInfo;

/// Notes where it is asked to go, and stays.
struct Manager : BundleGoBackManager {
  Switch::ISwitchSessionPtr SubAppGoBack(const Switch::ISwitchSceneAnimationPtr& anim) override {
    // The real search runs first and may open a session. Returning null afterwards only keeps the
    // caller from going there, so the session stays current until After disposes of it.
    const auto session = BundleGoBackManager::SubAppGoBack(anim);
    asked = session ? "quit to " + session->TargetScene().String() : "nowhere";
    return stays ? nullptr : session;
  }
  Switch::ISwitchSessionPtr GoBack(Tag tag, const Switch::ISwitchSceneAnimationPtr& anim) override {
    const auto session = BundleGoBackManager::GoBack(tag, anim);
    asked = session ? "back to " + session->TargetScene().String() : "nowhere";
    // Null in every case, since no test here carries out a step back within a sub-app.
    return nullptr;
  }
  /// "main:Map M" is a module of the sub-app "main".
  void Remember(std::vector<std::string_view> scenes) {
    Clear();
    for (std::string_view scene : scenes) {
      const size_t colon = scene.find(':');
      const bool isModule = scene.ends_with(" M");
      // For "main:Map M" the colon is at 4 and the space at 8, so three characters from 5 give
      // "Map". Without a space, find returns npos; the count is then huge, and substr cuts it off
      // at the end of the text.
      const std::string_view name = scene.substr(colon + 1, scene.find(' ') - colon - 1);
      Push(std::make_shared<SceneGoBackInfo>(
          name, isModule ? Tag::Module : Tag::Normal, Switch::LoadFrom::AssetBundle, scene.substr(0, colon)));
    }
  }
  void SetCurrent(const Text& subApp) {
    // Sets the scene the user is in without putting it into the history. Its sub-app decides which
    // entries count as the same one and which as a way out.
    _current = std::make_shared<SceneGoBackInfo>("Here", Tag::Normal, Switch::LoadFrom::AssetBundle, subApp);
  }
  std::string asked;
  bool stays = true;
};

/// Has no sub-apps, and notes which ones it is asked for.
struct EmptyLoader : ISubAppLoader {
  bool IsAsyncLoader() const override { return false; }
  SubAppPtr Load(const Text& id, SubAppLaunchMode) override {
    asked.push_back(id.String());
    // Null makes each launch fail, so a test can follow what is tried next.
    return nullptr;
  }
  Task<SubAppPtr> LoadAsync(Text, SubAppLaunchMode) override { throw NotSupportedException(); }
  std::vector<std::string> asked;
};

struct Leaving : HostApp {
  Leaving() {
    Switch::SetInstance(manager);
    SubAppSystem::Configure([this](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppLoader(shell, loader); });
    const SubAppPtr game = Enter("s1");
    handler->AddListeners(game->Caster());
    // Adding the same listeners again must not handle a message twice. A double reaction would
    // show in the loader's list, where each message without a way out may ask for "main" just
    // once.
    handler->AddListeners(game->Caster());
  }
  std::string After(MessageNames message) {
    manager->asked = "";
    SubAppSystem::CurrentSubApp()->Caster()->Send(Enum(message));
    // An open session would make the handler ignore the next message, as during a real switch.
    if (auto session = Switch::CurrentSession()) session->Dispose();
    return manager->asked;
  }
  std::shared_ptr<Manager> manager = std::make_shared<Manager>();
  std::shared_ptr<EmptyLoader> loader = std::make_shared<EmptyLoader>();
  std::shared_ptr<BundleCastingHandler> handler = std::make_shared<BundleCastingHandler>();
};

TEST_F(Leaving, BackStaysInTheSubAppAndQuitLeavesIt) {
  using enum MessageNames;
  // Back looks for a module of the current sub-app and ignores those of others: with a plain
  // "s1:Map", it quits to Shelf. When the history holds no other sub-app, Back still returns to
  // Map, and Quit goes to the oldest entry, not to Level.
  const struct {
    std::vector<std::string_view> scenes;
    MessageNames message;
    const char* asked;
  } kCases[] = {
      {{"main:Shelf M", "s1:Map M"}, Back, "back to Map"},
      {{"main:Shelf M", "s1:Map"}, Back, "quit to Shelf"},
      {{"s1:Map"}, Back, "back to Map"},
      {{"main:Shelf", "s1:Map", "s1:Level"}, Quit, "quit to Shelf"},
      {{"s1:Map M", "s1:Level"}, Quit, "quit to Map"},
  };
  for (const auto& [scenes, message, asked] : kCases) {
    manager->Remember(scenes);
    manager->SetCurrent("s1");
    EXPECT_EQ(After(message), asked) << testing::PrintToString(scenes);
  }
  // Remember clears the manager, which also drops the current scene. The nearest entry of another
  // sub-app would be Map of "s2", yet the oldest one is taken.
  manager->Remember({"main:Shelf", "s2:Map", "s1:Level"});
  EXPECT_EQ(After(Quit), "quit to Shelf") << "without a current scene, to the oldest";
}

TEST_F(Leaving, WhatHasEndedBesideAGameIsNoWayOut) {
  manager->Remember({"main:Shelf", "story:End", "s1:Map", "story:Cover", "story:Page"});
  manager->SetCurrent("s1");
  // Only the latest visit is dropped, here Cover and Page. End belongs to an earlier visit, before
  // the game began, and remains the way out.
  manager->ForgetLastVisit("story");
  EXPECT_EQ(After(MessageNames::Quit), "quit to End") << "from there, the user came to the game";
  for (const auto& [message, target] :
       {std::pair(MessageNames::Back, "back to Map"), std::pair(MessageNames::Quit, "quit to Shelf")}) {
    // Here the story being left is the current sub-app. Once its visit is forgotten, the game
    // counts as the place the user is in: Back finds its module Map, and Quit passes over it to
    // Shelf.
    manager->Remember({"main:Shelf", "s1:Map M", "story:Cover"});
    manager->SetCurrent("story");
    manager->ForgetLastVisit("story");
    EXPECT_EQ(After(message), target);
  }
}

TEST_F(Leaving, MessagesDuringASwitchAreIgnored) {
  manager->Remember({"s1:Map M"});
  console.Take();
  const auto session = Switch::GetOrCreateSession("Map");
  for (MessageNames message : {MessageNames::Back, MessageNames::Quit}) {
    // Sent directly and not by After, which would dispose of the session that has to stay open
    // here.
    SubAppSystem::CurrentSubApp()->Caster()->Send(Enum(message));
  }
  EXPECT_EQ(manager->asked, "");
  EXPECT_THAT(
      console.Take(), ElementsAre("Info: 当前场景跳转未结束,忽略Back请求", "Info: 当前场景跳转未结束,忽略Quit请求"));
  session->Dispose();
}

TEST_F(Leaving, AGameMaySayBackOnAnyThread) {
  for (const std::shared_ptr<ISubAppCastingHandler>& each :
       std::vector<std::shared_ptr<ISubAppCastingHandler>>{handler, std::make_shared<StandaloneCastingHandler>()}) {
    const auto caster = Enter("game")->Caster();
    each->AddListeners(caster);
    manager->Remember({"game:Map M"});
    manager->SetCurrent("game");
    manager->asked = "";
    // The thread is joined before the check, so the message has surely been sent. The empty answer
    // shows that the handler only posts the work, which runs on the main thread with RunPosted.
    std::thread([&] { caster->Send(Enum(MessageNames::Back)); }).join();
    EXPECT_EQ(manager->asked, "");
    MainThread::RunPosted();
    EXPECT_EQ(manager->asked, "back to Map");
    Pivra::Cast::Kill(caster);
  }
}

TEST_F(Leaving, WithoutAWayOutTheMainSubAppStarts) {
  After(MessageNames::Back);  // there is no earlier scene
  After(MessageNames::Quit);
  // A plain go-back manager knows nothing of sub-apps, so Quit has to fall back to "main" with it
  // too.
  Switch::SetInstance(std::make_shared<Pivra::Impl::Scene::Nimbra::GoBackManager>());
  After(MessageNames::Quit);
  EXPECT_THAT(loader->asked, ElementsAre("main", "main", "main"));
  EXPECT_EQ(Errors().size(), 3u) << "there is no such sub-app here";
}

TEST_F(Leaving, WhereTheOtherSubAppIsGoneTheMainOneStarts) {
  // Lets the session through, so the switch really tries to load "deleted". Its failure is what
  // leads to the second request, for "main".
  manager->stays = false;
  manager->Remember({"deleted:Map"});
  manager->SetCurrent("s1");
  After(MessageNames::Quit);
  EXPECT_THAT(loader->asked, ElementsAre("deleted", "main"));
  Errors();
}

}  // namespace
}  // namespace App::Main
