namespace System.Numerics {
  public partial struct BigInteger {
    public static bool operator ==(BigInteger left, BigInteger right) => Compare(left, right) == 0;
    public static bool operator !=(BigInteger left, BigInteger right) => Compare(left, right) != 0;
    public static bool operator <(BigInteger left, BigInteger right) => Compare(left, right) < 0;
    public static bool operator <=(BigInteger left, BigInteger right) => Compare(left, right) <= 0;
    public static bool operator >(BigInteger left, BigInteger right) => Compare(left, right) > 0;
    public static bool operator >=(BigInteger left, BigInteger right) => Compare(left, right) >= 0;

    public static bool operator ==(BigInteger left, long right) => Compare(left, right) == 0;
    public static bool operator !=(BigInteger left, long right) => Compare(left, right) != 0;
    public static bool operator <(BigInteger left, long right) => Compare(left, right) < 0;
    public static bool operator <=(BigInteger left, long right) => Compare(left, right) <= 0;
    public static bool operator >(BigInteger left, long right) => Compare(left, right) > 0;
    public static bool operator >=(BigInteger left, long right) => Compare(left, right) >= 0;

    public static bool operator ==(long left, BigInteger right) => Compare(left, right) == 0;
    public static bool operator !=(long left, BigInteger right) => Compare(left, right) != 0;
    public static bool operator <(long left, BigInteger right) => Compare(left, right) < 0;
    public static bool operator <=(long left, BigInteger right) => Compare(left, right) <= 0;
    public static bool operator >(long left, BigInteger right) => Compare(left, right) > 0;
    public static bool operator >=(long left, BigInteger right) => Compare(left, right) >= 0;

    public static bool operator ==(BigInteger left, ulong right) => Compare(left, right) == 0;
    public static bool operator !=(BigInteger left, ulong right) => Compare(left, right) != 0;
    public static bool operator <(BigInteger left, ulong right) => Compare(left, right) < 0;
    public static bool operator <=(BigInteger left, ulong right) => Compare(left, right) <= 0;
    public static bool operator >(BigInteger left, ulong right) => Compare(left, right) > 0;
    public static bool operator >=(BigInteger left, ulong right) => Compare(left, right) >= 0;

    public static bool operator ==(ulong left, BigInteger right) => Compare(left, right) == 0;
    public static bool operator !=(ulong left, BigInteger right) => Compare(left, right) != 0;
    public static bool operator <(ulong left, BigInteger right) => Compare(left, right) < 0;
    public static bool operator <=(ulong left, BigInteger right) => Compare(left, right) <= 0;
    public static bool operator >(ulong left, BigInteger right) => Compare(left, right) > 0;
    public static bool operator >=(ulong left, BigInteger right) => Compare(left, right) >= 0;
  }
}
