using Engine;

namespace Hello {
  /// <summary>Turns as long as it shines.</summary>
  public class Sun : Component {
    public float degreesPerSecond = 10;

    protected override void OnUpdate() {
      Transform.Turn(new Vector3(0, 0, degreesPerSecond * Time.Delta));
    }
  }
}
