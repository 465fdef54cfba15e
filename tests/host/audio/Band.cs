using System;
using System.Collections.Generic;
using System.Threading.Tasks;
using Engine;
using Pivra;

/// Makes its clips itself: "2 drum" lasts two seconds.
class Drums : Aud.IAudioLoader, Aud.IAudioCrossSceneMarker {
  const int Frequency = 8000;

  public AudioClip Load(string key, string lang, bool crossScene) {
    if (!char.IsDigit(key[0])) return null;
    var samples = new List<float>();
    for (int i = 0; i < (key[0] - '0') * Frequency; ++i) samples.Add(i % 20 < 10 ? 0.5f : -0.5f);
    return new AudioClip(1, Frequency, samples);
  }
  public async Task<AudioClip> LoadAsync(string key, string lang, bool crossScene) {
    await Task.Yield();
    return Load(key, lang, crossScene);
  }
  public void HandleReleasePolicy(string key, Aud.ReleasePolicy policy) => Band.Print(policy + " " + key);
  public void MarkCrossScene(string key) => Band.Print("keep " + key);
  public void UnmarkCrossScene(string key) => Band.Print("drop " + key);
}

static class Band {
  static readonly Aud.IAudioChannel Channel =
    Aud.GetChannel("band", audioLoader: new Drums(), playPolicy: Aud.PlayPolicy.Interrupt);

  public static void Print(object value) => Console.Write(value + "; ");

  public static void Song() {
    var song = Channel.Play("2 song", new Aud.PlayOptions { FadeOptions = new Aud.FadeOptions(1f, 0.5f) });
    song.PlaybackComplete += ended => Print(ended.Key + " ended");
    Print(song.Length + " " + song.IsPlaying + " " + (Channel.CurrentAudio == song));
  }

  public static async Task Voice() {
    var voice = await Channel.PlayAsync("1 hello", Aud.ReleasePolicy.Auto);
    Print(voice.Key + " " + voice.Channel.Name);
    var missing = Channel.Play("nobody");
    Print(missing.IsLoaded + " " + (missing.Exception is Aud.AudioNotFoundException));
  }

  public static void Concert() {
    var beat = Channel.PlayWithTempo("3 beat", null, 60);
    beat.OnTempo += number => Print(number);
    Channel.PlaySequence(new List<Aud.KeySound> { new Aud.KeySound("1 one", null), new Aud.KeySound("1 two", null) });
    var tracks = Channel.PlayMultiTrack(
      new List<Aud.KeySound> { new Aud.KeySound("9 calm", null), new Aud.KeySound("9 wild", null) },
      new Aud.MultiTrackOptions { fadeDuration = 0.5f, initTrackIndex = 1 });
    tracks.Volume = 0.5f;
  }

  public static void Lullaby() => Channel.Play("1 lullaby").MarkAsCrossSceneAudio();

  static readonly List<Aud.IAudioLoadInfo> Played = new List<Aud.IAudioLoadInfo>();
  public static void Encore() {
    var sounds = new List<Aud.KeySound> { new Aud.KeySound("1 more", null) };
    Played.Add(Channel.PlaySequence(sounds));
    Played.Add(Channel.PlayWithTempo("1 beat", null, 60));
    Played.Add(Channel.PlayMultiTrack(sounds, null));
  }
  public static void GoHome() {
    Played[2].Dispose();
    foreach (var played in Played) {
      ((Aud.IAudioControl)played).Stop();
      played.Dispose();
      Print(played.Disposed + " " + ((Aud.IAudioControl)played).Volume);
    }
  }

  public static void Own() {
    var source = SceneObject.Create("bird").AddComponent<AudioSource>();
    source.Clip = new Drums().Load("5", null, false);
    source.Loop = true;
    source.Play();
    source.Time = 4;
    Print(source.IsPlaying + " " + source.Time);
  }
}
