using System;
using System.Linq;
using System.Threading.Tasks;
using App.Main;
using Lumora.Corla;

/// A shelf of games, as a main sub-app has it.
static class Shelf {
  static void Open(IDestroyable panel) {
    if (MainSubAppCtrl.Updated) Console.WriteLine("New: " + MainSubAppCtrl.Version);
    SubAppDataService.OnServiceStopped.AddListener(hasAnswered => Console.WriteLine(hasAnswered));
    SubAppDataService.StartService();
    SubAppSystem.Manager.DownloadManager.OnProgress.AddListener(ShowProgress);
    Listen(SubAppSystem.Manager.DownloadManager.OnDone);
    SubAppSystem.Manager.DownloadManager.OnDone.AddListener(
        download => Console.WriteLine((download as ISubAppSegmentDownloadDetail)?.SegmentName ?? download.SubAppId));
  }

  static void Listen(SimpleEvent<ISubAppDownloadDetail> ends) {
    SimpleEvent<bool> answers = SubAppDataService.OnServiceStopped;
    answers.AddListener(hasAnswered => Console.WriteLine(hasAnswered));
    ends.AddListener(ShowProgress);
  }

  static string Describe(BundleSubAppDataModel.SubAppModel offer) {
    var info = new SubAppBasicInfoCache(null).GetSegmentInfo(offer.Id, "songs");
    var (language, type, name) = SubAppDataHelper.GetSegmentInfo("zh[s$songs]");
    return info.ParentId + info.SegmentName + language + type + name + offer.IsValidResource(offer.DefaultResource);
  }

  static void ShowProgress(ISubAppDownloadDetail download) { Console.WriteLine(download.Key + download.Progress); }

  static async Task<bool> Play(string id, IDestroyable panel) {
    var manager = SubAppSystem.Manager;
    if (!manager.IsInstalled(id, SegmentsDownloadPolicy.Minimal) || await manager.NeedsUpdate(id)) {
      var size = SubAppDataService.Current.GetData(id)?.GetSizeTotal();
      var download = manager.Download(id, includeAllSegments: false);
      download.SetCallbacks(panel, progress => Console.WriteLine(progress * size), success => Console.WriteLine(success));
      await download;
      if (download.Status != Pivra.DL.DownloadStatus.Success) throw download.Exception;
    }
    foreach (var answer in manager.IsInstalled(id, new[] { "songs", "levels" })) {
      if (!answer.Value) await manager.DownloadSegment(id, answer.Key);
    }
    var outdated = manager.NeedsUpdateSegmentSync(id, new[] { "songs", "levels" }.Where(name => name != "songs"));
    return !outdated.ContainsValue(true) && await manager.LoadCatalog(id) && await manager.LoadSubCatalog(id, "Maps");
  }

  static void Clear(string id) {
    SubAppSystem.Manager.DownloadManager.Clean(Pivra.DL.CleanMode.All);
    SubAppSystem.Manager.Delete(id);
  }
}
