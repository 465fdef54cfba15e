using System;
using Engine;
using Random = Engine.Random;

namespace Apples {
  /// <summary>Drops its apples one by one, here and there. Those that nobody catches lie on the grass for a while.</summary>
  public class Tree : Component {
    public SceneObject apple;

    const float Width = 8;  // of the crowns that are seen on a wide screen

    protected override void OnStart() => InvokeEvery(0.5f, 0.8f, Drop);

    void Drop() {
      Camera view = Camera.Main;
      float reach = Math.Min(Width / 2, view.orthographicSize * view.Aspect - 0.6f);
      apple.CopyTo(Transform.Position + new Vector3(Random.Range(-reach, reach), 0, 0), Quaternion.Identity).Destroy(8);
    }
  }
}
