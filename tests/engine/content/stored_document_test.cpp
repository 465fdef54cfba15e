/*
 * Reads stored documents from strings and checks the scenes, templates and data assets made of
 * them. Check lists mistakes without making anything, while AddTo, MakeTemplate and MakeObject
 * build objects and report mistakes to the console as they go. Keys that lead outside a document
 * are looked up in an asset source, here a simple map, so a template has to be on the shelf before
 * another document that uses it is made. Mistakes carry line numbers, so the line breaks inside
 * the JSON strings are part of the tests.
 */
#include "engine/content/stored_document.h"

#include <gmock/gmock.h>

#include "engine/content/toys.h"
#include "support/console_lines.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using namespace Toys;

// Stands in for an archive. A key that isn't there gives an empty Value and no exception. The list
// of requests is mutable because Load is const.
struct Shelf : IAssetSource {
  Value Load(std::string_view key, const TypeInfo&, std::string_view place) const override {
    asked.push_back(std::string(key) + " for " + std::string(place));
    auto found = assets.find(std::string(key));
    return found == assets.end() ? Value() : found->second;
  }
  std::map<std::string, Value> assets;
  mutable std::vector<std::string> asked;
};

// A reference that begins with # stays inside the document: from the Trailer, "#.." is the Truck,
// and "#../../Garage" climbs past it to the roots. Without the sign, as in "paints/red", the key
// goes to the asset source.
constexpr std::string_view kStreet = R"({"objects": [
  {"name": "Garage", "transform": {"position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [2, 2, 2]}},
  {"name": "Truck", "components": [
    {"type": "Toys.Car", "seats": 5, "mood": "Wild", "exit": [0, 1], "tilt": [0, 90, 0], "fuel": 2.5,
     "wheels": [{"radius": 2, "color": "#FF0000"}, {"type": "Toys.SpikedWheel", "spikes": 7}],
     "prices": {"new": 100, "old": 1.5}, "speed": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]}, "extra": "honk",
     "garage": "#Garage", "towedBy": "#Truck/Trailer", "paint": "paints/red"}],
   "children": [{"name": "Trailer", "active": false, "layer": 5, "components": [
     {"type": "Toys.Car", "garage": "#../../Garage", "towedBy": "#..", "Fuel": 0.5, "Doors": 1}]}]}]})";

TEST(StoredDocument, MakesAScene) {
  Shelf shelf;
  auto red = std::make_shared<Paint>();
  shelf.assets["paints/red"] = red;
  Ref<Scene> scene = Scene::Create("Street");
  StoredDocument(kStreet, "street.scene").AddTo(scene, shelf);

  ASSERT_EQ(scene->Roots().size(), 2u);
  const Ref<SceneObject> garage = scene->Roots()[0].get(), truck = scene->Roots()[1].get();
  // The point is scaled by 2 to (0, 0, 2), turned by 90 degrees about y to (2, 0, 0), and moved by
  // 1 to x = 3.
  EXPECT_EQ(garage->GetTransform()->PointToWorld({0, 0, 1}).x, 3);
  const Ref<Car> car = truck->GetComponent<Car>(), trailer = truck->FindChild("Trailer")->GetComponent<Car>();
  EXPECT_EQ(car->seats, 5);
  EXPECT_EQ(car->mood, Mood::Wild);
  // The list gives x and y only, so z keeps its 0.
  EXPECT_EQ(car->exit, (Vector3{0, 1, 0}));
  EXPECT_NEAR(car->tilt.EulerAngles().y, 90, 1e-3);
  EXPECT_EQ(car->Fuel(), 2.5f);
  ASSERT_EQ(car->wheels.size(), 2u);
  EXPECT_EQ(car->wheels[0]->color, (Color{1, 0, 0, 1}));
  EXPECT_EQ(std::static_pointer_cast<SpikedWheel>(car->wheels[1])->spikes, 7);
  EXPECT_EQ(car->prices->Get("old"), 1.5f);
  EXPECT_EQ(car->speed->Evaluate(0.5f), 0.5f);
  EXPECT_EQ(car->extra, Value("honk"));
  EXPECT_EQ(car->garage, garage);
  EXPECT_EQ(car->towedBy, trailer);
  EXPECT_EQ(car->paint, red);
  EXPECT_EQ(car->seenAtCreation, "Trailer") << "all fields are set when the first callback comes";
  EXPECT_EQ(trailer->garage, garage);
  EXPECT_EQ(trailer->towedBy, car);
  EXPECT_EQ(trailer->Fuel(), 0.5f);
  EXPECT_EQ(trailer->Doors(), 1);
  EXPECT_EQ(trailer->Owner()->layer, 5);
  EXPECT_FALSE(trailer->IsActiveAndEnabled());
  Scene::Unload(scene);
}

TEST(StoredDocument, AMistakeCostsItsFieldAloneAndNamesItsPlace) {
  constexpr std::string_view kBroken = R"({"objects": [{"name": "Wreck", "components": [
    {"type": "Toys.Plane"},
    {"type": "Toys.Car", "seats": "many",
     "wings": 2,
     "mood": "Angry", "garage": "#Nowhere", "fuel": 7}]}]})";
  const StoredDocument document(kBroken, "wreck.scene");
  std::vector<int32_t> lines;
  for (const auto& mistake : document.Check()) lines.push_back(mistake.line);
  EXPECT_THAT(lines, ElementsAre(2, 3, 4, 5, 5));

  ConsoleLines console;
  auto wreck = document.MakeTemplate(Shelf());
  // The fuel is on the same line as two mistakes and still arrives, while seats keeps the value it
  // has without the document.
  EXPECT_EQ(wreck->GetComponent<Car>()->Fuel(), 7);
  EXPECT_EQ(wreck->GetComponent<Car>()->seats, 2);
  EXPECT_THAT(console.Take(),
              ElementsAre(HasSubstr("wreck.scene:2: Toys.Plane is no component."),
                          HasSubstr("wreck.scene:3: seats: \"many\" is no "), HasSubstr("wreck.scene:4"),
                          HasSubstr("wreck.scene:5: mood: \"Angry\" is no Toys.Mood. It can be Sleepy, Happy, Wild."),
                          HasSubstr("There is no object #Nowhere.")));
}

TEST(StoredDocument, MayBeginWithAByteOrderMark) {
  const StoredDocument document("\xEF\xBB\xBF{\"objects\": [\n{\"nam\": 1}]}", "yard.scene");
  const auto mistakes = document.Check();
  ASSERT_EQ(mistakes.size(), 1u);
  EXPECT_EQ(mistakes[0].line, 2);
}

TEST(StoredDocument, AFileThatIsNoJsonIsAnErrorWithItsLine) {
  // Well-formed but nested 100,000 deep: it must end in the same exception as the others and not
  // exhaust the stack.
  const std::string deep = std::string(100'000, '[') + std::string(100'000, ']');
  for (std::string_view text :
       {std::string_view(""), std::string_view("{\n\"a\": }"), std::string_view("\"\xFF\""), std::string_view(deep)}) {
    EXPECT_THROW(StoredDocument(text, "bad.scene"), FormatException);
  }
  try {
    const StoredDocument document("{\n\n\"a\": }", "bad.scene");
    ADD_FAILURE();
  } catch (const FormatException& error) {
    EXPECT_THAT(error.Message().String(), testing::StartsWith("bad.scene:3: "));
  }
}

TEST(StoredDocument, MakesDataAssetsAndNamesWhatItNeeds) {
  const StoredDocument paint(R"({"type": "Toys.Paint", "shade": "red", "mixes": [1, 2]})", "red.asset");
  // The caller asks for the base type, and the document's own type decides that a Paint is made.
  auto red = paint.MakeObject(TypeOf<DataAsset>(), Shelf()).As<std::shared_ptr<Paint>>();
  ASSERT_TRUE(red);
  EXPECT_EQ(red->shade, "red");
  EXPECT_THAT(red->mixes, ElementsAre(1, 2));
  EXPECT_EQ(red->loads, 1);

  EXPECT_TRUE(StoredDocument(kStreet, "street.scene").Check().empty());
  std::vector<std::string> keys;
  for (const auto& reference : StoredDocument(kStreet, "street.scene").References()) {
    keys.push_back(reference.key.String() + ":" + std::to_string(reference.line));
  }
  // References lists only keys that need an asset source, so the # references of the street don't
  // appear.
  EXPECT_THAT(keys, ElementsAre("paints/red:7"));
}

TEST(StoredDocument, ATemplateMayHoldAnother) {
  Shelf shelf;
  shelf.assets["car"] =
      StoredDocument(
          R"({"objects": [{"name": "Car", "components": [{"type": "Toys.Car", "seats": 4}]}]})", "car.template")
          .MakeTemplate(shelf);
  // The first child takes its name from the template, the second overrides name and position. Both
  // keep the four seats.
  auto park = StoredDocument(R"({"objects": [{"name": "Park", "children": [
      {"template": "car"}, {"template": "car", "name": "Taxi", "transform": {"position": [1, 0, 0]}}]}]})",
                             "park.template")
                  .MakeTemplate(shelf);
  const Ref<SceneObject> copy = park->Copy();
  EXPECT_EQ(copy->FindChild("Car")->GetComponent<Car>()->seats, 4);
  EXPECT_EQ(copy->FindChild("Taxi")->GetTransform()->Position(), (Vector3{1, 0, 0}));
  EXPECT_EQ(copy->FindChild("Taxi")->GetComponent<Car>()->seenAtCreation, "nobody");
  Destroy(copy);
}

TEST(StoredDocument, AComponentThatIsThereOnlyOnceChangesTheTemplates) {
  Shelf shelf;
  shelf.assets["fan"] =
      StoredDocument(
          R"({"objects": [{"name": "Fan", "components": [{"type": "Toys.Motor", "power": 3, "size": [2, 2]}]}]})",
          "fan.template")
          .MakeTemplate(shelf);
  // The fan already has a Motor, so the one given here changes it and adds no second. Size goes
  // from (2, 2, 1) to (5, 2, 1), and power stays 3.
  constexpr std::string_view kLoft = R"({"objects": [{"template": "fan", "transform": {"scale": [2, 3]},
    "components": [{"type": "Toys.Motor", "size": [5]}]}]})";
  const auto fan = StoredDocument(kLoft, "loft.template").MakeTemplate(shelf);
  const std::vector<Ref<Motor>> motors = fan->GetComponents<Motor>();
  ASSERT_EQ(motors.size(), 1u);
  EXPECT_EQ(motors[0]->power, 3);
  EXPECT_EQ(motors[0]->size, (Vector3{5, 2, 1})) << "what a list leaves out stays";
  EXPECT_EQ(fan->GetTransform()->LocalScale(), (Vector3{2, 3, 1}));

  const StoredDocument wrong(R"({"objects": [{"components": [{"type": "Toys.Motor"},
    {"type": "Toys.Motor"}]},
    {"name": "lost"}]})",
                             "wrong.template");
  std::vector<std::string> mistakes;
  // The type tells Check to apply the rules of a template as well. Without it, a document with two
  // roots passes, as the street does. The mistake about the whole document comes first, although
  // its line is the later one.
  for (const auto& mistake : wrong.Check(&TypeOf<SceneObject>()))
    mistakes.push_back(fmt::format("{}: {}", mistake.line, mistake.message));
  EXPECT_THAT(mistakes, ElementsAre("3: A template has one object, with all others below it.",
                                    "2: An object has one Motor at most."));
}

TEST(StoredDocument, AFieldMayHoldAComponentOfATemplate) {
  Shelf shelf;
  const auto truck =
      StoredDocument(R"({"objects": [{"name": "Truck", "components": [{"type": "Toys.Car"}]}]})", "truck.template")
          .MakeTemplate(shelf);
  // The stone is an object without a Car, so the lookup succeeds but the field can't be filled.
  shelf.assets = {{"truck", truck}, {"stone", std::make_shared<SceneObject>("Stone")}};
  const StoredDocument road(R"({"objects": [{"name": "Road", "components": [
    {"type": "Toys.Car", "towedBy": "truck"}, {"type": "Toys.Car",
     "towedBy": "stone"}]}]})",
                            "road.template");
  // The field is of type Car, yet the source is asked for a whole template, and the component is
  // then picked from it.
  EXPECT_EQ(road.References().front().type, &TypeOf<SceneObject>());
  ConsoleLines console;
  const auto made = road.MakeTemplate(shelf);
  const std::vector<Ref<Car>> cars = made->GetComponents<Car>();
  EXPECT_EQ(cars[0]->towedBy, truck->GetComponent<Car>());
  // The field stays empty, and the error names the line of the key, not that of the component.
  EXPECT_FALSE(cars[1]->towedBy);
  EXPECT_THAT(console.Take(), ElementsAre("Error: road.template:3: stone has no Toys.Car."));
}

}  // namespace
}  // namespace Engine
