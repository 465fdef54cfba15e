using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Diagnostics;
using System.Linq;
using System.Runtime.CompilerServices;
using System.Threading;
using System.Threading.Tasks;

static class Threads {
  static void Together(int count, Action<int> work) {
    Thread[] threads = Enumerable.Range(0, count).Select(i => new Thread(() => work(i))).ToArray();
    foreach (Thread thread in threads) thread.Start();
    foreach (Thread thread in threads) thread.Join();
  }

  public static void EveryLockExcludes() {
    var gate = new object();
    var mutex = new Mutex();
    var slim = new SemaphoreSlim(1);
    var semaphore = new Semaphore(1, 1);
    var turn = new AutoResetEvent(true);
    var shared = new ReaderWriterLockSlim();
    var locks = new Dictionary<Action, Action> {
      { () => Monitor.Enter(gate), () => Monitor.Exit(gate) },
      { () => mutex.WaitOne(), mutex.ReleaseMutex },
      { slim.Wait, () => slim.Release() },
      { () => semaphore.WaitOne(), () => semaphore.Release() },
      { () => turn.WaitOne(), () => turn.Set() },
      { shared.EnterWriteLock, shared.ExitWriteLock },
    };
    foreach (var each in locks) {
      int count = 0;
      Together(4, _ => {
        for (int i = 0; i < 100; i++) {
          each.Key();
          int seen = count;
          Thread.Yield();
          count = seen + 1;
          each.Value();
        }
      });
      Check.Equal(400, count);
    }
  }

  /// Long enough for the threads to be interrupted at all places.
  public static void AtomicOperationsLoseNothing() {
    var gate = new object();
    long exchanged = 0, locked = 0, added = 0;
    var watch = Stopwatch.StartNew();
    Together(4, _ => {
      while (watch.ElapsedMilliseconds < 300) {
        for (int i = 0; i < 100; i++) {
          for (long seen = -1, found; (found = Interlocked.CompareExchange(ref exchanged, seen + 1, seen)) != seen;)
            seen = found;
          lock (gate) locked = Math.Max(locked, 0) + 1;
          Interlocked.Increment(ref added);
        }
      }
    });
    Check.Equal(added, exchanged);
    Check.Equal(added, locked);
  }

  public static void MonitorWaitLetsGoOfAllLevels() {
    var gate = new object();
    bool isPulsed = false;
    lock (gate) {
      lock (gate) {
        Check.True(!Task.Run(() => Monitor.TryEnter(gate, 5)).Result);
        Check.True(!Monitor.Wait(gate, 1));
        Task.Run(() => {
          lock (gate) {
            Monitor.Pulse(gate);
            isPulsed = true;
          }
        });
        Check.True(Monitor.Wait(gate) && isPulsed);
      }
      Check.True(Monitor.IsEntered(gate));
    }
    Check.Throws<SynchronizationLockException>(() => Monitor.Exit(gate));
    Check.Throws<ArgumentNullException>(() => Monitor.Enter(null));
  }

  static volatile bool _isRaised;

  public static void SpinningThreadsSeeEachOther() {
    Task spinner = Task.Run(() => {
      while (!_isRaised) {}
    });
    Task.Run(() => _isRaised = true);
    while (!spinner.IsCompleted) {}
  }

  static volatile int[] _published = {0};
  static int[] _plain = {0};

  public static void AVolatileReadSeesAnotherArray() {
    Task.Delay(5).ContinueWith(_ => _published = new[] { 1 });
    for (int first = _published[0]; first == 0;) first = _published[0];
    Task.Delay(5).ContinueWith(_ => _plain = new int[2]);
    for (int length = _plain.Length; length < 2;) length = Volatile.Read(ref _plain).Length;
  }

  public static void PoolStaysSmallYetBlockedItemsStarveNothing() {
    ThreadPool.GetMaxThreads(out int most, out int others);
    var workers = new ConcurrentDictionary<int, bool>();
    var done = new CountdownEvent(10000);
    for (int i = 0; i < 10000; i++) {
      ThreadPool.QueueUserWorkItem(_ => {
        ThreadPool.GetAvailableThreads(out int free, out int otherFree);
        workers[most - free] = Thread.CurrentThread.IsThreadPoolThread;
        done.Signal();
      });
    }
    done.Wait();
    Check.True(workers.Keys.Max() <= 64 && workers.Values.All(isOfPool => isOfPool));

    var barrier = new Barrier(80);
    Task.WaitAll(Enumerable.Range(0, 80).Select(_ => Task.Run(() => barrier.SignalAndWait())).ToArray());
    Check.Equal(1L, barrier.CurrentPhaseNumber);
    Check.Equal(1024, Leaves(10));
  }

  static int Leaves(int depth) {
    if (depth == 0) return 1;
    Task<int> left = Task.Run(() => Leaves(depth - 1)), right = Task.Run(() => Leaves(depth - 1));
    return left.Result + right.Result;
  }

  [ThreadStatic] static int _own;

  public static void ThreadsKeepTheirOwnValues() {
    var local = new ThreadLocal<int>(() => 10, true);
    var barrier = new Barrier(3);
    _own = 100;
    Together(3, i => {
      _own += i;
      local.Value += i;
      barrier.SignalAndWait();
      Check.Equal(i, _own);
    });
    Check.Equal(100, _own);
    Check.Items("10, 11, 12", local.Values.OrderBy(value => value));
  }

  public static void WaitsForSeveralHandlesTakeAllOrNothing() {
    var first = new AutoResetEvent(false);
    var second = new AutoResetEvent(true);
    WaitHandle[] both = { first, second };
    Check.True(!WaitHandle.WaitAll(both, 1));
    Check.Equal(1, WaitHandle.WaitAny(both, 0));
    Check.Equal(WaitHandle.WaitTimeout, WaitHandle.WaitAny(both, 1));
  }

  public static void TimersRepeatUntilTheyAreDisposed() {
    Func<Action, IDisposable> ofComponents = tick => {
      var timer = new System.Timers.Timer(1) { Enabled = true };
      timer.Elapsed += (sender, e) => tick();
      return timer;
    };
    foreach (var start in new[] { tick => new Timer(_ => tick(), null, 0, 1), ofComponents }) {
      int ticks = 0;
      using (start(() => Interlocked.Increment(ref ticks))) SpinWait.SpinUntil(() => ticks >= 3);
      int last = ticks;
      Thread.Sleep(40);
      Check.True(ticks < last + 5);  // Calls that had begun may end at any time.
    }
  }

  public static void InterruptEndsOneWait() {
    var gate = new object();
    Action waitForPulse = () => {
      lock (gate) Monitor.Wait(gate);
    };
    foreach (Action wait in new[] { () => Thread.Sleep(-1), Thread.CurrentThread.Join, waitForPulse }) {
      var thread = new Thread(() => {
        Check.Throws<ThreadInterruptedException>(wait);
        Thread.Sleep(1);
      });
      thread.Start();
      SpinWait.SpinUntil(() => thread.ThreadState == System.Threading.ThreadState.WaitSleepJoin);
      thread.Interrupt();
      thread.Join();
    }
  }

  sealed class Counter {
    [MethodImpl(MethodImplOptions.Synchronized)]
    public static bool HoldsType() => Monitor.IsEntered(typeof(Counter));

    [MethodImpl(MethodImplOptions.Synchronized)]
    public string Tell(int number) {
      while (number > 9) number -= 10;
      try {
        switch (number) {
          case 0: return null;
          case 1: return "" + Monitor.IsEntered(this);
          case 2: throw new FormatException("caught");
        }
      } catch (Exception error) when (error is FormatException) {
        return error.Message;
      }
      throw new TimeoutException();
    }
  }

  public static void SynchronizedMethodsHoldTheirLock() {
    var counter = new Counter();
    Check.Items(", True, caught", new[] { 0, 21, 2 }.Select(counter.Tell));
    Check.Throws<TimeoutException>(() => counter.Tell(3));
    Check.True(Counter.HoldsType() && !Monitor.IsEntered(typeof(Counter)) && !Monitor.IsEntered(counter));
  }

  public static void ParallelLoopsVisitEachIndexOnce() {
    long sum = 0;
    Parallel.For(0, 1000, () => 0L, (i, state, part) => {
      if (i % 100 == 0) Thread.Sleep(1);
      return part + i;
    }, part => Interlocked.Add(ref sum, part));
    Check.Equal(999L * 1000 / 2, sum);

    var ranges = new ConcurrentBag<Tuple<int, int>>();
    Parallel.ForEach(Partitioner.Create(-1, 8, 4), range => ranges.Add(range));
    Check.Items("(-1, 3), (3, 7), (7, 8)", new SortedSet<Tuple<int, int>>(ranges));

    ParallelLoopResult broken = Parallel.ForEach("abcdef", (letter, state) => {
      if (letter >= 'c') state.Break();
    });
    Check.True(!broken.IsCompleted && broken.LowestBreakIteration == 2);

    var meeting = new Barrier(2);
    Action meet = () => {
      meeting.SignalAndWait();
      throw new FormatException();
    };
    Check.Equal(2, Check.Throws<AggregateException>(() => Parallel.Invoke(meet, meet)).InnerExceptions.Count);
  }
}
