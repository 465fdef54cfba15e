using System;
using System.Linq;
using System.Reflection;
using System.Threading.Tasks;
using Pivra;

namespace Brannock {
  /// <summary>Shows scenes inside the current one.
  /// <code>
  ///   EasySubSceneInfo puzzle = await SSceneHelper.EasyLaunchSubScene("Puzzle", "scenes/puzzle.scene");
  ///   ...
  ///   puzzle.Unload();
  /// </code></summary>
  public static class SSceneHelper {
    /// <summary>Loads a scene beside the current one and makes an object of its class, which must derive from
    /// <c>SSubScene</c>. The name of the class may lack its namespace.</summary>
    public static async Task<EasySubSceneInfo> EasyLaunchSubScene(string typeName, string sceneKey,
                                                                  Scene.ISwitchSceneAnimation animation = null) {
      Res.ISceneRes scene = await Scene.AddSceneAsync(sceneKey, Scene.LoadFrom.AssetBundle, animation);
      try {
        return new EasySubSceneInfo(scene, SWorld.AddSubScene(HalvTunnel.Bridge.Domain, FullNameOf(typeName)));
      } catch {
        scene?.Dispose();
        throw;
      }
    }

    static string FullNameOf(string name) {
      var scenes = Assembly.GetExecutingAssembly().GetTypes().Where(type => type.IsSubclassOf(typeof(SSubScene)));
      Type found = scenes.FirstOrDefault(type => type.FullName == name);
      found = found ?? scenes.FirstOrDefault(type => type.Name == name);
      return found?.FullName ?? name;
    }
  }

  /// <summary>A scene that is shown inside another one.</summary>
  public sealed class EasySubSceneInfo {
    readonly Res.ISceneRes _scene;
    public SSubScene Code { get; }

    internal EasySubSceneInfo(Res.ISceneRes scene, object code) {
      _scene = scene;
      Code = (SSubScene)code;
    }

    public void Unload() {
      SWorld.UnloadSubScene(Code);
      _scene?.Dispose();
    }
  }
}
