namespace System.Threading.Tasks {
  /// What waits for a task, and where it goes on.
  sealed class Continuation {
    /// So many may run inside each other; the next is posted, which lets the stack unwind.
    const int MostNested = 200;

    public enum Place {
      Inline,    // the library's own short steps: inside the call that completes the task
      Anywhere,  // there too, unless the task or the completing thread forbids it
      Main,
    }

    readonly Action _action;
    readonly Place _place;
    readonly SynchronizationContext _context;
    public Continuation Next;

    public Continuation(Action action, Place place, SynchronizationContext context = null) {
      _action = Argument.NotNull(action, "continuation");
      _place = place;
      _context = context;
    }

    /// One that comes back to the calling thread's context, or to the main thread if it is that.
    public static Continuation ToHere(Action action) =>
        new Continuation(action, Kernel.IsMainThread ? Place.Main : Place.Anywhere, Thread.CurrentThread.Context);

    public void Resume(bool mayRunInline) {
      Thread self = Thread.CurrentThread;
      bool isAtHome = _context != null ? _context == self.Context : _place != Place.Main || Kernel.IsMainThread;
      bool isWelcome = _place == Place.Inline || (mayRunInline && !Alarm.IsRungBy(self));
      if (!isAtHome || !isWelcome || self.ContinuationDepth >= MostNested) {
        Post();
        return;
      }
      self.ContinuationDepth++;
      try {
        Kernel.Guarded(_action);
      } finally {
        self.ContinuationDepth--;
      }
    }

    public void Post() {
      if (_context != null) _context.Post(_action);
      else if (_place == Place.Main || (_place == Place.Inline && Kernel.IsMainThread)) MainQueue.Post(_action);
      else ThreadPool.Post(_action);
    }
  }
}
