namespace System.IO {
  /// A stream that is either read or written, from its begin to its end.
  [SharedBase]
  public abstract class OneWayStream : Stream {
    internal OneWayStream() {}

    public override bool CanRead => !CanWrite;
    public override bool CanSeek => false;
    public override long Length => throw Unable("seeking");
    public override long Position { get => throw Unable("seeking"); set => throw Unable("seeking"); }
    public override long Seek(long offset, SeekOrigin origin) => throw Unable("seeking");
    public override void SetLength(long value) => throw Unable("seeking");
    public override int Read(byte[] buffer, int offset, int count) => throw Unable("reading");
    public override void Write(byte[] buffer, int offset, int count) => throw Unable("writing");
    public override void Flush() {}
  }
}
