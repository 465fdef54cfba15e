using Engine;

namespace Apples {
  /// <summary>Drops its apples one by one, here and there.</summary>
  public class Tree : Component {
    public SceneObject apple;
    public int apples;

    protected override void OnStart() => InvokeEvery(0.5f, 0.8f, Drop);

    void Drop() {
      if (apples == 0) return;
      --apples;
      apple.CopyTo(Transform.Position + new Vector3(Random.Range(-4f, 4f), 0, 0), Quaternion.Identity);
    }
  }
}
