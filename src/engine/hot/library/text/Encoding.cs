namespace System.Text {
  /// What can't be written becomes U+FFFD, or "?" where that can't be either; so does what can't be read.
  public abstract partial class Encoding {
    /// By their code pages. Zero stands for a guest's own.
    internal enum Form {
      Guests, Utf16 = 1200, Utf16Big, Utf32 = 12000, Utf32Big, Ascii = 20127, Latin1 = 28591, Utf8 = 65001,
    }

    readonly Form _form;
    readonly int _codePage;
    readonly bool _hasPreamble, _isStrict;

    /// For the class of a guest, which overrides the methods that count and convert arrays. All other methods call these.
    protected Encoding() : this(0) {}
    protected Encoding(int codePage) { _codePage = codePage; }

    internal Encoding(Form form, bool hasPreamble = false, bool isStrict = false) {
      _form = form;
      _codePage = (int)form;
      _hasPreamble = hasPreamble;
      _isStrict = isStrict;
    }

    public static Encoding Default { get; } = new UTF8Encoding();
    public static Encoding UTF8 { get; } = new UTF8Encoding(true);
    public static Encoding ASCII { get; } = new ASCIIEncoding();
    public static Encoding Unicode { get; } = new UnicodeEncoding();
    public static Encoding BigEndianUnicode { get; } = new UnicodeEncoding(true, true);
    public static Encoding UTF32 { get; } = new UTF32Encoding();
    static readonly Encoding[] _all =
        {UTF8, ASCII, Unicode, BigEndianUnicode, UTF32, new UTF32Encoding(true, true), new Latin1Encoding()};

    // Null where it is strict and meets something invalid.
    static extern byte[] Encode(Form form, bool isStrict, object units, int start, int count);
    static extern string Decode(Form form, bool isStrict, byte[] bytes, int start, int count);

    public static Encoding GetEncoding(int codepage) {
      foreach (Encoding encoding in _all) {
        if (encoding.CodePage == codepage) return encoding;
      }
      if (codepage == 0) return Default;
      throw new NotSupportedException("No data is available for encoding " + codepage + ".");
    }

    public static Encoding GetEncoding(string name) {
      switch (Argument.NotNull(name, nameof(name)).ToLower()) {
        case "utf-8": return UTF8;
        case "ascii": case "us-ascii": return ASCII;
        case "utf-16": case "utf-16le": case "unicode": return Unicode;
        case "utf-16be": return BigEndianUnicode;
        case "utf-32": case "utf-32le": return UTF32;
        case "utf-32be": return GetEncoding((int)Form.Utf32Big);
        case "iso-8859-1": case "latin1": return GetEncoding((int)Form.Latin1);
        default: throw new ArgumentException("'" + name + "' is not a supported encoding name.", nameof(name));
      }
    }

    public static byte[] Convert(Encoding srcEncoding, Encoding dstEncoding, byte[] bytes) =>
        dstEncoding.GetBytes(srcEncoding.GetString(bytes));

    public virtual int CodePage => _codePage;
    public virtual bool IsSingleByte => _form == Form.Ascii || _form == Form.Latin1;
    public virtual string WebName =>
        _form == Form.Utf8 ? "utf-8" : _form == Form.Ascii ? "us-ascii" : _form == Form.Latin1 ? "iso-8859-1" :
        (_form < Form.Utf32 ? "utf-16" : "utf-32") + (CodePage % 2 == 1 ? "BE" : "");
    public virtual string BodyName => WebName;
    public virtual string HeaderName => WebName;
    public virtual string EncodingName =>
        _form == Form.Utf8 ? "Unicode (UTF-8)" : _form == Form.Ascii ? "US-ASCII" :
        _form == Form.Latin1 ? "Western European (ISO)" : _form == Form.Utf16 ? "Unicode" :
        _form == Form.Utf16Big ? "Unicode (Big-Endian)" :
        _form == Form.Utf32 ? "Unicode (UTF-32)" : "Unicode (UTF-32 Big-Endian)";

    public virtual byte[] GetPreamble() => GetBytes(_hasPreamble ? "\uFEFF" : "");
    public virtual int GetMaxByteCount(int charCount) =>
        checked((charCount + 1) * (IsSingleByte ? 1 : _form == Form.Utf8 ? 3 : _form < Form.Utf32 ? 2 : 4));
    public virtual int GetMaxCharCount(int byteCount) => checked(byteCount + 1);

    public virtual byte[] GetBytes(string s) => Bytes(s, 0, Argument.NotNull(s, nameof(s)).Length);
    public virtual byte[] GetBytes(char[] chars) => Bytes(chars, 0, Argument.NotNull(chars, nameof(chars)).Length);
    public virtual byte[] GetBytes(char[] chars, int index, int count) => Bytes(chars, index, count);
    public byte[] GetBytes(string s, int index, int count) => Bytes(s, index, count);
    public virtual int GetBytes(string s, int charIndex, int charCount, byte[] bytes, int byteIndex) =>
        Fill(bytes, byteIndex, Bytes(s, charIndex, charCount));
    public virtual int GetBytes(char[] chars, int charIndex, int charCount, byte[] bytes, int byteIndex) =>
        Fill(bytes, byteIndex, Bytes(chars, charIndex, charCount));

    public virtual int GetBytes(ReadOnlySpan<char> chars, Span<byte> bytes) {
      Span<byte> encoded = GetBytes(chars.ToString());
      encoded.CopyTo(bytes);
      return encoded.Length;
    }

    public virtual int GetByteCount(string s) => GetBytes(s).Length;
    public int GetByteCount(string s, int index, int count) => Bytes(s, index, count).Length;
    public virtual int GetByteCount(char[] chars) => GetBytes(chars).Length;
    public virtual int GetByteCount(char[] chars, int index, int count) => Bytes(chars, index, count).Length;

    public virtual string GetString(byte[] bytes) => GetString(bytes, 0, Argument.NotNull(bytes, nameof(bytes)).Length);
    public virtual string GetString(byte[] bytes, int index, int count) {
      Argument.NotNull(bytes, nameof(bytes));
      if (_form == Form.Guests) {
        var chars = new char[GetCharCount(bytes, index, count)];
        return new string(chars, 0, GetChars(bytes, index, count, chars, 0));
      }
      return Decode(_form, _isStrict, bytes, index, count) ??
             throw new DecoderFallbackException("Unable to translate bytes from specified code page to Unicode.");
    }

    public string GetString(ReadOnlySpan<byte> bytes) => GetString(bytes.Items, bytes._start, bytes.Length);
    public virtual char[] GetChars(byte[] bytes) => GetString(bytes).ToCharArray();
    public virtual char[] GetChars(byte[] bytes, int index, int count) => GetString(bytes, index, count).ToCharArray();
    public virtual int GetChars(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex) =>
        Fill(chars, charIndex, GetChars(bytes, byteIndex, byteCount));
    public virtual int GetCharCount(byte[] bytes) => GetString(bytes).Length;
    public virtual int GetCharCount(byte[] bytes, int index, int count) => GetString(bytes, index, count).Length;

    public override bool Equals(object value) => value == this || value is Encoding other && _form != Form.Guests &&
        _form == other._form && _hasPreamble == other._hasPreamble && _isStrict == other._isStrict;
    public override int GetHashCode() => CodePage;

    byte[] Bytes(object chars, int start, int count) {
      Argument.NotNull(chars, nameof(chars));
      if (_form == Form.Guests) {
        char[] units = chars as char[] ?? ((string)chars).ToCharArray();
        var bytes = new byte[GetByteCount(units, start, count)];
        GetBytes(units, start, count, bytes, 0);
        return bytes;
      }
      return Encode(_form, _isStrict, chars, start, count) ??
             throw new EncoderFallbackException("Unable to translate Unicode character to specified code page.");
    }

    internal static int Fill<T>(T[] buffer, int index, T[] items) {
      if (Argument.NotNull(buffer, nameof(buffer)).Length - Argument.NotNegative(index, nameof(index)) < items.Length) {
        throw new ArgumentException("The output buffer is too small.");
      }
      for (int i = 0; i < items.Length; i++) buffer[index + i] = items[i];
      return items.Length;
    }

    sealed class Latin1Encoding : Encoding {
      public Latin1Encoding() : base(Form.Latin1) {}
    }
  }

  public class ASCIIEncoding : Encoding {
    public ASCIIEncoding() : base(Form.Ascii) {}
  }

  public class UTF8Encoding : Encoding {
    public UTF8Encoding() : this(false) {}
    public UTF8Encoding(bool encoderShouldEmitUTF8Identifier) : this(encoderShouldEmitUTF8Identifier, false) {}
    public UTF8Encoding(bool encoderShouldEmitUTF8Identifier, bool throwOnInvalidBytes)
        : base(Form.Utf8, encoderShouldEmitUTF8Identifier, throwOnInvalidBytes) {}
  }

  public class UnicodeEncoding : Encoding {
    public UnicodeEncoding() : this(false, true) {}
    public UnicodeEncoding(bool bigEndian, bool byteOrderMark) : this(bigEndian, byteOrderMark, false) {}
    public UnicodeEncoding(bool bigEndian, bool byteOrderMark, bool throwOnInvalidBytes)
        : base(bigEndian ? Form.Utf16Big : Form.Utf16, byteOrderMark, throwOnInvalidBytes) {}
  }

  public sealed class UTF32Encoding : Encoding {
    public UTF32Encoding() : this(false, true) {}
    public UTF32Encoding(bool bigEndian, bool byteOrderMark) : this(bigEndian, byteOrderMark, false) {}
    public UTF32Encoding(bool bigEndian, bool byteOrderMark, bool throwOnInvalidCharacters)
        : base(bigEndian ? Form.Utf32Big : Form.Utf32, byteOrderMark, throwOnInvalidCharacters) {}
  }

  public sealed class DecoderFallbackException : ArgumentException {
    public DecoderFallbackException(string message) : base(message) {}
  }

  public sealed class EncoderFallbackException : ArgumentException {
    public EncoderFallbackException(string message) : base(message) {}
  }
}
