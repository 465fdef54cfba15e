using System;
using Engine;
using Pivra;
using Random = Engine.Random;

namespace Bubbles {
  /// <summary>Rises through the water again and again. A touch pops it.</summary>
  public class Bubble : Component, IPointerDownReceiver {
    public Score score;

    const float Room = 90;  // more than the half of a large bubble

    float _size, _speed, _phase;
    bool _isPopped;

    /// <summary>The screen, whose middle is at (0, 0).</summary>
    Rect Water => ((UiTransform)Transform.Parent).Rect;

    protected override void OnStart() => Begin(Random.Range(Water.Min.y, Water.Max.y));

    void Begin() => Begin(Water.Min.y - Room);

    void Begin(float height) {
      _size = Random.Range(0.7f, 1.2f);
      _speed = 110 / _size;
      _phase = Random.Range(0f, 6f);
      _isPopped = false;
      Transform.LocalScale = new Vector3(_size, _size, 1);
      Transform.LocalPosition = new Vector3(Random.Range(Water.Min.x + Room, Water.Max.x - Room), height, 0);
      Owner.GetComponent<Image>().Color = Color.White;
    }

    protected override void OnUpdate() {
      if (_isPopped) return;
      _phase += Time.Delta;
      Transform.LocalPosition += new Vector3(30 * (float)Math.Sin(_phase), _speed, 0) * Time.Delta;
      if (Transform.LocalPosition.y > Water.Max.y + Room) Begin();
    }

    public void OnPointerDown(PointerEventData data) {
      if (_isPopped) return;
      _isPopped = true;
      score.Add();
      Aud.IAudioPlaybackInfo pop = Aud.GetChannel("bubbles").Play("sounds/pop.wav", Aud.PlayPolicy.Multiple);
      if (pop.IsLoaded) pop.Source.Pitch = 1 / _size;
      Tweens.Scale(Transform, 1.6f, 0.25f);
      UiTweens.Fade(Owner.GetComponent<Image>(), 0, 0.25f).OnComplete(Begin);
    }
  }
}
