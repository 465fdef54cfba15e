namespace System.IO {
  public enum FileMode { CreateNew = 1, Create, Open, OpenOrCreate, Truncate, Append }
  [Flags] public enum FileAccess { Read = 1, Write, ReadWrite }
  [Flags] public enum FileShare { None, Read, Write, ReadWrite, Delete, Inheritable = 16 }

  /// Whatever `share` says, readers share a file and a writer has it alone.
  public class FileStream : Stream {
    readonly RawFile _file;
    readonly BufferedStream _buffered;

    public FileStream(string path, FileMode mode)
        : this(path, mode, mode == FileMode.Append ? FileAccess.Write : FileAccess.ReadWrite) {}
    public FileStream(string path, FileMode mode, FileAccess access) : this(path, mode, access, FileShare.Read) {}
    public FileStream(string path, FileMode mode, FileAccess access, FileShare share)
        : this(path, mode, access, share, 4096) {}
    public FileStream(string path, FileMode mode, FileAccess access, FileShare share, int bufferSize, bool useAsync)
        : this(path, mode, access, share, bufferSize) {}
    public FileStream(string path, FileMode mode, FileAccess access, FileShare share, int bufferSize) {
      Argument.Positive(bufferSize, nameof(bufferSize));
      Name = Path.GetFullPath(path);
      _buffered = new BufferedStream(_file = new RawFile(path, mode, access), bufferSize);
    }

    public virtual string Name { get; }
    public override bool CanRead => _buffered.CanRead;
    public override bool CanWrite => _buffered.CanWrite;
    public override bool CanSeek => _buffered.CanSeek;
    public override long Length => _buffered.Length;
    public override long Position { get => _buffered.Position; set => _buffered.Position = value; }

    public override int ReadByte() => _buffered.ReadByte();
    public override int Read(byte[] array, int offset, int count) => _buffered.Read(array, offset, count);
    public override void WriteByte(byte value) => _buffered.WriteByte(value);
    public override void Write(byte[] array, int offset, int count) => _buffered.Write(array, offset, count);
    public override long Seek(long offset, SeekOrigin origin) => _buffered.Seek(offset, origin);
    public override void SetLength(long value) => _buffered.SetLength(value);
    public override void Flush() => Flush(false);

    public virtual void Flush(bool flushToDisk) {
      _buffered.Flush();
      if (flushToDisk) _file.Handle.Flush();
    }

    protected override void Dispose(bool disposing) => _buffered.Dispose();

    sealed class RawFile : Stream {
      public readonly OpenFile Handle = new OpenFile();
      readonly FileAccess _access;
      long _position;

      public RawFile(string path, FileMode mode, FileAccess access) {
        if (mode < FileMode.CreateNew || mode > FileMode.Append) throw new ArgumentOutOfRangeException(nameof(mode));
        if (access < FileAccess.Read || access > FileAccess.ReadWrite) {
          throw new ArgumentOutOfRangeException(nameof(access));
        }
        _access = access;
        if (!CanWrite && mode != FileMode.Open && mode != FileMode.OpenOrCreate) {
          throw new ArgumentException($"Combining FileMode: {mode} with FileAccess: {access} is invalid.");
        }
        if (mode == FileMode.CreateNew && Disk.HasFile(path)) {
          throw new IOException($"The file '{path}' already exists.");
        }
        Handle.Open(path, mode == FileMode.Open || mode == FileMode.Truncate ? OpenFile.Mode.Existing :
                          mode == FileMode.Create ? OpenFile.Mode.Create : OpenFile.Mode.OpenOrCreate, (int)access - 1);
        if (mode == FileMode.Truncate) Handle.Length = 0;
        if (mode == FileMode.Append) _position = Handle.Length;
      }

      public override bool CanRead => _access != FileAccess.Write;
      public override bool CanWrite => _access != FileAccess.Read;
      public override bool CanSeek => true;
      public override long Length => Handle.Length;
      public override long Position {
        get => _position;
        set => _position = value >= 0 ? value : throw new ArgumentOutOfRangeException(nameof(value));
      }

      public override int Read(byte[] buffer, int offset, int count) {
        count = Handle.Read(_position, buffer, offset, count);
        _position += count;
        return count;
      }

      public override void Write(byte[] buffer, int offset, int count) {
        Handle.Write(_position, buffer, offset, count);
        _position += count;
      }

      public override long Seek(long offset, SeekOrigin origin) => _position = Target(offset, origin);
      public override void SetLength(long value) => _position = Math.Min(_position, Handle.Length = value);
      public override void Flush() {}
      protected override void Dispose(bool disposing) => Handle.Close();
    }
  }
}
