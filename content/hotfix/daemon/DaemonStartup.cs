/// <summary>The host starts the main sub-app's daemon assembly here, once. It stays while games come and go.
/// <code>
///   static partial class DaemonStartup {
///     static partial void OnStart() => ...;
///   }
/// </code></summary>
static partial class DaemonStartup {
  static partial void OnStart();
  static void Run() => OnStart();
}
