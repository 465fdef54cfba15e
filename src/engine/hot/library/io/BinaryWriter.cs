using System.Text;

namespace System.IO {
  /// The lowest byte comes first, and a text after the count of its bytes.
  public class BinaryWriter : IDisposable {
    protected Stream OutStream;
    readonly Encoding _encoding;
    readonly bool _leavesOpen;
    readonly byte[] _bytes = new byte[8];

    protected BinaryWriter() : this(Stream.Null) {}
    public BinaryWriter(Stream output) : this(output, Encoding.Default) {}
    public BinaryWriter(Stream output, Encoding encoding) : this(output, encoding, false) {}
    public BinaryWriter(Stream output, Encoding encoding, bool leaveOpen) {
      OutStream = Stream.Writable(output);
      _encoding = Argument.NotNull(encoding, nameof(encoding));
      _leavesOpen = leaveOpen;
    }

    public virtual Stream BaseStream => OutStream;
    public virtual void Flush() => OutStream.Flush();
    public virtual long Seek(int offset, SeekOrigin origin) => OutStream.Seek(offset, origin);
    public virtual void Close() => Dispose(true);
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {
      if (_leavesOpen) OutStream.Flush();
      else OutStream.Close();
    }

    public virtual void Write(bool value) => OutStream.WriteByte(value ? (byte)1 : (byte)0);
    public virtual void Write(byte value) => OutStream.WriteByte(value);
    public virtual void Write(sbyte value) => OutStream.WriteByte((byte)value);
    public virtual void Write(short value) => Put(value, 2);
    public virtual void Write(ushort value) => Put(value, 2);
    public virtual void Write(int value) => Put(value, 4);
    public virtual void Write(uint value) => Put(value, 4);
    public virtual void Write(long value) => Put(value, 8);
    public virtual void Write(ulong value) => Put((long)value, 8);
    public virtual void Write(float value) => Put(BitConverter.SingleToInt32Bits(value), 4);
    public virtual void Write(double value) => Put(BitConverter.DoubleToInt64Bits(value), 8);
    public virtual void Write(byte[] buffer) => Put(Argument.NotNull(buffer, nameof(buffer)));
    public virtual void Write(byte[] buffer, int index, int count) => OutStream.Write(buffer, index, count);
    public virtual void Write(char[] chars) => Put(_encoding.GetBytes(chars));
    public virtual void Write(char[] chars, int index, int count) => Put(_encoding.GetBytes(chars, index, count));
    public virtual void Write(char ch) => Put(!char.IsSurrogate(ch) ? _encoding.GetBytes(ch.ToString()) :
        throw new ArgumentException("Unicode surrogate characters must be written out as pairs."));

    public virtual void Write(decimal value) {
      foreach (int part in decimal.GetBits(value)) Put(part, 4);
    }

    public virtual void Write(string value) {
      byte[] bytes = _encoding.GetBytes(Argument.NotNull(value, nameof(value)));
      Write7BitEncodedInt(bytes.Length);
      Put(bytes);
    }

    protected void Write7BitEncodedInt(int value) {
      uint rest = (uint)value;
      for (; rest >= 0x80; rest >>= 7) Write((byte)(rest | 0x80));
      Write((byte)rest);
    }

    void Put(byte[] bytes) => OutStream.Write(bytes, 0, bytes.Length);

    void Put(long value, int count) {
      for (int i = 0; i < count; i++, value >>= 8) _bytes[i] = (byte)value;
      OutStream.Write(_bytes, 0, count);
    }
  }
}
