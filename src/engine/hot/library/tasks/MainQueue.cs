using System.Collections.Generic;

namespace System.Threading {
  /// What waits for the main thread. It runs in the engine's next turn, or while hot code blocks the main thread.
  static class MainQueue {
    /// In a console program, what the main thread doesn't take in this time goes to the pool: it may be spinning.
    const int Patience = 250;

    static readonly Queue<Action> _posted = new Queue<Action>();
    static bool _isSummoned, _isWatched;
    static int _taken, _running;

    public static void Post(Action action) {
      using (Exclusive.Begin()) {
        _posted.Enqueue(action);
        if (!_isSummoned) Kernel.Summon(Duty.MainQueue);
        _isSummoned = true;
        if (!_isWatched && Kernel.IsConsoleProgram()) Watch();
      }
      if (!Kernel.IsMainThread) Kernel.Wake(Kernel.MainThreadId);
    }

    /// All that was posted before it began.
    public static void RunTurn() {
      _isSummoned = false;
      for (int count = _posted.Count; count > 0 && RunOne(); count--) {}
    }

    /// Blocks the main thread, unless there is something to do for it.
    public static void Attend(long ticks, bool isSleep) {
      if (!Kernel.IsConsoleProgram()) {
        if (isSleep || !RunOne()) Kernel.Park(ticks, false);
      } else if (_running > 0 || Monitor.IsAnyEntered) {
        // What is posted might wait for the code beneath it, or walk into its locks.
        LeaveToPool();
        Kernel.Park(ticks, true);
      } else if (!RunOne()) {
        Kernel.Park(ticks, true);
      }
    }

    static bool RunOne() {
      Action action;
      using (Exclusive.Begin()) {
        if (_posted.Count == 0) return false;
        action = _posted.Dequeue();
        _taken++;
      }
      _running++;
      try {
        Kernel.Guarded(action);
      } finally {
        _running--;
      }
      return true;
    }

    static void Watch() {
      _isWatched = true;
      int seen = _taken;
      Alarm.Start(Patience, () => {
        using (Exclusive.Begin()) {
          _isWatched = false;
          if (_taken == seen) LeaveToPool();
          else if (_posted.Count > 0) Watch();
        }
      });
    }

    static void LeaveToPool() {
      using (Exclusive.Begin()) {
        for (; _posted.Count > 0; _taken++) ThreadPool.Post(_posted.Dequeue());
      }
    }
  }
}
