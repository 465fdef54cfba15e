/*
 * Checks that Res keeps one manager per name, passes indexer calls on and tells a manager which
 * type is wanted. Service plays all the parts behind it: bootstrapper, manager factory and indexer
 * manager. ResTest registers it before each of its tests, so the test without a module must come
 * first when they share a process. Managers stay with Res between calls, which is why the names
 * used in a test matter.
 */
#include "host/services/res/res.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/gpu/texture.h"
#include "host/services/bootstrapper.h"
#include "host/services/loaded_scene.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Pivra;
using testing::Return;

namespace {

// Name and disposal really work here, since Res is judged by them; everything else is mocked.
struct ResourceManager : Res::IResourceManager {
  explicit ResourceManager(Text name) : name(std::move(name)) {}
  Text Name() const override { return name; }
  bool Disposed() const override { return isDisposed; }
  void Dispose() override { isDisposed = true; }
  MOCK_METHOD(bool, HasAsset, (const TypeInfo&, const Text&), (override));
  MOCK_METHOD(Task<bool>, HasAssetAsync, (const TypeInfo&, Text), (override));
  MOCK_METHOD(Res::IResPtr, Load, (const TypeInfo&, const Text&, Res::ReleasePolicy), (override));
  MOCK_METHOD(Task<Res::IResPtr>, LoadAsync, (const TypeInfo&, Text, Res::ReleasePolicy), (override));
  MOCK_METHOD(Res::ISceneResPtr, LoadScene, (const Text&, bool, bool), (override));
  MOCK_METHOD(Task<Res::ISceneResPtr>, LoadSceneAsync, (Text, bool, bool), (override));
  MOCK_METHOD(void, Unload, (const Res::IResPtr&), (override));
  MOCK_METHOD(void, Unload, (const Text&), (override));
  MOCK_METHOD(void, UnloadAll, (Res::ReleasePolicy), (override));
  MOCK_METHOD(bool, PreloadBundles, (const std::vector<ResourceLocationPtr>&), (override));
  MOCK_METHOD(Task<bool>, PreloadBundlesAsync, (std::vector<ResourceLocationPtr>), (override));
  MOCK_METHOD(Task<>, CopyBundlesToCachingAsync, (std::vector<ResourceLocationPtr>), (override));

  Text name;
  bool isDisposed = false;
};

struct Service : Res::IResourceManagerFactory, Res::IIndexerManager, IBootstrapper {
  // Makes a new manager at each call, so getting the same pointer twice proves that Res kept it.
  Res::IResourceManagerPtr Create(const Text& name) override { return std::make_shared<ResourceManager>(name); }

  Res::IResIndexerPtr AddIndexer(const Value&) override { throw NotSupportedException(); }
  Task<Res::IResIndexerPtr> AddIndexerAsync(Value input) override {
    // Throws before there is any task. Res has to turn this into a failed task for its caller.
    if (!input) throw ArgumentNullException("input");
    return Task<Res::IResIndexerPtr>::Completed(indexer);
  }
  void RemoveIndexer(const Res::IResIndexerPtr& removed) override {
    // Later calls to AddIndexerAsync then give null, which is how a test sees that the removal
    // arrived.
    if (removed == indexer) indexer = nullptr;
  }
  Res::IResIndexerPtr indexer = std::make_shared<Res::IResIndexer>();

  void Execute() override {
    // A second Service is installed, not the registered one. Both roles share this one object, so
    // adding and removing act on the same indexer.
    auto service = std::make_shared<Service>();
    Res::SetInstance(std::shared_ptr<Res::IResourceManagerFactory>(service));
    Res::SetInstance(std::shared_ptr<Res::IIndexerManager>(service));
  }
};

struct ResTest : testing::Test {
  ResTest() { Bootstrapper::AddBootstrapper("Res", std::make_shared<Service>()); }
};

}  // namespace

TEST(ResWithoutModule, GivesNothing) {
  ConsoleLines console;
  EXPECT_FALSE(Res::GetManager("a"));
  EXPECT_FALSE(Res::AddIndexer("catalog"));
  // Here the task is finished and holds null, so its Result can be read without a module.
  EXPECT_EQ(Res::AddIndexerAsync("catalog").Result(), nullptr);
  Res::DisposeManager("a");
  Res::RemoveIndexer(nullptr);
}

TEST_F(ResTest, KeepsOneManagerForEachName) {
  // With false the call only looks and creates nothing.
  EXPECT_FALSE(Res::GetManager("a", false));
  auto a = Res::GetManager("a");
  EXPECT_EQ(Res::GetManager("a"), a);
  EXPECT_NE(Res::GetManager("b"), a);

  Res::DisposeManager("a");
  EXPECT_TRUE(a->Disposed());
  // The old manager is still held by a, so its address can't be reused and the comparison is
  // reliable.
  EXPECT_NE(Res::GetManager("a"), a);
  // The typed null picks the overload for managers; it must be accepted and leave "b" alone.
  Res::DisposeManager(Res::IResourceManagerPtr());
  EXPECT_FALSE(Res::GetManager("b")->Disposed());
}

TEST_F(ResTest, ManagerIsToldTheTypeThatIsAskedFor) {
  ResourceManager manager("a");
  // The mocked methods hide the templates of the same name in the base, so the typed calls have to
  // go through the contract.
  Res::IResourceManager& contract = manager;
  auto asset = std::make_shared<LoadedScene>();
  // Compares the address of the type description, not its content. The policy is the default, as
  // Load below names none.
  EXPECT_CALL(manager, Load(testing::Ref(TypeOf<Texture>()), Text("island"), Res::ReleasePolicy::OnSceneChange))
      .WillOnce(Return(asset));
  EXPECT_CALL(manager, HasAsset(testing::Ref(TypeOf<Texture>()), Text("island"))).WillOnce(Return(true));
  // Without a type argument, HasAsset asks for Value.
  EXPECT_CALL(manager, HasAsset(testing::Ref(TypeOf<Value>()), Text("lake"))).WillOnce(Return(false));
  EXPECT_EQ(contract.Load<Texture>("island"), asset);
  EXPECT_TRUE(contract.HasAsset<Texture>("island"));
  EXPECT_FALSE(contract.HasAsset("lake"));
}

TEST_F(ResTest, AsynchronousIndexersFailInTheirTask) {
  auto indexer = Res::AddIndexerAsync("catalog").Result();
  EXPECT_TRUE(indexer);
  Res::RemoveIndexer(indexer);
  EXPECT_FALSE(Res::AddIndexerAsync("catalog").Result());

  Task<Res::IResIndexerPtr> failed = Res::AddIndexerAsync(nullptr);
  EXPECT_EQ(failed.Status(), TaskStatus::Failed);
  // The blocking call has no task to fail in, so its exception comes straight through.
  EXPECT_THROW(Res::AddIndexer("catalog"), NotSupportedException);
}
