using System.Threading.Tasks;
using Engine;
using Lumora.Corla;
using Lumora.Nimbra.Loaders;

namespace Hotfix {

public static class AppCore {
  static int asked;
  public static Pivra.Res.IResourceManager Res {
    get {
      ++asked;
      return Pivra.Res.GetManager("Island");
    }
  }
  public static int Asked() => asked;

  /// Shows two pictures in the same cell, of which the game has only the first.
  public static async Task<string> ShowPictures() {
    string told = "";
    var cell = SceneObject.Create("cell").AddComponent<CatalogAssetLoader>();
    cell.loadType = LoaderUtil.LoadType.Sprite;
    cell.Queue = new BasicLoaderQueue { MaxConcurrentCount = 2 };
    cell.loadComplete.AddListener(done => told += "complete " + done.IsDone + "; ");
    var owner = new SimpleDestroyable();
    foreach (string picture in new[] { "cat.png", "fox.png" }) {
      cell.Reset();
      cell.locationString = picture;
      cell.LoadCallback(new SafeAction(owner, () => told += picture + "; "));
      await cell.LoadAsync();
      owner.Dispose();
      told += (cell.Exception is LoaderException) + "; ";
    }
    return told;
  }
}

}
