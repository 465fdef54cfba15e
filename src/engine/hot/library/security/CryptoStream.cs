using System.IO;

namespace System.Security.Cryptography {
  public enum CryptoStreamMode { Read, Write }

  /// Transforms what goes through it, block by block.
  public class CryptoStream : OneWayStream {
    readonly Stream _stream;
    readonly ICryptoTransform _transform;
    readonly CryptoStreamMode _mode;
    readonly byte[] _chunk = new byte[4096];
    byte[] _rest = new byte[0];
    MemoryStream _ready = new MemoryStream();
    bool _isClosed;

    public CryptoStream(Stream stream, ICryptoTransform transform, CryptoStreamMode mode) {
      _stream = mode == CryptoStreamMode.Read ? Readable(stream) : Writable(stream);
      _transform = Argument.NotNull(transform, nameof(transform));
      _mode = mode;
    }

    public bool HasFlushedFinalBlock { get; private set; }
    public override bool CanRead => !_isClosed && _mode == CryptoStreamMode.Read;
    public override bool CanWrite => !_isClosed && _mode == CryptoStreamMode.Write;

    public override int Read(byte[] buffer, int offset, int count) {
      if (!CanRead) throw Unable("reading");
      Argument.Part(buffer, offset, count);
      while (count > 0 && _ready.Position == _ready.Length && !HasFlushedFinalBlock) {
        int read = _stream.Read(_chunk, 0, _chunk.Length);
        _ready = new MemoryStream(read > 0 ? Transform(_chunk, 0, read) : Finish());
      }
      return _ready.Read(buffer, offset, count);
    }

    public override void Write(byte[] buffer, int offset, int count) {
      if (!CanWrite) throw Unable("writing");
      byte[] output = Transform(Argument.Part(buffer, offset, count), offset, count);
      _stream.Write(output, 0, output.Length);
    }

    public void FlushFinalBlock() {
      if (HasFlushedFinalBlock) throw new NotSupportedException("FlushFinalBlock() was called more than once.");
      byte[] last = Finish();
      _stream.Write(last, 0, last.Length);
      if (_stream is CryptoStream next && !next.HasFlushedFinalBlock) next.FlushFinalBlock();
      else _stream.Flush();
    }

    protected override void Dispose(bool disposing) {
      if (_isClosed) return;
      _isClosed = true;
      try {
        if (_mode == CryptoStreamMode.Write && !HasFlushedFinalBlock) FlushFinalBlock();
      } finally {
        _stream.Dispose();
      }
    }

    /// Keeps what is no whole block for the next time.
    byte[] Transform(byte[] bytes, int start, int count) {
      var all = new byte[_rest.Length + count];
      _rest.CopyTo(all, 0);
      Buffer.BlockCopy(bytes, start, all, _rest.Length, count);
      int size = _transform.InputBlockSize, whole = all.Length / size * size;
      int step = _transform.CanTransformMultipleBlocks ? whole : size;
      var output = new byte[all.Length / size * _transform.OutputBlockSize];
      int written = 0;
      for (int at = 0; at < whole; at += step) written += _transform.TransformBlock(all, at, step, output, written);
      _rest = new byte[all.Length - whole];
      Buffer.BlockCopy(all, whole, _rest, 0, _rest.Length);
      Array.Resize(ref output, written);
      return output;
    }

    byte[] Finish() {
      HasFlushedFinalBlock = true;
      return _transform.TransformFinalBlock(_rest, 0, _rest.Length);
    }
  }
}
