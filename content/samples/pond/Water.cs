using Engine;
using Pivra;

namespace Pond {
  /// <summary>Makes rings where it is touched.</summary>
  public class Water : Component, IPointerDownReceiver {
    public SceneObject ring;

    public void OnPointerDown(PointerEventData data) {
      Ray sight = Camera.Main.ScreenRay(new Vector3(data.position.x, data.position.y, 0));
      if (!Owner.GetComponent<BoxCollider>().Raycast(sight, out RayHit hit)) return;
      Aud.GetChannel("pond").Play("sounds/drop.wav", Aud.PlayPolicy.Multiple);
      for (int i = 0; i < 3; i++) InvokeAfter(0.25f * i, () => Spread(hit.point));
    }

    void Spread(Vector3 place) {
      SceneObject wave = ring.CopyTo(place, Quaternion.Euler(90, 0, 0));
      var picture = wave.GetComponent<SpriteRenderer>();
      Tweens.Scale(wave.Transform, 1, 1.4f);
      Tweens.To(() => picture.color, color => picture.color = color, new Color(1, 1, 1, 0), 1.4f).SetLink(wave);
      wave.Destroy(1.4f);
    }
  }
}
