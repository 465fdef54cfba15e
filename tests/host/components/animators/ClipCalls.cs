using System.Linq;
using App.Main;
using Engine;
using Hotfix;

/// What a game does with the fox of `animators_test.cpp`, whose clips take a second.
static class ClipCalls {
  static Animator Fox(string name) {
    SceneObject copy = SceneObject.Find("Fox").Copy();
    copy.Name = name;
    return copy.GetComponent<Animator>();
  }
  static void Play(Animator fox, string state) {
    fox.Play(state);
    for (int i = 0; i < 6; i++) fox.Advance(0.2f);
  }

  public static void ActionsAreCalledByClips() {
    Animator fox = Fox("Caller");
    string heard = "";
    fox.AddAnimationStartEvent("jump", () => heard += "begin ");
    fox.AddAnimationEvent("jump", 0.5f, word => heard += word, "middle ");
    AnimationEventListener listener = fox.AddAnimationEndEvent("jump", () => heard += "end");
    Play(fox, "Jump");
    Check.Equal("begin middle end", heard);
    Check.Items("jump", listener.ClipNames);
    listener.RemoveEvent("jump");
    Play(fox, "Jump");
    Check.Equal("begin middle end", heard);
  }

  public static void ACountedListenerEnds() {
    Animator fox = Fox("Counted");
    int once = 0, often = 0;
    fox.AddAnimationStartEvent("jump", () => often++);
    AnimationEventListener listener = fox.AddAnimationEndEvent("jump", () => once++, 2);  // counts for both
    Play(fox, "Jump");
    Play(fox, "Jump");
    Check.Items("1, 1", new[] {once, often});
    Check.True(listener == null);
  }

  public static void AnimatorsAnswer() {
    Animator fox = Fox("Asked");
    Check.Equal(1f, fox.GetAnimationLenghtByName("jump"));
    Check.Equal(0f, fox.GetAnimationLenghtByName("fly"));
    Check.Items("stand, jump", fox.GetClips().Select(clip => clip.Name));
    Check.Equal("jump", fox.GetClip("jump").Name);
    fox.GotoAndStop("Jump", 1);
    fox.Advance(1);
    Check.True(fox.IsPlayAnimation("jump") && !fox.IsPlayAnimation("stand"));
    Check.Equal("jump", fox.GetAnimatorClipInfos(0).Single().clip.Name);
    Check.Equal(0.999f, fox.CurrentState().normalizedTime);
    fox.GotoAndPlay("Stand", 0.25f, 0, 2);
    fox.Advance(0.25f);
    Check.Equal(0.75f, fox.CurrentState().normalizedTime);
    Check.True(SceneObject.Create("Bare").AddComponent<Animator>().GetClips() == null);
  }

  class Diary : StateBehaviour {
    public static string written = "";
    public string word;
    public override void OnStateEnter(Animator animator, AnimatorStateInfo state, int layer) {
      written += $"{animator.Name} {word} {state.length}";
    }
  }
  public static void GamesWriteBehaviours() {
    Fox("Model").Controller.layers[0].states[1].behaviours.Add(new Diary {word = "jumps"});
    Play(Fox("Writer"), "Jump");
    Check.Equal("Writer jumps 1", Diary.written);
  }

  public static void StatesTellWhatTheyDo() {
    Animator fox = Fox("Told");
    string told = "";
    var states = fox.GetBehaviour<AnimatorStateMachineBehaviour>();
    states.EnterStateCallback = hash => told += hash == Animator.Hash("Body.Jump") ? "jumps " : "other ";
    states.ExitStateCallback = hash => told += hash == Animator.Hash("Body.Jump") ? "lands" : "";
    int frames = 0;
    states.PlayingStateCallback = hash => frames++;
    Play(fox, "Jump");
    fox.Play("Stand");
    fox.Advance(0.1f);
    Check.True(told.StartsWith("jumps lands"));
    Check.True(frames > 3);
  }
}
