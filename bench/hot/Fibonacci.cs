using System;

// Recursive calls.
static class Fibonacci {
  static int Fib(int n) { return n < 2 ? n : Fib(n - 1) + Fib(n - 2); }

  static void Main() { Console.WriteLine(Fib(33)); }
}
