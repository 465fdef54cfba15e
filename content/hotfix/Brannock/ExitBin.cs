using System;
using System.Collections.Generic;
using System.Linq;
using Pivra;

namespace Brannock {
  /// <summary>Finds objects that have been disposed but stay in memory, because something still refers to
  /// them.</summary>
  public static class ExitBin {
    static readonly List<WeakReference> _disposed = new List<WeakReference>();
    static int _tidyAt = 64;

    internal static void Add(ISObject disposed) {
      if (_disposed.Count >= _tidyAt) {
        _disposed.RemoveAll(each => !each.IsAlive);
        _tidyAt = 2 * _disposed.Count + 64;
      }
      _disposed.Add(new WeakReference(disposed));
    }

    /// <summary>Logs how many such objects there are of each class.</summary>
    static void Dump() {
      var living = _disposed.Select(each => each.Target).Where(each => each != null);
      foreach (var kind in living.GroupBy(each => each.GetType().FullName))
        Log.Info($"{kind.Key}: {kind.Count()} disposed and still in memory");
    }

    /// <summary>Collects garbage first, so that only objects in use are counted.</summary>
    static void CheckDestroyed() {
      GC.Collect();
      Dump();
    }
  }
}
