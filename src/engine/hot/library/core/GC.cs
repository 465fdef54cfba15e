using System.Runtime.CompilerServices;

namespace System {
  public enum GCCollectionMode { Default, Forced, Optimized }

  /// The heap has one generation, and runs no finalizers.
  public static class GC {
    public static int MaxGeneration => 0;

    public static void Collect() => CollectAll();
    public static void Collect(int generation) => Collect(generation, GCCollectionMode.Default);
    public static void Collect(int generation, GCCollectionMode mode, bool blocking) => Collect(generation, mode);
    public static void Collect(int generation, GCCollectionMode mode, bool blocking, bool compacting) =>
      Collect(generation, mode);

    public static void Collect(int generation, GCCollectionMode mode) {
      CheckGeneration(generation);
      CollectAll();
    }

    public static int CollectionCount(int generation) {
      CheckGeneration(generation);
      return Cycles();
    }

    public static long GetTotalMemory(bool forceFullCollection) {
      if (forceFullCollection) CollectAll();
      return Bytes();
    }

    public static int GetGeneration(object obj) => obj != null ? 0 : throw new ArgumentNullException(nameof(obj));

    [MethodImpl(MethodImplOptions.NoInlining)]
    public static void KeepAlive(object obj) {}

    public static void SuppressFinalize(object obj) => GetGeneration(obj);
    public static void ReRegisterForFinalize(object obj) => GetGeneration(obj);
    public static void WaitForPendingFinalizers() {}
    public static void AddMemoryPressure(long bytesAllocated) {}
    public static void RemoveMemoryPressure(long bytesAllocated) {}

    static void CheckGeneration(int generation) {
      if (generation < 0) throw new ArgumentOutOfRangeException(nameof(generation));
    }

    static extern void CollectAll();
    static extern int Cycles();
    static extern long Bytes();
  }
}
