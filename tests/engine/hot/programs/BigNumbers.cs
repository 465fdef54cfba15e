using System;
using System.Globalization;
using System.Linq;
using System.Numerics;
using System.Text;

static class BigNumbers {
  /// Gibbons' spigot.
  static string Pi(int count) {
    var digits = new StringBuilder();
    BigInteger q = 1, r = 180, t = 60;
    for (long i = 2; digits.Length < count; i++) {
      BigInteger u = 3 * (3 * i + 1) * (3 * i + 2), y = (q * (27 * i - 12) + 5 * r) / (5 * t);
      digits.Append((int)y);
      r = 10 * u * (q * (5 * i - 2) + r - y * t);
      q *= 10 * i * (2 * i - 1);
      t *= u;
    }
    return digits.ToString();
  }

  static void Main() {
    Console.WriteLine(Pi(300));
    Console.WriteLine(Enumerable.Range(1, 1000).Aggregate(BigInteger.One, (product, n) => product * n));

    // Around the edges of limbs, and long enough for products to be split evenly and unevenly.
    BigInteger one = 1;
    BigInteger[] sizes = {0, 1, 3037000500, long.MaxValue, one << 63, ulong.MaxValue, one << 64, (one << 128) - 1,
                          (one << 191) + 1, BigInteger.Pow(10, 38), (one << 2240) - 1, BigInteger.Pow(7, 2500)};
    BigInteger[] all = sizes.Concat(sizes.Skip(1).Select(size => -size)).ToArray();
    foreach (BigInteger a in all) {
      Console.WriteLine($"{a:N0} {a << 67} {a >> 1} {a >> 64} {~a} {BitConverter.ToString(a.ToByteArray())}");
      if (BigInteger.Parse($"{a}") != a || BigInteger.Parse($"{a:x}", NumberStyles.HexNumber) != a ||
          new BigInteger(a.ToByteArray()) != a) {
        Console.WriteLine("It doesn't come back.");
      }
      foreach (BigInteger b in all.Where(b => !b.IsZero)) {
        BigInteger[] results = {a + b, a - b, a * b, a / b, a % b, a & b, a | b, a ^ b, a.CompareTo(b),
                                BigInteger.ModPow(BigInteger.Abs(a), 11, b)};
        Console.WriteLine(string.Join(" ", results.Select(result => result % 1000000000000000003)));
      }
    }
    Console.WriteLine(BigInteger.GreatestCommonDivisor(BigInteger.Pow(6, 200), -BigInteger.Pow(10, 90)));
  }
}
