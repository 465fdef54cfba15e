using System;
using System.Linq;
using System.Threading;
using System.Threading.Tasks;

/// Orders are fetched, three at a time and with retries, and priced on the pool. One never answers.
static class Program {
  static readonly SemaphoreSlim Connections = new SemaphoreSlim(3);
  static int _open, _mostOpen, _retries;

  static async Task<int> Fetch(int order, int attempt, CancellationToken token) {
    await Connections.WaitAsync(token);
    try {
      lock (Connections) _mostOpen = Math.Max(_mostOpen, Interlocked.Increment(ref _open));
      await Task.Delay(order == 7 ? Timeout.Infinite : 20 + order % 3, token);
      if (attempt < order % 4) throw new TimeoutException($"order {order} is unreachable");
      return order * 37 % 100;
    } finally {
      Interlocked.Decrement(ref _open);
      Connections.Release();
    }
  }

  static int Steps(long n) => n <= 1 ? 0 : 1 + Steps(n % 2 == 0 ? n / 2 : 3 * n + 1);

  static async Task<string> Process(int order, CancellationToken token) {
    for (int attempt = 0;; attempt++) {
      try {
        int amount = await Fetch(order, attempt, token);
        return $"order {order} costs {await Task.Run(() => Steps(amount))}";
      } catch (TimeoutException) when (attempt < 2) {
        Interlocked.Increment(ref _retries);
        await Task.Yield();
      } catch (TimeoutException error) {
        return error.Message;
      } catch (OperationCanceledException) {
        return $"order {order} was given up";
      }
    }
  }

  static void Main() => Run().GetAwaiter().GetResult();

  static async Task Run() {
    using (var source = new CancellationTokenSource()) {
      Task<string>[] orders = Enumerable.Range(1, 12).Select(order => Process(order, source.Token)).ToArray();
      await Task.WhenAll(orders.Where((_, index) => index != 6));
      source.CancelAfter(5);
      foreach (string line in await Task.WhenAll(orders)) Console.WriteLine(line);
    }
    Console.WriteLine($"{_retries} retries, {_mostOpen} connections");
  }
}
