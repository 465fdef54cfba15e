using Engine;

namespace Wardrobe {
  /// <summary>Leads the bear from the wardrobe to the breakfast table, and back. The picture shows what is there.</summary>
  public class Stroll : Component, IPointerClickReceiver {
    public Camera camera;
    public Bear bear;
    public Sprite table, wardrobe;
    public float distance;

    bool _isAtTable;

    public void OnPointerClick(PointerEventData finger) {
      Enabled = false;  // until they are there
      _isAtTable = !_isAtTable;
      Vector3 way = new Vector3(_isAtTable ? distance : -distance, 0, 0);
      Go(camera.Transform, way).OnComplete(() => Enabled = true);
      Go(bear.Transform, way);
      bear.Walk();
      Owner.GetComponent<Image>().Sprite = _isAtTable ? wardrobe : table;
    }

    static Tween Go(Transform who, Vector3 way) => Tweens.Move(who, who.Position + way, 1.5f).SetEase(EaseKind.InOutQuad);
  }
}
