using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Linq;
using System.Threading;

/// Producers write lines into a bounded buffer, splitters pass their words on, and a counter outlives `Main`.
class BoundedBuffer<T> {
  readonly Queue<T> _items = new Queue<T>();

  public void Put(T item) {
    lock (_items) {
      while (_items.Count == 4) Monitor.Wait(_items);
      _items.Enqueue(item);
      Monitor.PulseAll(_items);
    }
  }

  public T Take() {
    lock (_items) {
      while (_items.Count == 0) Monitor.Wait(_items);
      Monitor.PulseAll(_items);
      return _items.Dequeue();
    }
  }
}

static class Program {
  static readonly string[] Words = { "ash", "birch", "cedar", "elm", "fir", "oak", "pine" };

  static Thread Start(ThreadStart work) {
    var thread = new Thread(work);
    thread.Start();
    return thread;
  }

  static void Main() {
    var lines = new BoundedBuffer<string>();
    var words = new BlockingCollection<string>(16);
    var counts = new ConcurrentDictionary<string, int>();

    List<Thread> producers = Enumerable.Range(1, 3).Select(seed => Start(() => {
      for (int line = 0; line < 100; line++)
        lines.Put(string.Join(" ", Enumerable.Range(0, 5).Select(i => Words[(seed * line + i * i) % Words.Length])));
    })).ToList();
    List<Thread> splitters = Enumerable.Range(0, 2).Select(_ => Start(() => {
      for (string line; (line = lines.Take()) != null;) Array.ForEach(line.Split(' '), words.Add);
    })).ToList();
    Start(() => {
      foreach (string word in words.GetConsumingEnumerable()) counts.AddOrUpdate(word, 1, (_, count) => count + 1);
      Thread.Sleep(30);
      foreach (var pair in counts.OrderBy(pair => pair.Key)) Console.WriteLine($"{pair.Key} {pair.Value}");
    });
    new Thread(() => Thread.Sleep(Timeout.Infinite)) { IsBackground = true }.Start();

    producers.ForEach(thread => thread.Join());
    splitters.ForEach(_ => lines.Put(null));
    splitters.ForEach(thread => thread.Join());
    Console.WriteLine("all split");
    words.CompleteAdding();
  }
}
