using System.Threading;

namespace System.ComponentModel {
  public delegate void DoWorkEventHandler(object sender, DoWorkEventArgs e);
  public delegate void ProgressChangedEventHandler(object sender, ProgressChangedEventArgs e);
  public delegate void RunWorkerCompletedEventHandler(object sender, RunWorkerCompletedEventArgs e);

  public class DoWorkEventArgs : CancelEventArgs {
    public DoWorkEventArgs(object argument) { Argument = argument; }

    public object Argument { get; }
    public object Result { get; set; }
  }

  public class ProgressChangedEventArgs : EventArgs {
    public ProgressChangedEventArgs(int progressPercentage, object userState) {
      ProgressPercentage = progressPercentage;
      UserState = userState;
    }

    public int ProgressPercentage { get; }
    public object UserState { get; }
  }

  public class AsyncCompletedEventArgs : EventArgs {
    public AsyncCompletedEventArgs(Exception error, bool cancelled, object userState) {
      Error = error;
      Cancelled = cancelled;
      UserState = userState;
    }

    public Exception Error { get; }
    public bool Cancelled { get; }
    public object UserState { get; }
  }

  public class RunWorkerCompletedEventArgs : AsyncCompletedEventArgs {
    readonly object _result;

    public RunWorkerCompletedEventArgs(object result, Exception error, bool cancelled) : base(error, cancelled, null) {
      _result = result;
    }

    public object Result =>
        Error != null ? throw new Reflection.TargetInvocationException(Error)
        : Cancelled ? throw new InvalidOperationException("Operation has been cancelled.") : _result;
  }

  /// Works on the pool, and tells of it where it was started.
  public class BackgroundWorker : IDisposable {
    SynchronizationContext _home;

    public event DoWorkEventHandler DoWork;
    public event ProgressChangedEventHandler ProgressChanged;
    public event RunWorkerCompletedEventHandler RunWorkerCompleted;

    public bool IsBusy { get; private set; }
    public bool CancellationPending { get; private set; }
    public bool WorkerReportsProgress { get; set; }
    public bool WorkerSupportsCancellation { get; set; }

    public void RunWorkerAsync() => RunWorkerAsync(null);

    public void RunWorkerAsync(object argument) {
      if (IsBusy) throw new InvalidOperationException("This BackgroundWorker is currently busy.");
      IsBusy = true;
      CancellationPending = false;
      _home = SynchronizationContext.Current ?? new SynchronizationContext();
      ThreadPool.QueueUserWorkItem(state => Run(new DoWorkEventArgs(argument)));
    }

    void Run(DoWorkEventArgs work) {
      Exception error = null;
      try {
        OnDoWork(work);
      } catch (Exception thrown) {
        error = thrown;
      }
      _home.Post(state => {
        IsBusy = false;
        OnRunWorkerCompleted(new RunWorkerCompletedEventArgs(work.Result, error, work.Cancel));
      }, null);
    }

    public void CancelAsync() {
      if (!WorkerSupportsCancellation)
        throw new InvalidOperationException("This BackgroundWorker states that it doesn't support cancellation.");
      CancellationPending = true;
    }

    public void ReportProgress(int percentProgress) => ReportProgress(percentProgress, null);

    public void ReportProgress(int percentProgress, object userState) {
      if (!WorkerReportsProgress)
        throw new InvalidOperationException("This BackgroundWorker states that it doesn't report progress.");
      _home.Post(state => OnProgressChanged(new ProgressChangedEventArgs(percentProgress, userState)), null);
    }

    protected virtual void OnDoWork(DoWorkEventArgs e) => DoWork?.Invoke(this, e);
    protected virtual void OnProgressChanged(ProgressChangedEventArgs e) => ProgressChanged?.Invoke(this, e);
    protected virtual void OnRunWorkerCompleted(RunWorkerCompletedEventArgs e) => RunWorkerCompleted?.Invoke(this, e);
    public void Dispose() {}
  }
}
