using System.Text;

namespace System {
  public partial struct TimeSpan : IFormattable {
    /// What `Parse` reads, after a sign.
    const string Forms = @"%d|h\:m|h\:m\:s|h\:m\:s\.FFFFFFF|d\.h\:m|d\.h\:m\:s|d\.h\:m\:s\.FFFFFFF|d\:h\:m\:s|" +
                         @"d\:h\:m\:s\.FFFFFFF";

    public override string ToString() => ToString(null);
    public string ToString(string format, IFormatProvider formatProvider) => ToString(format);

    public string ToString(string format) {
      if (format != null && format.Length > 1) return Fill(format);
      bool hasDays = Days != 0, hasFraction = _ticks % TicksPerSecond != 0;
      string pattern =
          format == "G"   ? @"d\:hh\:mm\:ss\.fffffff"
          : format == "g" ? (hasDays ? @"d\:" : "") + @"h\:mm\:ss" + (hasFraction ? @"\.FFFFFFF" : "")
          : IsConstant(format) ? (hasDays ? @"d\." : "") + @"hh\:mm\:ss" + (hasFraction ? @"\.fffffff" : "")
                               : throw Malformed();
      return (_ticks < 0 ? "-" : "") + Fill(pattern);
    }

    static bool IsConstant(string format) => string.IsNullOrEmpty(format) || "ctT".Contains(format);

    string Fill(string pattern) {
      var text = new StringBuilder();
      long ticks = _ticks;
      Walk(pattern, literal => text.Append(literal), (letter, count) => {
        long value = Math.Abs(ticks / UnitOf(letter) % LimitOf(letter));
        if (UnitOf(letter) > 1) text.Append(value.ToString().PadLeft(count, '0'));
        else text.Append(value.ToString("D7").Substring(0, count).TrimEnd(letter == 'F' ? '0' : ' '));
      });
      return text.ToString();
    }

    static long UnitOf(char letter) =>
        letter == 'd' ? TicksPerDay : letter == 'h' ? TicksPerHour : letter == 'm' ? TicksPerMinute
        : letter == 's' ? TicksPerSecond : 1;
    static long LimitOf(char letter) =>
        letter == 'd' ? MostTicks / TicksPerDay + 1 : letter == 'h' ? 24 : UnitOf(letter) > 1 ? 60 : TicksPerSecond;
    static int MostDigitsOf(char letter) => letter == 'd' ? 8 : UnitOf(letter) > 1 ? 2 : 7;

    /// Goes through a pattern: its quoted or escaped characters, and its runs of one letter.
    static void Walk(string pattern, Action<char> literal, Action<char, int> field) {
      for (int i = 0; i < pattern.Length;) {
        char c = pattern[i++];
        if (c == '\'' || c == '"') {
          int end = pattern.IndexOf(c, i);
          if (end < 0) throw Malformed();
          for (; i < end; i++) literal(pattern[i]);
          i++;
        } else if (c == '\\' && i < pattern.Length) {
          literal(pattern[i++]);
        } else if (c != '%') {
          int count = 1;
          for (; i < pattern.Length && pattern[i] == c; i++) count++;
          if ("dhmsfF".IndexOf(c) < 0 || count > MostDigitsOf(c)) throw Malformed();
          field(c, count);
        }
      }
    }

    public static TimeSpan Parse(string s) => ParseExact(s, "c", null);
    public static TimeSpan Parse(string input, IFormatProvider formatProvider) => Parse(input);
    public static bool TryParse(string s, out TimeSpan result) => TryParseExact(s, "c", null, out result);
    public static bool TryParse(string input, IFormatProvider formatProvider, out TimeSpan result) =>
        TryParse(input, out result);

    public static TimeSpan ParseExact(string input, string format, IFormatProvider formatProvider) {
      if (!Read(Argument.NotNull(input, nameof(input)), Argument.NotNull(format, nameof(format)), out long? ticks))
        throw new FormatException("String was not recognized as a valid TimeSpan.");
      return new TimeSpan(ticks ?? throw new OverflowException(
          "The TimeSpan could not be parsed because at least one of the numeric components is out of range."));
    }

    public static bool TryParseExact(string input, string format, IFormatProvider formatProvider, out TimeSpan result) {
      long? ticks = null;
      bool isRead = input != null && format != null && Read(input, format, out ticks) && ticks != null;
      result = new TimeSpan(isRead ? ticks.Value : 0);
      return isRead;
    }

    /// Whether the text has that form. `ticks` is null when a number in it is too large.
    static bool Read(string text, string format, out long? ticks) {
      if (format.Length > 1) return Match(text, format, 1, out ticks);
      text = text.Trim();
      bool isNegative = text.StartsWith("-");
      foreach (string form in Forms.Split('|')) {
        if (Match(text.Substring(isNegative ? 1 : 0), form, isNegative ? -1 : 1, out ticks)) return true;
      }
      ticks = null;
      return false;
    }

    static bool Match(string text, string pattern, int sign, out long? ticks) {
      int at = 0;
      bool matches = true;
      long? sum = 0;
      Walk(pattern, literal => matches &= at < text.Length && text[at++] == literal, (letter, count) => {
        int most = UnitOf(letter) > 1 ? MostDigitsOf(letter) : count, digits = 0;
        long value = 0;
        for (; digits < most && at < text.Length && (uint)(text[at] - '0') < 10; digits++)
          value = value * 10 + (text[at++] - '0');
        matches &= digits >= (letter == 'F' ? 0 : count);
        for (; UnitOf(letter) == 1 && digits < 7; digits++) value *= 10;
        long? next = sum + sign * value * UnitOf(letter);
        sum = value < LimitOf(letter) && (sign < 0 ? next <= 0 : next >= 0) ? next : null;
      });
      ticks = sum;
      return matches && at == text.Length;
    }

    static Exception Malformed() => new FormatException("Input string was not in a correct format.");
  }
}
