using System;

// A thousand closures with state, some of them made anew in every tick.
static class Closures {
  static Func<int, int> Counter(int step) {
    int count = 0;
    return ticks => count += step * ticks;
  }

  static void Main() {
    var counters = new Func<int, int>[1000];
    for (int i = 0; i < counters.Length; i++) counters[i] = Counter(i % 5);
    long total = 0;
    for (int tick = 0; tick < 5000; tick++) {
      for (int i = 0; i < counters.Length; i++) total += counters[i](2);
      for (int i = tick % 20; i < counters.Length; i += 20) counters[i] = Counter(i % 7);
    }
    Console.WriteLine(total);
  }
}
