namespace System {
  /// The bytes of arrays of primitives.
  public static class Buffer {
    public static extern int ByteLength(Array array);
    public static extern byte GetByte(Array array, int index);
    public static extern void SetByte(Array array, int index, byte value);
    public static extern void BlockCopy(Array src, int srcOffset, Array dst, int dstOffset, int count);
  }
}
