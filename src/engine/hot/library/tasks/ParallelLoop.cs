using System.Collections.Generic;

namespace System.Threading.Tasks {
  public class ParallelOptions {
    int _maxDegree = -1;

    public CancellationToken CancellationToken { get; set; }
    public TaskScheduler TaskScheduler { get; set; } = TaskScheduler.Default;

    public int MaxDegreeOfParallelism {
      get => _maxDegree;
      set => _maxDegree = value > 0 || value == -1 ? value : throw new ArgumentOutOfRangeException(nameof(value));
    }
  }

  public struct ParallelLoopResult {
    public bool IsCompleted { get; internal set; }
    public long? LowestBreakIteration { get; internal set; }
  }

  public class ParallelLoopState {
    readonly ParallelLoop _loop;
    internal long Index;

    internal ParallelLoopState(ParallelLoop loop) { _loop = loop; }

    public bool IsStopped => _loop.IsStopped;
    public bool IsExceptional => _loop.HasFailed;
    public long? LowestBreakIteration => _loop.LowestBreak;
    public bool ShouldExitCurrentIteration => _loop.IsAbandoned || _loop.LowestBreak < Index;

    public void Stop() => _loop.IsStopped = true;

    public void Break() {
      using (Exclusive.Begin()) _loop.LowestBreak = Math.Min(Index, _loop.LowestBreak ?? Index);
    }
  }

  /// The caller and some helpers from the pool take the indices one by one. Nothing gets faster by that unless the body
  /// blocks, so the caller waits for no helper that hasn't begun.
  sealed class ParallelLoop {
    readonly ParallelOptions _options;
    readonly long _end;
    long _next;

    public bool IsStopped, HasFailed;
    public long? LowestBreak;

    public ParallelLoop(long from, long to, ParallelOptions parallelOptions) {
      _options = Argument.NotNull(parallelOptions, nameof(parallelOptions));
      _next = from;
      _end = to;
    }

    public bool IsAbandoned => IsStopped || HasFailed || _options.CancellationToken.IsCancellationRequested;

    public void Iterate(Action<long, ParallelLoopState> step) {
      var state = new ParallelLoopState(this);
      while (!IsAbandoned && LowestBreak == null && TryTake(out state.Index)) step(state.Index, state);
    }

    [Atomic]
    bool TryTake(out long index) => (index = _next < _end ? _next++ : _end) < _end;

    public ParallelLoopResult Run(int usualThreads, Action share) {
      var errors = new List<Exception>();
      Action guarded = () => {
        try {
          if (_next < _end) share();
        } catch (Exception error) {
          HasFailed = true;
          if (_options.CancellationToken.HasCaused(error)) return;
          using (Exclusive.Begin()) errors.Add(error);
        }
      };
      int threads = _options.MaxDegreeOfParallelism > 0 ? _options.MaxDegreeOfParallelism : usualThreads;
      var helpers = new List<Task>();
      for (long i = 1; i < Math.Min(Math.Min(threads, ThreadPool.MostWorkers), _end - _next); i++)
        helpers.Add(Task.Factory.StartNew(guarded, CancellationToken.None, TaskCreationOptions.DenyChildAttach,
                                          _options.TaskScheduler ?? TaskScheduler.Current));
      guarded();
      foreach (Task helper in helpers) helper.CancelUnlessBegun();
      foreach (Task helper in helpers) {
        if (!helper.IsCanceled) helper.Wait();
      }

      if (errors.Count > 0) throw new AggregateException(errors);
      _options.CancellationToken.ThrowIfCancellationRequested();
      return new ParallelLoopResult {
        IsCompleted = !IsStopped && LowestBreak == null, LowestBreakIteration = LowestBreak,
      };
    }
  }
}
