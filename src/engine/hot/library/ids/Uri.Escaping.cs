using System.Collections.Generic;
using System.Text;

namespace System {
  public partial class Uri {
    const string Unreserved = "-._~", Reserved = ":/?#[]@!$&'()*+,;=";

    public static bool IsHexDigit(char character) => (uint)(character - '0') < 10 || (uint)((character | 32) - 'a') < 6;
    public static int FromHex(char digit) => !IsHexDigit(digit) ? throw new ArgumentException(nameof(digit)) :
        digit <= '9' ? digit - '0' : (digit | 32) - 'a' + 10;

    public static string EscapeDataString(string stringToEscape) => Escape(stringToEscape, Unreserved);
    public static string EscapeUriString(string stringToEscape) => Escape(stringToEscape, Unreserved + Reserved);
    public static string UnescapeDataString(string stringToUnescape) =>
        Unescape(Argument.NotNull(stringToUnescape, nameof(stringToUnescape)), "");

    internal static string Escape(string stringToEscape, string spared) {
      var text = new StringBuilder();
      foreach (char unit in Encoding.UTF8.GetBytes(Argument.NotNull(stringToEscape, nameof(stringToEscape)))) {
        if (unit < 128 && char.IsLetterOrDigit(unit) || spared.IndexOf(unit) >= 0) text.Append(unit);
        else text.Append('%').Append(((int)unit).ToString("X2"));
      }
      return text.ToString();
    }

    /// The escapes of `kept` stay, and so do those that are not UTF-8.
    static string Unescape(string text, string kept) {
      var result = new StringBuilder();
      var bytes = new List<byte>();
      for (int at = 0; at < text.Length; bytes.Clear()) {
        int start = at, first = EscapedAt(text, at);
        for (int due = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : first >= 0xC0 ? 2 : 1;
             due > 0 && EscapedAt(text, at) >= 0; due--, at += 3) {
          bytes.Add((byte)EscapedAt(text, at));
        }
        string character = first < 0 ? "" : Encoding.UTF8.GetString(bytes.ToArray());
        if (first >= 0 && character[0] != '\uFFFD' && kept.IndexOf(character[0]) < 0) result.Append(character);
        else result.Append(text[(at = start + 1) - 1]);
      }
      return result.ToString();
    }

    static int EscapedAt(string text, int at) =>
        at + 2 < text.Length && text[at] == '%' && IsHexDigit(text[at + 1]) && IsHexDigit(text[at + 2])
            ? FromHex(text[at + 1]) << 4 | FromHex(text[at + 2]) : -1;
  }
}
