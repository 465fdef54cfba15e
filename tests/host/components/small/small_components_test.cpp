/*
 * Checks small components by loading them from scene text and stepping the frames by hand. Load
 * puts one component on an object called "Toy" at (1, 2, 3), and Pass then moves time on in tenths
 * of a second, so the expected moments follow from counting steps. The fixture is its own asset
 * source and hands out empty values.
 */
#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "host/components/small/auto_hide.h"
#include "host/components/small/complex_data.h"
#include "host/components/small/floating.h"
#include "support/console_log.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace App::Main {
namespace {

using namespace Engine;

struct SmallComponents : World, IAssetSource {
  SmallComponents() { ConsoleLog::Register(); }

  /// An object with this component, as a scene stores it.
  Ref<SceneObject> Load(std::string_view component) const {
    // Doubled braces are literal ones for fmt; the single pair takes the component's text.
    const std::string json = fmt::format(
        R"({{"objects": [{{"name": "Toy", "transform": {{"position": [1, 2, 3]}}, "components": [{}]}}]}})", component);
    StoredDocument(json, "toy.scene").AddTo(scene, *this);
    return SceneObject::Find("Toy");
  }
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return {}; }
  static void Pass(int tenths) {
    while (tenths-- > 0) Frame::Step(0.1f);
  }
};

TEST_F(SmallComponents, FloatingGoesUpAndDown) {
  const auto toy =
      Load(R"({"type": "App.Main.Floating", "_yMoveDis": 0.2, "_yMoveRadian": 3.14159265, "delay": 0.95})");
  const auto floating = toy->GetComponent<Floating>();
  const Ref<Transform> place = toy->GetTransform();
  // The delay of 0.95 ends between the ninth and tenth step, so rounding in the sum of tenths
  // can't shift the start.
  Pass(10);
  ExpectNear(place->Position(), {1, 2, 3});
  Pass(5);
  // Half a second at pi radians a second gives sin(pi / 2) = 1, the full 0.2 up; a second later
  // the sine is -1.
  ExpectNear(place->Position(), {1, 2.2f, 3});
  Pass(10);
  ExpectNear(place->Position(), {1, 1.8f, 3});
  // Stop(false) leaves the toy where it is, while plain Stop puts it back at its start. Play then
  // waits for the whole delay again.
  floating->Stop(false);
  Pass(3);
  ExpectNear(place->Position(), {1, 1.8f, 3});
  floating->Stop();
  ExpectNear(place->Position(), {1, 2, 3});
  floating->Play();
  Pass(10);
  ExpectNear(place->Position(), {1, 2, 3});
  Pass(5);
  ExpectNear(place->Position(), {1, 2.2f, 3});
}

TEST_F(SmallComponents, AutoHideWaitsAnewEachTime) {
  const auto toy = Load(R"({"type": "Hotfix.AutoHide", "Time": 0.5})");
  Pass(4);
  toy->SetActive(false);
  toy->SetActive(true);
  Pass(4);
  // Eight steps have passed, 0.8 seconds against a Time of 0.5, but just four since the toy was
  // switched on again.
  EXPECT_TRUE(toy->ActiveSelf());
  Pass(3);
  EXPECT_FALSE(toy->ActiveSelf());
  toy->SetActive(true);
  toy->GetComponent<Hotfix::AutoHide>()->StopHide();
  Pass(10);
  EXPECT_TRUE(toy->ActiveSelf());
}

TEST_F(SmallComponents, AutoDestroyDestroysOnce) {
  const auto toy = Load(R"({"type": "Hotfix.AutoDestroy", "_time": 0.5})");
  Pass(4);
  EXPECT_TRUE(toy);
  // The reference itself turns false once its object is destroyed.
  Pass(4);
  EXPECT_FALSE(toy);
}

TEST_F(SmallComponents, ComplexDataHasColorsAndCurves) {
  const auto data =
      StoredDocument(R"({"type": "App.Main.ComplexData",
      "colors": [{"key": "sky", "value": "#0000FF"}, {"key": "sky", "value": "#FF0000"}],
      "curves": [{"key": "jump", "value": {"keys": [[0, 0], [1, 2]]}}]})",
                     "toys.asset")
          .MakeObject(TypeOf<ComplexData>(), *this)
          .As<std::shared_ptr<ComplexData>>();
  // The key "sky" is stored twice and the first entry wins, without a message.
  EXPECT_EQ(data->GetColor("sky"), (Color{0, 0, 1, 1}));
  EXPECT_EQ(data->GetCurve("jump")->Evaluate(1), 2);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  // Keys are case-sensitive. A missing colour gives opaque black and an error in the console.
  EXPECT_EQ(data->GetColor("Sky"), (Color{0, 0, 0, 1}));
  EXPECT_EQ(data->GetCurve(" ")->Evaluate(5), 1);
  // Each failed lookup makes a new curve, so changing one result can't affect another.
  EXPECT_NE(data->GetCurve(" "), data->GetCurve(" "));
  EXPECT_THAT(console.Take(), testing::Contains("Error: [ComplexData] 不存在Key：Sky"));
}

TEST_F(SmallComponents, GamesListenToThem) { RunChecks("tests/host/components/small/Listeners.cs"); }

}  // namespace
}  // namespace App::Main
