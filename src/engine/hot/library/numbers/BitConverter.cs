namespace System {
  public static partial class BitConverter {
    public static readonly bool IsLittleEndian = true;

    public static extern long DoubleToInt64Bits(double value);
    public static extern double Int64BitsToDouble(long value);
    public static extern int SingleToInt32Bits(float value);
    public static extern float Int32BitsToSingle(int value);

    public static byte[] GetBytes(bool value) => Bytes(value ? 1 : 0, 1);
    public static byte[] GetBytes(char value) => Bytes(value, 2);
    public static byte[] GetBytes(short value) => Bytes(value, 2);
    public static byte[] GetBytes(ushort value) => Bytes(value, 2);
    public static byte[] GetBytes(int value) => Bytes(value, 4);
    public static byte[] GetBytes(uint value) => Bytes(value, 4);
    public static byte[] GetBytes(long value) => Bytes(value, 8);
    public static byte[] GetBytes(ulong value) => Bytes((long)value, 8);
    public static byte[] GetBytes(float value) => GetBytes(SingleToInt32Bits(value));
    public static byte[] GetBytes(double value) => GetBytes(DoubleToInt64Bits(value));

    public static bool ToBoolean(byte[] value, int startIndex) => Read(value, startIndex, 1) != 0;
    public static char ToChar(byte[] value, int startIndex) => (char)Read(value, startIndex, 2);
    public static short ToInt16(byte[] value, int startIndex) => (short)Read(value, startIndex, 2);
    public static ushort ToUInt16(byte[] value, int startIndex) => (ushort)Read(value, startIndex, 2);
    public static int ToInt32(byte[] value, int startIndex) => (int)Read(value, startIndex, 4);
    public static uint ToUInt32(byte[] value, int startIndex) => (uint)Read(value, startIndex, 4);
    public static long ToInt64(byte[] value, int startIndex) => Read(value, startIndex, 8);
    public static ulong ToUInt64(byte[] value, int startIndex) => (ulong)Read(value, startIndex, 8);
    public static float ToSingle(byte[] value, int startIndex) => Int32BitsToSingle(ToInt32(value, startIndex));
    public static double ToDouble(byte[] value, int startIndex) => Int64BitsToDouble(ToInt64(value, startIndex));
    public static bool ToBoolean(ReadOnlySpan<byte> value) => Read(value, 1) != 0;
    public static float ToSingle(ReadOnlySpan<byte> value) => Int32BitsToSingle(ToInt32(value));
    public static double ToDouble(ReadOnlySpan<byte> value) => Int64BitsToDouble(ToInt64(value));

    public static string ToString(byte[] value) => ToString(value, 0);
    public static string ToString(byte[] value, int startIndex) =>
        ToString(value, startIndex, Argument.NotNull(value, nameof(value)).Length - startIndex);

    public static string ToString(byte[] value, int startIndex, int length) {
      if ((startIndex | length) < 0) throw new ArgumentOutOfRangeException(startIndex < 0 ? "startIndex" : "length");
      if (length > Argument.NotNull(value, nameof(value)).Length - startIndex) throw TooShort();
      var text = new Text.StringBuilder();
      for (int i = startIndex; i < startIndex + length; i++) {
        if (i > startIndex) text.Append('-');
        text.Append("0123456789ABCDEF"[value[i] >> 4]).Append("0123456789ABCDEF"[value[i] & 15]);
      }
      return text.ToString();
    }

    static byte[] Bytes(long value, int count) {
      var bytes = new byte[count];
      for (int i = 0; i < count; i++, value >>= 8) bytes[i] = (byte)value;
      return bytes;
    }

    static long Read(byte[] value, int startIndex, int count) {
      if ((uint)startIndex >= (uint)Argument.NotNull(value, nameof(value)).Length) {
        throw new ArgumentOutOfRangeException(nameof(startIndex));
      }
      if (count > value.Length - startIndex) throw TooShort();
      long bits = 0;
      while (--count >= 0) bits = bits << 8 | value[startIndex + count];
      return bits;
    }

    static long Read(ReadOnlySpan<byte> value, int count) =>
        count <= value.Length ? Read(value.Items, value._start, count) : throw new ArgumentOutOfRangeException("value");

    static Exception TooShort() => new ArgumentException(
        "Destination array is not long enough to copy all the items in the collection. Check array index and length.");
  }
}
