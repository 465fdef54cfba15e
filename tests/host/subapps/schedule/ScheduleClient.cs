using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
using App.Main;

/// Lets nothing start over the carrier's network before the parents have agreed.
class ParentsFirst : IDownloadableMiddleware {
  public bool IsAsyncOperation { get { return true; } }
  public Exception Downloadable(IDownloadEntry entry) { throw new NotSupportedException(); }
  public async Task<Exception> DownloadableAsync(IDownloadEntry entry, CancellationToken token) {
    await Task.Delay(1000, token);
    return new SubAppSuperDownloadException(SubAppSuperDownloadException.ErrorType.NetworkDownloadRejected);
  }
}

static class Shelf {
  static async Task<bool> Fetch(Lumora.Corla.IDestroyable panel) {
    var download = Start(panel);
    await download;
    return download.Exception == null;
  }

  static IDownloadEntry Start(Lumora.Corla.IDestroyable panel) {
    var scheduler = SubAppSuperDownloadMan.Current;
    scheduler.PriorityTag = "shelf";
    scheduler.AddDownloadableMiddleware(new ParentsFirst());
    scheduler.AddStageHandler(new ActionStageHandler(SubAppSuperDownloadStage.OnStart, entry => null));

    var game = DownloadOptions.ForSubApp("s12", downloadMode: SubAppDownloadMode.Manual, tag: "shelf");
    game.CorrelateOptions = DownloadOptions.ForSegments("s3", new[] { "songs", "levels" });
    var download = scheduler.AddDownload(game, new Dictionary<string, object> { { "shelf", 3 } });
    download.InterruptPolicy = InterruptPolicy.CallEventOnRestart | InterruptPolicy.CallEventOnInterrupt;
    return download.SetRefObject(panel).SetCallbackProgress(entry => Console.WriteLine(entry.Progress));
  }
}
