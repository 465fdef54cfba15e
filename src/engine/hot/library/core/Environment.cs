using System.Threading;
using System.Threading.Tasks;

namespace System {
  public enum PlatformID { Win32S, Win32Windows, Win32NT, WinCE, Unix, Xbox, MacOSX }

  public sealed class OperatingSystem {
    public OperatingSystem(PlatformID platform, Version version) {
      Platform = platform;
      Version = version;
    }

    public PlatformID Platform { get; }
    public Version Version { get; }
    public string VersionString => Platform + " " + Version;
    public override string ToString() => VersionString;
  }

  public static class Environment {
    public static string NewLine => "\n";
    public static string CurrentDirectory => IO.Directory.GetCurrentDirectory();
    public static int TickCount => (int)(Kernel.Now() / TimeSpan.TicksPerMillisecond);
    public static int CurrentManagedThreadId => Thread.CurrentThread.ManagedThreadId;
    /// The domain's threads end with it, so none sees it shut down.
    public static bool HasShutdownStarted => false;
    public static Version Version => new Version(4, 0, 30319, 42000);
    public static bool Is64BitProcess => true;
    public static bool Is64BitOperatingSystem => true;

    public static OperatingSystem OSVersion { get; } = new OperatingSystem(PlatformID.Unix, new Version(1, 0));
    public static extern int ProcessorCount { get; }
    public static extern string StackTrace { get; }
    public static extern int ExitCode { get; set; }
    /// Ends the domain, never the process.
    public static extern void Exit(int exitCode);

    static string[] _arguments;

    /// The first stands for the program.
    public static string[] GetCommandLineArgs() {
      var all = new string[1 + (_arguments?.Length ?? 0)];
      all[0] = "";
      for (int i = 1; i < all.Length; i++) all[i] = _arguments[i - 1];
      return all;
    }

    // The interpreter calls these two.
    static void BeforeMain(string[] arguments) => _arguments = arguments;

    static void AfterMain(object result) {
      if (result != null) AwaitMain(result);
      Thread.JoinForeground();
    }

    static void AwaitMain(object result) {
      (result as Task)?.Conclude();
      if (result is Task<int>) ExitCode = ((Task<int>)result).Result;
    }

    public enum SpecialFolder {
      Desktop = 0, Programs = 2, Personal = 5, MyDocuments = 5, Favorites = 6, Startup = 7, Recent = 8, SendTo = 9,
      StartMenu = 11, MyMusic = 13, MyVideos = 14, DesktopDirectory = 16, MyComputer = 17, Fonts = 20, Templates = 21,
      ApplicationData = 26, LocalApplicationData = 28, InternetCache = 32, Cookies = 33, History = 34,
      CommonApplicationData = 35, Windows = 36, System = 37, ProgramFiles = 38, MyPictures = 39, UserProfile = 40,
    }

    /// Empty, as for every folder that a device lacks. A game keeps its files where the host says.
    public static string GetFolderPath(SpecialFolder folder) => "";

    /// Hot code sees nothing of the process's environment.
    public static string GetEnvironmentVariable(string variable) =>
        variable == null ? throw new ArgumentNullException(nameof(variable)) : (string)null;
  }
}
