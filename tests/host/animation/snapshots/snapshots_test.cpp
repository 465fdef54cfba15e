/*
 * Checks that components holding lists of states bring an object back to what was stored. The
 * first two cases write one set of numbers into an object, add a state, overwrite everything with
 * other numbers and switch back, then look at which values returned. The last case reads its
 * states from a stored scene instead, and covers lookup by name, saving, deleting and indices out
 * of range. Change reads the components without checking them, so it needs an object from
 * MakeDoor.
 */
#include "host/animation/snapshots/snapshots.h"

#include "engine/content/stored_document.h"
#include "engine/drawing/lines.h"
#include "engine/physics/collider.h"
#include "engine/scene/world.h"

namespace Lumora::Nimbra::InformationSave {
namespace {

using namespace Engine;

// Answers each request with nothing, which is enough for a stored scene that refers to no assets.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return nullptr; }
};

class Snapshots : public World {
 protected:
  /// An object below another one, with all that has a state.
  static Ref<SceneObject> MakeDoor() {
    // The room stands at x = 100, so the door's world and local positions differ. With a local x
    // of 3 the door is at 103 in the world, and a kind that stored one and wrote back the other
    // would miss by 100.
    const auto room = SceneObject::Create("Room"), door = SceneObject::Create("Door");
    room->GetTransform()->SetPosition({100, 0, 0});
    door->SetParent(room, false);
    door->AddComponent<UiTransform>();
    for (const TypeInfo* type : {&TypeOf<Camera>(), &TypeOf<BoxCollider>(), &TypeOf<TrailRenderer>()}) {
      door->AddComponent(*type);
    }
    return door;
  }
  /// Writes `number` into all that has a state.
  static void Change(const Ref<SceneObject>& door, float number) {
    // With 3 the vector is (3, 4, 5) and the camera is in perspective. With 9 it is (9, 10, 11)
    // and orthographic, so no value checked later is the same in both.
    const Vector3 vector{number, number + 1, number + 2};
    const auto rectangle = door->GetTransform().As<UiTransform>();
    rectangle->SetAnchors({0.1f, 0.2f}, {0.3f, 0.3f + number / 100});
    rectangle->SetPivot({number / 100, 1});
    rectangle->SetSizeDelta(vector.XY());
    // Written after anchors, pivot and size, so that whatever those do to the position, it ends up
    // exactly at the vector.
    rectangle->SetLocalPosition(vector);
    rectangle->SetLocalEulerAngles(vector);
    rectangle->SetLocalScale(vector);
    const auto camera = door->GetComponent<Camera>();
    camera->orthographic = number > 5;
    camera->orthographicSize = camera->fieldOfView = number;
    const auto box = door->GetComponent<BoxCollider>();
    box->SetCenter(vector);
    box->SetSize(vector);
    door->GetComponent<TrailRenderer>()->time = number;
  }
};

TEST_F(Snapshots, EachKindBringsBackWhatItKeeps) {
  struct Kind {
    const TypeInfo& type;
    const char* kept;  // place, turn, scale, camera, box, trail
  };
  // Each kind gets a fresh door, so nothing restored by an earlier kind can be mistaken for its
  // work. The letters have to follow the order of the checks below, because they are compared as
  // one string.
  for (const auto& [type, kept] :
       {Kind{TypeOf<Position>(), "p"},
        {TypeOf<LocalPosition>(), "p"},
        {TypeOf<EulerAngles>(), "t"},
        {TypeOf<LocalEulerAngles>(), "t"},
        {TypeOf<Scale>(), "s"},
        {TypeOf<PositionEulerAngles>(), "pt"},
        {TypeOf<LocalPositionEulerAngles>(), "pt"},
        {TypeOf<TransformInfo>(), "pts"},
        {TypeOf<LocalTransformInfo>(), "pts"},
        {TypeOf<CameraInfo>(), "ptc"},
        {TypeOf<LocalCameraInfo>(), "ptc"},
        {TypeOf<JBoxCollider>(), "b"},
        {TypeOf<TrailRendererInfo>(), "r"}}) {
    const auto door = MakeDoor();
    Change(door, 3);
    const auto states = door->AddComponent(type);
    // The kinds are known only by their type at run time, so methods are looked up by name and
    // number of arguments. A call without an argument passes a count of 0 and Switch passes 1.
    const auto call = [&](const char* method, Value argument = nullptr) {
      const size_t count = argument.IsNone() ? 0 : 1;
      type.FindMethod(method, count)->Invoke(Value(states), {&argument, count});
    };
    call("Add");
    Change(door, 9);
    call("Switch", 0);
    const auto transform = door->GetTransform();
    // Collects a letter for every part that is back at the numbers of the first Change. A part the
    // kind doesn't keep must stay at those of the second, so restoring too much fails just like
    // restoring too little.
    std::string found;
    if (Vector3::IsSame(transform->LocalPosition(), {3, 4, 5})) found += "p";
    if (Quaternion::IsSame(transform->LocalRotation(), Quaternion::Euler(3, 4, 5))) found += "t";
    if (transform->LocalScale() == Vector3{3, 4, 5}) found += "s";
    const auto camera = door->GetComponent<Camera>();
    if (!camera->orthographic && camera->orthographicSize == 3 && camera->fieldOfView == 3) found += "c";
    const auto box = door->GetComponent<BoxCollider>();
    if (box->Center() == Vector3{3, 4, 5} && box->Size() == Vector3{3, 4, 5}) found += "b";
    if (door->GetComponent<TrailRenderer>()->time == 3) found += "r";
    EXPECT_EQ(found, kept) << type.FullName();
  }
}

TEST_F(Snapshots, WidgetsComeBackToTheirRectangle) {
  const auto door = MakeDoor();
  Change(door, 3);
  const auto rectangle = door->GetTransform().As<UiTransform>();
  const auto all = door->AddComponent<RectTransformInfo>();
  all->Add();
  const Array<Vector3> corners = rectangle->WorldCorners();
  Change(door, 9);
  all->Switch(0);
  // Only x and y are compared, with a small tolerance for rounding on the way through anchors,
  // pivot and size.
  for (size_t i = 0; i < 4; ++i) {
    EXPECT_LT(Vector2::Distance(rectangle->WorldCorners()[i].XY(), corners[i].XY()), 1e-3f) << i;
  }

  const auto place = door->AddComponent<AnchoredPosition>();
  rectangle->SetAnchoredPosition3D({10, 20, 50});
  place->Add();
  // Find and Set look for this text, so the state needs it before it can be asked for by name.
  place->_list[0]->desc = "here";
  EXPECT_EQ(place->Find("here")->anchoredPosition, (Vector3{10, 20, 0}));
  // The depth changes from 50 to 5 as well. The state holds 0 for it, and Set leaves the 5 alone,
  // which gives (10, 20, 5).
  rectangle->SetAnchoredPosition3D({1, 2, 5});
  place->Set("here");
  EXPECT_EQ(rectangle->AnchoredPosition3D(), (Vector3{10, 20, 5}));
}

TEST_F(Snapshots, NamesStandForTheFirstStateOfThatName) {
  // Two states share a name and the third has none. Their x values of 1, 2 and 3 tell which one
  // was used.
  StoredDocument(R"({"objects": [{"name": "Door", "components": [
    {"type": "Lumora.Nimbra.InformationSave.Position", "list": [
      {"desc": "open", "position": [1, 0, 0]}, {"desc": "open", "position": [2, 0, 0]}, {"position": [3, 0, 0]}]}]}]})",
                 "test.scene")
      .AddTo(scene, NoAssets());
  const auto transform = SceneObject::Find("Door")->GetTransform();
  const auto states = transform->Owner()->GetComponent<Position>();
  states->Set("open");
  EXPECT_EQ(transform->Position(), (Vector3{1, 0, 0}));
  transform->SetPosition({7, 0, 0});
  states->Save("open");
  // An unknown name neither adds a state nor moves the object, so there are still three and the
  // first keeps the 7 just saved.
  states->Save("missing");
  states->Set("missing");
  EXPECT_EQ(states->_list.size(), 3u);
  EXPECT_EQ(states->Find("open")->position, (Vector3{7, 0, 0}));
  EXPECT_EQ(states->_list[1]->position, (Vector3{2, 0, 0}));
  // A state stored without a name goes by this default.
  EXPECT_EQ(states->Find("初始"), states->_list[2]);
  // With the first state gone, the second becomes the first of that name.
  states->Delete(0);
  EXPECT_EQ(states->Find("open")->position, (Vector3{2, 0, 0}));

  EXPECT_FALSE(states->Find("missing"));
  // Two states are left, so 2 is the first index past the end. Unlike names, bad indices throw,
  // and the list keeps its size.
  for (const int32_t index : {-1, 2}) {
    EXPECT_THROW(states->Switch(index), ArgumentOutOfRangeException);
    EXPECT_THROW(states->Save(index), ArgumentOutOfRangeException);
    EXPECT_THROW(states->Delete(index), ArgumentOutOfRangeException);
  }
  EXPECT_EQ(states->_list.size(), 2u);
  // This door has neither a box nor a UiTransform, so there is nothing to read a state from.
  EXPECT_THROW(transform->Owner()->AddComponent<JBoxCollider>()->Add(), NullReferenceException);
  EXPECT_THROW(transform->Owner()->AddComponent<AnchoredPosition>()->Add(), NullReferenceException);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::InformationSave
