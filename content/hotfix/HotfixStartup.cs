using System;
using System.Collections.Generic;
using System.Reflection;
using System.Threading.Tasks;
using Brannock;
using Lumora.Corla;
using Pivra;

/// <summary>The host starts and ends the code of a game here. At the start, every class that derives from <c>SScene</c>
/// is registered for the scene with its name. A game that has more to do adds a part of this class:
/// <code>
///   static partial class HotfixStartup {
///     static partial void OnStart(Dictionary&lt;string, LMJsonObject> options) => _startupTask = Scores.Load();
///     static partial void OnCleanup() => Scores.Save();
///   }
/// </code></summary>
static partial class HotfixStartup {
  /// <summary>The loading picture stays until this task is done.</summary>
  static Task _startupTask;

  /// <summary>Called before the first scene is loaded, with the launch options of "game.json".</summary>
  static partial void OnStart(Dictionary<string, LMJsonObject> options);
  /// <summary>Called with the key of the first scene, and may replace it by another one.</summary>
  static partial void OnEnter(ref string scene);
  /// <summary>Adds the keys of all scenes of the game. The packer writes this part.</summary>
  static partial void AddScenes(ICollection<string> scenes);
  /// <summary>Says what the device's back key does when nobody else wants it.</summary>
  static partial void SetBackKey();
  /// <summary>Called when the game ends. None of its code runs after that.</summary>
  static partial void OnCleanup();

  static void Run(string name, object options) {
    SetBackKey();
    OnStart(options as Dictionary<string, LMJsonObject>);  // first, because the first class that fits a scene counts
    foreach (Type type in Assembly.GetExecutingAssembly().GetTypes()) {
      bool isScene = type.IsSubclassOf(typeof(SScene)) && !type.IsAbstract && !type.IsGenericTypeDefinition;
      if (isScene && type != typeof(PlainScene)) SceneCode.AddByName(type);
    }
  }

  static object[] CheckRedirectEntry(string target) {
    string scene = target;
    OnEnter(ref scene);
    var scenes = new List<string> { scene };
    AddScenes(scenes);
    foreach (string each in scenes) {
      if (!SceneCode.IsFor(each)) SceneCode.Add(typeof(PlainScene), each);
    }
    return scene == target ? null : new object[] { scene, Scene.LoadFrom.AssetBundle };
  }

  static void Cleanup() => OnCleanup();

  /// <summary>Stands for the scenes that the game has no class for.</summary>
  class PlainScene : SScene {}
}
