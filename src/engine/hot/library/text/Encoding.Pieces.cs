namespace System.Text {
  public abstract partial class Encoding {
    public virtual Encoder GetEncoder() => new Encoder(this);
    public virtual Decoder GetDecoder() => new Decoder(this);

    /// How many of the last of these bytes begin a character without finishing it.
    internal int Unfinished(byte[] bytes, int count) {
      if (IsSingleByte || _form == Form.Guests) return 0;
      if (_form == Form.Utf8) {
        for (int back = 1; back <= 3 && back <= count; back++) {
          int lead = bytes[count - back];
          if ((lead & 0xC0) != 0x80) {
            return back < (lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC0 ? 2 : 1) ? back : 0;
          }
        }
        return 0;
      }
      if (_form >= Form.Utf32) return count % 4;
      int odd = count % 2;
      return count >= 2 && (bytes[count - odd - (_form == Form.Utf16 ? 1 : 2)] & 0xFC) == 0xD8 ? odd + 2 : odd;
    }
  }

  /// Encodes a text that comes in pieces, which may end between the halves of a pair.
  public class Encoder {
    readonly Encoding _encoding;
    string _kept = "";

    internal Encoder(Encoding encoding) { _encoding = encoding; }

    public virtual void Reset() => _kept = "";
    public virtual int GetByteCount(char[] chars, int index, int count, bool flush) =>
        ((Encoder)MemberwiseClone()).Take(chars, index, count, flush).Length;
    public virtual int GetBytes(char[] chars, int charIndex, int charCount, byte[] bytes, int byteIndex, bool flush) =>
        Encoding.Fill(bytes, byteIndex, Take(chars, charIndex, charCount, flush));

    internal byte[] Take(char[] chars, int index, int count, bool flush) {
      string text = _kept + string.Construct(chars, index, count);
      int whole = !flush && text != "" && char.IsHighSurrogate(text[text.Length - 1]) ? text.Length - 1 : text.Length;
      _kept = text.Substring(whole);
      return _encoding.GetBytes(text, 0, whole);
    }
  }

  /// Decodes bytes that come in pieces, which may end inside a character.
  public class Decoder {
    readonly Encoding _encoding;
    byte[] _kept = Array.Empty<byte>();

    internal Decoder(Encoding encoding) { _encoding = encoding; }

    public virtual void Reset() => _kept = Array.Empty<byte>();
    public virtual int GetCharCount(byte[] bytes, int index, int count) => GetCharCount(bytes, index, count, false);
    public virtual int GetCharCount(byte[] bytes, int index, int count, bool flush) =>
        ((Decoder)MemberwiseClone()).Take(bytes, index, count, flush).Length;
    public virtual int GetChars(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex) =>
        GetChars(bytes, byteIndex, byteCount, chars, charIndex, false);
    public virtual int GetChars(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex, bool flush) =>
        Encoding.Fill(chars, charIndex, Take(bytes, byteIndex, byteCount, flush).ToCharArray());

    /// Decodes all of the bytes, or some when there is too little room.
    public virtual void Convert(byte[] bytes, int byteIndex, int byteCount, char[] chars, int charIndex, int charCount,
                                bool flush, out int bytesUsed, out int charsUsed, out bool completed) {
      bytesUsed = byteCount;
      while (GetCharCount(bytes, byteIndex, bytesUsed, flush && bytesUsed == byteCount) > charCount) bytesUsed /= 2;
      if (bytesUsed == 0 && byteCount > 0) throw new ArgumentException("The output char buffer is too small.");
      completed = bytesUsed == byteCount;
      charsUsed = GetChars(bytes, byteIndex, bytesUsed, chars, charIndex, flush && completed);
    }

    internal string Take(byte[] bytes, int index, int count, bool flush) {
      Argument.Part(bytes, index, count);
      var all = new byte[_kept.Length + count];
      _kept.CopyTo(all, 0);
      Buffer.BlockCopy(bytes, index, all, _kept.Length, count);
      _kept = new byte[flush ? 0 : _encoding.Unfinished(all, all.Length)];
      Buffer.BlockCopy(all, all.Length - _kept.Length, _kept, 0, _kept.Length);
      return _encoding.GetString(all, 0, all.Length - _kept.Length);
    }
  }
}
