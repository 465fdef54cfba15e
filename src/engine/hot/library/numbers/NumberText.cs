using System.Globalization;

namespace System {
  enum Reading { Done, Null, Malformed, Overflow }

  /// Numbers as text and back. An integer of any width travels as 64 bits; no `info` means the invariant culture's.
  static class NumberText {
    public static extern string OfInteger(long value, bool isSigned);
    /// The digits of `value` without sign, for a radix of 2 to 16.
    public static extern string InBase(ulong value, int radix);
    public static extern string FormatInteger(long value, bool isSigned, int bits, string format,
                                              NumberFormatInfo info);
    public static extern string FormatSingle(float value, string format, NumberFormatInfo info);
    public static extern string FormatDouble(double value, string format, NumberFormatInfo info);
    public static extern string FormatDecimal(decimal value, string format, NumberFormatInfo info);

    public static extern Reading ReadInteger(string s, NumberStyles style, NumberFormatInfo info, bool isSigned,
                                             int bits, out long result);
    public static extern Reading ReadSingle(string s, NumberStyles style, NumberFormatInfo info, out float result);
    public static extern Reading ReadDouble(string s, NumberStyles style, NumberFormatInfo info, out double result);
    public static extern Reading ReadDecimal(string s, NumberStyles style, NumberFormatInfo info, out decimal result);

    public static Exception Failure(Reading reading, string type) {
      if (reading == Reading.Null) return new ArgumentNullException("s");
      return reading == Reading.Overflow ? Overflow(type) : Malformed();
    }

    public static Exception Malformed() => new FormatException("Input string was not in a correct format.");

    public static Exception Overflow(string type) {
      string named = type == "Byte" ? "an unsigned byte" : type == "SByte" ? "a signed byte" :
          (type[0] == 'I' ? "an " : "a ") + type;
      return new OverflowException("Value was either too large or too small for " + named + ".");
    }
  }
}
