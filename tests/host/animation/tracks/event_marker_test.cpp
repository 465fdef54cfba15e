/*
 * Sends the director past markers that jump, change its speed or call events on a receiver, and
 * checks times, calls and messages. Markers registers an action that counts its calls, and its
 * Play writes a new timeline around the marker under examination. The last case builds its own
 * receiver from a stored scene, because it needs events that belong to the scene.
 */
#include "host/animation/tracks/event_marker_receiver.h"
#include "host/animation/tracks/theatre.h"

namespace Lumora::Nimbra::Timeline {
namespace {

class Markers : public Theatre {
 protected:
  Markers() {
    receiver = ball->AddComponent<EventMarkerReceiver>();
    // The last argument says whether an action already stored under the key may be replaced.
    receiver->AddEvent("cheer", [this] { ++cheers; }, false);
  }
  /// A timeline of 10 seconds with a marker at 2, and one named "here" at 1.
  void Play(const char* marker) {
    Write(fmt::format(R"({{"type": "L.EventMarkerTrack", "name": "t", "markers": [
      {{"type": "L.EventMarker", "time": 1, "markerID": "here"}}, {{"type": "L.EventMarker", "time": 2, {}}}]}})",
                      marker),
          10);
    director->Play();
  }
  Ref<EventMarkerReceiver> receiver;
  int cheers = 0;
};

TEST_F(Markers, LimitsCountExecutionsAndJumps) {
  struct Case {
    const char* limits;
    int executions, jumps;
  };
  // The marker is passed once more after its last jump, so each row has one execution more than
  // jumps. A jump count of 3 alone gives three jumps, but together with an execution count of 5 it
  // gives two.
  for (const auto& [limits, executions, jumps] :
       {Case{R"("jumpCount": 3)", 4, 3},
        {R"("jumpCount": 3, "executeEventCount": 5)", 3, 2},
        {R"("jumpCount": 2, "executeEventCount": 2)", 2, 1},
        {R"("jumpCount": 0, "executeEventCount": -1)", 2, 1}}) {
    cheers = 0;
    Play(fmt::format(
             R"("jumpType": "JumpToTime", "jumpTime": 0, "executeEventType": "Action", "stringKey": "cheer", {})",
             limits)
             .c_str());
    int found = 0;
    // The longest row takes three rounds of 2 seconds and then the full 10, which is 16 of the 20
    // steps.
    for (int i = 0; i < 20; ++i) {
      const double before = director->Time();
      Frame::Step(1);
      // Time may also fall when the timeline ends, so a jump counts only while the director is
      // still playing.
      if (director->Time() < before && director->IsPlaying()) ++found;
    }
    EXPECT_EQ(cheers, executions) << limits;
    EXPECT_EQ(found, jumps) << limits;
  }
}

TEST_F(Markers, JumpsGoToTimesAndMarkers) {
  // The end at 10 is a valid target, but 11 lies beyond it and the director stays at 2. So it does
  // when no marker is named.
  for (const auto& [jump, time] :
       {std::pair(R"("jumpType": "JumpToTime", "jumpTime": 10)", 10),
        {R"("jumpType": "JumpToTime", "jumpTime": 11)", 2},
        {R"("jumpType": "JumpToMarker", "jumpMarker": "here")", 1},
        {R"("jumpType": "JumpToMarker")", 2}}) {
    Play(jump);
    Frame::Step(2);
    EXPECT_EQ(director->Time(), time) << jump;
  }
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  // The message is there right after Play, before any frame has reached the marker.
  Play(R"("jumpType": "JumpToMarker", "jumpMarker": "nowhere")");
  EXPECT_THAT(console.Take(), ElementsAre(testing::HasSubstr("\"nowhere\"")));

  Play(R"("jumpType": "JumpToTime", "jumpTime": 10, "executeEventType": "Action", "stringKey": "cheer")");
  Frame::Step(2);
  Frame::Step(9);
  EXPECT_EQ(cheers, 1) << "from the end it doesn't come by again, however long the frame takes";
  EXPECT_FALSE(director->IsPlaying());

  Play(R"("setSpeed": true, "speed": 3)");
  Frame::Step(2);
  Frame::Step(1);
  // The speed changes at second 2, so the next second counts three times: 2 + 3 = 5.
  EXPECT_EQ(director->Time(), 5);
}

TEST_F(Markers, ActionsAreKeptByTheirKeys) {
  receiver->AddEvent("cheer", [this] { cheers += 10; }, false);
  // The second action is refused and the first stays, which is why the next call adds 1 and not
  // 10.
  EXPECT_THAT(console.Take(), ElementsAre("Error: 存在相同StringKey!"));
  receiver->InvokeEvent("cheer");
  EXPECT_EQ(cheers, 1);
  receiver->AddEvent("cheer", [this] { cheers += 10; }, true);
  receiver->InvokeEvent("cheer");
  EXPECT_EQ(cheers, 11);
  receiver->RemoveEvent("cheer");
  // A key without an action is ignored, and the count stays at 11.
  receiver->InvokeEvent("cheer");
  EXPECT_EQ(cheers, 11);
}

class Order : public Component {
  REFLECT()
};

TEST_F(Markers, TheActionComesBeforeTheSceneEvent) {
  std::string order;
  // The stored list has an empty place at 0 and an event without calls at 1.
  const auto stored = StoredDocument(R"({"objects": [{"name": "Ears", "components": [
    {"type": "Lumora.Nimbra.Timeline.EventMarkerReceiver", "boundEvents": [null, {"calls": []}]}]}]})",
                                     "ears.scene");
  stored.AddTo(scene, *this);
  const auto ears = SceneObject::Find("Ears")->GetComponent<EventMarkerReceiver>();
  // The list is reached through reflection to add a listener to the stored event itself.
  const auto events =
      Types::Of(*ears)
          .FindField("_boundEvents")
          ->Get(Value(ears))
          .As<std::shared_ptr<std::vector<std::shared_ptr<DesignerEvent>>>>();
  events->at(1)->AddListener([&] { order += "scene "; });
  ears->AddEvent(
      "key",
      [&] {
        order += "action ";
        // The exception must not keep the scene event from being called.
        throw FormatException("bad");
      },
      false);
  Write(R"({"type": "L.EventMarkerTrack", "name": "e", "markers": [{"type": "L.EventMarker", "time": 0,
    "executeEventType": "BoundEvent, Action", "stringKey": "key", "targetEventIndex": 1}]})");
  // The track has to be bound to this receiver before Play, because the marker at time 0 fires at
  // once, without a step.
  director->SetBinding(director->Outputs()[0], ears);
  director->Play();
  EXPECT_EQ(order, "action scene ");
  // Before the list, an empty place and past the end: none of them may throw.
  for (const int32_t index : {-1, 0, 2}) ears->InvokeBoundEvent(index);
}

}  // namespace
}  // namespace Lumora::Nimbra::Timeline
