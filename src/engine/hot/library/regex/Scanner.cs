namespace System.Text.RegularExpressions {
  /// Reads the small pieces of patterns and replacements.
  class Scanner {
    public readonly string Text;
    public int At;

    public Scanner(string text) { Text = text; }

    public bool AtEnd => At == Text.Length;
    public char Next => AtEnd ? '\0' : Text[At];
    public bool SeesDigit => (uint)(Next - '0') < 10;

    public Exception Fault(string what) => new ArgumentException("parsing \"" + Text + "\" - " + what);

    public bool Take(char c) {
      if (AtEnd || Text[At] != c) return false;
      At++;
      return true;
    }

    public bool Take(string expected) {
      int start = At;
      foreach (char c in expected) {
        if (!Take(c)) return BackTo(start);
      }
      return true;
    }

    /// Always false.
    public bool BackTo(int place) {
      At = place;
      return false;
    }

    public string Word() {
      int start = At;
      while (CharSet.Word.Has(Next)) At++;
      return Text.Substring(start, At - start);
    }

    public int Number() {
      long value = 0;
      while (SeesDigit && value <= int.MaxValue) value = value * 10 + Text[At++] - '0';
      return value <= int.MaxValue ? (int)value : throw Fault("Numbers must be less than or equal to Int32.MaxValue.");
    }

    /// The character that stands after a backslash.
    public char Escaped() {
      if (AtEnd) throw Fault("Illegal \\ at end of pattern.");
      if ((uint)(Next - '0') < 8) return Octal();
      char c = Text[At++];
      int known = "abtnvfre".IndexOf(c);
      if (known >= 0) return "\a\b\t\n\v\f\r\x1B"[known];
      if (c == 'x' || c == 'u') return Hex(c == 'x' ? 2 : 4);
      if (c == 'c') {
        int control = char.ToUpper(AtEnd ? '\0' : Text[At++]) - '@';
        return (uint)control < 32 ? (char)control : throw Fault("Unrecognized control character.");
      }
      return CharSet.Word.Has(c) ? throw Fault("Unrecognized escape sequence \\" + c + ".") : c;
    }

    char Octal() {
      int value = 0;
      for (int i = 0; i < 3 && (uint)(Next - '0') < 8; i++) value = value * 8 + Text[At++] - '0';
      return (char)(value & 0xFF);
    }

    char Hex(int digits) {
      int value = 0;
      for (; digits > 0; digits--) {
        value = Uri.IsHexDigit(Next)
            ? value * 16 + Uri.FromHex(Text[At++]) : throw Fault("Insufficient hexadecimal digits.");
      }
      return (char)value;
    }
  }
}
