using System;
using System.Collections.Generic;
using System.IO;

namespace Brannock {
  /// <summary>Which classes go with which scenes.</summary>
  static class SceneCode {
    static readonly HashSet<string> _scenes = new HashSet<string>(StringComparer.OrdinalIgnoreCase);

    /// <summary>For a scene's key, or for its name alone. Without either that is the class's name.</summary>
    public static void Add(Type type, string scene = null) {
      scene = scene ?? type.Name;
      HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, scene, type);
      _scenes.Add(scene);
    }

    public static bool IsFor(string scene) =>
        _scenes.Contains(scene) || _scenes.Contains(Path.GetFileNameWithoutExtension(scene));
  }
}
