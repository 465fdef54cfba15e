using System.Collections.Generic;
using App.Main.TinyModule.Peel;
using Engine;

namespace Wardrobe {
  /// <summary>An orange for breakfast. A finger peels it, and when most of the skin is gone, the bear eats it.</summary>
  public class Orange : Rubbed {
    public Material skin;
    public Bear bear;

    const float Radius = 1.2f;
    const int Rings = 12, Corners = 36;
    readonly PeelComponent.Config _knife = new PeelComponent.Config();
    readonly PeelComponent.Payload _way = new PeelComponent.Payload();
    PeelComponent _peel;
    Vector3 _home;

    protected override void OnCreate() {
      _home = Transform.Position;
      _knife.PeelMaterial = skin;
      _knife.Radius = 0.32f;
      _knife.CameraZPlane = new Plane(Vector3.Forward, 0);
      Owner.AddComponent<MeshFilter>();
      Owner.AddComponent<MeshRenderer>().SharedMaterial = skin;
      Grow();
    }
    protected override void OnDestroy() => _peel.Dispose();

    void Grow() {
      Transform.Position = _home;
      Transform.LocalScale = Vector3.One;
      Owner.GetComponent<Collider>().Enabled = true;
      Owner.GetComponent<MeshFilter>().SharedMesh = HalfBall();
      _peel?.Dispose();
      _peel = new PeelComponent(Owner, 2, 0.05f) { OnDetach = Drop };
    }

    static void Drop(MeshFilter strip) {
      if (!strip) return;
      strip.Owner.AddComponent<Rigidbody>();
      strip.Owner.Destroy(2);
    }

    protected override string Sound => "sounds/peel.wav";

    protected override void OnRub(RayHit place) {
      _knife.Normal = place.normal;
      _knife.Center = Transform.Position + place.normal * Radius;  // the collider is larger, for fingers that begin at the rim
      _peel.Cull(_knife, _way);
      _peel.SetSubPosition(_knife.Center + place.normal * _knife.Radius);
    }

    protected override void OnRelease() {
      _peel.Detach();
      if (_peel.Precent < 0.55f) return;  // the rest is at the rim, where one hardly sees it
      Owner.GetComponent<Collider>().Enabled = false;
      Tweens.Move(Transform, bear.Transform.Position + new Vector3(0, 3.2f, -2), 0.7f);
      Tweens.Scale(Transform, 0, 0.8f).SetEase(EaseKind.InQuad).OnComplete(bear.Eat);
      InvokeAfter(3, Grow);
    }

    /// <summary>The half that one sees. Its picture lies on it as one sees it from the front.</summary>
    static Mesh HalfBall() {
      var points = new List<Vector3>();
      var triangles = new List<int>();
      for (int ring = 0; ring <= Rings; ring++) {
        for (int corner = 0; corner <= Corners; corner++) {
          int here = points.Count;
          var turn = Quaternion.Euler(0, 0, 360f * corner / Corners) * Quaternion.Euler(0, 90f * ring / Rings, 0);
          points.Add(turn * new Vector3(0, 0, -Radius));
          if (ring == Rings || corner == Corners) continue;
          triangles.AddRange(new[] { here, here + 1, here + Corners + 1 });
          triangles.AddRange(new[] { here + 1, here + Corners + 2, here + Corners + 1 });
        }
      }
      var ball = new Mesh { Vertices = points.ToArray(), Triangles = triangles.ToArray() };
      ball.Normals = points.ConvertAll(point => point.Normalized).ToArray();
      ball.Uv = points.ConvertAll(point => point.XY / (2 * Radius) + new Vector2(0.5f, 0.5f)).ToArray();
      return ball;
    }
  }
}
