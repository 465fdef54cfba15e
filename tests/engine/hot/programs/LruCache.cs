using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

class Cache<TKey, TValue> : IEnumerable<KeyValuePair<TKey, TValue>> {
  readonly Dictionary<TKey, LinkedListNode<KeyValuePair<TKey, TValue>>> nodes =
      new Dictionary<TKey, LinkedListNode<KeyValuePair<TKey, TValue>>>();
  readonly LinkedList<KeyValuePair<TKey, TValue>> recent = new LinkedList<KeyValuePair<TKey, TValue>>();
  readonly int capacity;

  public int Hits { get; private set; }
  public int Misses { get; private set; }

  public Cache(int capacity) { this.capacity = capacity; }

  public TValue Get(TKey key, Func<TKey, TValue> make) {
    if (nodes.TryGetValue(key, out var node)) {
      Hits++;
      recent.Remove(node);
      recent.AddFirst(node);
      return node.Value.Value;
    }
    Misses++;
    TValue value = make(key);
    nodes.Add(key, recent.AddFirst(new KeyValuePair<TKey, TValue>(key, value)));
    if (nodes.Count > capacity) {
      nodes.Remove(recent.Last.Value.Key);
      recent.RemoveLast();
    }
    return value;
  }

  public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator() => recent.GetEnumerator();
  IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

class LruCache {
  static int Collatz(Cache<long, int> cache, long start) =>
      cache.Get(start, n => n == 1 ? 0 : 1 + Collatz(cache, n % 2 == 0 ? n / 2 : 3 * n + 1));

  static void Main() {
    foreach (int capacity in new[] { 4, 64, 1024 }) {
      var cache = new Cache<long, int>(capacity);
      int longest = Enumerable.Range(1, 300).Max(n => Collatz(cache, n));
      Console.WriteLine($"{capacity}: longest {longest}, {cache.Hits} hits, {cache.Misses} misses");
      Console.WriteLine(string.Join(" ", cache.Take(4)));
    }
  }
}
