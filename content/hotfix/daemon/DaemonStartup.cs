/// <summary>The host starts the main sub-app's daemon assembly here. Its code stays loaded while games start and end.
/// <code>
///   static partial class DaemonStartup {
///     static partial void OnStart() => ...;
///   }
/// </code></summary>
static partial class DaemonStartup {
  static partial void OnStart();
  static void Run() => OnStart();
}
