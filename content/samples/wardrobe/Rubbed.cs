using Engine;
using Pivra;

namespace Wardrobe {
  /// <summary>Something that a finger rubs. It has a collider, and hears where on its surface the finger is. When another finger
  /// comes, that one goes on.</summary>
  public abstract class Rubbed : Component, IPointerDownReceiver, IDragReceiver, IPointerUpReceiver {
    protected virtual string Sound => "sounds/rub.wav";
    protected abstract void OnRub(RayHit place);
    protected virtual void OnRelease() {}

    int? _finger;

    public void OnPointerDown(PointerEventData finger) {
      if (_finger != null) OnRelease();
      _finger = finger.pointerId;
      OnDrag(finger);
    }
    public void OnDrag(PointerEventData finger) {
      if (finger.pointerId != _finger) return;
      Ray way = Camera.Main.ScreenRay(new Vector3(finger.position.x, finger.position.y, 0));
      if (!Owner.GetComponent<Collider>().Raycast(way, out RayHit place)) return;
      Aud.GetChannel("finger").Play(Sound, Aud.PlayPolicy.MultipleIgnoreSameKey);  // again and again, while the finger moves
      OnRub(place);
    }
    public void OnPointerUp(PointerEventData finger) {
      if (finger.pointerId != _finger) return;
      _finger = null;
      OnRelease();
    }
  }
}
