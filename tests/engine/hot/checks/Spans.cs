using System;
using System.Buffers;
using System.Buffers.Binary;
using System.IO;
using System.Runtime.CompilerServices;
using System.Text;

static class Spans {
  public static void ShowAPartOfTheirArray() {
    int[] array = { 1, 2, 3, 4, 5, 6 };
    Span<int> middle = array.AsSpan(1, 4);
    for (int i = 0; i < middle.Length; i++) middle[i] *= 10;
    middle.Slice(0, 3).CopyTo(middle.Slice(1));
    middle.Slice(2).Reverse();
    Check.Items("1, 20, 20, 40, 30, 6", array);
    Check.Items("2, 1, -1", new[] { middle.IndexOf(40), middle.LastIndexOf(20), middle.IndexOf(6) });
    Check.Throws<IndexOutOfRangeException>(() => array.AsSpan(1, 4)[4].ToString());
    Check.Throws<ArgumentOutOfRangeException>(() => array.AsSpan(1, 4).Slice(2, 3));
    Check.Throws<ArgumentException>(() => array.AsSpan().CopyTo(array.AsSpan(1)));
    Check.Equal(0, default(Span<int>).ToArray().Length);
  }

  public static void AreMadeByStackalloc() {
    int count = 3;
    Span<long> places = stackalloc long[count];
    places[2] = 7;
    Check.Items("0, 0, 7", places.ToArray());
  }

  public static void ReadTexts() {
    ReadOnlySpan<char> line = " width = 42 ";
    int sign = line.IndexOf('=');
    Check.Equal('w', line[1]);
    Check.Equal("width", new string(line.Slice(0, sign).Trim()));
    Check.Equal(42, int.Parse(line.Slice(sign + 1)));
    Check.Equal("wi", new StringBuilder().Append(line.Slice(1, 2)).ToString());
    Check.True(line.TrimEnd().EndsWith("42".AsSpan()) && !line.StartsWith("w".AsSpan()));
  }

  public static void CarryBytes() {
    var bytes = new byte[6];
    BinaryPrimitives.WriteInt32BigEndian(bytes.AsSpan(2), -2);
    BinaryPrimitives.WriteUInt16LittleEndian(bytes, 0x1234);
    Check.Equal("34-12-FF-FF-FF-FE", BitConverter.ToString(bytes));
    Check.Equal((short)0x3412, BinaryPrimitives.ReadInt16BigEndian(bytes));
    Check.Throws<ArgumentOutOfRangeException>(() => BitConverter.ToInt32(bytes.AsSpan(0, 3)));

    var stream = new MemoryStream();
    stream.Write(bytes);
    stream.Position = 4;
    Check.Equal(2, stream.Read(bytes.AsSpan(1)));
    Check.Equal("34-FF-FE-FF", BitConverter.ToString(bytes, 0, 4));
  }

  public static void ArePooled() {
    byte[] rented = ArrayPool<byte>.Shared.Rent(17);
    ArrayPool<byte>.Shared.Return(rented);
    Check.True(rented.Length >= 17 && ArrayPool<byte>.Shared.Rent(20) == rented);
    Check.True(ArrayPool<byte>.Shared.Rent(20) != rented);
  }

  public static void RangesCountFromBothEnds() {
    int[] all = { 0, 1, 2, 3, 4 };
    Check.Items("1, 2, 3", RuntimeHelpers.GetSubArray(all, new Range(1, new Index(1, true))));
    Check.Equal("^1 ..^2", Index.FromEnd(1) + " " + Range.EndAt(Index.FromEnd(2)).ToString().Substring(1));
    Check.Equal((2, 3), Range.StartAt(2).GetOffsetAndLength(5));
    Check.Throws<ArgumentOutOfRangeException>(() => Range.StartAt(6).GetOffsetAndLength(5));
    Check.True(new SwitchExpressionException((object)7).Message.EndsWith("Unmatched value was 7."));
  }
}
