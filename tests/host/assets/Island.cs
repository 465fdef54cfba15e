using System;
using System.Threading.Tasks;
using Engine;
using Lumora.Nimbra.Assets;
using Lumora.Nimbra.Interaction;
using Pivra;
using Scene = Engine.Scene;

class Levels : DataAsset {
  public string[] names;
}

class Rows : ScrollDataSourceBase {
  public override int DataLength => 3;
  public override void SetData(SceneObject scrollItem, int index) {}
}

static class Island {
  static Res.IResourceManager Manager => Res.GetManager("Island");
  static void Print(object value) => Console.Write(value + "; ");
  static void Print(Res.IRes<TextAsset> text) => Print(text.IsLoaded ? text.Result.Text : "none");

  public static async Task Load() {
    var map = Manager.Load<TextAsset>("notes/map.txt");
    Print(map);
    Print(ReferenceEquals(map, await Manager.LoadAsync<TextAsset>("notes/map.txt", Res.ReleasePolicy.Manual)));
    Print(Manager.HasAsset("notes/map.txt") + " " + Manager.HasAsset<Texture>("notes/map.txt"));
    Manager.Unload(map);
    Print(map.IsLoaded + " " + map.Result);
    using (var again = await Manager.LoadAsync<TextAsset>("notes/map.txt").TimeoutAfter(60)) Print(again);
  }

  public static async Task LoadWithAKit() {
    var kit = new AssetKit();
    BundleAsset<TextAsset> map = await kit.LoadAssetAsync<TextAsset>("notes/map.txt", LoadType.Manual);
    Print(map);
    Print(ReferenceEquals(map, kit.LoadAsset<TextAsset>("notes/map.txt", LoadType.Manual)) + " " + map.loadType);
    map.Dispose();
    Print(map.isReleased + " " + kit.LoadAsset<TextAsset>("nothing.txt", LoadType.Manual).IsLoaded);
  }

  /// Their classes are unknown to the catalog.
  public static void LoadLevels() {
    Print(string.Join(" ", Manager.Load<Levels>("levels.asset").Result.names));
    Print(Manager.Load<DataAsset>("levels.asset").Result is Levels);
    Print(Manager.HasAsset<Rows>("rows.asset") + " " + Manager.Load<Rows>("rows.asset").Result.itemSize);
    Print(Manager.HasAsset<Levels>("rows.asset") + " " + Manager.HasAsset<DataAsset>("rows.asset"));
  }

  public static string NameFirst(DataAsset asset) => ((Levels)asset).names[0];

  public static async Task Travel() {
    Res.IRes<Scene> beach = await Manager.LoadSceneAsync("scenes/beach.scene");
    var map = Manager.Load<TextAsset>("notes/map.txt");
    var kept = Manager.Load<TextAsset>("en_help.txt", Res.ReleasePolicy.Manual);
    var cave = await Manager.LoadSceneAsync("scenes/cave.scene", false);
    Print(beach.Result.Name + " " + map.IsLoaded);
    await cave.ActivateAsync();
    Print(Scene.Active().Name + " " + map.IsLoaded + " " + kept.IsLoaded);
    beach.Dispose();
    cave.Dispose();
    Manager.UnloadAll(Res.ReleasePolicy.Manual);
  }

  public static void Read(string key) {
    using (var text = Manager.Load<TextAsset>(key)) Print(text);
  }

  public static async Task ReadOld(string folder) {
    await AssetBundleManager.Init(folder);
    TextAsset text = await AssetBundleManager.LoadAssetAsync<TextAsset>("note", "notes");
    Print(text.Text);
    AssetBundleManager.Cleanup();
  }
}
