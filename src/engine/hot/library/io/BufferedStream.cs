namespace System.IO {
  /// The buffer holds what was read ahead or what is yet to be written, never both.
  public sealed class BufferedStream : Stream {
    Stream _stream;
    readonly byte[] _buffer;
    int _taken, _read, _unwritten;

    public BufferedStream(Stream stream) : this(stream, 4096) {}
    public BufferedStream(Stream stream, int bufferSize) {
      _stream = Argument.NotNull(stream, nameof(stream));
      _buffer = new byte[Argument.Positive(bufferSize, nameof(bufferSize))];
    }

    Stream Open => _stream ?? throw Closed();
    public override bool CanRead => _stream != null && _stream.CanRead;
    public override bool CanWrite => _stream != null && _stream.CanWrite;
    public override bool CanSeek => _stream != null && _stream.CanSeek;
    public override long Length => Drained().Length;
    public override long Position {
      get => Open.Position + _taken - _read + _unwritten;
      set => Settled().Position = value;
    }

    public override long Seek(long offset, SeekOrigin origin) => Settled().Seek(offset, origin);
    public override void SetLength(long value) => Settled().SetLength(value);
    public override void Flush() => (CanSeek ? Settled() : Drained()).Flush();
    public override int ReadByte() => _taken < _read || Refill() ? _buffer[_taken++] : -1;

    public override int Read(byte[] array, int offset, int count) {
      Argument.Part(array, offset, count);
      int done = 0;
      // Where the stream can't seek, asking for more might wait.
      while (done < count && (_taken < _read || (done == 0 || CanSeek) && Refill())) {
        int piece = Math.Min(count - done, _read - _taken);
        Buffer.BlockCopy(_buffer, _taken, array, offset + done, piece);
        _taken += piece;
        done += piece;
      }
      return done;
    }

    public override void WriteByte(byte value) {
      MakeRoom(1);
      _buffer[_unwritten++] = value;
    }

    public override void Write(byte[] array, int offset, int count) {
      Argument.Part(array, offset, count);
      MakeRoom(count);
      if (count > _buffer.Length) {
        _stream.Write(array, offset, count);
      } else {
        Buffer.BlockCopy(array, offset, _buffer, _unwritten, count);
        _unwritten += count;
      }
    }

    protected override void Dispose(bool disposing) {
      if (_stream == null) return;
      using (_stream) {
        try {
          if (_unwritten > 0) Flush();
        } finally {
          _stream = null;
          _taken = _read = _unwritten = 0;
        }
      }
    }

    bool Refill() {
      _read = Drained().Read(_buffer, 0, _buffer.Length);
      _taken = 0;
      return _read > 0;
    }

    void MakeRoom(int count) {
      if (_unwritten > 0 && count <= _buffer.Length - _unwritten) return;
      if (!Settled().CanWrite) throw Unable("writing");
    }

    Stream Drained() {
      if (_unwritten > 0) Open.Write(_buffer, 0, _unwritten);
      _unwritten = 0;
      return Open;
    }

    /// With nothing in the buffer, and at the position that the caller believes.
    Stream Settled() {
      if (_taken < _read) Open.Seek(_taken - _read, SeekOrigin.Current);
      _taken = _read = 0;
      return Drained();
    }
  }
}
