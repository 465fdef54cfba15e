using System.Text;
using System.Threading.Tasks;

namespace System.IO {
  public class StreamWriter : TextWriter {
    const int BufferSize = 2048;

    Stream _stream;
    readonly Encoder _encoder;
    readonly bool _leavesOpen;
    readonly char[] _chars = new char[BufferSize];
    int _count;
    bool _flushesAlways, _owesPreamble;
    MemoryStream _later;  // takes the bytes while an asynchronous member writes

    public StreamWriter(string path) : this(path, false) {}
    public StreamWriter(string path, bool append) : this(path, append, Encoding.Default) {}
    public StreamWriter(string path, bool append, Encoding encoding, int bufferSize) : this(path, append, encoding) {}
    public StreamWriter(string path, bool append, Encoding encoding)
        : this(new FileStream(path, append ? FileMode.Append : FileMode.Create, FileAccess.Write), encoding) {}
    public StreamWriter(Stream stream) : this(stream, Encoding.Default) {}
    public StreamWriter(Stream stream, Encoding encoding) : this(stream, encoding, BufferSize) {}
    public StreamWriter(Stream stream, Encoding encoding, int bufferSize) : this(stream, encoding, bufferSize, false) {}
    public StreamWriter(Stream stream, Encoding encoding, int bufferSize, bool leaveOpen) {
      _stream = Stream.Writable(stream);
      Encoding = Argument.NotNull(encoding, nameof(encoding));
      _encoder = encoding.GetEncoder();
      _leavesOpen = leaveOpen;
      _owesPreamble = !stream.CanSeek || stream.Position == 0;
    }

    public virtual Stream BaseStream => _stream;
    public override Encoding Encoding { get; }
    public virtual bool AutoFlush {
      get => _flushesAlways;
      set {
        _flushesAlways = value;
        Written();
      }
    }

    public override void Write(char value) {
      MakeRoom();
      _chars[_count++] = value;
      Written();
    }

    public override void Write(string value) => Put(value, 0, value?.Length ?? 0);
    public override void Write(char[] buffer, int index, int count) =>
        Put(Argument.Part(buffer, index, count), index, count);

    public override void Flush() {
      Drain(true);
      _stream.Flush();
    }

    public override async Task FlushAsync() {
      await Later(() => Drain(true)).ConfigureAwait(false);
      await _stream.FlushAsync().ConfigureAwait(false);
    }

    internal override async Task Later(Action work) {
      MemoryStream bytes = _later = new MemoryStream();
      try {
        work();
      } finally {
        _later = null;
      }
      Stream stream = _stream;
      if (bytes.Length > 0) await stream.WriteAsync(bytes.GetBuffer(), 0, (int)bytes.Length).ConfigureAwait(false);
      if (_flushesAlways) await stream.FlushAsync().ConfigureAwait(false);
    }

    protected override void Dispose(bool disposing) {
      if (_stream == null) return;
      try {
        Flush();
      } finally {
        if (!_leavesOpen) _stream.Close();
        _stream = null;
      }
    }

    /// `units` is a string or an array.
    void Put(object units, int start, int count) {
      for (int piece; count > 0; start += piece, count -= piece, _count += piece) {
        MakeRoom();
        piece = Math.Min(count, BufferSize - _count);
        string.CopyUnits(units, start, _chars, _count, piece);
      }
      Written();
    }

    void MakeRoom() {
      if (_count == BufferSize || _stream == null) Drain(false);
    }

    void Written() {
      if (!_flushesAlways) return;
      Drain(false);
      if (_later == null) _stream.Flush();
    }

    void Drain(bool isComplete) {
      if (_stream == null) throw new ObjectDisposedException(null, "Cannot write to a closed TextWriter.");
      if (_owesPreamble) Send(Encoding.GetPreamble());
      _owesPreamble = false;
      int count = _count;
      _count = 0;
      Send(_encoder.Take(_chars, 0, count, isComplete));
    }

    void Send(byte[] bytes) {
      if (bytes.Length > 0) (_later ?? _stream).Write(bytes, 0, bytes.Length);
    }
  }
}
