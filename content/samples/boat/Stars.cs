using System;
using App.Main;
using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;
using Omber.Tween;
using Pivra;

namespace Boat {
  /// <summary>The night sky. Each star that is touched shines, and with the last one the story goes on.</summary>
  public class Stars : SSubScene {
    static readonly int[] Chord = { 0, 4, 7, 12 };  // how many half tones the next star lies above the sound

    int _shining;

    protected override void OnAssemble() {
      SceneObject stars = SceneObject.Find("Stars");
      for (int i = 0; i < stars.ChildCount; i++) stars.GetChild(i).OnDown(Light);
    }

    void Light(DownEvent star) {
      star.Enabled = false;
      star.Owner.GetComponent<OmberTweenScale>().PauseTweener();
      star.Owner.FindChild("Light").SetActive(true);
      star.Owner.PlayScale();
      Aud.IAudioPlaybackInfo note = Aud.GetChannel("lights").Play("sounds/star.wav", Aud.PlayPolicy.Multiple);
      if (note.IsLoaded) note.Source.Pitch = (float)Math.Pow(2, Chord[_shining] / 12.0);
      if (++_shining == Chord.Length) DeLayWantToExtenSion.InvokeWaitForSeconds(1.5f, StoryEvent.BigInteractiveBack);
    }
  }
}
