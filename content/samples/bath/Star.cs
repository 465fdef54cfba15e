using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Rope;

namespace Bath {
  /// <summary>Swings at the end of a rope. The shower runs as long as somebody pulls it.</summary>
  public class Star : Component {
    public VerletRope rope;
    public Transform hook;
    public Shower shower;

    const float Reach = 2.1f;  // the rope stretches a little

    VerletRopeAttach _hand;
    bool _isPulled;

    protected override void OnStart() {
      rope.CreateRope(rope.segmentLength, hook.Position);
      _hand = new VerletRopeAttach { controlPoint = Transform, attachMode = VerletRopeAttach.AttachMode.AttachEnd };
      Owner.OnDrag3D(Camera.Main, star => Pull(), star => star.CircleLimit(hook.Position, Reach), star => LetGo());
    }

    void Pull() {
      _isPulled = true;
      rope.AddAttachPoint(_hand);
      shower.Open();
    }

    void LetGo() {
      _isPulled = false;
      rope.RemoveAttachPoint(_hand);
      shower.CloseSoon();
    }

    protected override void OnLateUpdate() {
      if (!_isPulled) Transform.Position = rope.GetPosition(1);
      Vector3 way = Transform.Position - rope.GetPosition(0.7f);
      Transform.EulerAngles = new Vector3(0, 0, 60 * way.x);
    }
  }
}
