using System;
using System.Collections.Generic;

namespace Zoo {
  interface ISource<out T> { T Next(); }

  [Serializable, Obsolete("old")]
  public sealed class Cage<T> : ISource<T> {
    public const short Bars = -2;
    static readonly int[] _sizes = { 1, 2, 3, 4 };
    protected volatile List<T>.Enumerator[,][] _walks;

    public enum Size { Small }
    public int Count { get; private set; }
    public event Action Opened;

    T ISource<T>.Next() => default(T);
    public U Feed<U>(ref T food, out U rest, string note = "hi") => rest = default(U);
  }

  static class Keeper {
    static int Main() => 0;

    static string Pick(uint[] numbers, int at) {
      if (numbers[at] > 70000) return "many";
      return at.ToString();
    }

    static void Guard(Action work) {
      try {
        try { work(); } catch (FormatException) when (work != null) { work(); }
      } finally {
        try { work(); } catch (Exception) {}
      }
    }

    static unsafe void Peek(int* place) { int* room = stackalloc int[*place]; }
  }
}
