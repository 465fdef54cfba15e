using System.Collections.Generic;
using Engine;
using Pivra;

namespace Birds {
  /// <summary>Turns day into night and back when it is touched, and the music with it. The lanterns swing to the beat.
  /// </summary>
  public class Sky : Component, IPointerClickReceiver {
    public OpacityGroup night;
    public List<SceneObject> lanterns;

    Aud.IAudioMultiTrack _music;
    Aud.ITempoAudioPlaybackInfo _beat;
    float _beatTime;
    bool _isNight;

    protected override void OnStart() {
      Aud.IAudioChannel channel = Aud.GetChannel("music", playPolicy: Aud.PlayPolicy.Multiple);
      _music = channel.PlayMultiTrack(
        new List<Aud.KeySound> { Looped("sounds/day.wav"), Looped("sounds/night.wav") },
        new Aud.MultiTrackOptions { targetVolume = 0.6f, fadeDuration = 2 });

      _beat = channel.PlayWithTempo("sounds/beat.wav", new Aud.PlayOptions { Loop = true }, 90);
      _beat.OnTempo += number => Swing(lanterns[number % lanterns.Count]);
    }

    protected override void OnUpdate() {
      float time = _beat.Source.Time;
      if (time < _beatTime) _beat.SyncTempo();  // the sound has begun anew, and so do its beats
      _beatTime = time;
    }

    static Aud.KeySound Looped(string sound) => new Aud.KeySound(sound, new Aud.PlayOptions { Loop = true });

    static void Swing(SceneObject lantern) => Tweens.ShakeRotation(lantern.Transform, 0.6f, new Vector3(0, 0, 14));

    public void OnPointerClick(PointerEventData data) {
      _isNight = !_isNight;
      _music.SwitchTrack(_isNight ? 1 : 0);
      UiTweens.Fade(night, _isNight ? 1 : 0, 2);
    }
  }
}
