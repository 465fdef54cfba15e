using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

static class Memory {
  struct Pair {
    public int number;
    public string text;
  }

  [MethodImpl(MethodImplOptions.NoInlining)]
  static WeakReference[] WatchGarbage() {
    var watched = new WeakReference[100];
    for (int i = 0; i < watched.Length; i++) watched[i] = new WeakReference(new int[i]);
    return watched;
  }

  public static void WeakReferencesLetGo() {
    var held = new object();
    var plain = new WeakReference(held);
    var typed = new WeakReference<object>(held);
    WeakReference[] watched = WatchGarbage();
    int cycles = GC.CollectionCount(0);
    GC.Collect();
    GC.WaitForPendingFinalizers();
    Check.True(GC.CollectionCount(0) > cycles);
    // The last may linger in a frame.
    for (int i = 0; i < 99; i++) Check.True(!watched[i].IsAlive && watched[i].Target == null);
    Check.True(plain.Target == held && typed.TryGetTarget(out object found) && found == held);
    typed.SetTarget(null);
    Check.True(!typed.TryGetTarget(out found));
    GC.KeepAlive(held);
  }

  public static void WeakTablesGoByIdentityAndDropTheValuesOfDeadKeys() {
    var table = new ConditionalWeakTable<string, object>();
    string key = new string('k', 2);
    object value = table.GetOrCreateValue(key);
    Check.True(!table.TryGetValue("kk", out _));
    Check.Throws<ArgumentException>(() => table.Add(key, null));
    var watched = new WeakReference[100];
    for (int i = 0; i < watched.Length; i++) {
      watched[i] = new WeakReference(table.GetOrCreateValue("k" + i));
      if (i % 10 == 9) GC.Collect();
    }
    Check.True(!watched[0].IsAlive && table.GetValue(key, _ => null) == value);
    Check.True(table.Remove(key) && !table.Remove(key));
  }

  /// Each value refers to its own key and to the next one. Gives the last.
  [MethodImpl(MethodImplOptions.NoInlining)]
  static WeakReference Chain(ConditionalWeakTable<object, object[]> table, object first) {
    object key = first;
    for (int i = 0; i < 50; i++) {
      var next = new object();
      table.Add(key, new[] { key, next });
      key = next;
    }
    return new WeakReference(key);
  }

  public static void ValuesOfWeakTablesLiveAsLongAsTheirKeys() {
    var table = new ConditionalWeakTable<object, object[]>();
    var held = new object();
    WeakReference kept = Chain(table, held);
    var lost = new WeakReference[10];
    for (int i = 0; i < lost.Length; i++) lost[i] = Chain(table, new object());
    GC.Collect();
    Check.True(kept.IsAlive && table.TryGetValue(held, out object[] value) && value[0] == held);
    for (int i = 0; i < 9; i++) Check.True(!lost[i].IsAlive);
  }

  public static void TotalMemoryFollowsWhatIsHeld() {
    long before = GC.GetTotalMemory(true);
    var held = new List<byte[]>();
    for (int i = 0; i < 100; i++) held.Add(new byte[100000]);
    Check.True(GC.GetTotalMemory(true) >= before + 10000000);
    held.Clear();
    Check.True(GC.GetTotalMemory(true) < before + 1000000);
  }

  public static void ReferencesInStructsSurviveBeingShuffled() {
    var pairs = new Pair[30, 10];
    for (int i = 0; i < 300; i++) pairs[i / 10, i % 10] = new Pair { number = i, text = i.ToString() };
    for (int i = 0; i < 30000; i++) {
      ref Pair a = ref pairs[i % 30, i % 7];
      ref Pair b = ref pairs[i * 7 % 29, i % 10];
      object boxed = (Pair?)a;
      a = b;
      b = (Pair)boxed;
      GC.KeepAlive(new byte[200]);
    }
    foreach (Pair pair in pairs) Check.Equal(pair.number.ToString(), pair.text);
  }

  public static void TooMuchIsAnException() {
    Check.Throws<OutOfMemoryException>(() => GC.KeepAlive(new long[int.MaxValue / 2]));
  }
}
