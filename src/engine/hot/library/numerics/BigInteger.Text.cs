using System.Globalization;
using System.Text;

namespace System.Numerics {
  /// Hexadecimal texts are in two's complement: a first digit from 8 on is the sign of a negative number.
  public partial struct BigInteger {
    public override string ToString() =>
        _limbs == null ? _small.ToString() : (_small < 0 ? "-" : "") + Magnitude.ToDigits(_limbs);
    public string ToString(IFormatProvider provider) => ToString(null, provider);
    public string ToString(string format) => ToString(format, null);

    public string ToString(string format, IFormatProvider provider) {
      if (string.IsNullOrEmpty(format)) format = "D";
      int precision = -1;
      bool isStandard = char.IsLetter(format[0]) &&
          (format.Length == 1 || int.TryParse(format.Substring(1), out precision));
      char letter = isStandard ? char.ToUpper(format[0]) : '#';
      NumberFormatInfo info = NumberFormatInfo.GetInstance(provider);
      string sign = _small < 0 ? info.NegativeSign : "";
      if (letter == 'X') return Hexadecimal(format[0] + "2", precision);
      if ("DGR".IndexOf(letter) >= 0) return sign + Abs(this).ToString().PadLeft(Math.Max(precision, 0), '0');
      if (Magnitude.BitLength(Limbs) <= 96) return ((decimal)this).ToString(format, provider);
      switch (letter) {
        case 'E': return sign + Abs(this).Scientific(format[0], precision < 0 ? 6 : precision, info);
        case 'F': return sign + Abs(this) + 0.ToString(format, info).Substring(1);
        case 'N': return sign + Abs(this).Grouped(info) + 0.ToString(format, info).Substring(1);
      }
      if (format.Trim('#', ',', '0') == "") {
        return sign + (format.Contains(",") ? Abs(this).Grouped(info) : Abs(this).ToString());
      }
      return ((double)this).ToString(format, provider);
    }

    public static BigInteger Parse(string value) => Parse(value, NumberStyles.Integer, null);
    public static BigInteger Parse(string value, NumberStyles style) => Parse(value, style, null);
    public static BigInteger Parse(string value, IFormatProvider provider) =>
        Parse(value, NumberStyles.Integer, provider);
    public static BigInteger Parse(string value, NumberStyles style, IFormatProvider provider) =>
        TryParse(Argument.NotNull(value, nameof(value)), style, provider, out BigInteger result)
            ? result : throw new FormatException("The value could not be parsed.");

    public static bool TryParse(string value, out BigInteger result) =>
        TryParse(value, NumberStyles.Integer, null, out result);

    public static bool TryParse(string value, NumberStyles style, IFormatProvider provider, out BigInteger result) {
      result = 0;
      string text = value ?? "";
      if (style.HasFlag(NumberStyles.AllowLeadingWhite)) text = text.TrimStart();
      if (style.HasFlag(NumberStyles.AllowTrailingWhite)) text = text.TrimEnd();
      if (style.HasFlag(NumberStyles.AllowHexSpecifier)) return TryParseHexadecimal(text, ref result);
      bool isNegative = text.StartsWith("-");
      if (style.HasFlag(NumberStyles.AllowLeadingSign) && (isNegative || text.StartsWith("+"))) {
        text = text.Substring(1);
      }
      if (style.HasFlag(NumberStyles.AllowThousands)) {
        text = text.Replace(NumberFormatInfo.GetInstance(provider).NumberGroupSeparator, "");
      }
      int exponent = 0, at = style.HasFlag(NumberStyles.AllowExponent) ? text.IndexOfAny(new[] {'e', 'E'}) : -1;
      if (at >= 0 && !int.TryParse(text.Substring(at + 1), out exponent)) return false;
      if (at >= 0) text = text.Substring(0, at);
      if (style.HasFlag(NumberStyles.AllowDecimalPoint) && (at = text.IndexOf('.')) >= 0) {
        text = text.Remove(at, 1);
        exponent -= text.Length - at;
      }
      if (text == "" || text.Trim("0123456789".ToCharArray()) != "") return false;
      BigInteger digits = Of(Magnitude.OfDigits(text), isNegative), rest = 0;
      if (exponent < -text.Length) return digits.IsZero;
      digits = exponent < 0 ? DivRem(digits, Pow(10, -exponent), out rest) : digits * Pow(10, exponent);
      if (rest.IsZero) result = digits;
      return rest.IsZero;
    }

    static bool TryParseHexadecimal(string text, ref BigInteger result) {
      if (text == "" || !Array.TrueForAll(text.ToCharArray(), Uri.IsHexDigit)) return false;
      var words = new ulong[text.Length / 16 + 1];
      text = text.PadLeft(words.Length * 16, text[0] >= '8' ? 'f' : '0');
      for (int i = 0; i < words.Length; i++) {
        words[i] = Convert.ToUInt64(text.Substring(text.Length - 16 * (i + 1), 16), 16);
      }
      result = OfWords(words);
      return true;
    }

    string Hexadecimal(string byteFormat, int width) {
      byte[] bytes = ToByteArray();
      var text = new StringBuilder();
      for (int i = bytes.Length - 1; i >= 0; i--) text.Append(bytes[i].ToString(byteFormat));
      char filling = (_small < 0 ? 0xFF : 0).ToString(byteFormat)[0];
      if (text[0] == filling && text[1] >= '8' == _small < 0) text.Remove(0, 1);
      return text.ToString().PadLeft(Math.Max(width, 0), filling);
    }

    string Grouped(NumberFormatInfo info) {
      var text = new StringBuilder(ToString());
      int[] sizes = info.NumberGroupSizes;
      for (int i = 0, at = text.Length; sizes.Length > 0 && sizes[i] > 0 && (at -= sizes[i]) > 0;) {
        text.Insert(at, info.NumberGroupSeparator);
        i = Math.Min(i + 1, sizes.Length - 1);
      }
      return text.ToString();
    }

    string Scientific(char letter, int decimals, NumberFormatInfo info) {
      int dropped = ToString().Length - 1 - decimals;
      string digits = (dropped > 0 ? this + 5 * Pow(10, dropped - 1) : this).ToString();
      string fraction = digits.PadRight(decimals + 1, '0').Substring(1, decimals);
      return digits[0] + (decimals > 0 ? info.NumberDecimalSeparator : "") + fraction + letter + info.PositiveSign +
             (digits.Length - 1).ToString("D3");
    }
  }
}
