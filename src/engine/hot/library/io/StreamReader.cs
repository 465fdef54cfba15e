using System.Text;
using System.Threading.Tasks;

namespace System.IO {
  public class StreamReader : TextReader {
    const int BufferSize = 4096;
    static readonly char[] _lineEnds = {'\n', '\r'};

    Stream _stream;
    Encoding _encoding;
    Decoder _decoder;  // null until the first bytes have told the encoding
    readonly bool _detectsEncoding, _leavesOpen;
    readonly byte[] _bytes = new byte[BufferSize];
    int _held;  // the count of bytes at the begin that may be a part of a mark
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
    bool HasText => _at < _text.Length;
    bool HasMore => HasText || Refill();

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

    public override async Task<string> ReadLineAsync() {
      if (!HasText && !await RefillAsync().ConfigureAwait(false)) return null;
      var line = new StringBuilder();
      int end;
      while ((end = _text.IndexOfAny(_lineEnds, _at)) < 0) {
        line.Append(_text, _at, _text.Length - _at);
        if (!await RefillAsync().ConfigureAwait(false)) return line.ToString();
      }
      line.Append(_text, _at, end - _at);
      _at = end + 1;
      if (_text[end] == '\r' && (HasText || await RefillAsync().ConfigureAwait(false)) && _text[_at] == '\n') _at++;
      return line.ToString();
    }

    public override async Task<string> ReadToEndAsync() {
      var rest = new StringBuilder();
      for (; HasText || await RefillAsync().ConfigureAwait(false); _at = _text.Length)
        rest.Append(_text, _at, _text.Length - _at);
      return rest.ToString();
    }

    public override async Task<int> ReadAsync(char[] buffer, int index, int count) {
      Argument.Part(buffer, index, count);
      if (count > 0 && !HasText && !await RefillAsync().ConfigureAwait(false)) return 0;
      return Read(buffer, index, Math.Min(count, _text.Length - _at));
    }

    public override async Task<int> ReadBlockAsync(char[] buffer, int index, int count) {
      int done = 0;
      for (int more = 1; done < count && more > 0; done += more)
        more = await ReadAsync(buffer, index + done, count - done).ConfigureAwait(false);
      return done;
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

    Stream Open => _stream ?? throw new ObjectDisposedException(null, "Cannot read from a closed TextReader.");

    bool Refill() {
      while (Take(Open.Read(_bytes, _held, BufferSize - _held))) {}
      return HasText;
    }

    async Task<bool> RefillAsync() {
      while (Take(await Open.ReadAsync(_bytes, _held, BufferSize - _held).ConfigureAwait(false))) {}
      return HasText;
    }

    /// Makes text of what the stream has given; nothing means that it has ended. Tells whether more is needed.
    bool Take(int more) {
      int count = _held + more, start = 0;
      bool mayBeMark = _decoder == null && count < 4 && (_bytes[0] >= 0xEF || _bytes[0] == 0);
      _held = more > 0 && mayBeMark ? count : 0;
      if (_held > 0) return true;
      if (_decoder == null) start = Begin(count);
      _text = _decoder.Take(_bytes, start, count - start, more == 0);
      _at = 0;
      return _text == "" && more > 0;
    }

    /// Settles the encoding, and gives the length of its mark.
    int Begin(int count) {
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
