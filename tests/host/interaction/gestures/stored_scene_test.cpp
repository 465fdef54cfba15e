/*
 * Loads a scene from JSON text and checks that the components named in it appear with their stored
 * values. The text is checked first, then its objects are added to the scene, and from then on
 * each one is looked up by its object name. The last step raises a stored event that hides the
 * camera's object, so whatever needs that object has to come before it.
 */
#include "engine/content/stored_document.h"
#include "host/interaction/gestures/event_trigger_listener.h"
#include "host/interaction/gestures/fingers.h"
#include "host/interaction/gestures/turn_event.h"
#include "host/interaction/math/bezier_curve.h"
#include "host/interaction/math/omber/line_renderer.h"
#include "host/interaction/screen/camera_screen_adapter.h"
#include "host/interaction/screen/safe_area_container.h"
#include "support/near.h"
#include "support/no_assets.h"

namespace Engine {
namespace {

constexpr std::string_view kFair = R"({"objects": [
  {"name": "Eye", "components": [
    {"type": "Camera", "orthographic": true, "isMain": false},
    {"type": "Lumora.Nimbra.Interaction.CameraScreenAdapter", "ScreenAdapterType": "Adapter4x3", "defaultSize": 3}]},
  {"name": "Track", "components": [
    {"type": "Lumora.Nimbra.Math.BezierCurve", "isClosedLoop": true, "resolutionFactor": "High", "nodes": [
      {"origin": [0, 0, 0]}, {"origin": [4, 0, 0], "type": "Linked", "handle1": [0, 4, 0]}, {"origin": [4, 4, 0]}]}]},
  {"name": "Rope", "components": [
    {"type": "Omber.Tools.LineRenderer", "lineWidth": 0.5, "pathPoints": ["#Eye", "#Track"]}]},
  {"name": "Wheel", "components": [
    {"type": "Lumora.Nimbra.Interaction.TurnEvent", "TurnDirection": "逆时针", "TurnShaft": "y轴"},
    {"type": "Lumora.Nimbra.Interaction.EventTriggerListener", "bindings": [
      {"event": "Drop", "call": {"calls": [{"target": "#Eye", "method": "SetActive", "argument": false}]}}]}]},
  {"name": "Safe", "transform": {"type": "UiTransform"}, "components": [
    {"type": "Lumora.Nimbra.Interaction.SafeAreaContainer", "fitMode": "Height"}]}]})";

TEST_F(Fingers, FindTheirToolkitsInStoredScenes) {
  const StoredDocument document(kFair, "fair.scene");
  // A mistake is reported with its line and the test runs on, so one run shows them all.
  for (const auto& mistake : document.Check()) ADD_FAILURE() << mistake.line << ": " << mistake.message.View();
  document.AddTo(scene, NoAssets());
  // The pointer argument only tells the compiler what T is. Its value is never read, so callers
  // pass null.
  const auto find = [&]<class T>(const char* name, T*) { return SceneObject::Find(name)->GetComponent<T>(); };

  using namespace Lumora::Nimbra;
  // The stored camera has no size of its own; the 3 is the defaultSize of the adapter beside it.
  EXPECT_EQ(SceneObject::Find("Eye")->GetComponent<Camera>()->orthographicSize, 3);
  const auto track = find("Track", (Math::BezierCurve*)nullptr);
  EXPECT_EQ(track->NodeCount(), 3);
  ExpectNear(track->GetVector(1), {0, 0, 0});
  // The two sides give 4 + 4 and the closing diagonal about 5.657, so the length passes 13.6 only
  // if the loop is closed.
  EXPECT_GT(track->CurveLength(), 8 + 5.6f);
  EXPECT_EQ(find("Rope", (Omber::Tools::LineRenderer*)nullptr)->pathPoints.Length(), 2u);
  EXPECT_EQ(find("Wheel", (Interaction::TurnEvent*)nullptr)->TurnShaft, Interaction::TurnEvent::TurnShaftType::y轴);
  EXPECT_EQ(
      find("Safe", (Interaction::SafeAreaContainer*)nullptr)->fitMode, Interaction::SafeAreaContainer::FitMode::Height);
  // The stored binding answers this event with SetActive(false) on Eye, after which Find no longer
  // returns it.
  find("Wheel", (Interaction::EventTriggerListener*)nullptr)->OnDrop(std::make_shared<PointerEventData>());
  EXPECT_FALSE(SceneObject::Find("Eye")) << "the designer's call hid it";
}

}  // namespace
}  // namespace Engine
