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
    bool _isNight;

    protected override void OnStart() {
      Aud.IAudioChannel channel = Aud.GetChannel("music", playPolicy: Aud.PlayPolicy.Multiple);
      _music = channel.PlayMultiTrack(
        new List<Aud.KeySound> { Looped("sounds/day.wav"), Looped("sounds/night.wav") },
        new Aud.MultiTrackOptions { targetVolume = 0.6f, fadeDuration = 2 });

      Aud.ITempoAudioPlaybackInfo beat = channel.PlayWithTempo("sounds/beat.wav", new Aud.PlayOptions { Loop = true }, 90);
      beat.OnTempo += number => Swing(lanterns[number % lanterns.Count]);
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
