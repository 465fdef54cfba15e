using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

/// What the checks beside this file are written with. Each public static method of theirs is a test of its own. What is
/// wrong goes to the console, and fails the test.
static class Check {
  public static void True(bool condition, [CallerLineNumber] int line = 0) {
    if (!condition) Fail(line, "is false");
  }

  public static void Equal<T>(T expected, T actual, [CallerLineNumber] int line = 0) {
    if (!Equals(expected, actual)) Fail(line, "expected <" + expected + ">, got <" + actual + ">");
  }

  /// `expected` has the texts of the items, with ", " between them.
  public static void Items<T>(string expected, IEnumerable<T> actual,
                              [CallerLineNumber] int line = 0) {
    string all = null;
    foreach (T item in actual) all = all == null ? "" + item : all + ", " + item;
    Equal(expected, all ?? "", line);
  }

  /// Exactly a `T`.
  public static T Throws<T>(Action action, [CallerLineNumber] int line = 0)
      where T : Exception {
    try {
      action();
      Fail(line, "threw nothing");
    } catch (Exception error) {
      if (error.GetType() == typeof(T)) return (T)error;
      Fail(line, "threw " + error);
    }
    return null;
  }

  static void Fail(int line, string what) => Console.WriteLine("line " + line + ": " + what);
}
