using System;
using System.Threading;
using System.Threading.Tasks;
using App.Main;

/// Runs one step of a download by itself.
static class Step {
  static async Task Run(ModularSubAppDownloader whole) {
    ISubAppDownloadModule step = new SubAppMainPartDownloader("s12", false);
    await step.StartDownload(CancellationToken.None, new Progress<float>(value => Console.WriteLine(value)));
    await step.StartDownload(CancellationToken.None, whole);
  }
}
