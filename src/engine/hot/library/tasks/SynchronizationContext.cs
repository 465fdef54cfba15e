using System.Threading.Tasks;

namespace System.Threading {
  public delegate void SendOrPostCallback(object state);

  public class SynchronizationContext {
    /// The main thread has one of its own wherever there is a frame loop.
    public static SynchronizationContext Current =>
        Thread.CurrentThread.Context ?? (Kernel.IsFrameThread ? MainContext.Only : null);

    public static void SetSynchronizationContext(SynchronizationContext syncContext) =>
        Thread.CurrentThread.Context = syncContext;

    public virtual void Post(SendOrPostCallback d, object state) => ThreadPool.Post(() => d(state));
    public virtual void Send(SendOrPostCallback d, object state) => d(state);
    public virtual void OperationStarted() {}
    public virtual void OperationCompleted() {}
    public virtual SynchronizationContext CreateCopy() => new SynchronizationContext();

    internal void Post(Action action) => Post(state => ((Action)state)(), action);
  }

  sealed class MainContext : SynchronizationContext {
    public static readonly MainContext Only = new MainContext();

    public override void Post(SendOrPostCallback d, object state) => MainQueue.Post(() => d(state));
    public override SynchronizationContext CreateCopy() => this;

    public override void Send(SendOrPostCallback d, object state) {
      var task = new Task(() => d(state));
      if (Kernel.IsMainThread) task.RunSynchronously();
      else task.Start(new ContextScheduler(this));
      task.GetAwaiter().GetResult();
    }
  }
}
