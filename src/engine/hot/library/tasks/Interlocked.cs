namespace System.Threading {
  [Atomic]
  public static class Interlocked {
    public static int Increment(ref int location) => ++location;
    public static int Decrement(ref int location) => --location;
    public static int Add(ref int location1, int value) => location1 += value;
    public static long Increment(ref long location) => ++location;
    public static long Decrement(ref long location) => --location;
    public static long Add(ref long location1, long value) => location1 += value;
    public static long Read(ref long location) => location;
    public static void MemoryBarrier() {}

    public static int Exchange(ref int location1, int value) => Swap(ref location1, value);
    public static long Exchange(ref long location1, long value) => Swap(ref location1, value);
    public static float Exchange(ref float location1, float value) => Swap(ref location1, value);
    public static double Exchange(ref double location1, double value) => Swap(ref location1, value);
    public static object Exchange(ref object location1, object value) => Swap(ref location1, value);
    public static T Exchange<T>(ref T location1, T value) where T : class => Swap(ref location1, value);

    static T Swap<T>(ref T location, T value) {
      T old = location;
      location = value;
      return old;
    }

    public static int CompareExchange(ref int location1, int value, int comparand) {
      int old = location1;
      if (old == comparand) location1 = value;
      return old;
    }

    public static long CompareExchange(ref long location1, long value, long comparand) {
      long old = location1;
      if (old == comparand) location1 = value;
      return old;
    }

    // NaN, which differs from itself, matches NaN here.
    public static float CompareExchange(ref float location1, float value, float comparand) {
      float old = location1;
      if (old == comparand || (old != old && comparand != comparand)) location1 = value;
      return old;
    }

    public static double CompareExchange(ref double location1, double value, double comparand) {
      double old = location1;
      if (old == comparand || (old != old && comparand != comparand)) location1 = value;
      return old;
    }

    public static object CompareExchange(ref object location1, object value, object comparand) =>
        CompareExchange<object>(ref location1, value, comparand);

    public static T CompareExchange<T>(ref T location1, T value, T comparand) where T : class {
      T old = location1;
      if (old == comparand) location1 = value;
      return old;
    }
  }

  /// Taking the domain's lock orders all that threads write, so a call is all that it takes: nothing that was read
  /// before one is relied on after it.
  [Atomic]
  public static class Volatile {
    public static bool Read(ref bool location) => location;
    public static void Write(ref bool location, bool value) => location = value;
    public static byte Read(ref byte location) => location;
    public static void Write(ref byte location, byte value) => location = value;
    public static short Read(ref short location) => location;
    public static void Write(ref short location, short value) => location = value;
    public static int Read(ref int location) => location;
    public static void Write(ref int location, int value) => location = value;
    public static uint Read(ref uint location) => location;
    public static void Write(ref uint location, uint value) => location = value;
    public static long Read(ref long location) => location;
    public static void Write(ref long location, long value) => location = value;
    public static ulong Read(ref ulong location) => location;
    public static void Write(ref ulong location, ulong value) => location = value;
    public static float Read(ref float location) => location;
    public static void Write(ref float location, float value) => location = value;
    public static double Read(ref double location) => location;
    public static void Write(ref double location, double value) => location = value;
    public static T Read<T>(ref T location) where T : class => location;
    public static void Write<T>(ref T location, T value) where T : class => location = value;
  }
}
