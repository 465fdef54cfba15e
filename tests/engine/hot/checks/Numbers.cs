using System;
using System.Globalization;

static class Numbers {
  /// Rows of a number, a format and its text.
  static void Formats(params object[] rows) {
    for (int i = 0; i < rows.Length; i += 3) {
      string format = (string)rows[i + 1];
      Check.Equal(format + " " + rows[i + 2], format + " " + ((IFormattable)rows[i]).ToString(format, null));
      Check.Equal(rows[i + 2], string.Format("{0:" + format + "}", rows[i]));
    }
  }

  public static void HaveStandardFormats() {
    Formats(0.1 + 0.2, "", "0.3", 0.1 + 0.2, "R", "0.30000000000000004", 0.1, "R", "0.1",
            0.1, "G17", "0.10000000000000001", 1.0 / 3, null, "0.333333333333333", 1f / 3, null, "0.3333333",
            1f / 3, "R", "0.333333343", 1e14, "", "100000000000000", 1e15, "", "1E+15", 1e7f, "", "1E+07",
            0.0001, "", "0.0001", 0.00001, "", "1E-05", -0.0, "", "0", 9.9999999999999982, "", "10",
            1234.5625f, "", "1234.563", 1.2345678901234567e-8, "", "1.23456789012346E-08",
            12345665f, "", "1.234567E+07",
            double.MaxValue, "", "1.79769313486232E+308", double.Epsilon, "", "4.94065645841247E-324",
            double.NaN, "F2", "NaN", float.NegativeInfinity, "0", "-Infinity");
    Formats(2.5, "F0", "3", 1.005, "F2", "1.01", -0.001, "F2", "0.00", 0.5, "F0", "1", 0.04, "F0", "0",
            99.999, "F", "100.00", 1e20, "F1", "100000000000000000000.0", 1234567.891, "N", "1,234,567.89",
            -123, "N0", "-123", 0.1234, "P1", "12.3 %", 0, "P0", "0 %", -1234.5, "C", "(¤1,234.50)");
    Formats(1052.0329112756, "E", "1.052033E+003", -1052.0329112756, "e2", "-1.05e+003", 0.0, "E1", "0.0E+000",
            123.4546, "G4", "123.5", 12345, "G2", "1.2E+04", -42, "D5", "-00042", 255, "x4", "00ff",
            -1, "X", "FFFFFFFF", (sbyte)-2, "X", "FE", long.MinValue, "N0", "-9,223,372,036,854,775,808",
            ulong.MaxValue, "G", "18446744073709551615");
    Formats(2.50m, "", "2.50", 2.50m, "G29", "2.5", 0.00001m, "", "0.00001", 2.345m, "F2", "2.35", 0.00m, "", "0.00");
    foreach (string format in new[] {"D", "X", "Q"}) Check.Throws<FormatException>(() => 1.5.ToString(format));
  }

  public static void HaveCustomFormats() {
    Formats(1234.5678, "00000", "01235", 0.45678, "0.00", "0.46", 0.45678, "#.##", ".46", 1.0, "0.##", "1", 0, "#", "",
            1.5, "0.0#", "1.5", 12.5, ".00", "12.50", 0.05, "0.###", "0.05", -0.001, "0.0", "0.0",
            -1.5, "0.0 m", "-1.5 m",
            1234567, "#,##0", "1,234,567", 5, "0,000", "0,005", 1234567890, "#,##0,,", "1,235", 1500, "0,.0k", "1.5k",
            1234567890, "(###) ###-####", "(123) 456-7890", 123456, "00-00", "1234-56", 0.086, "#0.##%", "8.6%",
            0.00354, "0.00‰", "3.54‰", 86000, "0.###E+0", "8.6E+4", 86000, "00.0e000", "86.0e003",
            0.00999, "0.0E-0", "1.0E-2",
            12, "+0;-0;none", "+12", -12, "0;(0)", "(12)", 0, "+0;-0;none", "none", -0.1, "+0;-0;none", "none",
            -12, "0;;none", "-12", 7, "\\#0' ;0'\"%\"", "#7 ;0%", 7, "0'open", "7open", 7, "0\\", "7");
  }

  public static void FollowTheSymbolsTheyAreGiven() {
    var info = new NumberFormatInfo {NumberDecimalSeparator = ",", NumberGroupSeparator = ".", CurrencySymbol = "€",
                                     CurrencyPositivePattern = 3};
    Check.Equal("1.234,50|1,5|2.00 €", string.Format(info, "{0:N}|{1}|{2:C}", 1234.5, 1.5m, 2));
    Check.Equal(1234.5, double.Parse("1.234,5", info));
    Check.Equal("$1,234.50 12.5%", string.Format(new CultureInfo("en-US"), "{0:C} {1:P1}", 1234.5, 0.125));
    Check.Equal("-1.234,50 €", (-1234.5m).ToString("C", CultureInfo.GetCultureInfo("de")));
    info = new NumberFormatInfo {CurrencyGroupSizes = new[] {3, 2}, PercentGroupSizes = new[] {0}};
    Check.Equal("¤12,34,567.00|123456700.00 %|1,234,567.00", string.Format(info, "{0:C}|{0:P}|{0:N}", 1234567));
    Check.Throws<InvalidOperationException>(() => NumberFormatInfo.InvariantInfo.NegativeSign = "~");
    info.NumberGroupSeparator = new string('.', 100000);
    Check.Throws<OutOfMemoryException>(() => 1e300.ToString("N", info));
  }

  public static void AreParsed() {
    Check.Equal(int.MinValue, int.Parse(" -2147483648\n"));
    Check.Equal(ulong.MaxValue, ulong.Parse("+0018446744073709551615"));
    Check.Equal(-1, int.Parse("ffffFFFF", NumberStyles.HexNumber));
    Check.Equal(-1200, int.Parse("(1,200.00)", NumberStyles.Any));
    Check.Equal(-1200L, long.Parse("1.2e3-", NumberStyles.Any));
    Check.Items("1234.5, 0.5, -5, 0.001, 0, Infinity",
                Array.ConvertAll(new[] {"1,234.5", ".5", "-5.", "1E-3", "1e-999", "Infinity"}, double.Parse));
    Check.Equal(9007199254740994.0, double.Parse("9007199254740993." + new string('0', 900) + "1"));
    Check.Equal("-0.0100", decimal.Parse("-00.0100").ToString());
    Check.True(bool.Parse(" tRUE ") && !bool.TryParse("1", out _) && !int.TryParse(null, out _));
    foreach (string text in new[] {"", "-", "1 2", "1.0", "1,000", "- 1", "--1", "0x1", "1e1", "٣"}) {
      Check.Throws<FormatException>(() => int.Parse(text));
    }
    foreach (string text in new[] {".", "1e", "e1", "1.2.3", "1f"}) Check.True(!double.TryParse(text, out _));
    Action[] large = {
      () => byte.Parse("256"), () => sbyte.Parse("-129"), () => uint.Parse("-1"),
      () => long.Parse("9223372036854775808"),
      () => ulong.Parse("18446744073709551616"), () => int.Parse("1.5", NumberStyles.Float), () => float.Parse("1e39"),
      () => int.Parse("1e9999999999999", NumberStyles.Float), () => decimal.Parse("79228162514264337593543950336"),
    };
    foreach (Action action in large) Check.Throws<OverflowException>(action);
    Check.Equal("Value was either too large or too small for an Int32.",
                Check.Throws<OverflowException>(() => int.Parse("2147483648")).Message);
  }

  /// Keeps the compiler from doing the sums.
  static decimal D(string text) => decimal.Parse(text);

  public static void DecimalsKeepTheirDigits() {
    Check.Items("0.3, 3.750, -0.90, 2.50, 0.25, 100, 0.3333333333333333333333333333, " +
                "6.6666666666666666666666666667, -1.5",
                new[] {D("0.1") + D("0.2"), D("1.50") * D("2.5"), D("0.10") - 1, D("5.00") / 2, D("1") / 4,
                       1 / D("0.01"),
                       D("1") / 3, D("20") / 3, D("-7.5") % 2});
    Check.Items("0.9999999999999999999999999999, 79228162514264337593543950334, 0.0000000000000000000000000002, 0.5",
                new[] {D("1") / 3 * 3, decimal.MaxValue - D("0.5"), D("0.0000000000000000000000000005") * D("0.5"),
                       decimal.MaxValue % D("0.7") + D("0.5")});
    Check.Items("2, 2.35, 2.34, -3, -2, -2, 1.5",
                new[] {Math.Round(D("2.5")), Math.Round(D("2.345"), 2, MidpointRounding.AwayFromZero),
                       Math.Round(D("2.345"), 2), Math.Floor(D("-2.1")), Math.Ceiling(D("-2.9")),
                       Math.Truncate(D("-2.9")),
                       Math.Round(D("1.5"), 3)});
    Check.True(D("2.5") == D("2.50") && D("2.5").GetHashCode() == D("2.50").GetHashCode() && -D("0") == 0);
    Check.True(D("-2") < D("-1.5") && D("-1") < D("0") && decimal.MaxValue > D("0.0000000000000000000000000001"));
    double third = 1.0 / 3;
    Check.Equal("0.333333333333333 0.3333333 -7 0.1",
                (decimal)third + " " + (decimal)(float)third + " " + (int)D("-7.9") + " " + (double)D("0.1"));
    Check.Items("15, 0, 0, -2147418112", decimal.GetBits(-1.5m));
    Check.Throws<OverflowException>(() => (decimal.MaxValue + D("0.5")).ToString());
    Check.Throws<OverflowException>(() => (decimal.MaxValue / D("0.1")).ToString());
    Check.Throws<OverflowException>(() => ((byte)D("256")).ToString());
    Check.Throws<DivideByZeroException>(() => (1 / D("0.0")).ToString());
  }

  public static void AreConverted() {
    Check.Items("2, 4, -2, 65, 1, 12, 0, 3",
                new[] {Convert.ToInt32(2.5), Convert.ToInt32(3.5f), Convert.ToInt32(-2.5m), Convert.ToInt32('A'),
                       Convert.ToInt32(true), Convert.ToInt32((object)"12"), Convert.ToInt32((object)null),
                       Convert.ToInt32((object)3L)});
    Check.Items("101, ffffffff, 177777, -5",
                new[] {Convert.ToString(5, 2), Convert.ToString(-1, 16), Convert.ToString((short)-1, 8),
                       Convert.ToString(-5, 10)});
    Check.Items("-1, 5, -128", new[] {Convert.ToInt32("0xFFFFffff", 16), Convert.ToByte("101", 2),
                                      Convert.ToSByte("-128", 10)});
    Check.Equal((object)1.5f, Convert.ChangeType("1.5", typeof(float)));
    Action[] large =
        {() => Convert.ToByte(-1), () => Convert.ToInt32(2147483647.5), () => Convert.ToInt64(9223372036854775808.0),
                      () => Convert.ToInt32(double.NaN), () => Convert.ToChar(-1), () => Convert.ToByte("100", 16)};
    foreach (Action action in large) Check.Throws<OverflowException>(action);
    Check.Throws<FormatException>(() => Convert.ToInt32("12", 2));
    Check.Throws<InvalidCastException>(() => Convert.ToDouble((object)'x'));
    foreach (string text in new[] {"Zg=", "Z===", "Z=g=", "Zg*="}) {
      Check.Throws<FormatException>(() => Convert.FromBase64String(text));
    }
    Check.Equal("00-00-80-3F", BitConverter.ToString(BitConverter.GetBytes(1f)));
    Check.Equal((short)-2, BitConverter.ToInt16(new byte[] {0, 0xFE, 0xFF}, 1));
    Check.Equal(-3L, (long)(new IntPtr(-5) + 2));
  }

  public static void AreRoundedAndCompared() {
    Check.Items("2, -3, 1.23, 0.13, -1, -2, 3, -1", new[] {
      Math.Round(2.5), Math.Round(-2.5, MidpointRounding.AwayFromZero), Math.Round(1.2345, 2),
      Math.Round(0.125, 2, MidpointRounding.AwayFromZero), Math.Ceiling(-1.5), Math.Truncate(-2.7), Math.Log(8, 2),
      Math.IEEERemainder(3, 2)});
    Check.Equal(5f, MathF.Sqrt(MathF.Pow(3, 2) + Math.Abs(-16f)));
    Check.True(double.IsNaN(Math.Max(double.NaN, 1)) && double.IsNaN(Math.Min(1, double.NaN)));
    Check.True(double.NaN.Equals(double.NaN) && double.NaN.CompareTo(double.NegativeInfinity) < 0);
    Check.True(0.0.GetHashCode() == (-0.0).GetHashCode() && !1.Equals((object)1L) && uint.MaxValue.CompareTo(0u) > 0);
    Check.Items("3, 0, -1", new[] {Math.Clamp(5, 0, 3), Math.Clamp(-5, 0, 3), Math.Sign(-0.5)});
    Check.Throws<OverflowException>(() => Math.Abs(int.MinValue));
    Check.True(HashCode.Combine(1, "a") == HashCode.Combine(1, "a"));
    Check.True(HashCode.Combine(1, 2) != HashCode.Combine(2, 1));
    Check.True(double.IsNaN(Math.Pow(1, double.NaN)));
  }

  public static void SeedsGiveTheKnownSequences() {
    var random = new Random(42);
    Check.Items("1434747710, 302596119, 269548474", new[] {random.Next(), random.Next(), random.Next()});
    random = new Random(0);
    Check.Equal("0.72624326996796 81 8", random.NextDouble() + " " + random.Next(100) + " " + random.Next(1, 11));
  }
}
