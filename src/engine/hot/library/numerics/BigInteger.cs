namespace System.Numerics {
  public partial struct BigInteger : IFormattable, IComparable, IComparable<BigInteger>, IEquatable<BigInteger> {
    // A value whose magnitude fits a `long` is `_small` and has no limbs. Else `_small` is its sign.
    readonly long _small;
    readonly ulong[] _limbs;

    BigInteger(long small, ulong[] limbs) {
      _small = small;
      _limbs = limbs;
    }

    static BigInteger Of(ulong[] limbs, bool isNegative) {
      if (limbs.Length > 1 || (long)Magnitude.Lowest(limbs) < 0) return new BigInteger(isNegative ? -1 : 1, limbs);
      long small = (long)Magnitude.Lowest(limbs);
      return new BigInteger(isNegative ? -small : small, null);
    }

    public static BigInteger Zero => 0;
    public static BigInteger One => 1;
    public static BigInteger MinusOne => -1;
    public int Sign => Math.Sign(_small);
    public bool IsZero => _small == 0;
    public bool IsOne => _small == 1 && _limbs == null;
    public bool IsEven => ((_limbs == null ? (ulong)_small : _limbs[0]) & 1) == 0;
    public bool IsPowerOfTwo => _small > 0 && (this & (this - 1)).IsZero;
    internal ulong[] Limbs => _limbs ?? Magnitude.Of((ulong)Math.Abs(_small));

    public static BigInteger operator +(BigInteger value) => value;
    public static BigInteger operator -(BigInteger value) => new BigInteger(-value._small, value._limbs);
    public static BigInteger operator ++(BigInteger value) => value + 1;
    public static BigInteger operator --(BigInteger value) => value - 1;
    public static BigInteger operator -(BigInteger left, BigInteger right) => left + -right;

    public static BigInteger operator +(BigInteger left, BigInteger right) {
      long sum = left._small + right._small;
      if (AreSmall(left, right) && ((left._small ^ sum) & (right._small ^ sum)) >= 0) return sum;
      ulong[] a = left.Limbs, b = right.Limbs;
      if (!DifferInSign(left, right)) return Of(Magnitude.Add(a, b), left._small < 0);
      return Magnitude.Compare(a, b) >= 0 ? Of(Magnitude.Subtract(a, b), left._small < 0)
                                          : Of(Magnitude.Subtract(b, a), right._small < 0);
    }

    public static BigInteger operator *(BigInteger left, BigInteger right) =>
        AreSmall(left, right) && Math.Abs((double)left._small * right._small) < 9e18
            ? new BigInteger(left._small * right._small, null)
            : Of(Magnitude.Multiply(left.Limbs, right.Limbs), DifferInSign(left, right));

    public static BigInteger operator /(BigInteger dividend, BigInteger divisor) => AreSmall(dividend, divisor)
        ? new BigInteger(dividend._small / divisor._small, null) : DivRem(dividend, divisor, out BigInteger rest);

    public static BigInteger operator %(BigInteger dividend, BigInteger divisor) {
      if (AreSmall(dividend, divisor)) return new BigInteger(dividend._small % divisor._small, null);
      DivRem(dividend, divisor, out BigInteger rest);
      return rest;
    }

    public static BigInteger DivRem(BigInteger dividend, BigInteger divisor, out BigInteger remainder) {
      if (divisor.IsZero) throw new DivideByZeroException();
      ulong[] quotient = Magnitude.Divide(dividend.Limbs, divisor.Limbs, out ulong[] rest);
      remainder = Of(rest, dividend._small < 0);
      return Of(quotient, DifferInSign(dividend, divisor));
    }

    public static BigInteger Add(BigInteger left, BigInteger right) => left + right;
    public static BigInteger Subtract(BigInteger left, BigInteger right) => left - right;
    public static BigInteger Multiply(BigInteger left, BigInteger right) => left * right;
    public static BigInteger Divide(BigInteger dividend, BigInteger divisor) => dividend / divisor;
    public static BigInteger Remainder(BigInteger dividend, BigInteger divisor) => dividend % divisor;
    public static BigInteger Negate(BigInteger value) => -value;
    public static BigInteger Abs(BigInteger value) => value._small < 0 ? -value : value;
    public static BigInteger Min(BigInteger left, BigInteger right) => left <= right ? left : right;
    public static BigInteger Max(BigInteger left, BigInteger right) => left >= right ? left : right;

    public static BigInteger Pow(BigInteger value, int exponent) {
      BigInteger power = 1;
      for (Argument.NotNegative(exponent, nameof(exponent)); exponent > 0; exponent >>= 1) {
        if ((exponent & 1) != 0) power *= value;
        if (exponent > 1) value *= value;
      }
      return power;
    }

    public static BigInteger ModPow(BigInteger value, BigInteger exponent, BigInteger modulus) {
      Argument.NotNegative(exponent.Sign, nameof(exponent));
      BigInteger power = One % modulus;
      value %= modulus;
      ulong[] bits = exponent.Limbs;
      for (int i = Magnitude.BitLength(bits) - 1; i >= 0; i--) {
        power = power * power % modulus;
        if ((bits[i / 64] >> i & 1) != 0) power = power * value % modulus;
      }
      return power;
    }

    public static BigInteger GreatestCommonDivisor(BigInteger left, BigInteger right) {
      while (!right.IsZero) {
        BigInteger rest = left % right;
        left = right;
        right = rest;
      }
      return Abs(left);
    }

    public static double Log10(BigInteger value) => Logarithm(value, Math.Log10);
    public static double Log(BigInteger value) => Logarithm(value, Math.Log);
    public static double Log(BigInteger value, double baseValue) => Logarithm(value, x => Math.Log(x, baseValue));

    public static int Compare(BigInteger left, BigInteger right) {
      if (AreSmall(left, right) || left.Sign != right.Sign) return left._small.CompareTo(right._small);
      if (left._limbs == null || right._limbs == null) return left._limbs == null ? -left.Sign : left.Sign;
      return left.Sign * Magnitude.Compare(left._limbs, right._limbs);
    }

    public int CompareTo(BigInteger other) => Compare(this, other);
    public int CompareTo(long other) => Compare(this, other);
    public int CompareTo(ulong other) => Compare(this, other);
    public int CompareTo(object obj) => obj == null ? 1 :
        obj is BigInteger
            ? Compare(this, (BigInteger)obj) : throw new ArgumentException("The parameter must be a BigInteger.");
    public bool Equals(BigInteger other) => Compare(this, other) == 0;
    public bool Equals(long other) => Compare(this, other) == 0;
    public bool Equals(ulong other) => Compare(this, other) == 0;
    public override bool Equals(object obj) => obj is BigInteger && Equals((BigInteger)obj);

    public override int GetHashCode() {
      long hash = _small;
      foreach (ulong limb in _limbs ?? Magnitude.Zero) hash = hash * 1000003 + (long)limb;
      return hash.GetHashCode();
    }

    static bool AreSmall(BigInteger a, BigInteger b) => a._limbs == null && b._limbs == null;
    static bool DifferInSign(BigInteger a, BigInteger b) => (a._small ^ b._small) < 0;

    /// Beyond the range of `double`, the lower bits count only by their number.
    static double Logarithm(BigInteger value, Func<double, double> log) {
      int dropped = Math.Max(Magnitude.BitLength(value.Limbs) - 1000, 0);
      return log((double)(value >> dropped)) + dropped * log(2);
    }
  }
}
