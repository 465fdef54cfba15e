using System;
using System.Threading;
using System.Threading.Tasks;

namespace App.Main {

partial class ModularSubAppDownloader : IProgress<float> {}

public static class SubAppDownloadModuleExtensions {
  /// <summary>Runs the step, which reports its own progress, from 0 to 1.</summary>
  public static Task StartDownload(this ISubAppDownloadModule module, CancellationToken token, IProgress<float> progress) =>
      module.StartDownload(token, progress == null ? default(Action<float>) : progress.Report);
}

}
