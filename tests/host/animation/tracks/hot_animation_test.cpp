/*
 * Runs C# guest code against the host's animation classes and compares the traces it leaves. The
 * script in `kShow` appends a word to the static string `Show.said` at the points of interest, and
 * `Said()` hands the string over and empties it, so each expectation sees only what happened since
 * the one before. The test calls a guest function, moves time on with `Frame::Step` and reads the
 * trace, which makes the order of the words as important as the words themselves.
 */
#include "engine/hot/guest.h"
#include "host/animation/keyframes/simple_animation.h"
#include "host/animation/tracks/behaviour_mediator.h"
#include "host/animation/tracks/event_marker_receiver.h"
#include "host/animation/tracks/theatre.h"
#include "support/console_log.h"

namespace Lumora::Nimbra::Timeline {
namespace {

// A closing parenthesis directly before a quotation mark would end this raw literal early, so the
// script must do without that pair. The doubled quotes in `Hop` belong to C#, whose verbatim
// strings write one quote as two.
constexpr std::string_view kShow = R"(
using Engine;
using Lumora.Nimbra.InformationSave;
using Lumora.Nimbra.SimpleAnim;
using Lumora.Nimbra.Timeline;

class Glow : ITimelineBehaviour {
  public void OnGraphStart(TimelineNode node) {}
  public void OnGraphStop(TimelineNode node) => Show.said += "out ";
  public void OnNodeCreate(TimelineNode node) {}
  public void OnNodeDestroy(TimelineNode node) {}
  public void OnPlay(TimelineNode node, TimelineFrame frame) {}
  public void OnPause(TimelineNode node, TimelineFrame frame) {}
  public void BeforeFrame(TimelineNode node, TimelineFrame frame) {}
  public void OnFrame(TimelineNode node, TimelineFrame frame, Object bound) => Show.said += "glow" + frame.weight + " ";
}

class Proud : SimpleAnimation {
  protected override void OnComplete() {
    Show.said += "proud ";
    base.OnComplete();
  }
}

static class Show {
  public static string said = "";
  static string Said() { var all = said; said = ""; return all; }

  static async void Hop(SceneObject ball) {
    SimpleAnimationDatabase.Load(@"[{""name"": ""hop"", ""frameRate"": 4, ""varList"": [{""key"": ""h"", ""value"": 1}, {""key"": ""@top"", ""value"": 2}],
      ""frames"": [{""propName"": 0, ""Items"": [{""rawValue"": ""0|h|0""}]}]}]", "game");
    var player = await SimpleAnimation.PlayAsync(ball, "hop", null, false, () => said += "landed ");
    said += player.AnimName + ball.Transform.LocalPosition.y + " ";
    player.FrameEvent += (who, name, frame) => said += name + frame + " ";
    player.customVars.Add(new SimpleAnimationDataPair { key = "h", value = 5 });
    await player.PlayAsync("hop", new SimpleAnimation.PlayOptions { speedOverride = 2 });
    said += ball.Transform.LocalPosition.y;
  }

  static async void Win(SceneObject ball) {
    await ball.AddComponent<Proud>().PlayAsync("hop", "game");
    said += "won ";
  }

  static void Conduct(Director director, SceneObject ball) {
    ball.Transform.SetPosition("b");
    said += ball.Transform.GetPosition("b").x + " ";
    director.GetClipAsset<CustomClipAsset>("mine").SetCreatorAction(mediator => mediator.SetBehaviour(
      node => said += "start ", null, null, null, null, (node, frame, bound) => said += bound.Name + node.Time + " "));
    director.Play();
    ball.GetComponent<EventMarkerReceiver>().AddEvent("cheer", () => said += "hurray ", false);
  }

  static void Invent(Director director, SceneObject ball) {
    var mixer = new FloatMixer();
    mixer.SetupFrame();
    mixer.Blend(0, 10, 0.5f, 0.5f);
    float light = 2;
    mixer.ApplyFrame(ref light);
    said += light + " ";
    var asset = new CustomClipAsset();
    asset.SetCreatorAction(mediator => mediator.SetBehaviour(new Glow()));
    var track = new TimelineTrack { name = "t" };
    track.clips.Add(new TimelineClip { duration = 2, asset = asset });
    director.asset = new TimelineAsset();
    director.asset.tracks.Add(track);
    director.Play();
  }
})";

TEST_F(Theatre, CSharpAnimates) {
  ConsoleLog::Register();
  Guest guest(CompileGuest(kShow));
  // Reading also clears the trace, so calling this twice in a row gives an empty text the second
  // time.
  const auto said = [&] { return guest.Call("Show", "Said").As<Text>(); };

  guest.Call("Show", "Hop", {ball});
  Frame::Step(0.75f);
  // The completion callback runs before the awaiting code goes on, hence "landed" comes first. The
  // 1 is the value of `h` in the database, which the animation has written to the local y. No
  // "top" appears because the handler for frame events is added after this run.
  EXPECT_EQ(said(), "landed hop1 ");
  EXPECT_THAT(console.Take(), ElementsAre(testing::HasSubstr("SimpleAnimation/include")));  // the test has no package
  Frame::Step(0.5f);
  // The custom variable `h` = 5 now wins over the stored 1. The marker `@top` with value 2 is
  // reported as "top2", and half a second is enough at double speed.
  EXPECT_EQ(said(), "top2 5");

  const auto left = SceneObject::Create("left"), stayed = SceneObject::Create("stayed");
  guest.Call("Show", "Win", {left});
  guest.Call("Show", "Win", {stayed});
  Frame::Step(0.3f);
  // Both objects are still playing at 0.3 seconds. Destroying one there must keep its `OnComplete`
  // and the code after its `await` from running, so only one "proud won" is left to read.
  DestroyNow(left);
  Frame::Step(0.6f);
  EXPECT_EQ(said(), "proud won ") << "who leaves hasn't won";

  // `Conduct` fetches this component from the ball to add its event, so it has to exist before the
  // call.
  ball->AddComponent<EventMarkerReceiver>();
  Write(R"({"type": "L.CurveMoveTrack", "name": "x"}, {"type": "TimelineTrack", "name": "t",
    "clips": [{"displayName": "mine", "start": 0, "duration": 4, "asset": {"type": "L.CustomClipAsset"}}],
    "markers": [{"type": "L.EventMarker", "time": 1, "executeEventType": "Action", "stringKey": "cheer"}]})");
  guest.Call("Show", "Conduct", {director, ball});
  // The 4 is the x of state "b" read back. `Play` starts the behaviour and shows the frame at time
  // 0 at once, without waiting for a step.
  EXPECT_EQ(said(), "4 start Ball0 ");
  Frame::Step(1);
  EXPECT_EQ(said(), "Ball1 hurray ");

  guest.Call("Show", "Invent", {director, ball});
  // The mixer gets 5, half way from 0 to 10, with weight 0.5. The other half comes from the old
  // value 2, so 2.5 + 1 = 3.5. "glow1" is the full weight of a clip whose timeline was built in C#
  // alone.
  EXPECT_EQ(said(), "3.5 glow1 ");
  director->Stop();
  EXPECT_EQ(said(), "out ");
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

}  // namespace
}  // namespace Lumora::Nimbra::Timeline
