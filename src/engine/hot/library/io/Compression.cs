namespace System.IO.Compression {
  public enum CompressionMode { Decompress, Compress }
  public enum CompressionLevel { Optimal, Fastest, NoCompression }

  /// What is written is packed as a whole when the stream is closed. The first read takes all that the other stream
  /// has.
  [SharedBase]
  public abstract class PackedStream : OneWayStream {
    readonly CompressionMode _mode;
    readonly CompressionLevel _level;
    readonly bool _hasHeader, _leaveOpen;
    Stream _stream;
    MemoryStream _plain;  // what was written, or what is yet to be read

    internal PackedStream(Stream stream, CompressionMode mode, CompressionLevel level, bool hasHeader, bool leaveOpen) {
      _stream = mode == CompressionMode.Compress ? Writable(stream) : Readable(stream);
      _mode = mode;
      _level = level;
      _hasHeader = hasHeader;
      _leaveOpen = leaveOpen;
    }

    public Stream BaseStream => _stream;
    public override bool CanRead => _stream != null && _mode == CompressionMode.Decompress;
    public override bool CanWrite => _stream != null && _mode == CompressionMode.Compress;
    public override void Flush() => Open();

    public override int Read(byte[] array, int offset, int count) {
      if (Open()._mode != CompressionMode.Decompress) throw Unable("reading");
      if (_plain == null) {
        var packed = new MemoryStream();
        _stream.CopyTo(packed);
        _plain = new MemoryStream(Unpack(packed.ToArray(), _hasHeader));
      }
      return _plain.Read(array, offset, count);
    }

    public override void Write(byte[] array, int offset, int count) {
      if (Open()._mode != CompressionMode.Compress) throw Unable("writing");
      (_plain ?? (_plain = new MemoryStream())).Write(array, offset, count);
    }

    protected override void Dispose(bool disposing) {
      Stream stream = _stream;
      if (stream == null) return;
      _stream = null;
      try {
        if (_mode == CompressionMode.Compress && _plain != null) {
          byte[] packed = Pack(_plain.ToArray(), (int)_level, _hasHeader);
          stream.Write(packed, 0, packed.Length);
        }
      } finally {
        if (!_leaveOpen) stream.Dispose();
      }
    }

    PackedStream Open() => _stream == null ? throw Closed() : this;

    static extern byte[] Pack(byte[] plain, int level, bool hasHeader);
    static extern byte[] Unpack(byte[] packed, bool hasHeader);
  }

  public class DeflateStream : PackedStream {
    public DeflateStream(Stream stream, CompressionMode mode) : this(stream, mode, false) {}
    public DeflateStream(Stream stream, CompressionMode mode, bool leaveOpen)
        : base(stream, mode, CompressionLevel.Optimal, false, leaveOpen) {}
    public DeflateStream(Stream stream, CompressionLevel compressionLevel) : this(stream, compressionLevel, false) {}
    public DeflateStream(Stream stream, CompressionLevel compressionLevel, bool leaveOpen)
        : base(stream, CompressionMode.Compress, compressionLevel, false, leaveOpen) {}
  }

  public class GZipStream : PackedStream {
    public GZipStream(Stream stream, CompressionMode mode) : this(stream, mode, false) {}
    public GZipStream(Stream stream, CompressionMode mode, bool leaveOpen)
        : base(stream, mode, CompressionLevel.Optimal, true, leaveOpen) {}
    public GZipStream(Stream stream, CompressionLevel compressionLevel) : this(stream, compressionLevel, false) {}
    public GZipStream(Stream stream, CompressionLevel compressionLevel, bool leaveOpen)
        : base(stream, CompressionMode.Compress, compressionLevel, true, leaveOpen) {}
  }
}
