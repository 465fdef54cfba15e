using System.Collections.Generic;
using Engine;

namespace Lumora.Nimbra.Timeline {
  partial class DirectorExtensions {
    public static List<TimelineClip> GetTimeLineClips<T>(this Director director) where T : TimelineClipAsset =>
      GetTimeLineClips(director, typeof(T));

    public static T GetClipAsset<T>(this Director director, string name) where T : TimelineClipAsset =>
      (T)GetClipAsset(director, typeof(T), name);
  }
}
