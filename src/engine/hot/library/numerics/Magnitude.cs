using System.Collections.Generic;
using System.Text;

namespace System.Numerics {
  /// Unsigned numbers as arrays of limbs, the lowest first and the highest not 0. They are never changed.
  static class Magnitude {
    const int LimbDigits = 19;
    public static readonly ulong[] Zero = {};

    public static extern int Compare(ulong[] a, ulong[] b);
    public static extern ulong[] Add(ulong[] a, ulong[] b);
    public static extern ulong[] Subtract(ulong[] larger, ulong[] smaller);
    public static extern ulong[] Multiply(ulong[] a, ulong[] b);
    /// `remainder` must be a local.
    public static extern ulong[] Divide(ulong[] a, ulong[] b, out ulong[] remainder);
    /// Down where `bits` is negative.
    public static extern ulong[] Shift(ulong[] value, long bits);

    public static ulong[] Of(ulong value) => value == 0 ? Zero : new[] {value};
    public static ulong Lowest(ulong[] limbs) => limbs.Length == 0 ? 0 : limbs[0];

    public static int BitLength(ulong[] limbs) {
      if (limbs.Length == 0) return 0;
      int bits = 64 * (limbs.Length - 1);
      for (ulong top = limbs[limbs.Length - 1]; top != 0; top >>= 1) bits++;
      return bits;
    }

    /// Halves the number until the pieces fit a limb.
    public static string ToDigits(ulong[] limbs) {
      var powers = new List<ulong[]> {Of(10000000000000000000)};
      for (ulong[] last = powers[0]; last.Length * 2 - 1 <= limbs.Length;) powers.Add(last = Multiply(last, last));
      var text = new StringBuilder();
      AppendDigits(text, limbs, powers, powers.Count - 1);
      return text.Length == 0 ? "0" : text.ToString();
    }

    public static ulong[] OfDigits(string digits) {
      if (digits.Length <= LimbDigits) return Of(ulong.Parse(digits));
      int low = digits.Length / 2, high = digits.Length - low;
      return Add(Multiply(OfDigits(digits.Substring(0, high)), BigInteger.Pow(10, low).Limbs),
                 OfDigits(digits.Substring(high)));
    }

    /// `limbs` is less than the square of the power at `level`. Zeros at the text's beginning are left out.
    static void AppendDigits(StringBuilder text, ulong[] limbs, List<ulong[]> powers, int level) {
      if (limbs.Length == 0) {
        if (text.Length > 0) text.Append('0', LimbDigits << level + 1);
      } else if (level < 0) {
        text.Append(limbs[0].ToString().PadLeft(text.Length > 0 ? LimbDigits : 0, '0'));
      } else {
        AppendDigits(text, Divide(limbs, powers[level], out ulong[] low), powers, level - 1);
        AppendDigits(text, low, powers, level - 1);
      }
    }
  }
}
