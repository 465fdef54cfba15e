using System.IO;
using System.Text;

namespace System {
  public enum ConsoleColor {
    Black, DarkBlue, DarkGreen, DarkCyan, DarkRed, DarkMagenta, DarkYellow, Gray, DarkGray, Blue, Green, Cyan, Red,
    Magenta, Yellow, White,
  }

  public delegate void ConsoleCancelEventHandler(object sender, ConsoleCancelEventArgs e);

  public sealed class ConsoleCancelEventArgs : EventArgs {
    public bool Cancel { get; set; }
  }

  /// There is no terminal behind it: colours, cursor and the like are remembered and change nothing, and keys are
  /// the characters of the input.
  public static partial class Console {
    static extern void Print(string text, bool isError);
    static extern void PrintBytes(byte[] bytes, int start, int count, bool isError);
    static extern string NextLine();

    public static TextWriter Out { get; private set; } = new Writer(false);
    public static TextWriter Error { get; private set; } = new Writer(true);
    public static TextReader In { get; private set; } = new Reader();
    public static void SetOut(TextWriter newOut) => Out = Argument.NotNull(newOut, nameof(newOut));
    public static void SetError(TextWriter newError) => Error = Argument.NotNull(newError, nameof(newError));
    public static void SetIn(TextReader newIn) => In = Argument.NotNull(newIn, nameof(newIn));

    static Encoding _output, _input;
    public static Encoding OutputEncoding { get => _output ?? Encoding.Default; set => _output = value; }
    public static Encoding InputEncoding { get => _input ?? Encoding.Default; set => _input = value; }
    public static ConsoleColor ForegroundColor { get; set; } = ConsoleColor.Gray;
    public static ConsoleColor BackgroundColor { get; set; }
    public static string Title { get; set; } = "";
    public static bool CursorVisible { get; set; } = true;
    public static int CursorLeft { get; set; }
    public static int CursorTop { get; set; }
    public static int WindowWidth { get; set; } = 80;
    public static int WindowHeight { get; set; } = 25;
    public static int BufferWidth { get; set; } = 80;
    public static int BufferHeight { get; set; } = 25;
    public static bool TreatControlCAsInput { get; set; }
    public static bool IsInputRedirected => true;
    public static bool IsOutputRedirected => true;
    public static bool IsErrorRedirected => true;

    public static void ResetColor() {
      ForegroundColor = ConsoleColor.Gray;
      BackgroundColor = ConsoleColor.Black;
    }

    public static void Beep() => Write('\a');
    public static void Beep(int frequency, int duration) => Beep();
    public static void Clear() => SetCursorPosition(0, 0);

    public static void SetCursorPosition(int left, int top) {
      CursorLeft = Argument.NotNegative(left, nameof(left));
      CursorTop = Argument.NotNegative(top, nameof(top));
    }

    public static void SetWindowSize(int width, int height) {
      WindowWidth = width;
      WindowHeight = height;
    }

    public static void SetBufferSize(int width, int height) {
      BufferWidth = width;
      BufferHeight = height;
    }

    /// Nobody can press that key.
    public static event ConsoleCancelEventHandler CancelKeyPress { add {} remove {} }

    public static bool KeyAvailable => In.Peek() >= 0;
    public static ConsoleKeyInfo ReadKey() => ReadKey(false);
    public static ConsoleKeyInfo ReadKey(bool intercept) => ConsoleKeyInfo.Of((char)Math.Max(In.Read(), 0));
    public static int Read() => In.Read();
    public static string ReadLine() => In.ReadLine();

    public static void Write(string value) => Out.Write(value);
    public static void Write(object value) => Out.Write(value);
    public static void Write(char[] buffer) => Out.Write(buffer);
    public static void Write(char[] buffer, int index, int count) => Out.Write(buffer, index, count);
    public static void Write(string format, object arg0) => Out.Write(format, arg0);
    public static void Write(string format, object arg0, object arg1) => Out.Write(format, arg0, arg1);
    public static void Write(string format, object arg0, object arg1, object arg2) =>
        Out.Write(format, arg0, arg1, arg2);
    public static void Write(string format, params object[] arg) => Out.Write(format, arg ?? new object[2]);

    public static void WriteLine() => Out.WriteLine();
    public static void WriteLine(string value) => Out.WriteLine(value);
    public static void WriteLine(object value) => Out.WriteLine(value);
    public static void WriteLine(char[] buffer) => Out.WriteLine(buffer);
    public static void WriteLine(char[] buffer, int index, int count) => Out.WriteLine(buffer, index, count);
    public static void WriteLine(string format, object arg0) => Out.WriteLine(format, arg0);
    public static void WriteLine(string format, object arg0, object arg1) => Out.WriteLine(format, arg0, arg1);
    public static void WriteLine(string format, object arg0, object arg1, object arg2) =>
        Out.WriteLine(format, arg0, arg1, arg2);
    public static void WriteLine(string format, params object[] arg) => Out.WriteLine(format, arg ?? new object[2]);

    sealed class Writer : TextWriter {
      readonly bool _isError;

      public Writer(bool isError) { _isError = isError; }

      public override Encoding Encoding => OutputEncoding;
      public override void Write(char value) => Print(value.ToString(), _isError);
      public override void Write(string value) => Print(value, _isError);
      public override void Write(char[] buffer, int index, int count) => Write(string.Construct(buffer, index, count));
    }

    sealed class Reader : TextReader {
      string _line = "";  // with its end; null after the last
      int _at;

      public override int Peek() {
        if (_at == _line?.Length) {
          _line = NextLine();
          if (_line != null) _line += "\n";
          _at = 0;
        }
        return _line == null ? -1 : _line[_at];
      }

      public override int Read() => Peek() < 0 ? -1 : _line[_at++];
      public override string ReadLine() => _at == _line?.Length ? NextLine() : base.ReadLine();
    }
  }
}
