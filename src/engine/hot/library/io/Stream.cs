using System.Threading;
using System.Threading.Tasks;

namespace System.IO {
  public enum SeekOrigin { Begin, Current, End }

  public abstract class Stream : IDisposable {
    const int CopyBufferSize = 81920;

    public static readonly Stream Null = new NullStream();

    public abstract bool CanRead { get; }
    public abstract bool CanWrite { get; }
    public abstract bool CanSeek { get; }
    public virtual bool CanTimeout => false;
    public abstract long Length { get; }
    public abstract long Position { get; set; }

    public abstract int Read(byte[] buffer, int offset, int count);
    public abstract void Write(byte[] buffer, int offset, int count);
    public abstract long Seek(long offset, SeekOrigin origin);
    public abstract void SetLength(long value);
    public abstract void Flush();

    public virtual int ReadByte() {
      var one = new byte[1];
      return Read(one, 0, 1) == 0 ? -1 : one[0];
    }

    public virtual void WriteByte(byte value) => Write(new[] { value }, 0, 1);
    public virtual int Read(Span<byte> buffer) => Read(buffer.Items, buffer._start, buffer.Length);
    public virtual void Write(ReadOnlySpan<byte> buffer) => Write(buffer.Items, buffer._start, buffer.Length);

    public void CopyTo(Stream destination) => CopyTo(destination, CopyBufferSize);

    public virtual void CopyTo(Stream destination, int bufferSize) {
      Argument.NotNull(destination, nameof(destination));
      var buffer = new byte[Argument.Positive(bufferSize, nameof(bufferSize))];
      for (int count; (count = Read(buffer, 0, bufferSize)) > 0;) destination.Write(buffer, 0, count);
    }

    public Task<int> ReadAsync(byte[] buffer, int offset, int count) =>
        ReadAsync(buffer, offset, count, CancellationToken.None);
    public virtual Task<int> ReadAsync(byte[] buffer, int offset, int count, CancellationToken cancellationToken) =>
        AtOnce.Get(() => Read(buffer, offset, count), cancellationToken);

    public virtual ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellationToken) =>
        new ValueTask<int>(ReadAsync(buffer.Span.Items, buffer.Span._start, buffer.Length, cancellationToken));
    public virtual ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken cancellationToken) =>
        new ValueTask(WriteAsync(buffer.Span.Items, buffer.Span._start, buffer.Length, cancellationToken));

    public virtual int ReadTimeout { get => throw NoTimeout(); set => throw NoTimeout(); }
    public virtual int WriteTimeout { get => throw NoTimeout(); set => throw NoTimeout(); }

    public virtual IAsyncResult BeginRead(byte[] buffer, int offset, int count, AsyncCallback callback, object state) =>
        AtOnce.Begin(() => Read(buffer, offset, count), callback, state);
    public virtual int EndRead(IAsyncResult asyncResult) => AtOnce.End<int>(asyncResult);
    public virtual IAsyncResult BeginWrite(byte[] buffer, int offset, int count, AsyncCallback callback,
                                           object state) => AtOnce.Begin(() => {
      Write(buffer, offset, count);
      return true;
    }, callback, state);
    public virtual void EndWrite(IAsyncResult asyncResult) => AtOnce.End<bool>(asyncResult);

    public Task WriteAsync(byte[] buffer, int offset, int count) =>
        WriteAsync(buffer, offset, count, CancellationToken.None);
    public virtual Task WriteAsync(byte[] buffer, int offset, int count, CancellationToken cancellationToken) =>
        AtOnce.Do(() => Write(buffer, offset, count), cancellationToken);

    public Task FlushAsync() => FlushAsync(CancellationToken.None);
    public virtual Task FlushAsync(CancellationToken cancellationToken) => AtOnce.Do(Flush, cancellationToken);

    public Task CopyToAsync(Stream destination) => CopyToAsync(destination, CopyBufferSize);
    public Task CopyToAsync(Stream destination, int bufferSize) =>
        CopyToAsync(destination, bufferSize, CancellationToken.None);
    public virtual async Task CopyToAsync(Stream destination, int bufferSize, CancellationToken cancellationToken) {
      Argument.NotNull(destination, nameof(destination));
      var buffer = new byte[Argument.Positive(bufferSize, nameof(bufferSize))];
      for (int count; (count = await ReadAsync(buffer, 0, bufferSize, cancellationToken).ConfigureAwait(false)) > 0;)
        await destination.WriteAsync(buffer, 0, count, cancellationToken).ConfigureAwait(false);
    }

    public virtual void Close() => Dispose(true);
    public void Dispose() => Close();
    protected virtual void Dispose(bool disposing) {}

    static Exception NoTimeout() => new InvalidOperationException("Timeouts are not supported on this stream.");
    internal static Exception Closed() => new ObjectDisposedException(null, "Cannot access a closed Stream.");
    internal static Exception Unable(string doing) =>
        new NotSupportedException("Stream does not support " + doing + ".");
    internal static Stream Readable(Stream stream) =>
        Argument.NotNull(stream, nameof(stream)).CanRead
            ? stream : throw new ArgumentException("Stream was not readable.");
    internal static Stream Writable(Stream stream) =>
        Argument.NotNull(stream, nameof(stream)).CanWrite
            ? stream : throw new ArgumentException("Stream was not writable.");

    /// The position that a `Seek` asks for.
    internal long Target(long offset, SeekOrigin origin) {
      if ((uint)origin > (uint)SeekOrigin.End) throw new ArgumentException("Invalid seek origin.");
      long target = offset + (origin == SeekOrigin.Begin ? 0 : origin == SeekOrigin.Current ? Position : Length);
      if (target < 0) {
        throw new IOException("An attempt was made to move the position before the beginning of the stream.");
      }
      return target;
    }

    sealed class NullStream : Stream {
      public override bool CanRead => true;
      public override bool CanWrite => true;
      public override bool CanSeek => true;
      public override long Length => 0;
      public override long Position { get => 0; set {} }
      public override int Read(byte[] buffer, int offset, int count) => 0;
      public override void Write(byte[] buffer, int offset, int count) {}
      public override long Seek(long offset, SeekOrigin origin) => 0;
      public override void SetLength(long value) {}
      public override void Flush() {}
    }
  }
}
