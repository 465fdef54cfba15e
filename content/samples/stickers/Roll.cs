using System.Collections.Generic;
using App.Main;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Loaders;

namespace Stickers {
  /// <summary>The stickers of the list. Their pictures aren't in the game: they stay on its server, beside the cover.</summary>
  public class Roll : ScrollDataSourceBase {
    public List<string> names;

    /// <summary>Keeps the pictures while the list scrolls on, and those that were stuck somewhere.</summary>
    public static LoaderLiveCachePool Pictures => LoaderLiveCache.GetPool("stickers");

    public override int DataLength => names.Count;

    public override void SetData(SceneObject row, int index) {
      var picture = row.GetComponentInChildren<UrlLoader>(true);  // the row may still be hidden
      string cover = SubAppDataService.Current.GetData("stickers")?.CoverImageUrl;
      if (cover == null) return;  // the game runs without its server
      string url = cover.Substring(0, cover.LastIndexOf('/')) + "/stickers/" + names[index] + ".png";
      if (picture.url == url) return;
      picture.Reset();
      picture.url = url;
      picture.CachePool = Pictures;
      picture.Load();
    }
  }
}
