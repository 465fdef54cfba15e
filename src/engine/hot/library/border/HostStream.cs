using System;
using System.IO;

namespace Border {
  /// The class of the proxies of the host's streams.
  sealed class HostStream : Stream {
    public extern override bool CanRead { get; }
    public extern override bool CanWrite { get; }
    public extern override bool CanSeek { get; }
    public extern override long Length { get; }
    public extern override long Position { get; set; }

    public extern override int Read(byte[] buffer, int offset, int count);
    public extern override void Write(byte[] buffer, int offset, int count);
    public extern override void SetLength(long value);
    public extern override void Flush();
    public extern override void Close();

    public override long Seek(long offset, SeekOrigin origin) {
      if (origin < SeekOrigin.Begin || origin > SeekOrigin.End) throw new ArgumentException("Invalid seek origin.");
      return Position = offset + (origin == SeekOrigin.Begin ? 0 : origin == SeekOrigin.End ? Length : Position);
    }
  }
}
