using System.Security.Cryptography;

namespace System {
  public struct Guid : IFormattable, IComparable, IComparable<Guid>, IEquatable<Guid> {
    /// Where each byte of the text lies in an array: the first three groups have their lowest byte first.
    static readonly byte[] _places = {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15};
    public static readonly Guid Empty;

    readonly ulong _high, _low;  // as they are written

    Guid(ulong high, ulong low) {
      _high = high;
      _low = low;
    }

    public Guid(string g) { this = Parse(g); }
    public Guid(int a, short b, short c, byte d, byte e, byte f, byte g, byte h, byte i, byte j, byte k)
        : this(a, b, c, new[] {d, e, f, g, h, i, j, k}) {}
    public Guid(uint a, ushort b, ushort c, byte d, byte e, byte f, byte g, byte h, byte i, byte j, byte k)
        : this((int)a, (short)b, (short)c, d, e, f, g, h, i, j, k) {}
    public Guid(int a, short b, short c, byte[] d) : this((ulong)a << 32 | (uint)b << 16 | (ushort)c, 0) {
      foreach (byte part in Exactly(8, d, nameof(d))) _low = _low << 8 | part;
    }

    public Guid(byte[] b) : this() {
      Exactly(16, b, nameof(b));
      for (int i = 0; i < 8; i++) {
        _high = _high << 8 | b[_places[i]];
        _low = _low << 8 | b[i + 8];
      }
    }

    public static Guid NewGuid() {
      var bytes = new byte[16];
      RandomNumberGenerator.FillRandomly(bytes);
      bytes[7] = (byte)(bytes[7] & 0x0F | 0x40);
      bytes[8] = (byte)(bytes[8] & 0x3F | 0x80);
      return new Guid(bytes);
    }

    public byte[] ToByteArray() {
      var bytes = new byte[16];
      for (int i = 0; i < 16; i++) bytes[_places[i]] = (byte)((i < 8 ? _high : _low) >> 56 - i % 8 * 8);
      return bytes;
    }

    public static Guid Parse(string input) =>
        TryParse(Argument.NotNull(input, nameof(input)), out Guid result) ? result : throw Malformed();
    public static Guid ParseExact(string input, string format) =>
        TryParseExact(Argument.NotNull(input, nameof(input)), format, out Guid result) ? result : throw Malformed();

    public static bool TryParse(string input, out Guid result) =>
        TryParseExact(input, "D", out result) || TryParseExact(input, "N", out result) ||
        TryParseExact(input, "B", out result) || TryParseExact(input, "P", out result) ||
        TryParseExact(input, "X", out result);

    public static bool TryParseExact(string input, string format, out Guid result) {
      result = Empty;
      string text = input?.Trim().ToLower(), picture = PictureOf(format);
      if (picture == null || text?.Length != picture.Length) return false;
      ulong high = 0, low = 0;
      for (int i = 0; i < text.Length; i++) {
        if (picture[i] == '#' ? !Uri.IsHexDigit(text[i]) : text[i] != picture[i]) return false;
        if (picture[i] != '#') continue;
        high = high << 4 | low >> 60;
        low = low << 4 | (uint)Uri.FromHex(text[i]);
      }
      result = new Guid(high, low);
      return true;
    }

    public override string ToString() => ToString("D");
    public string ToString(string format, IFormatProvider provider) => ToString(format);
    public string ToString(string format) {
      char[] text = PictureOf(string.IsNullOrEmpty(format) ? "D" : format)?.ToCharArray() ??
                    throw new FormatException("Format String can be only \"D\", \"N\", \"P\", \"B\" or \"X\".");
      string digits = _high.ToString("x16") + _low.ToString("x16");
      for (int i = 0, next = 0; i < text.Length; i++) {
        if (text[i] == '#') text[i] = digits[next++];
      }
      return string.Construct(text);
    }

    public bool Equals(Guid g) => _high == g._high && _low == g._low;
    public override bool Equals(object o) => o is Guid && Equals((Guid)o);
    public override int GetHashCode() => (_high * 31 ^ _low).GetHashCode();
    public int CompareTo(Guid value) =>
        _high != value._high ? _high.CompareTo(value._high) : _low.CompareTo(value._low);
    public int CompareTo(object value) => value == null ? 1 :
        value is Guid ? CompareTo((Guid)value) : throw new ArgumentException("Object must be of type GUID.");
    public static bool operator ==(Guid a, Guid b) => a.Equals(b);
    public static bool operator !=(Guid a, Guid b) => !a.Equals(b);

    static string PictureOf(string format) {
      const string Dashed = "########-####-####-####-############";
      switch (format?.ToUpper()) {
        case "N": return "################################";
        case "D": return Dashed;
        case "B": return "{" + Dashed + "}";
        case "P": return "(" + Dashed + ")";
        case "X": return "{0x########,0x####,0x####,{0x##,0x##,0x##,0x##,0x##,0x##,0x##,0x##}}";
        default: return null;
      }
    }

    static byte[] Exactly(int length, byte[] bytes, string name) => Argument.NotNull(bytes, name).Length == length
        ? bytes : throw new ArgumentException($"Byte array for GUID must be exactly {length} bytes long.", name);
    static Exception Malformed() =>
        new FormatException("Guid should contain 32 digits with 4 dashes (xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx).");
  }
}
