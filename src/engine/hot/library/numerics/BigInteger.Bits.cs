namespace System.Numerics {
  /// Here a negative number is its two's complement, with ones without end at the top.
  public partial struct BigInteger {
    /// The lowest byte comes first.
    public BigInteger(byte[] value) {
      int count = Argument.NotNull(value, nameof(value)).Length;
      var words = new ulong[count / 8 + 1];
      byte filling = (byte)(count > 0 && value[count - 1] >= 0x80 ? 0xFF : 0);
      for (int i = 0; i < words.Length * 8; i++) words[i / 8] |= (ulong)(i < count ? value[i] : filling) << i * 8;
      this = OfWords(words);
    }

    public byte[] ToByteArray() {
      var bytes = new byte[Magnitude.BitLength((_small < 0 ? ~this : this).Limbs) / 8 + 1];
      ulong[] words = ToWords(Limbs.Length + 1);
      for (int i = 0; i < bytes.Length; i++) bytes[i] = (byte)(words[i / 8] >> i * 8);
      return bytes;
    }

    public static BigInteger operator ~(BigInteger value) => -value - 1;
    public static BigInteger operator &(BigInteger left, BigInteger right) =>
        AreSmall(left, right) ? left._small & right._small : Bitwise(left, right, (a, b) => a & b);
    public static BigInteger operator |(BigInteger left, BigInteger right) =>
        AreSmall(left, right) ? left._small | right._small : Bitwise(left, right, (a, b) => a | b);
    public static BigInteger operator ^(BigInteger left, BigInteger right) =>
        AreSmall(left, right) ? left._small ^ right._small : Bitwise(left, right, (a, b) => a ^ b);
    public static BigInteger operator <<(BigInteger value, int shift) => value.Shifted(shift);
    public static BigInteger operator >>(BigInteger value, int shift) => value.Shifted(-(long)shift);

    BigInteger Shifted(long bits) {
      if (bits <= 0 && _limbs == null) return _small >> (int)Math.Min(-bits, 63);
      return bits < 0 && _small < 0 ? ~(~this).Shifted(bits) : Of(Magnitude.Shift(Limbs, bits), _small < 0);
    }

    static BigInteger Bitwise(BigInteger left, BigInteger right, Func<ulong, ulong, ulong> operation) {
      int count = Math.Max(left.Limbs.Length, right.Limbs.Length) + 1;
      ulong[] words = left.ToWords(count), others = right.ToWords(count);
      for (int i = 0; i < count; i++) words[i] = operation(words[i], others[i]);
      return OfWords(words);
    }

    ulong[] ToWords(int count) {
      var words = new ulong[count];
      (_small < 0 ? ~this : this).Limbs.CopyTo(words, 0);
      return _small < 0 ? Inverted(words) : words;
    }

    static BigInteger OfWords(ulong[] words) {
      bool isNegative = (long)words[words.Length - 1] < 0;
      // Adding nothing drops the zeros at the top.
      BigInteger size = Of(Magnitude.Add(isNegative ? Inverted(words) : words, Magnitude.Zero), false);
      return isNegative ? ~size : size;
    }

    static ulong[] Inverted(ulong[] words) {
      for (int i = 0; i < words.Length; i++) words[i] = ~words[i];
      return words;
    }
  }
}
