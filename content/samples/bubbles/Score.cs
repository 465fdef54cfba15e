using Engine;
using Pivra;

namespace Bubbles {
  /// <summary>Counts all bubbles that were ever popped on this device.</summary>
  public class Score : Component {
    Save.IRegion _saved;

    protected override void OnCreate() {
      _saved = Save.Provider.GetRegion("bubbles");
      Show();
    }

    public void Add() {
      _saved.IntValue["popped"] += 1;
      Show();
      Tweens.ShakeScale(Transform, 0.3f, new Vector3(0.2f, 0.2f, 0));
    }

    void Show() => Owner.GetComponent<Label>().Text = _saved.IntValue["popped"].ToString();
  }
}
