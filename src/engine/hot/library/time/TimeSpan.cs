namespace System {
  public partial struct TimeSpan : IComparable, IComparable<TimeSpan>, IEquatable<TimeSpan> {
    public const long TicksPerMillisecond = 10000;
    public const long TicksPerSecond = 1000 * TicksPerMillisecond;
    public const long TicksPerMinute = 60 * TicksPerSecond;
    public const long TicksPerHour = 60 * TicksPerMinute;
    public const long TicksPerDay = 24 * TicksPerHour;
    const long MostTicks = 0x7FFFFFFFFFFFFFFF;
    const long MostMilliseconds = MostTicks / TicksPerMillisecond;

    public static readonly TimeSpan Zero = new TimeSpan(0);
    public static readonly TimeSpan MaxValue = new TimeSpan(MostTicks);
    public static readonly TimeSpan MinValue = new TimeSpan(~MostTicks);

    readonly long _ticks;  // as the host has it

    public TimeSpan(long ticks) { _ticks = ticks; }
    public TimeSpan(int hours, int minutes, int seconds) : this(0, hours, minutes, seconds, 0) {}
    public TimeSpan(int days, int hours, int minutes, int seconds) : this(days, hours, minutes, seconds, 0) {}

    public TimeSpan(int days, int hours, int minutes, int seconds, int milliseconds) {
      long total = (((days * 24L + hours) * 60 + minutes) * 60 + seconds) * 1000 + milliseconds;
      if (total > MostMilliseconds || total < -MostMilliseconds) throw new ArgumentOutOfRangeException(null, TooLong);
      _ticks = total * TicksPerMillisecond;
    }

    const string TooLong = "TimeSpan overflowed because the duration is too long.";

    public long Ticks => _ticks;
    public int Days => (int)(_ticks / TicksPerDay);
    public int Hours => (int)(_ticks / TicksPerHour % 24);
    public int Minutes => (int)(_ticks / TicksPerMinute % 60);
    public int Seconds => (int)(_ticks / TicksPerSecond % 60);
    public int Milliseconds => (int)(_ticks / TicksPerMillisecond % 1000);
    public double TotalDays => (double)_ticks / TicksPerDay;
    public double TotalHours => (double)_ticks / TicksPerHour;
    public double TotalMinutes => (double)_ticks / TicksPerMinute;
    public double TotalSeconds => (double)_ticks / TicksPerSecond;
    public double TotalMilliseconds => (double)_ticks / TicksPerMillisecond;

    public static TimeSpan FromTicks(long value) => new TimeSpan(value);
    public static TimeSpan FromDays(double value) => FromMilliseconds(value * 86400000);
    public static TimeSpan FromHours(double value) => FromMilliseconds(value * 3600000);
    public static TimeSpan FromMinutes(double value) => FromMilliseconds(value * 60000);
    public static TimeSpan FromSeconds(double value) => FromMilliseconds(value * 1000);

    /// Rounded to whole milliseconds.
    public static TimeSpan FromMilliseconds(double value) {
      if (!(value < 0 || value >= 0))
        throw new ArgumentException("TimeSpan does not accept floating point Not-a-Number values.");
      double rounded = value + (value < 0 ? -0.5 : 0.5);
      if (rounded > MostMilliseconds || rounded < -MostMilliseconds) throw new OverflowException(TooLong);
      return new TimeSpan((long)rounded * TicksPerMillisecond);
    }

    public TimeSpan Add(TimeSpan ts) {
      long sum = _ticks + ts._ticks;
      return ((sum ^ _ticks) & (sum ^ ts._ticks)) < 0 ? throw new OverflowException(TooLong) : new TimeSpan(sum);
    }

    public TimeSpan Subtract(TimeSpan ts) {
      long rest = _ticks - ts._ticks;
      return ((rest ^ _ticks) & (_ticks ^ ts._ticks)) < 0 ? throw new OverflowException(TooLong) : new TimeSpan(rest);
    }

    public TimeSpan Negate() => default(TimeSpan).Subtract(this);
    public TimeSpan Duration() => _ticks < 0 ? Negate() : this;
    public TimeSpan Multiply(double factor) => Nearest(_ticks * factor);
    public TimeSpan Divide(double divisor) => Nearest(_ticks / divisor);
    public double Divide(TimeSpan ts) => (double)_ticks / ts._ticks;

    static TimeSpan Nearest(double ticks) {
      if (!(ticks < MostTicks && ticks > -MostTicks)) throw new OverflowException(TooLong);
      return new TimeSpan((long)(ticks + (ticks < 0 ? -0.5 : 0.5)));
    }

    public static int Compare(TimeSpan t1, TimeSpan t2) => t1 < t2 ? -1 : t1 > t2 ? 1 : 0;
    public int CompareTo(TimeSpan value) => Compare(this, value);
    public int CompareTo(object value) =>
        value == null ? 1
        : value is TimeSpan ? Compare(this, (TimeSpan)value)
        : throw new ArgumentException("Object must be of type TimeSpan.");

    public static bool Equals(TimeSpan t1, TimeSpan t2) => t1 == t2;
    public bool Equals(TimeSpan obj) => this == obj;
    public override bool Equals(object value) => value is TimeSpan && this == (TimeSpan)value;
    public override int GetHashCode() => (int)_ticks ^ (int)(_ticks >> 32);

    public static TimeSpan operator +(TimeSpan t) => t;
    public static TimeSpan operator -(TimeSpan t) => t.Negate();
    public static TimeSpan operator +(TimeSpan t1, TimeSpan t2) => t1.Add(t2);
    public static TimeSpan operator -(TimeSpan t1, TimeSpan t2) => t1.Subtract(t2);
    public static TimeSpan operator *(TimeSpan timeSpan, double factor) => timeSpan.Multiply(factor);
    public static TimeSpan operator *(double factor, TimeSpan timeSpan) => timeSpan.Multiply(factor);
    public static TimeSpan operator /(TimeSpan timeSpan, double divisor) => timeSpan.Divide(divisor);
    public static double operator /(TimeSpan t1, TimeSpan t2) => t1.Divide(t2);
    public static bool operator ==(TimeSpan t1, TimeSpan t2) => t1._ticks == t2._ticks;
    public static bool operator !=(TimeSpan t1, TimeSpan t2) => t1._ticks != t2._ticks;
    public static bool operator <(TimeSpan t1, TimeSpan t2) => t1._ticks < t2._ticks;
    public static bool operator <=(TimeSpan t1, TimeSpan t2) => t1._ticks <= t2._ticks;
    public static bool operator >(TimeSpan t1, TimeSpan t2) => t1._ticks > t2._ticks;
    public static bool operator >=(TimeSpan t1, TimeSpan t2) => t1._ticks >= t2._ticks;
  }
}
