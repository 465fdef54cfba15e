using System.Text;

namespace System {
  [Flags]
  public enum Base64FormattingOptions { None, InsertLineBreaks }

  public static partial class Convert {
    const string Base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

    public static string ToBase64String(byte[] inArray) => ToBase64String(inArray, Base64FormattingOptions.None);
    public static string ToBase64String(byte[] inArray, Base64FormattingOptions options) =>
        ToBase64String(inArray, 0, Argument.NotNull(inArray, nameof(inArray)).Length, options);
    public static string ToBase64String(byte[] inArray, int offset, int length) =>
        ToBase64String(inArray, offset, length, Base64FormattingOptions.None);

    public static string ToBase64String(byte[] inArray, int offset, int length, Base64FormattingOptions options) {
      int room = Argument.NotNull(inArray, nameof(inArray)).Length - Argument.NotNegative(length, nameof(length));
      if (offset < 0 || offset > room) throw new ArgumentOutOfRangeException(nameof(offset));
      var text = new StringBuilder(length / 3 * 4 + 4);
      for (int done = 0; done < length; done += 3) {
        if (options != Base64FormattingOptions.None && done > 0 && done % 57 == 0) text.Append("\r\n");
        int count = Math.Min(length - done, 3), group = 0;
        for (int i = 0; i < count; i++) group |= inArray[offset + done + i] << (16 - 8 * i);
        for (int i = 0; i < 4; i++) text.Append(i <= count ? Base64Digits[(group >> (18 - 6 * i)) & 63] : '=');
      }
      return text.ToString();
    }

    public static string ToBase64String(ReadOnlySpan<byte> bytes, Base64FormattingOptions options) =>
        ToBase64String(bytes.Items, bytes._start, bytes.Length, options);

    public static int ToBase64CharArray(byte[] inArray, int offsetIn, int length, char[] outArray, int offsetOut) {
      string text = ToBase64String(inArray, offsetIn, length);
      text.CopyTo(0, outArray, offsetOut, text.Length);
      return text.Length;
    }

    public static byte[] FromBase64CharArray(char[] inArray, int offset, int length) =>
        FromBase64String(string.Construct(inArray, offset, length));

    public static byte[] FromBase64String(string s) {
      string padded = string.Concat(Argument.NotNull(s, nameof(s)).Split(' ', '\t', '\r', '\n'));
      string digits = padded.TrimEnd('=');
      if (padded.Length % 4 != 0) throw new FormatException("Invalid length for a Base-64 char array or string.");
      if (padded.Length - digits.Length > 2) throw NotBase64();
      var bytes = new byte[digits.Length * 3L / 4];
      int count = 0, group = 0, bits = 0;
      foreach (char digit in digits) {
        int value = Base64Digits.IndexOf(digit);
        group = group << 6 | (value >= 0 ? value : throw NotBase64());
        bits += 6;
        if (bits < 8) continue;
        bits -= 8;
        bytes[count++] = (byte)(group >> bits);
      }
      return bytes;
    }

    static Exception NotBase64() => new FormatException(
        "The input is not a valid Base-64 string as it contains a non-base 64 character, more than two padding " +
        "characters, or an illegal character among the padding characters. ");
  }
}
