#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/base/global/global_object.h"
#include "host/base/singleton_fixture.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using namespace SingletonFixture;
using testing::ElementsAre;

TEST(MonoSingleton, KeepsOneInstance) {
  struct {
    Surplus surplus;
    bool firstLives, secondLives, secondIsInstance;
    int awakened;
    std::string line;
  } cases[] = {
      {Surplus::Goes, true, false, false, 1,
       "Error: There's already an instance of Singleton \"SingletonFixture.Launcher\" present!"},
      {Surplus::Stays, true, true, false, 1,
       "Error: There's already an instance of Singleton \"SingletonFixture.Launcher\" present!"},
      {Surplus::Replaces, false, true, true, 2,
       "Info: A new instance is replacing the old one: SingletonFixture.Launcher"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.line);
    ConsoleLines console;
    Launcher::surplus = c.surplus;
    Launcher::awakened = 0;
    Ref<SceneObject> first = SceneObject::Create("first"), second = SceneObject::Create("second");
    Ref<Launcher> one = first->AddComponent<Launcher>();
    EXPECT_EQ(Launcher::Ins(), one);
    Ref<Launcher> two = second->AddComponent<Launcher>();

    EXPECT_EQ(Launcher::Ins(), c.secondIsInstance ? two : one);
    EXPECT_EQ(bool(first), c.firstLives);
    EXPECT_EQ(bool(second), c.secondLives);
    EXPECT_EQ(Launcher::awakened, c.awakened);
    EXPECT_THAT(console.Take(), ElementsAre(c.line));

    Frame::Step(0);  // the last callbacks of what was replaced don't touch its successor
    EXPECT_EQ(Launcher::Ins(), c.secondIsInstance ? two : one);
    Destroy(first);
    Destroy(second);
    EXPECT_FALSE(Launcher::Ins());
  }
}

TEST(LazyMonoSingleton, IsMadeWhenAskedFor) {
  App::Configure({});
  Ref<Ticker> ticker = Ticker::Ins();
  EXPECT_EQ(ticker->Owner()->Name(), "Ticker(LazyMonoSingleton)");
  EXPECT_EQ(Ticker::Ins(), ticker);

  Destroy(ticker->Owner());
  Ref<Ticker> next = Ticker::Ins();
  EXPECT_TRUE(next);
  Destroy(next->Owner());
}

TEST(GlobalObject, OutlivesScenes) {
  Ref<SceneObject> root = GlobalObject::Ins();
  EXPECT_EQ(root->Name(), "{Lumora.Corla}");
  Scene::Unload(Scene::Active());
  Frame::Step(0);
  EXPECT_TRUE(root);
  EXPECT_EQ(GlobalObject::Ins(), root);
}
