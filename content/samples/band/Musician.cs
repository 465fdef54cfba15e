using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.SimpleAnim;
using Lumora.Nimbra.Timeline;
using Pivra;

namespace Band {
  /// <summary>Plays the next note of its tune when it is touched, and those notes that the song calls for. It moves to each.</summary>
  public class Musician : Component, IPointerDownReceiver {
    public string sound;
    public string move;     // an animation of "files/sa-libs.json"
    public List<int> tune;  // how many half tones each note lies above the sound

    const int Octave = 12;

    int _next;

    protected override void OnStart() {
      var song = Owner.GetComponent<EventMarkerReceiver>();
      for (int i = -Octave; i <= Octave; i++) {
        int note = i;
        song.AddEvent(note.ToString(), () => Play(note), false);
      }
    }

    public void OnPointerDown(PointerEventData data) => Play(tune[_next++ % tune.Count]);

    void Play(int halfTones) {
      Aud.IAudioPlaybackInfo note = Aud.GetChannel("band").Play(sound, Aud.PlayPolicy.Multiple);
      if (note.IsLoaded) note.Source.Pitch = (float)Math.Pow(2, halfTones / 12.0);
      SimpleAnimation.Play(Owner, move);
    }
  }
}
