using System.IO;
using System.Text;

namespace System {
  public static partial class Console {
    public static Stream OpenStandardInput() => new InputStream();
    public static Stream OpenStandardOutput() => new OutputStream(false);
    public static Stream OpenStandardError() => new OutputStream(true);
    public static Stream OpenStandardInput(int bufferSize) => OpenStandardInput();
    public static Stream OpenStandardOutput(int bufferSize) => OpenStandardOutput();
    public static Stream OpenStandardError(int bufferSize) => OpenStandardError();

    sealed class OutputStream : OneWayStream {
      readonly bool _isError;

      public OutputStream(bool isError) { _isError = isError; }

      public override bool CanWrite => true;
      public override void Write(byte[] buffer, int offset, int count) =>
          PrintBytes(Argument.Part(buffer, offset, count), offset, count, _isError);
    }

    /// The input comes as lines of text, so it gives one of them at a time.
    sealed class InputStream : OneWayStream {
      MemoryStream _line = new MemoryStream();

      public override bool CanWrite => false;

      public override int Read(byte[] buffer, int offset, int count) {
        if (_line.Position == _line.Length && NextLine() is string next) {
          _line = new MemoryStream(Encoding.Default.GetBytes(next + "\n"));
        }
        return _line.Read(buffer, offset, count);
      }
    }
  }
}
