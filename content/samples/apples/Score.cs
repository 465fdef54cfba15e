using System;
using Engine;
using Pivra;

namespace Apples {
  /// <summary>Counts all apples that were ever caught on this device.</summary>
  public class Score : Component {
    Save.IRegion _saved;

    protected override void OnCreate() {
      _saved = Save.Provider.GetRegion("apples");
      Show();
    }

    public void Add() {
      _saved.IntValue["caught"] += 1;
      Show();
      Tweens.ShakeScale(Transform, 0.3f, new Vector3(0.2f, 0.2f, 0));
    }

    void Show() {
      var label = Owner.GetComponent<Label>();
      label.Text = _saved.IntValue["caught"].ToString();
      label.FontSize = Math.Min(52, 168 / label.Text.Length);  // long numbers need small digits
    }
  }
}
