namespace System.Numerics {
  /// Fractions are cut off.
  public partial struct BigInteger {
    public BigInteger(int value) : this(value, null) {}
    public BigInteger(uint value) : this(value, null) {}
    public BigInteger(long value) { this = value; }
    public BigInteger(ulong value) { this = value; }
    public BigInteger(float value) : this((double)value) {}

    public BigInteger(double value) {
      if (double.IsNaN(value) || double.IsInfinity(value)) {
        throw new OverflowException("BigInteger cannot represent infinity or what is not a number.");
      }
      long bits = BitConverter.DoubleToInt64Bits(value);
      BigInteger size = (BigInteger)(bits & (1L << 52) - 1 | 1L << 52) << (int)(bits >> 52 & 0x7FF) - 1075;
      this = value < 0 ? -size : size;
    }

    public BigInteger(decimal value) {
      int[] bits = decimal.GetBits(decimal.Truncate(value));
      this = Of(((BigInteger)(uint)bits[2] << 64 | (ulong)bits[1] << 32 | (uint)bits[0]).Limbs, value < 0);
    }

    public static implicit operator BigInteger(sbyte value) => new BigInteger(value, null);
    public static implicit operator BigInteger(byte value) => new BigInteger(value, null);
    public static implicit operator BigInteger(short value) => new BigInteger(value, null);
    public static implicit operator BigInteger(ushort value) => new BigInteger(value, null);
    public static implicit operator BigInteger(int value) => new BigInteger(value, null);
    public static implicit operator BigInteger(uint value) => new BigInteger(value, null);
    public static implicit operator BigInteger(long value) =>
        value != long.MinValue ? new BigInteger(value, null) : Of(Magnitude.Of(1UL << 63), true);
    public static implicit operator BigInteger(ulong value) =>
        (long)value >= 0 ? new BigInteger((long)value, null) : Of(Magnitude.Of(value), false);
    public static explicit operator BigInteger(float value) => new BigInteger(value);
    public static explicit operator BigInteger(double value) => new BigInteger(value);
    public static explicit operator BigInteger(decimal value) => new BigInteger(value);

    public static explicit operator sbyte(BigInteger value) =>
        (sbyte)value.Within(sbyte.MinValue, sbyte.MaxValue, "SByte");
    public static explicit operator byte(BigInteger value) =>
        (byte)value.Within(byte.MinValue, byte.MaxValue, "Byte");
    public static explicit operator short(BigInteger value) =>
        (short)value.Within(short.MinValue, short.MaxValue, "Int16");
    public static explicit operator ushort(BigInteger value) =>
        (ushort)value.Within(ushort.MinValue, ushort.MaxValue, "UInt16");
    public static explicit operator int(BigInteger value) =>
        (int)value.Within(int.MinValue, int.MaxValue, "Int32");
    public static explicit operator uint(BigInteger value) =>
        (uint)value.Within(uint.MinValue, uint.MaxValue, "UInt32");
    public static explicit operator long(BigInteger value) =>
        (long)value.Within(long.MinValue, long.MaxValue, "Int64");
    public static explicit operator ulong(BigInteger value) =>
        value._small >= 0 && value.Limbs.Length <= 1
            ? Magnitude.Lowest(value.Limbs) : throw NumberText.Overflow("UInt64");
    public static explicit operator float(BigInteger value) => (float)(double)value;

    public static explicit operator double(BigInteger value) {
      if (value._limbs == null) return value._small;
      int dropped = Magnitude.BitLength(value._limbs) - 63;
      return value._small * (long)Magnitude.Shift(value._limbs, -dropped)[0] * Math.Pow(2, dropped);
    }

    public static explicit operator decimal(BigInteger value) {
      if (Magnitude.BitLength(value.Limbs) > 96) throw NumberText.Overflow("Decimal");
      ulong[] words = Abs(value).ToWords(2);
      return new decimal((int)words[0], (int)(words[0] >> 32), (int)words[1], value._small < 0, 0);
    }

    long Within(long least, long most, string type) {
      bool isLong = _limbs == null || this == long.MinValue;
      long value = _limbs == null ? _small : long.MinValue;
      return isLong && value >= least && value <= most ? value : throw NumberText.Overflow(type);
    }
  }
}
