using System;
using System.Globalization;
using System.Linq;
using System.Numerics;

static class Numerics {
  public static void BigIntegersConvert() {
    Check.Equal(long.MinValue, (long)((BigInteger)(long.MinValue + 1) - 1));
    Check.Equal(ulong.MaxValue, (ulong)(BigInteger)ulong.MaxValue);
    Check.Equal(decimal.MinValue, (decimal)(BigInteger)decimal.MinValue);
    Check.Equal(-1e300, (double)(BigInteger)(-1e300));
    Check.Items("-2, 0, 99999999999999991611392", new[] {-2.9, 0.0, 1e23}.Select(real => (BigInteger)real));
    Check.True(Math.Abs(BigInteger.Log10(BigInteger.Pow(10, 1000)) - 1000) < 1e-9);
    Check.Throws<OverflowException>(() => _ = (long)(BigInteger.One << 63));
    Check.Throws<OverflowException>(() => _ = (uint)BigInteger.MinusOne);
    Check.Throws<OverflowException>(() => _ = BigInteger.One << int.MaxValue);
    Check.Throws<DivideByZeroException>(() => _ = (BigInteger.One << 99) / 0);
  }

  public static void BigIntegersAsText() {
    Check.Items("0, 7F, 080, 0FF, F, 80, F7F",
                new BigInteger[] {0, 127, 128, 255, -1, -128, -129}.Select(n => n.ToString("X")));
    Check.Equal("-00042 1.268E+030", $"{(BigInteger)(-42):D5} {BigInteger.One << 100:E3}");
    Check.Equal(1250, BigInteger.Parse("1.25e3", NumberStyles.Float));
    foreach (string bad in new[] {null, "", "-", "1 2", "1.0", "0x1"}) Check.True(!BigInteger.TryParse(bad, out _));
  }

  public static void ComplexNumbers() {
    Complex a = new Complex(3, 4), b = new Complex(1, -2);
    Check.Items("(4, 2), (11, -2), (-1, 2), (5, 0)", new[] {a + b, a * b, a / b, a.Magnitude});
    Complex[] zeros = {Complex.Sqrt(a) - new Complex(2, 1), Complex.Exp(Complex.ImaginaryOne * Math.PI) + 1,
                       Complex.Pow(a, 2) - a * a, Complex.Sin(Complex.Asin(b)) - b, Complex.Tan(Complex.Atan(b)) - b};
    foreach (Complex zero in zeros) Check.True(zero.Magnitude < 1e-12);
  }

  public static void GroupsOfOtherSizes() {
    var indian = new NumberFormatInfo {NumberGroupSizes = new[] {3, 2}};
    Check.Items("12,34,56,789, 12,34,567", new[] {123456789.ToString("N0", indian), 1234567.ToString("#,0", indian)});
    Check.Equal("1234,567", 1234567.ToString("N0", new NumberFormatInfo {NumberGroupSizes = new[] {3, 0}}));
  }

  public static void VectorsTurnAndMove() {
    var place = new Vector3(1, 2, 3);
    Check.Equal("<1, 2, 3> <2, 2.5>", place + " " + Vector2.Lerp(Vector2.One, new Vector2(3, 4), 0.5f));
    Check.Equal(new Vector3(0, 3, -2), Vector3.Cross(place, Vector3.UnitX));
    float quarter = (float)Math.PI / 2;
    Matrix4x4 way = Matrix4x4.CreateScale(2) * Matrix4x4.CreateRotationZ(quarter) * Matrix4x4.CreateTranslation(5, 0, 0);
    Near(new Vector3(1, 2, 6), Vector3.Transform(place, way));
    Check.True(Matrix4x4.Invert(way, out Matrix4x4 back) && !Matrix4x4.Invert(default(Matrix4x4), out _));
    Near(place, Vector3.Transform(Vector3.Transform(place, way), back));
    Quaternion turn = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, quarter);
    Near(new Vector3(-2, 1, 3), Vector3.Transform(place, turn));
    Near(new Vector3((float)Math.Sqrt(0.5), (float)Math.Sqrt(0.5), 0),
         Vector3.Transform(Vector3.UnitX, Quaternion.Slerp(Quaternion.Identity, turn, 0.5f)));
  }

  static void Near(Vector3 expected, Vector3 actual) =>
      Check.Equal("0.000", Vector3.Distance(expected, actual).ToString("0.000"));
}
