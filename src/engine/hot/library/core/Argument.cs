namespace System {
  /// Checks that give back what they check.
  static class Argument {
    public static T NotNull<T>(T value, string name) where T : class => value ?? throw new ArgumentNullException(name);
    public static int NotNegative(int value, string name) =>
        value >= 0 ? value : throw new ArgumentOutOfRangeException(name, "Non-negative number required.");
    public static int Positive(int value, string name) =>
        value > 0 ? value : throw new ArgumentOutOfRangeException(name, "Positive number required.");

    /// A buffer that has `count` items from `offset` on.
    public static T[] Part<T>(T[] buffer, int offset, int count) {
      Collections.Demand.Range(offset, count, NotNull(buffer, nameof(buffer)).Length);
      return buffer;
    }
  }
}
