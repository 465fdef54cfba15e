namespace System.Threading.Tasks {
  /// What waits for a task, and where it goes on.
  sealed class Continuation {
    /// So many may run inside each other; the next is posted, which lets the stack unwind.
    const int MostNested = 200;

    public enum Place {
      Inline,  // the library's own short steps: inside the call that completes the task, on whichever thread
      Free,    // on any thread that has no context or scheduler of its own
      Main,
      Context,
      Scheduler,
    }

    readonly Action _action;
    readonly Place _place;
    readonly object _home;  // the context or the scheduler
    public Continuation Next;

    public Continuation(Action action, Place place, object home = null) {
      _action = Argument.NotNull(action, "continuation");
      _place = place;
      _home = home;
    }

    /// One that comes back to where the caller runs.
    public static Continuation ToHere(Action action) {
      Thread self = Thread.CurrentThread;
      if (self.Context != null) return new Continuation(action, Place.Context, self.Context);
      if (self.OwnScheduler != null) return new Continuation(action, Place.Scheduler, self.OwnScheduler);
      return new Continuation(action, Kernel.IsFrameThread ? Place.Main : Place.Free);
    }

    public void Resume(bool mayRunInline) {
      Thread self = Thread.CurrentThread;
      bool isWelcome = _place == Place.Inline || (mayRunInline && self.MayRunWaiters && IsAtHome(self));
      if (!isWelcome || self.ContinuationDepth >= MostNested) {
        Post();
        return;
      }
      bool outer = self.PostsWaiters;
      self.PostsWaiters |= !mayRunInline;
      self.ContinuationDepth++;
      Kernel.Guarded(_action);
      self.ContinuationDepth--;
      self.PostsWaiters = outer;
    }

    bool IsAtHome(Thread self) {
      switch (_place) {
        case Place.Free: return self.Context == null && self.OwnScheduler == null;
        case Place.Main: return Kernel.IsMainThread;
        case Place.Context: return _home == self.Context;
        default: return false;  // A scheduler is always asked.
      }
    }

    public void Post() {
      if (_place == Place.Context) ((SynchronizationContext)_home).Post(_action);
      else if (_place == Place.Scheduler) new Task(() => Kernel.Guarded(_action)).Start((TaskScheduler)_home);
      else if (_place == Place.Main || (_place == Place.Inline && Kernel.IsFrameThread)) MainQueue.Post(_action);
      else ThreadPool.Post(_action);
    }
  }
}
