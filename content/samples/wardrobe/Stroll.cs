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
      _isAtTable = !_isAtTable;
      Vector3 way = new Vector3(_isAtTable ? distance : -distance, 0, 0);
      Tweens.Move(camera.Transform, camera.Transform.Position + way, 1.5f).SetEase(EaseKind.InOutQuad);
      Tweens.Move(bear.Transform, bear.Transform.Position + way, 1.5f).SetEase(EaseKind.InOutQuad);
      Owner.GetComponent<Image>().Sprite = _isAtTable ? wardrobe : table;
      bear.Walk();
    }
  }
}
