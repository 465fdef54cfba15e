using System.Threading;

namespace System.Diagnostics {
  public class Stopwatch {
    public static readonly long Frequency = TimeSpan.TicksPerSecond;
    public static readonly bool IsHighResolution = true;

    long _counted, _started;

    public static long GetTimestamp() => Kernel.Now();

    public static Stopwatch StartNew() {
      var watch = new Stopwatch();
      watch.Start();
      return watch;
    }

    public bool IsRunning { get; private set; }
    public long ElapsedTicks => IsRunning ? _counted + Kernel.Now() - _started : _counted;
    public long ElapsedMilliseconds => ElapsedTicks / TimeSpan.TicksPerMillisecond;
    public TimeSpan Elapsed => new TimeSpan(ElapsedTicks);

    public void Start() => Set(ElapsedTicks, true);
    public void Stop() => Set(ElapsedTicks, false);
    public void Reset() => Set(0, false);
    public void Restart() => Set(0, true);

    void Set(long counted, bool isRunning) {
      _counted = counted;
      _started = Kernel.Now();
      IsRunning = isRunning;
    }
  }
}
