using System;

class Fault : Exception {
  public int code;
}

static class Control {
  static readonly short[] _table = { 3, -1, 4, 1, -5, 9, 2, 6 };

  static long Mix(int a, long b, double c) {
    switch (a & 3) {
      case 0: return checked(a * (int)b) % 7;
      case 1: return (long)((ulong)b >> a) / (a - 9);
      case 2: return c > a ? (long)(sbyte)c : checked((uint)-c);
      default: return ~b << 3 ^ (ushort)a;
    }
  }

  static int Descend(int depth) {
    try {
      if (depth == 0) throw new Fault { code = 2 };
      return Descend(depth - 1) + 1;
    } catch (Fault fault) when (fault.code == depth) {
      if (fault.code++ < 3) throw;
      return fault.code;
    } finally {
      try {
        _table[depth * 2]++;
      } catch (IndexOutOfRangeException) {
      }
    }
  }

  static int Main() {
    long sum = Descend(4);
    for (int i = 0; i < _table.Length; i++) {
      try {
        sum += Mix(i, _table[i], i * 0.7);
      } catch (OverflowException) {
        continue;
      }
      foreach (char letter in "text") sum += letter;
    }
    return (int)sum;
  }
}
