using System;
using System.Threading;
using System.Threading.Tasks;

namespace Lumora.Nimbra.Assets {

public static class TaskExtension {
  /// <summary>The task's result, or a <c>TimeoutException</c> when it takes longer. The task itself goes on then.</summary>
  public static async Task<T> TimeoutAfter<T>(this Task<T> task, double seconds) {
    using (var limit = new CancellationTokenSource()) {
      var delay = Task.Delay((int)System.Math.Round(seconds * 1000), limit.Token);
      if (await Task.WhenAny(task, delay) == delay) throw new TimeoutException("The operation has timed out.");
      limit.Cancel();
      return await task;
    }
  }
}

}
