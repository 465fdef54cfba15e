using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.SimpleAnim;
using Pivra;

namespace Band {
  /// <summary>Plays the next note of its tune when it is touched, and moves to it.</summary>
  public class Musician : Component, IPointerDownReceiver {
    public string sound;
    public string move;     // an animation of "files/sa-libs.json"
    public List<int> tune;  // how many half tones each note lies above the sound

    int _next;

    public void OnPointerDown(PointerEventData data) => PlayNote();

    public void PlayNote() {  // the song calls it, too
      Aud.IAudioPlaybackInfo note = Aud.GetChannel("band").Play(sound, Aud.PlayPolicy.Multiple);
      if (note.IsLoaded) note.Source.Pitch = (float)Math.Pow(2, tune[_next++ % tune.Count] / 12.0);
      SimpleAnimation.Play(Owner, move);
    }
  }
}
