using System.Runtime.Serialization;

namespace System {
  /// Knuth's subtractive generator. Saved games and level seeds rely on its sequences.
  public class Random : ISerializable {
    const int Modulus = int.MaxValue;

    static int _unseeded;

    readonly int[] _state = new int[56];  // the first isn't used
    int _next, _lagged = 21;

    public Random() : this(Environment.TickCount + 7919 * _unseeded++) {}

    public Random(int Seed) {
      int previous = _state[55] = 161803398 - (Seed == int.MinValue ? Modulus : Math.Abs(Seed));
      for (int i = 1, value = 1; i < 55; i++) {
        int place = 21 * i % 55;
        _state[place] = value;
        value = Difference(previous, value);
        previous = _state[place];
      }
      for (int round = 0; round < 4; round++) {
        for (int i = 1; i < 56; i++) _state[i] = Difference(_state[i], _state[1 + (i + 30) % 55]);
      }
    }

    protected Random(SerializationInfo info, StreamingContext context) {
      _state = (int[])Argument.NotNull(info, nameof(info)).GetValue("State", typeof(int[]));
      _next = info.GetInt32("Next");
      _lagged = info.GetInt32("Lagged");
    }

    void ISerializable.GetObjectData(SerializationInfo info, StreamingContext context) {
      info.AddValue("State", _state);
      info.AddValue("Next", _next);
      info.AddValue("Lagged", _lagged);
    }

    protected virtual double Sample() => Draw() * (1.0 / Modulus);
    public virtual double NextDouble() => Sample();
    public virtual int Next() => Draw();
    public virtual int Next(int maxValue) => maxValue >= 0 ? (int)(Sample() * maxValue) :
        throw new ArgumentOutOfRangeException(nameof(maxValue), "'maxValue' must be greater than zero.");

    public virtual int Next(int minValue, int maxValue) {
      if (minValue > maxValue) {
        throw new ArgumentOutOfRangeException(nameof(minValue), "'minValue' cannot be greater than maxValue.");
      }
      long range = (long)maxValue - minValue;
      return (int)((long)((range <= int.MaxValue ? Sample() : WideSample()) * range) + minValue);
    }

    public virtual void NextBytes(byte[] buffer) {
      for (int i = 0; i < Argument.NotNull(buffer, nameof(buffer)).Length; i++) buffer[i] = (byte)Draw();
    }

    static int Difference(int a, int b) => a - b < 0 ? a - b + Modulus : a - b;

    int Draw() {
      int next = _next = _next < 55 ? _next + 1 : 1;
      int lagged = _lagged = _lagged < 55 ? _lagged + 1 : 1;
      int value = _state[next] - _state[lagged];
      return _state[next] = value == Modulus ? value - 1 : value < 0 ? value + Modulus : value;
    }

    /// With one more bit, from a second draw.
    double WideSample() {
      int value = Draw();
      return ((Draw() % 2 == 0 ? -value : value) + (Modulus - 1.0)) / (2.0 * Modulus - 1);
    }
  }
}
