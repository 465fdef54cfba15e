using Engine;
using Pivra;

namespace Hello {
  /// <summary>Laughs when it is touched, and knows how often it did.</summary>
  public class Sun : Component, IPointerDownReceiver {
    public Label count;

    Save.IRegion _saved;

    protected override void OnStart() {
      _saved = Save.Provider.GetRegion("hello");
      count.Text = _saved.IntValue["laughs"].ToString();
    }

    public void OnPointerDown(PointerEventData data) {
      Tweens.ShakeScale(Transform, 0.5f, new Vector3(0.3f, 0.3f, 0));
      Aud.GetChannel("hello").Play("sounds/laugh.wav");
      _saved.IntValue["laughs"] += 1;
      count.Text = _saved.IntValue["laughs"].ToString();
    }
  }
}
