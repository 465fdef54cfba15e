using System;
using Engine;
using Random = Engine.Random;

namespace Bubbles {
  /// <summary>Rises through the water again and again. A touch pops it.</summary>
  public class Bubble : Component, IPointerDownReceiver {
    public Score score;

    float _speed, _phase;
    bool _isPopped;

    protected override void OnStart() => Begin(Random.Range(-360f, 360f));

    void Begin(float height) {
      float size = Random.Range(0.7f, 1.2f);
      _speed = 110 / size;
      _phase = Random.Range(0f, 6f);
      _isPopped = false;
      Transform.LocalScale = new Vector3(size, size, 1);
      Transform.LocalPosition = new Vector3(Random.Range(-540f, 540f), height, 0);
      Owner.GetComponent<Image>().Color = Color.White;
    }

    protected override void OnUpdate() {
      if (_isPopped) return;
      _phase += Time.Delta;
      Transform.LocalPosition += new Vector3(30 * (float)Math.Sin(_phase), _speed, 0) * Time.Delta;
      if (Transform.LocalPosition.y > 450) Begin(-450);
    }

    public void OnPointerDown(PointerEventData data) {
      if (_isPopped) return;
      _isPopped = true;
      score.Add();
      Tweens.Scale(Transform, 1.6f, 0.25f);
      UiTweens.Fade(Owner.GetComponent<Image>(), 0, 0.25f).OnComplete(() => Begin(-450));
    }
  }
}
