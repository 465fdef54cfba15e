/*
 * Launches sub scenes over a running story game and steps frames until their tasks are done.
 * Launch() returns at once, Loading() tells when the scene is there or what went wrong, and
 * Unload() may be called at any point after that. Diary() hands over what the scene's own class
 * has noted since the last call.
 */
#include "host/story/common/sub_scene.h"

#include "host/lifecycle/message_names.h"
#include "host/story/story_game.h"

namespace Lumora::Nimbra::Story {
namespace {

struct StorySubScene : StoryGame {
  std::vector<std::string> log;
  // Takes a reference to log, so it has to be declared after it.
  const std::shared_ptr<Pivra::NotedAnimation> animation = std::make_shared<Pivra::NotedAnimation>(log);
};

TEST_F(StorySubScene, IsShownByHotCodeAndRemoved) {
  const auto pond = SubScene::Launch("Map", animation);
  ASSERT_TRUE(StepUntilDone(pond->Loading()));
  pond->Loading().Wait();
  EXPECT_EQ(Diary(), "pond;");
  EXPECT_TRUE(SceneObject::Find("Island"));
  // The scene is loaded between "covered" and "uncover", so the player doesn't see the change.
  EXPECT_THAT(log, ElementsAre("cover", "covered", "target loaded", "uncover"));
  SubScene::Unload(pond).Wait();
  Frame::Step(0.01f);
  EXPECT_EQ(Diary(), "left pond;");
  EXPECT_FALSE(SceneObject::Find("Island"));
}

TEST_F(StorySubScene, IsRemovedAsSoonAsItIsThere) {
  const Task<> unloading = SubScene::Unload(SubScene::Launch("Map", animation));
  // Unloading has to wait for the loading that is still under way.
  EXPECT_FALSE(unloading.IsCompleted());
  ASSERT_TRUE(StepUntilDone(unloading));
  Frame::Step(0.01f);
  EXPECT_FALSE(SceneObject::Find("Island"));
}

TEST_F(StorySubScene, SaysWhatIsMissing) {
  // Without a class for the scene the call itself throws; the failures below only show in the
  // loading task.
  EXPECT_THROW(SubScene::Launch("Beach", animation), KeyNotFoundException);
  StoryModel::AddTypeMapping("Beach", "Pond");
  for (const char* scene : {"Beach", "Title"}) {  // no such scene, no such class
    const auto missing = SubScene::Launch(scene, animation);
    ASSERT_TRUE(StepUntilDone(missing->Loading())) << scene;
    EXPECT_TRUE(missing->Loading().Error()) << scene;
    SubScene::Unload(missing).Wait();
  }
}

TEST_F(StorySubScene, IsWaitedForBeforeTheSubAppIsLeft) {
  int left = 0;
  subApp->Caster()->Add(Enum(App::Main::MessageNames::Quit), [&] { ++left; });
  const auto pond = SubScene::Launch("Map", animation);
  LeaveSubApp();
  Frame::Step(0.01f);
  EXPECT_EQ(left, 0);
  ASSERT_TRUE(StepUntil([&] { return left > 0; }));
  EXPECT_FALSE(Pivra::Scene::HasSession());
  Frame::Step(0.01f);
  // One more frame shows that Quit isn't sent a second time.
  EXPECT_EQ(left, 1);
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
