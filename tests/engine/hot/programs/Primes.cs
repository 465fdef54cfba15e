using System;

// The published counts of primes below the powers of ten.
static class Primes {
  static void Main() {
    var isComposite = new bool[100000];
    int count = 0, next = 10;
    for (int n = 2; n <= isComposite.Length; n++) {
      if (n == next) {
        Console.WriteLine("below " + n + ": " + count);
        next *= 10;
      } else if (!isComposite[n]) {
        count++;
        for (int multiple = 2 * n; multiple < isComposite.Length; multiple += n) isComposite[multiple] = true;
      }
    }
  }
}
