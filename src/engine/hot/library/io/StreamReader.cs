using System.Text;

namespace System.IO {
  public class StreamReader : TextReader {
    const int BufferSize = 4096;
    static readonly char[] _lineEnds = {'\n', '\r'};

    Stream _stream;
    Encoding _encoding;
    Decoder _decoder;  // null until the first bytes have told the encoding
    readonly bool _detectsEncoding, _leavesOpen;
    readonly byte[] _bytes = new byte[BufferSize];
    string _text = "";
    int _at;

    public StreamReader(string path) : this(path, true) {}
    public StreamReader(string path, bool detectEncodingFromByteOrderMarks)
        : this(path, Encoding.UTF8, detectEncodingFromByteOrderMarks) {}
    public StreamReader(string path, Encoding encoding) : this(path, encoding, true) {}
    public StreamReader(string path, Encoding encoding, bool detectEncodingFromByteOrderMarks)
        : this(File.OpenRead(path), encoding, detectEncodingFromByteOrderMarks) {}
    public StreamReader(Stream stream) : this(stream, true) {}
    public StreamReader(Stream stream, bool detectEncodingFromByteOrderMarks)
        : this(stream, Encoding.UTF8, detectEncodingFromByteOrderMarks) {}
    public StreamReader(Stream stream, Encoding encoding) : this(stream, encoding, true) {}
    public StreamReader(Stream stream, Encoding encoding, bool detectEncodingFromByteOrderMarks)
        : this(stream, encoding, detectEncodingFromByteOrderMarks, BufferSize) {}
    public StreamReader(Stream stream, Encoding encoding, bool detectEncodingFromByteOrderMarks, int bufferSize)
        : this(stream, encoding, detectEncodingFromByteOrderMarks, bufferSize, false) {}
    public StreamReader(Stream stream, Encoding encoding, bool detectEncodingFromByteOrderMarks, int bufferSize,
                        bool leaveOpen) {
      _stream = Stream.Readable(stream);
      _encoding = Argument.NotNull(encoding, nameof(encoding));
      _detectsEncoding = detectEncodingFromByteOrderMarks;
      _leavesOpen = leaveOpen;
    }

    public virtual Stream BaseStream => _stream;
    public virtual Encoding CurrentEncoding => _encoding;
    public bool EndOfStream => !HasMore;
    bool HasMore => _at < _text.Length || Refill();

    public override int Peek() => HasMore ? _text[_at] : -1;
    public override int Read() => HasMore ? _text[_at++] : -1;

    public override string ReadLine() {
      if (!HasMore) return null;
      StringBuilder begun = null;
      int end;
      while ((end = _text.IndexOfAny(_lineEnds, _at)) < 0) {
        begun = (begun ?? new StringBuilder()).Append(_text, _at, _text.Length - _at);
        if (!Refill()) return begun.ToString();
      }
      string line = _text.Substring(_at, end - _at);
      _at = end + 1;
      if (_text[end] == '\r' && HasMore && _text[_at] == '\n') _at++;
      return begun == null ? line : begun.Append(line).ToString();
    }

    public override string ReadToEnd() {
      var rest = new StringBuilder();
      for (; HasMore; _at = _text.Length) rest.Append(_text, _at, _text.Length - _at);
      return rest.ToString();
    }

    public void DiscardBufferedData() {
      _at = _text.Length;
      _decoder?.Reset();
    }

    protected override void Dispose(bool disposing) {
      if (!_leavesOpen) _stream?.Close();
      _stream = null;
      DiscardBufferedData();
    }

    bool Refill() {
      if (_stream == null) throw new ObjectDisposedException(null, "Cannot read from a closed TextReader.");
      int count;
      do {
        count = _stream.Read(_bytes, 0, BufferSize);
        int start = _decoder == null ? Begin(ref count) : 0;
        _text = _decoder.Take(_bytes, start, count - start, count == 0);
        _at = 0;
      } while (_text == "" && count > 0);
      return _text != "";
    }

    /// Settles the encoding, and gives the length of its mark. It reads on where a mark may be incomplete.
    int Begin(ref int count) {
      for (int more = count; more > 0 && count < 4 && (_bytes[0] >= 0xEF || _bytes[0] == 0); count += more) {
        more = _stream.Read(_bytes, count, BufferSize - count);
      }
      Encoding[] marked = {Encoding.UTF8, Encoding.UTF32, Encoding.Unicode, Encoding.BigEndianUnicode};
      int length = 0;
      foreach (Encoding encoding in _detectsEncoding ? marked : new[] {_encoding}) {
        byte[] mark = encoding.GetPreamble();
        int same = 0;
        while (same < mark.Length && same < count && mark[same] == _bytes[same]) same++;
        if (same < mark.Length) continue;
        if (encoding.CodePage != _encoding.CodePage) _encoding = encoding;
        length = same;
        break;
      }
      _decoder = _encoding.GetDecoder();
      return length;
    }
  }
}
