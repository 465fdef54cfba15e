using System.Linq;
using System.Threading;

namespace Lumora.Corla {

partial class GlobalToken {
  /// <summary>
  /// A source that is cancelled with <c>Master</c>, with any of the tokens, or by itself. Its owner ends it with <c>Terminate</c>.
  /// </summary>
  public static CancellationTokenSource CreateSource(params CancellationToken[] tokens) =>
      CancellationTokenSource.CreateLinkedTokenSource(new[] { Master }.Concat(tokens).ToArray());
}

}

public static class CancellationTokenSourceExtensions {
  /// <summary>Cancels the source, unless that has happened, and lets go of what it is linked to. Null is ignored.</summary>
  public static void Terminate(this CancellationTokenSource tokenSrc) {
    if (tokenSrc == null) return;
    if (!tokenSrc.IsCancellationRequested) tokenSrc.Cancel();
    tokenSrc.Dispose();
  }
}
