using System.Collections.Generic;

namespace App.Main {

/// <summary>Questions about several segments, for names in an array or any other sequence.</summary>
public static class SubAppManagerExtensions {
  /// <summary>Which of the segments are installed.</summary>
  public static Dictionary<string, bool> IsInstalled(
      this ISubAppManager manager, string id, IEnumerable<string> segmentNames) =>
      manager.IsInstalled(id, new List<string>(segmentNames));

  /// <summary>Which of the segments need an update, as far as the server's catalog is known here.</summary>
  public static Dictionary<string, bool> NeedsUpdateSegmentSync(
      this ISubAppManager manager, string id, IEnumerable<string> segmentNames) =>
      manager.NeedsUpdateSegmentSync(id, new List<string>(segmentNames));
}

}
