using System;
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

    void Show() {
      var label = Owner.GetComponent<Label>();
      label.Text = _saved.IntValue["popped"].ToString();
      label.FontSize = Math.Min(52, 168 / label.Text.Length);  // long numbers need small digits
    }
  }
}
