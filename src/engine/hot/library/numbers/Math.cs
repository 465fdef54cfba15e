namespace System {
  public enum MidpointRounding { ToEven, AwayFromZero }

  public static partial class Math {
    public static sbyte Abs(sbyte value) =>
        value >= 0 ? value : value != sbyte.MinValue ? (sbyte)-value : throw Lowest();
    public static short Abs(short value) =>
        value >= 0 ? value : value != short.MinValue ? (short)-value : throw Lowest();
    public static int Abs(int value) => value >= 0 ? value : value != int.MinValue ? -value : throw Lowest();
    public static long Abs(long value) => value >= 0 ? value : value != long.MinValue ? -value : throw Lowest();
    public static float Abs(float value) => MathF.Abs(value);
    public static decimal Abs(decimal value) => value < 0 ? -value : value;

    public static int Sign(sbyte value) => Sign((int)value);
    public static int Sign(short value) => Sign((int)value);
    public static int Sign(int value) => value.CompareTo(0);
    public static int Sign(long value) => value.CompareTo(0L);
    public static int Sign(decimal value) => decimal.Compare(value, 0);

    public static decimal Min(decimal val1, decimal val2) => val1 < val2 ? val1 : val2;
    public static decimal Max(decimal val1, decimal val2) => val1 >= val2 ? val1 : val2;
    public static decimal Floor(decimal d) => decimal.Floor(d);
    public static decimal Ceiling(decimal d) => decimal.Ceiling(d);
    public static decimal Truncate(decimal d) => decimal.Truncate(d);
    public static decimal Round(decimal d) => decimal.Round(d);
    public static decimal Round(decimal d, int decimals) => decimal.Round(d, decimals);
    public static decimal Round(decimal d, MidpointRounding mode) => decimal.Round(d, mode);
    public static decimal Round(decimal d, int decimals, MidpointRounding mode) => decimal.Round(d, decimals, mode);

    public static long BigMul(int a, int b) => (long)a * b;

    public static int DivRem(int a, int b, out int result) {
      result = a % b;
      return a / b;
    }

    public static long DivRem(long a, long b, out long result) {
      result = a % b;
      return a / b;
    }

    internal static bool IsAway(MidpointRounding mode) => (uint)mode <= 1 ? mode == MidpointRounding.AwayFromZero :
        throw new ArgumentException("The value is not valid for the type MidpointRounding.", nameof(mode));

    static Exception Lowest() =>
        new OverflowException("Negating the minimum value of a twos complement number is invalid.");
    static Exception Signless() =>
        new ArithmeticException("Function does not accept floating point Not-a-Number values.");
    static Exception Crossed(object min, object max) =>
        new ArgumentException("'" + min + "' cannot be greater than " + max + ".");
  }

  public static partial class MathF {
    public static float Min(float x, float y) => Math.Min(x, y);
    public static float Max(float x, float y) => Math.Max(x, y);
    public static int Sign(float x) => Math.Sign(x);
  }
}
