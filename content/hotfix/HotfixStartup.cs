using System;
using System.Collections.Generic;
using System.Reflection;
using System.Threading.Tasks;
using Brannock;
using Lumora.Corla;
using Pivra;

/// <summary>Where the host starts the code of a game, and ends it. Every class that derives from <c>SScene</c> is ready
/// then. A game with more to do adds a part of its own:
/// <code>
///   static partial class HotfixStartup {
///     static partial void OnStart(Dictionary&lt;string, LMJsonObject> options) => _startupTask = Scores.Load();
///     static partial void OnCleanup() => Scores.Save();
///   }
/// </code></summary>
static partial class HotfixStartup {
  /// <summary>The game's first scene waits for it.</summary>
  static Task _startupTask;

  /// <summary>Before the first scene is loaded. The options are those of "game.json".</summary>
  static partial void OnStart(Dictionary<string, LMJsonObject> options);
  /// <summary>May name another scene to begin with.</summary>
  static partial void OnEnter(ref string scene);
  /// <summary>The game ends, and none of its code will run again.</summary>
  static partial void OnCleanup();

  static void Run(string name, object options) {
    foreach (Type type in Assembly.GetExecutingAssembly().GetTypes()) {
      if (type.IsSubclassOf(typeof(SScene)) && !type.IsAbstract && type != typeof(PlainScene)) SceneCode.Add(type);
    }
    OnStart(options as Dictionary<string, LMJsonObject>);
  }

  static object[] CheckRedirectEntry(string target) {
    string scene = target;
    OnEnter(ref scene);
    if (!SceneCode.IsFor(scene)) SceneCode.Add(typeof(PlainScene), scene);
    return scene == target ? null : new object[] { scene, Scene.LoadFrom.AssetBundle };
  }

  static void Cleanup() => OnCleanup();

  /// <summary>Of a first scene that needs no code but its components'.</summary>
  class PlainScene : SScene {}
}
