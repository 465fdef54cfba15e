using System.Threading;
using System.Threading.Tasks;

namespace System.IO {
  public enum SeekOrigin { Begin, Current, End }

  /// The asynchronous members do their work at once, and give a task that is complete.
  public abstract class Stream : IDisposable {
    const int CopyBufferSize = 81920;

    public abstract bool CanRead { get; }
    public abstract bool CanWrite { get; }
    public abstract bool CanSeek { get; }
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

    public void CopyTo(Stream destination) => CopyTo(destination, CopyBufferSize);

    public virtual void CopyTo(Stream destination, int bufferSize) {
      Argument.NotNull(destination, nameof(destination));
      if (bufferSize <= 0) throw new ArgumentOutOfRangeException(nameof(bufferSize), "Positive number required.");
      var buffer = new byte[bufferSize];
      for (int count; (count = Read(buffer, 0, bufferSize)) > 0;) destination.Write(buffer, 0, count);
    }

    public Task<int> ReadAsync(byte[] buffer, int offset, int count) =>
        ReadAsync(buffer, offset, count, CancellationToken.None);
    public virtual Task<int> ReadAsync(byte[] buffer, int offset, int count, CancellationToken cancellationToken) =>
        AtOnce(() => Read(buffer, offset, count), cancellationToken);

    public Task WriteAsync(byte[] buffer, int offset, int count) =>
        WriteAsync(buffer, offset, count, CancellationToken.None);
    public virtual Task WriteAsync(byte[] buffer, int offset, int count, CancellationToken cancellationToken) =>
        AtOnce(() => Write(buffer, offset, count), cancellationToken);

    public Task FlushAsync() => FlushAsync(CancellationToken.None);
    public virtual Task FlushAsync(CancellationToken cancellationToken) => AtOnce(Flush, cancellationToken);

    public Task CopyToAsync(Stream destination) => CopyToAsync(destination, CopyBufferSize);
    public Task CopyToAsync(Stream destination, int bufferSize) =>
        CopyToAsync(destination, bufferSize, CancellationToken.None);
    public virtual Task CopyToAsync(Stream destination, int bufferSize, CancellationToken cancellationToken) =>
        AtOnce(() => CopyTo(destination, bufferSize), cancellationToken);

    public virtual void Close() => Dispose(true);
    public void Dispose() => Close();
    protected virtual void Dispose(bool disposing) {}

    static Task AtOnce(Action work, CancellationToken token) => AtOnce(() => {
      work();
      return 0;
    }, token);

    static Task<int> AtOnce(Func<int> work, CancellationToken token) {
      var task = new Task<int>(0, null);
      try {
        token.ThrowIfCancellationRequested();
        task.TrySetResult(work());
      } catch (Exception error) {
        task.TrySetThrown(error);
      }
      return task;
    }
  }
}
