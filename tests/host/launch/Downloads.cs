using System;
using System.Linq;
using System.Threading;
using System.Threading.Tasks;
using Lumora.Corla;
using Pivra;
using Pivra.Impl.DL.Default;

class Sum : IChecksumVerifier {
  int total;
  public void Write(byte[] buffer, int offset, int count) {
    for (int i = 0; i < count; ++i) total += buffer[offset + i];
  }
  public string GetResult() => total.ToString();
}

class WaitingSum : IChecksumVerifier {
  public static readonly object Gate = new object();
  public static volatile bool IsCalled;
  readonly Sum sum = new Sum();

  public void Write(byte[] buffer, int offset, int count) {
    IsCalled = true;
    lock (Gate) sum.Write(buffer, offset, count);
  }
  public string GetResult() => sum.GetResult();
}

static class Installer {
  static async Task<string> StopAndGoOn(string url, string path, IDestroyable owner) {
    var heard = "";
    ChecksumVerifyRegistry.Register("waiting", typeof(WaitingSum), true);
    DL.Manager.OnDone.AddListener(ended => heard += ended.Status + "; ");
    var options = new DL.ComplexDownloadOptions("waiting", "294", true, 1);

    Monitor.Enter(WaitingSum.Gate);
    var download = DL.DownloadFile(url, path, options);
    while (!WaitingSum.IsCalled) await Task.Yield();
    download.Stop();
    download = DL.DownloadFile(url, path, options);
    Monitor.Exit(WaitingSum.Gate);

    var last = 0f;
    download.SetCallbacks(owner, progress => last = progress, success => heard += last + " " + success + "; ");
    await download;
    await Task.Yield();
    return heard;
  }
}

static class Fetcher {
  static Task<string> FetchElsewhere(string url) => Task.Run(() => Fetch(url));

  static async Task<string> Fetch(string url) {
    var fetched = await DL.GetUrlAsync(url);
    var missing = DL.GetUrlDetail(url + "/missing");
    await missing;
    return string.Join("; ", DL.GetString(url), fetched.ResultString(), fetched.Status, missing.Exception.Message);
  }

  /// Asks each kind of download for all that it tells until it has ended, and what came of them.
  static Task<string> Watch(string url, string folder) {
    DL.IDownloadQueue queue = DL.QueueFiles(new DL.QueueItem[] { new DL.QueueItem(url) { FileName = "queued" } }, folder);
    var downloads = new[] { DL.GetUrlDetail(url), DL.DownloadFile(url, folder + "/file"), queue, DL.GetUrlDetail(url + "/missing") };
    return Task.Run(() => {
      bool isRunning = true;
      while (isRunning) {
        isRunning = false;
        foreach (DL.IDownloadDetail each in downloads) {
          isRunning |= !each.IsDone;
          if (each.Progress > 1 || each.HttpCode > 404 || each.Key == "") throw new Exception("It can't be so.");
          if (each.Status == DL.DownloadStatus.Success && each.Exception != null) throw each.Exception;
        }
        if (queue.CurrentDetail != null && queue.CurrentDetail.Progress > queue.Items.Length) throw new Exception();
      }
      return string.Join(" ", downloads.Select(each => each.Status));
    });
  }

  static void Register() => ChecksumVerifyRegistry.Register("Sum", typeof(Sum), true);
}
