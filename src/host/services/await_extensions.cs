using System;
using Lumora.Corla;
using Pivra;

partial class IYieldableAndAwaitableExtensions {
  /// <summary>Calls back when the result is done; at once when it is already.</summary>
  public static void AddCompleteCallback<T>(this T yaa, SafeAction<T> onComplete) where T : IYieldableAndAwaitable {
    if (yaa.IsDone) {
      onComplete?.Invoke(yaa);
      return;
    }
    Action finish = null;
    finish = () => {
      yaa.Complete -= finish;  // or the two would keep each other
      onComplete?.Invoke(yaa);
    };
    yaa.Complete += finish;
  }

  /// <summary>The same while the owner lives.</summary>
  public static void AddCompleteCallback<T>(this T yaa, IDestroyable thisObj, Action<T> onComplete)
      where T : IYieldableAndAwaitable => yaa.AddCompleteCallback(new SafeAction<T>(thisObj, onComplete));
}
