namespace System.Diagnostics {
  /// Writes to the console's error stream, which the host shows in its log. A failed assertion is only told.
  public static class Trace {
    public static void Write(string message) => Console.Error.Write(message);
    public static void Write(object value) => Write(value?.ToString());
    public static void WriteLine(string message) => Write(message + "\n");
    public static void WriteLine(object value) => Write(value + "\n");
    public static void WriteLine(string message, string category) => WriteLine(category + ": " + message);
    public static void WriteLineIf(bool condition, string message) => Write(condition ? message + "\n" : "");
    public static void TraceInformation(string message) => WriteLine(message, "Information");
    public static void TraceWarning(string message) => WriteLine(message, "Warning");
    public static void TraceError(string message) => WriteLine(message, "Error");
    public static void Fail(string message) => WriteLine(message, "Fail");
    public static void Assert(bool condition) => Assert(condition, "");

    public static void Assert(bool condition, string message) {
      if (!condition) Fail(message);
    }
  }

  public static class Debug {
    public static void Write(string message) => Trace.Write(message);
    public static void Write(object value) => Trace.Write(value);
    public static void WriteLine(string message) => Trace.WriteLine(message);
    public static void WriteLine(object value) => Trace.WriteLine(value);
    public static void WriteLine(string message, string category) => Trace.WriteLine(message, category);
    public static void WriteLine(string format, params object[] args) => Trace.WriteLine(string.Format(format, args));
    public static void WriteLineIf(bool condition, string message) => Trace.WriteLineIf(condition, message);
    public static void Print(string message) => Trace.WriteLine(message);
    public static void Print(string format, params object[] args) => WriteLine(format, args);
    public static void Flush() => Console.Error.Flush();
    public static void Fail(string message) => Trace.Fail(message);
    public static void Fail(string message, string detailMessage) => Trace.Fail(message + " " + detailMessage);
    public static void Assert(bool condition) => Trace.Assert(condition);
    public static void Assert(bool condition, string message) => Trace.Assert(condition, message);
    public static void Assert(bool condition, string message, string detailMessage) =>
        Trace.Assert(condition, message + " " + detailMessage);
  }

  public enum TraceLevel { Off, Error, Warning, Info, Verbose }

  public static class Debugger {
    public static bool IsAttached => false;
  }
}
