using System;
using System.Collections.Generic;
using System.IO;
using Pivra;

namespace Brannock {
  /// <summary>Knows which class belongs to which scene.</summary>
  static class SceneCode {
    static readonly Dictionary<string, Type> _scenes = new Dictionary<string, Type>(StringComparer.OrdinalIgnoreCase);

    /// <summary>Lets the class drive a scene, which is given by its key or its name. By default that is the scene with
    /// the name of the class. Call it in <c>HotfixStartup.OnStart</c>.</summary>
    public static void Add(Type type, string scene = null) {
      scene = scene ?? type.Name;
      HalvSceneLauncher.AddLaunchInfo(HalvTunnel.Bridge.Domain, scene, type);
      _scenes[scene] = type;
    }

    /// <summary>Lets the class drive the scene with its name, unless it has been given another one.</summary>
    internal static void AddByName(Type type) {
      if (_scenes.ContainsValue(type)) return;
      if (!_scenes.TryGetValue(type.Name, out Type other)) Add(type);
      else Log.Error($"{type.FullName} drives no scene, as {other.FullName} drives {type.Name}: use SceneCode.Add.");
    }

    public static bool IsFor(string scene) =>
        _scenes.ContainsKey(scene) || _scenes.ContainsKey(Path.GetFileNameWithoutExtension(scene));
  }
}
