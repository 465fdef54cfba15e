using System;

// A large array, written and read.
static class Sieve {
  static int CountPrimes(int limit) {
    var isPrime = new bool[limit + 1];
    for (int n = 1; n <= limit; n++) isPrime[n] = true;
    int count = 0;
    for (int n = 2; n <= limit; n++) {
      if (!isPrime[n]) continue;
      count++;
      for (int multiple = n + n; multiple <= limit; multiple += n) isPrime[multiple] = false;
    }
    return count;
  }

  static void Main() {
    int total = 0;
    for (int round = 0; round < 60; round++) total += CountPrimes(100000);
    Console.WriteLine(total);
  }
}
