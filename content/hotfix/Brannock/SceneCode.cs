using System;
using System.Collections.Generic;
using System.IO;

namespace Brannock {
  /// <summary>Knows which class belongs to which scene.</summary>
  static class SceneCode {
    static readonly HashSet<string> _scenes = new HashSet<string>(StringComparer.OrdinalIgnoreCase);

    /// <summary>Lets the class drive a scene, which is given by its key or its name. By default that is the scene with
    /// the name of the class.</summary>
    public static void Add(Type type, string scene = null) {
      scene = scene ?? type.Name;
      HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, scene, type);
      _scenes.Add(scene);
    }

    public static bool IsFor(string scene) =>
        _scenes.Contains(scene) || _scenes.Contains(Path.GetFileNameWithoutExtension(scene));
  }
}
