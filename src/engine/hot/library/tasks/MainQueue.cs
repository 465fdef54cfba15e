using System.Collections.Generic;

namespace System.Threading {
  /// What waits for the main thread of a frame loop. It runs in the engine's next turn, or while hot code waits there.
  /// A console program has no such turns: its continuations go to the pool, where they needn't wait for `Main`.
  static class MainQueue {
    static readonly Queue<Action> _posted = new Queue<Action>();
    static bool _isSummoned, _isRunning;

    /// In the background, async methods go on only with the next frame, whoever has completed what they await. A main
    /// thread that blocks there runs its queue itself.
    public static bool HoldsBack => Kernel.IsInBackground() && Kernel.IsMainThread && !_isRunning;

    public static void Post(Action action) {
      using (Exclusive.Begin()) {
        _posted.Enqueue(action);
        if (!_isSummoned) Kernel.Summon(Duty.MainQueue);
        _isSummoned = true;
      }
      if (!Kernel.IsMainThread) Kernel.Wake(Kernel.MainThreadId);
    }

    /// All that was posted before it began.
    public static void RunTurn() {
      _isSummoned = false;
      for (int count = _posted.Count; count > 0 && RunOne(); count--) {}
    }

    public static bool RunOne() {
      Action action;
      using (Exclusive.Begin()) {
        if (_posted.Count == 0) return false;
        action = _posted.Dequeue();
      }
      bool outer = _isRunning;
      _isRunning = true;
      Kernel.Guarded(action);
      _isRunning = outer;
      return true;
    }
  }
}
