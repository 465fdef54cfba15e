namespace System {
  /// Checks that give back what they check.
  static class Argument {
    public static T NotNull<T>(T value, string name) where T : class => value ?? throw new ArgumentNullException(name);
    public static int NotNegative(int value, string name) =>
        value >= 0 ? value : throw new ArgumentOutOfRangeException(name, "Non-negative number required.");
  }
}
