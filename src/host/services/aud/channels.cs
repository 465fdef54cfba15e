using System.Collections.Generic;
using System.Linq;
using Engine;
using Pivra;

/// <summary>Plays sounds that are given as pairs or triples.</summary>
public static class AudioChannelExtensions {
  public static Aud.IAudioMultiTrack PlayMultiTrack(this Aud.IAudioChannel channel,
      IEnumerable<(string, Aud.PlayOptions)> sounds, Aud.MultiTrackOptions multiTrackOptions) =>
      channel.PlayMultiTrack(Named(sounds), multiTrackOptions);
  public static Aud.IAudioMultiTrack PlayMultiTrack(this Aud.IAudioChannel channel,
      IEnumerable<(Aud.IPreloadAudioInfo, Aud.PlayOptions)> sounds, Aud.MultiTrackOptions multiTrackOptions) =>
      channel.PlayMultiTrack(Named(sounds), multiTrackOptions);
  public static Aud.IAudioMultiTrack PlayMultiTrack(this Aud.IAudioChannel channel,
      IEnumerable<(string, AudioClip, Aud.PlayOptions)> sounds, Aud.MultiTrackOptions multiTrackOptions) =>
      channel.PlayMultiTrack(Named(sounds), multiTrackOptions);

  public static Aud.ISequencePlaybackInfo PlaySequence(this Aud.IAudioChannel channel,
      IEnumerable<(string, Aud.PlayOptions)> sounds) => channel.PlaySequence(Named(sounds));
  public static Aud.ISequencePlaybackInfo PlaySequence(this Aud.IAudioChannel channel,
      IEnumerable<(Aud.IPreloadAudioInfo, Aud.PlayOptions)> sounds) => channel.PlaySequence(Named(sounds));
  public static Aud.ISequencePlaybackInfo PlaySequence(this Aud.IAudioChannel channel,
      IEnumerable<(string, AudioClip, Aud.PlayOptions)> sounds) => channel.PlaySequence(Named(sounds));

  // The compiler takes a pair with names for another type, so none of these has any.
  static IEnumerable<Aud.KeySound> Named(IEnumerable<(string, Aud.PlayOptions)> sounds) =>
      sounds.Select(sound => new Aud.KeySound(sound.Item1, sound.Item2));
  static IEnumerable<Aud.PreloadedSound> Named(IEnumerable<(Aud.IPreloadAudioInfo, Aud.PlayOptions)> sounds) =>
      sounds.Select(sound => new Aud.PreloadedSound(sound.Item1, sound.Item2));
  static IEnumerable<Aud.ClipSound> Named(IEnumerable<(string, AudioClip, Aud.PlayOptions)> sounds) =>
      sounds.Select(sound => new Aud.ClipSound(sound.Item1, sound.Item2, sound.Item3));
}
