namespace System.IO {
  public class MemoryStream : Stream {
    byte[] _buffer;
    readonly int _origin;
    int _position, _end, _limit;  // all from the buffer's start
    readonly bool _isExpandable, _isWritable, _isVisible;
    bool _isClosed;

    public MemoryStream() : this(0) {}
    public MemoryStream(int capacity) {
      _buffer = new byte[_limit = Argument.NotNegative(capacity, nameof(capacity))];
      _isExpandable = _isWritable = _isVisible = true;
    }

    public MemoryStream(byte[] buffer) : this(buffer, true) {}
    public MemoryStream(byte[] buffer, bool writable) : this(buffer, 0, buffer?.Length ?? 0, writable) {}
    public MemoryStream(byte[] buffer, int index, int count) : this(buffer, index, count, true) {}
    public MemoryStream(byte[] buffer, int index, int count, bool writable)
        : this(buffer, index, count, writable, false) {}
    public MemoryStream(byte[] buffer, int index, int count, bool writable, bool publiclyVisible) {
      _buffer = Argument.Part(buffer, index, count);
      _origin = _position = index;
      _end = _limit = index + count;
      _isWritable = writable;
      _isVisible = publiclyVisible;
    }

    public override bool CanRead => !_isClosed;
    public override bool CanSeek => !_isClosed;
    public override bool CanWrite => !_isClosed && _isWritable;
    public override long Length => Offset(_end);
    public override long Position { get => Offset(_position); set => _position = Place(value); }

    public virtual int Capacity {
      get => Offset(_limit);
      set {
        if (value < Length) throw new ArgumentOutOfRangeException(nameof(value), "capacity was less than the size.");
        if (value == Capacity) return;
        if (!_isExpandable) throw new NotSupportedException("Memory stream is not expandable.");
        Array.Resize(ref _buffer, _limit = value);
      }
    }

    public override int ReadByte() => _isClosed ? throw Closed() : _position < _end ? _buffer[_position++] : -1;

    public override int Read(byte[] buffer, int offset, int count) {
      Argument.Part(buffer, offset, count);
      count = Math.Min(count, Offset(_end) - Offset(_position));
      if (count <= 0) return 0;
      Buffer.BlockCopy(_buffer, _position, buffer, offset, count);
      _position += count;
      return count;
    }

    public override void WriteByte(byte value) {
      int at = Claim(1);
      _buffer[at] = value;
    }

    public override void Write(byte[] buffer, int offset, int count) {
      Argument.Part(buffer, offset, count);
      int at = Claim(count);
      Buffer.BlockCopy(buffer, offset, _buffer, at, count);
    }

    public override long Seek(long offset, SeekOrigin loc) => Position = Target(offset, loc);
    public override void Flush() {}

    public override void SetLength(long value) {
      int end = Place(value);
      Reserve(end, end);
      _end = end;
      _position = Math.Min(_position, end);
    }

    public virtual byte[] GetBuffer() =>
        _isVisible
            ? _buffer : throw new UnauthorizedAccessException("MemoryStream's internal buffer cannot be accessed.");

    public virtual bool TryGetBuffer(out ArraySegment<byte> buffer) {
      buffer = _isVisible ? new ArraySegment<byte>(_buffer, _origin, _end - _origin) : default(ArraySegment<byte>);
      return _isVisible;
    }

    public virtual byte[] ToArray() {
      var copy = new byte[_end - _origin];
      Buffer.BlockCopy(_buffer, _origin, copy, 0, copy.Length);
      return copy;
    }

    public virtual void WriteTo(Stream stream) =>
        Argument.NotNull(stream, nameof(stream)).Write(_buffer, _origin, Offset(_end));

    protected override void Dispose(bool disposing) => _isClosed = true;

    int Offset(int place) => _isClosed ? throw Closed() : place - _origin;
    int Place(long value) =>
        _isClosed ? throw Closed() : (ulong)value <= (ulong)(int.MaxValue - _origin) ? _origin + (int)value :
        throw new ArgumentOutOfRangeException(nameof(value), "Non-negative number required.");

    /// Steps over the `count` bytes that are about to be written, and gives their place.
    int Claim(int count) {
      int at = _position, end = at + count;
      if (end < 0) throw new IOException("Stream was too long.");
      if (end > _limit || at > _end || _isClosed || !_isWritable) Reserve(at, end);
      if (end > _end) _end = end;
      _position = end;
      return at;
    }

    /// Makes room up to `end`, with zeros from the present end to `gapEnd`.
    void Reserve(int gapEnd, int end) {
      if (!CanWrite) throw _isClosed ? Closed() : Unable("writing");
      if (end > _limit) Capacity = Math.Max(Math.Max(end, 256), _limit * 2);
      if (gapEnd > _end) Array.Clear(_buffer, _end, gapEnd - _end);
    }
  }
}
