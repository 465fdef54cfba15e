#include "host/hotcode/relays/halv_object_registry.h"

#include <gmock/gmock.h>

#include "engine/content/stored_document.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/hotcode/relays/register_object.h"
#include "support/console_lines.h"
#include "support/no_assets.h"

namespace Brannock {
namespace {

using namespace Engine;
using Registry = HalvObjectRegistry;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr std::string_view kShop = R"({"objects": [
  {"name": "Shop", "components": [{"type": "Brannock.RegisterObject", "id": "shop"}], "children": [
    {"name": "Shelf", "children": [
      {"name": "Lamp", "active": false, "components": [
        {"type": "Brannock.RegisterObject", "goNameAsId": true, "name": "light"}]}]},
    {"name": "Till", "components": [{"type": "Brannock.RegisterObject", "goNameAsName": true}]}]},
  {"name": "Copy", "components": [{"type": "Brannock.RegisterObject", "id": "shop"}]}]})";

class RegisteredObjects : public testing::Test {
 protected:
  RegisteredObjects() { StoredDocument(kShop, "shop.scene").AddTo(Scene::Active(), NoAssets()); }

  ConsoleLines console;
};

TEST_F(RegisteredObjects, AreFoundByIdAndByTheirOwnPath) {
  EXPECT_THAT(console.Take(), ElementsAre("Error: duplicated id: shop, stop registering."));
  const Ref<SceneObject> shop = Registry::GetByID("shop");
  ASSERT_TRUE(shop);
  const Ref<SceneObject> lamp = shop->FindChild("Shelf/Lamp"), till = shop->FindChild("Till");
  EXPECT_EQ(Registry::GetByID("Lamp"), lamp) << "inactive, below an active one";
  struct Case {
    Array<Text> path;
    bool strict;
    Ref<SceneObject> found;
  };
  for (const Case& each : std::vector<Case>{
           {{"light"}, false, lamp},
           {{"light"}, true, nullptr},
           {{"Till"}, true, till},
           {{"Till", "light"}, false, nullptr},
           {{}, false, shop}}) {
    EXPECT_EQ(Registry::GetByName(shop, each.path, each.strict), each.found);
  }
  lamp->SetActive(true);
  lamp->SetParent(till);
  EXPECT_EQ(Registry::GetByName(shop, {"Till", "light"}, true), lamp);
  EXPECT_EQ(Registry::GetByName(shop, {"light"}), nullptr);
  EXPECT_EQ(Registry::GetByName(shop->FindChild("Shelf"), {}), nullptr);
}

TEST_F(RegisteredObjects, AreForgottenWhenTheyAreDestroyed) {
  const Ref<SceneObject> shop = Registry::GetByID("shop"), till = shop->FindChild("Till");
  Destroy(till);
  EXPECT_EQ(Registry::GetByName(shop, {"Till"}), nullptr);
  Frame::Step(0);
  EXPECT_THAT(shop->GetComponent<RegisterObject>()->ObjectTree()->Children().size(), 1);
  Destroy(shop);
  Frame::Step(0);
  EXPECT_EQ(Registry::GetByID("shop"), nullptr) << "the copy was never registered";
  console.Take();
  Registry::RegisterID("Lamp", SceneObject::Create("Another"));
  EXPECT_THAT(console.Take(), IsEmpty()) << "the inactive one has gone, too";
}

TEST_F(RegisteredObjects, KeepOneMarkEach) {
  console.Take();
  const Ref<SceneObject> shop = Registry::GetByID("shop");
  const auto second = std::make_shared<RegisterObject>();
  second->SetName("second");
  shop->Attach(second);
  shop->SetActive(false);
  shop->SetActive(true);
  EXPECT_EQ(shop->GetComponents<RegisterObject>().size(), 1);
  EXPECT_EQ(console.Take().size(), 1);
  EXPECT_TRUE(Registry::GetByID("Lamp"));
}

TEST_F(RegisteredObjects, AreRegisteredBehindOneWithTooManyMarks) {
  console.Take();
  constexpr std::string_view kStreet = R"({"objects": [
    {"name": "Street", "components": [{"type": "Brannock.RegisterObject"}], "children": [
      {"name": "Twice", "components": [{"type": "Brannock.RegisterObject"}, {"type": "Brannock.RegisterObject"}]},
      {"name": "Bakery", "active": false, "components": [{"type": "Brannock.RegisterObject", "id": "bakery"}]}]}]})";
  StoredDocument(kStreet, "street.scene").AddTo(Scene::Active(), NoAssets());
  EXPECT_EQ(console.Take().size(), 1);
  EXPECT_TRUE(Registry::GetByID("bakery"));
}

}  // namespace
}  // namespace Brannock
