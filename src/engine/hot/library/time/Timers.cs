using System.Threading;

namespace System.Timers {
  public delegate void ElapsedEventHandler(object sender, ElapsedEventArgs e);

  public class ElapsedEventArgs : EventArgs {
    internal ElapsedEventArgs() {}

    public DateTime SignalTime { get; } = DateTime.Now;
  }

  /// Raises its event on the pool.
  public class Timer : ComponentModel.Component {
    readonly Threading.Timer _timer;
    double _interval;
    bool _isEnabled, _autoReset = true;

    public Timer() : this(100) {}

    public Timer(double interval) {
      _timer = new Threading.Timer(_ => Elapse());
      Interval = interval;
    }

    public event ElapsedEventHandler Elapsed;

    public double Interval {
      get => _interval;
      set {
        if (!(value > 0 && value <= int.MaxValue)) throw new ArgumentException("Invalid value for the interval.");
        _interval = value;
        Plan();
      }
    }

    public bool AutoReset {
      get => _autoReset;
      set => Change(ref _autoReset, value);
    }

    public bool Enabled {
      get => _isEnabled;
      set => Change(ref _isEnabled, value);
    }

    public void Start() => Enabled = true;
    public void Stop() => Enabled = false;
    public void Close() => Stop();

    protected override void Dispose(bool disposing) {
      Stop();
      _timer.Dispose();
      base.Dispose(disposing);
    }

    void Change(ref bool setting, bool value) {
      if (setting == value) return;
      setting = value;
      Plan();
    }

    void Plan() {
      using (Exclusive.Begin()) {
        int time = _isEnabled ? (int)Math.Ceiling(_interval) : Timeout.Infinite;
        _timer.Change(time, _autoReset ? time : Timeout.Infinite);
      }
    }

    void Elapse() {
      if (!_autoReset) _isEnabled = false;
      try {
        Elapsed?.Invoke(this, new ElapsedEventArgs());
      } catch (Exception) {
        // This kind of timer is documented to suppress what its handlers throw.
      }
    }
  }
}

namespace System.ComponentModel {
  public class Component : IDisposable {
    public event EventHandler Disposed;

    public void Dispose() => Dispose(true);

    protected virtual void Dispose(bool disposing) {
      if (disposing) Disposed?.Invoke(this, EventArgs.Empty);
    }
  }
}
