using System.Text;

namespace System.IO {
  /// The lowest byte comes first. It never reads ahead.
  public class BinaryReader : IDisposable {
    Stream _stream;
    readonly Encoding _encoding;
    readonly bool _leavesOpen;
    readonly byte[] _bytes = new byte[8];
    int _lowSurrogate = -1;  // where the last character was the first of a pair

    public BinaryReader(Stream input) : this(input, Encoding.Default) {}
    public BinaryReader(Stream input, Encoding encoding) : this(input, encoding, false) {}
    public BinaryReader(Stream input, Encoding encoding, bool leaveOpen) {
      _stream = Stream.Readable(input);
      _encoding = Argument.NotNull(encoding, nameof(encoding));
      _leavesOpen = leaveOpen;
    }

    public virtual Stream BaseStream => _stream;
    Stream Open => _stream ?? throw Stream.Closed();

    public virtual void Close() => Dispose(true);
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {
      if (!_leavesOpen) _stream?.Close();
      _stream = null;
    }

    public virtual byte ReadByte() => (byte)Present(Open.ReadByte());
    public virtual sbyte ReadSByte() => (sbyte)ReadByte();
    public virtual bool ReadBoolean() => ReadByte() != 0;
    public virtual short ReadInt16() => (short)Take(2);
    public virtual ushort ReadUInt16() => (ushort)Take(2);
    public virtual int ReadInt32() => (int)Take(4);
    public virtual uint ReadUInt32() => (uint)Take(4);
    public virtual long ReadInt64() => Take(8);
    public virtual ulong ReadUInt64() => (ulong)Take(8);
    public virtual float ReadSingle() => BitConverter.Int32BitsToSingle((int)Take(4));
    public virtual double ReadDouble() => BitConverter.Int64BitsToDouble(Take(8));
    public virtual decimal ReadDecimal() => new decimal(new[] {ReadInt32(), ReadInt32(), ReadInt32(), ReadInt32()});
    public virtual char ReadChar() => (char)Present(Read());
    public virtual int Read(byte[] buffer, int index, int count) => Open.Read(buffer, index, count);

    public virtual byte[] ReadBytes(int count) {
      var bytes = new byte[Argument.NotNegative(count, nameof(count))];
      Array.Resize(ref bytes, Fill(bytes, count));
      return bytes;
    }

    public virtual string ReadString() {
      int length = Read7BitEncodedInt();
      if (length < 0) throw new IOException("BinaryReader encountered an invalid string length of " + length + ".");
      if (length > 4096 && Open.CanSeek && length > _stream.Length - _stream.Position) throw Ended();
      byte[] bytes = ReadBytes(length);
      return bytes.Length == length ? _encoding.GetString(bytes) : throw Ended();
    }

    public virtual int Read() {
      int kept = _lowSurrogate;
      _lowSurrogate = -1;
      if (kept >= 0) return kept;
      int count = 0;
      do {
        int next = Open.ReadByte();
        if (next < 0) return -1;
        _bytes[count++] = (byte)next;
      } while (_encoding.Unfinished(_bytes, count) == count);
      string text = _encoding.GetString(_bytes, 0, count);
      if (text.Length > 1) _lowSurrogate = text[1];
      return text[0];
    }

    public virtual int PeekChar() {
      if (!Open.CanSeek) return -1;
      long position = _stream.Position;
      int kept = _lowSurrogate, next = Read();
      _stream.Position = position;
      _lowSurrogate = kept;
      return next;
    }

    public virtual int Read(char[] buffer, int index, int count) {
      Argument.Part(buffer, index, count);
      int done = 0;
      for (int next; done < count && (next = Read()) >= 0;) buffer[index + done++] = (char)next;
      return done;
    }

    public virtual char[] ReadChars(int count) {
      var chars = new char[Argument.NotNegative(count, nameof(count))];
      Array.Resize(ref chars, Read(chars, 0, count));
      return chars;
    }

    protected internal int Read7BitEncodedInt() {
      for (int value = 0, shift = 0; shift < 35; shift += 7) {
        byte next = ReadByte();
        value |= (next & 0x7F) << shift;
        if (next < 0x80) return value;
      }
      throw new FormatException("Too many bytes in what should have been a 7 bit encoded Int32.");
    }

    static Exception Ended() => new EndOfStreamException("Unable to read beyond the end of the stream.");
    static int Present(int read) => read >= 0 ? read : throw Ended();

    int Fill(byte[] bytes, int count) {
      int done = 0;
      for (int more; done < count && (more = Open.Read(bytes, done, count - done)) > 0;) done += more;
      return done;
    }

    long Take(int count) {
      if (Fill(_bytes, count) < count) throw Ended();
      long value = 0;
      while (count > 0) value = value << 8 | _bytes[--count];
      return value;
    }
  }
}
