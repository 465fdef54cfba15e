using System;

// Arithmetic of every kind on the numbers at the edges, with operands in variables, fields, elements and constants.
static class Reckoning {
  class Cell<T> { public T value; }

  static ulong sum;

  static void Add(long value) => sum = (sum ^ (ulong)value) * 1099511628211 + 1;
  static void Add(ulong value) => Add((long)value);
  static void Add(bool value) => Add(value ? 1 : 0);
  static void Add(double value) => Add(double.IsNaN(value) ? -1 : BitConverter.DoubleToInt64Bits(value));

  static void Try(Func<long> calculate) {
    try {
      Add(calculate());
    } catch (OverflowException) {
      Add(-77);
    } catch (DivideByZeroException) {
      Add(-88);
    }
  }

  static void Show(string title) {
    Console.WriteLine(title + " " + sum);
    sum = 0;
  }

  static readonly long[] wholes = {
    0, 1, -1, 2, 7, -7, 33, 127, -129, 255, 65536, 1000000006, int.MaxValue, int.MinValue, uint.MaxValue,
    123456789012345, -123456789012345, long.MaxValue, long.MinValue,
  };
  static readonly double[] reals = {
    0, -0.5, 0.1, 2.5, -128.9, 255.9, 256, 2147483647.5, -2147483648.5, 4294967296, 9223372036854775808.0, -1e30,
    double.PositiveInfinity, double.NaN,
  };

  static void Integers(int a, int b) {
    var cell = new Cell<int> { value = a };
    int[] items = { a, b };
    Add(a + b); Add(a - b); Add(5 - a); Add(a * b + 3); Add(b - a * 9); Add(cell.value * b - a); Add(a ^ a << 13);
    Add(a >> b); Add(a << b); Add((uint)a >> b); Add(a >> 8 & 255); Add(-a | ~b);
    Add(a < b); Add((uint)a <= (uint)b); Add(items[a & 1] >= 7 ? 3 : 4); Add(a - b > 0 ? 5 : 6);
    cell.value -= b * 3;
    items[b & 1] *= a;
    Add(cell.value - items[0] + items[1]);
    Failing(a, b);
  }

  static void Failing(int a, int b) {
    Try(() => a / b); Try(() => a % b); Try(() => (uint)a / (uint)b); Try(() => (uint)a % (uint)b);
    Try(() => checked(a + b)); Try(() => checked(a * b));
    uint c = (uint)a, d = (uint)b;
    Try(() => checked(c - d));
  }

  static void Longs(long a, long b) {
    Add(a + b); Add(a * b); Add(a >> (int)b); Add(a << (int)b); Add((ulong)a >> (int)b); Add(b + (int)a);
    Add(a > b); Add((ulong)a < (ulong)b);
    Failing(a, b);
  }

  static void Failing(long a, long b) {
    ulong c = (ulong)a, d = (ulong)b;
    Try(() => a / b); Try(() => a % b); Try(() => (long)(c / d));
    Try(() => checked(a - b)); Try(() => checked(a * b)); Try(() => (long)(ulong)checked(c + d));
  }

  static void ByConstants(long wide) {
    int a = (int)wide;
    uint b = (uint)wide;
    Add(a / 2); Add(a % 2); Add(a / 7); Add(a % 7); Add(a / 1024); Add(a / int.MaxValue); Add(a % -7);
    Add(b / 2); Add(b / 7); Add(b % 10); Add(b / uint.MaxValue);
    Add(wide / 2); Add(wide / 7); Add(wide % 1000000007); Add(wide / 4294967296); Add(wide / long.MaxValue);
  }

  static void Conversions(long a) {
    Add((sbyte)a); Add((byte)a); Add((short)a); Add((ushort)a); Add((double)a); Add((double)(uint)a);
    Add((double)(ulong)a);
    Try(() => checked((sbyte)a)); Try(() => checked((uint)a)); Try(() => (long)(ulong)checked((ulong)a));
  }

  static void Reals(double a, double b) {
    var cell = new Cell<double> { value = b };
    cell.value += a * 0.25;
    Add(a * b - a); Add(a * a + b * b); Add((a - b) * 3); Add(cell.value); Add((float)a * (float)b);
    Add(a < b); Add(a >= b); Add(a == b); Add(a != b); Add(!(a <= b) ? 3 : 4); Add(a > b ? 5 : 6);
  }

  static void Truncations(double a) {
    Add((int)a); Add((long)a); Add((uint)a);
    Try(() => checked((byte)a)); Try(() => checked((sbyte)a)); Try(() => checked((int)a)); Try(() => checked((long)a));
  }

  static void Main() {
    foreach (long a in wholes) foreach (long b in wholes) Integers((int)a, (int)b);
    Show("int");
    foreach (long a in wholes) foreach (long b in wholes) Longs(a, b);
    Show("long");
    foreach (long a in wholes) ByConstants(a);
    Show("constants");
    foreach (long a in wholes) Conversions(a);
    Show("conversions");
    foreach (double a in reals) foreach (double b in reals) Reals(a, b);
    Show("reals");
    foreach (double a in reals) Truncations(a);
    Show("truncations");
  }
}
