#include <gmock/gmock.h>

#include "engine/scene/frame.h"
#include "engine/scene/get_or_add.h"
#include "engine/scene/scene.h"
#include "engine/ui/event_system.h"
#include "host/hotcode/relays/mono_events.h"
#include "host/hotcode/relays/physics_events.h"
#include "host/hotcode/relays/ui_event_handle_manager.h"
#include "support/console_lines.h"

namespace Brannock {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

class RelayEvents : public testing::Test {
 protected:
  Action<> Note(std::string name) {
    return [this, name] { notes.push_back(name); };
  }
  Action<Value> Told(std::string name) {
    return [this, name](const Value& data) { notes.push_back(name + " " + data.ToText().String()); };
  }
  template <class Relay, class Event, class F>
  void Listen(const std::shared_ptr<Event> Relay::* event, F callback) {
    ((*GetOrAdd<Relay>(lamp)).*event)->AddListener(std::move(callback));
  }
  std::vector<std::string> Take() { return std::exchange(notes, {}); }

  std::vector<std::string> notes;
  Ref<SceneObject> lamp = SceneObject::Create("Lamp");
};

TEST_F(RelayEvents, FollowTheLifeOfAnObject) {
  Listen(&MonoEventStart::StartEvent, Note("start"));
  Listen(&MonoEventUpdate::UpdateEvent, Note("update"));
  Listen(&MonoEventLateUpdate::LateUpdateEvent, Note("late"));
  Listen(&MonoEventOnGUI::OnGUIEvent, Note("gui"));
  Listen(&MonoEventOnEnableDisable::OnEnableEvent, Note("enable"));
  Listen(&MonoEventOnEnableDisable::OnDisableEvent, Note("disable"));
  Listen(&MonoEventOnPause::OnPauseEvent, Told("pause"));
  Listen(&MonoEventOnDestroy::OnDestroyEvent, Note("destroy"));
  EXPECT_EQ(lamp->GetComponents<MonoEventOnEnableDisable>().size(), 1);

  Frame::Step(0.001f);
  EXPECT_THAT(Take(), ElementsAre("start", "update", "late", "gui"));
  Frame::Pause(true);
  lamp->SetActive(false);
  lamp->SetActive(true);
  EXPECT_THAT(Take(), ElementsAre("pause True", "disable", "enable"));
  const auto destroyed = lamp->GetComponent<MonoEventOnDestroy>()->OnDestroyEvent;
  Destroy(lamp);
  Frame::Step(0.001f);
  EXPECT_THAT(Take(), ElementsAre("disable", "destroy"));
  destroyed->Trigger();
  EXPECT_THAT(Take(), IsEmpty()) << "the listeners have gone with it";
}

TEST_F(RelayEvents, CallEachListenerAsOftenAsItWasAdded) {
  const auto relay = lamp->AddComponent<MonoEventUpdate>();
  const Action<> twice = Note("twice");
  for (int i = 0; i < 2; ++i) relay->UpdateEvent->AddListener(twice);
  relay->UpdateEvent->AddListener([] { throw FormatException("broken"); });
  relay->UpdateEvent->AddListener(Note("next"));
  ConsoleLines console;
  Frame::Step(0.001f);
  EXPECT_THAT(Take(), ElementsAre("twice", "twice", "next"));
  EXPECT_THAT(console.Take(), ElementsAre("Exception: broken"));
  relay->UpdateEvent->RemoveListener(twice);
  Frame::Step(0.001f);
  EXPECT_THAT(Take(), ElementsAre("twice", "next"));

  relay->UnHandleAll();
  Frame::Step(0.001f);
  EXPECT_THAT(Take(), IsEmpty());
}

TEST_F(RelayEvents, TellWhatBodiesMeet) {
  const Ref<SceneObject> stone = SceneObject::Create("Stone");
  stone->AddComponent<SphereCollider>();
  stone->AddComponent<Rigidbody>();
  lamp->AddComponent<SphereCollider>()->SetIsTrigger(true);
  std::vector<Value> met;
  Listen(&MonoEventPhysicsTriggerEnter::OnTriggerEnterEvent, [&](const Value& other) { met.push_back(other); });
  Frame::Step(0.05f);
  EXPECT_THAT(met, ElementsAre(Value(Ref<Collider>(stone->GetComponent<Collider>()))));
  Listen(&MonoEventParticleCollisionEvent::OnParticleCollisionEvent, [&](const Value& other) { met.push_back(other); });
  lamp->GetComponent<IParticleCollisionReceiver>()->OnParticleCollision(stone);
  EXPECT_EQ(met.back(), Value(stone));
}

TEST_F(RelayEvents, KnowWhetherTheObjectIsSeen) {
  Listen(&MonoEventOnBecameVisibleInvisible::OnBecameVisibleEvent, [&] {
    EXPECT_TRUE(lamp->GetComponent<MonoEventOnBecameVisibleInvisible>()->IsVisible);
    notes.push_back("seen");
  });
  Listen(&MonoEventOnBecameVisibleInvisible::OnBecameInvisibleEvent, Note("hidden"));
  Listen(&MonoEventOnWillRenderObject::OnWillRenderObjectEvent, Note("drawn"));
  const auto receivers = lamp->GetComponents<IVisibilityReceiver>();
  for (const auto& receiver : receivers) receiver->OnBecameVisible();
  for (const auto& receiver : receivers) receiver->OnWillBeDrawn();
  for (const auto& receiver : receivers) receiver->OnBecameInvisible();
  EXPECT_THAT(Take(), ElementsAre("seen", "drawn", "hidden"));
}

TEST_F(RelayEvents, OfTheInterfaceComeByTheirNames) {
  auto note = [&](const char* name) {
    return std::make_shared<UIEventHandleData>(
        UIEventName::PointerClick, Action<PointerEventDataPtr>([this, name](const auto&) { notes.push_back(name); }));
  };
  const UIEventHandleDataPtr first = note("first");
  const auto wrong = std::make_shared<UIEventHandleData>(
      UIEventName::PointerClick, Action<UiEventDataPtr>([](const UiEventDataPtr&) { FAIL(); }));
  UIEventHandleManager::RegisterHandlers(lamp, {first, wrong, note("second")});
  EXPECT_FALSE(lamp->GetComponent<IDragReceiver>()) << "it takes nothing else";
  const auto clicked = lamp->GetComponents<IPointerClickReceiver>();
  ASSERT_EQ(clicked.size(), 1);
  ConsoleLines console;
  clicked[0]->OnPointerClick(std::make_shared<PointerEventData>());
  EXPECT_THAT(Take(), ElementsAre("first", "second"));
  EXPECT_EQ(console.Take().size(), 1);
  UIEventHandleManager::UnRegisterHandler(lamp, first);
  clicked[0]->OnPointerClick(std::make_shared<PointerEventData>());
  EXPECT_THAT(Take(), ElementsAre("second"));

  const auto selecting = [&](UIEventName name, const char* text) {
    UIEventHandleManager::RegisterHandler(
        lamp, std::make_shared<UIEventHandleData>(
                  name, Action<UiEventDataPtr>([this, text](auto&&) { notes.push_back(text); })));
  };
  selecting(UIEventName::Select, "select");
  selecting(UIEventName::Desecelct, "deselect");
  ASSERT_TRUE(EventSystem::Current()) << "the first manager has made one";
  EventSystem::Current()->Select(lamp);
  EventSystem::Current()->Select(nullptr);
  EXPECT_THAT(Take(), ElementsAre("select", "deselect"));
  SceneObject::Create("Other")->AddComponent<UIEventHandleManager>();
  EXPECT_EQ(Scene::FindComponents<EventSystem>().size(), 1);

  const auto moved = [&](const std::shared_ptr<AxisEventData>&) { throw FormatException("lost"); };
  UIEventHandleManager::RegisterHandler(
      lamp, std::make_shared<UIEventHandleData>(UIEventName::Move, Action<std::shared_ptr<AxisEventData>>(moved)));
  EXPECT_THROW(lamp->GetComponent<IMoveReceiver>()->OnMove(std::make_shared<AxisEventData>()), FormatException);
  const Ref<UIEventHandleManager> manager = lamp->GetComponent<UIEventHandleManager>();
  EXPECT_THROW(manager->RegisterEvent(UIEventName(17), Note("never")), NullReferenceException);
  EXPECT_THROW(manager->RegisterEvent(UIEventName::Move, "no delegate"), ArgumentException);
}

}  // namespace
}  // namespace Brannock
