using System.Text;
using System.Threading.Tasks;

namespace System.IO {
  /// All comes down to `Write(char)`; a writer that can do better overrides `Write(string)`, too.
  public abstract partial class TextWriter : IDisposable {
    public static readonly TextWriter Null = new NullWriter();

    readonly IFormatProvider _formatProvider;
    protected char[] CoreNewLine = {'\n'};

    protected TextWriter() {}
    protected TextWriter(IFormatProvider formatProvider) { _formatProvider = formatProvider; }

    public abstract Encoding Encoding { get; }
    public virtual IFormatProvider FormatProvider => _formatProvider ?? Globalization.CultureInfo.InvariantCulture;
    public virtual string NewLine {
      get => string.Construct(CoreNewLine);
      set => CoreNewLine = (value ?? "\n").ToCharArray();
    }

    public virtual void Flush() {}
    public virtual void Close() => Dispose(true);
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {}

    public virtual void Write(char value) {}
    public virtual void Write(char[] buffer) => Write(buffer ?? new char[0], 0, buffer?.Length ?? 0);
    public virtual void Write(string value) => Write(value?.ToCharArray());

    public virtual void Write(char[] buffer, int index, int count) {
      foreach (char c in string.Construct(buffer, index, count)) Write(c);
    }

    public virtual void Write(ReadOnlySpan<char> buffer) => Write(buffer.ToString());
    public virtual void Write(bool value) => Write(value.ToString());
    public virtual void Write(int value) => Write(value.ToString(_formatProvider));
    public virtual void Write(uint value) => Write(value.ToString(_formatProvider));
    public virtual void Write(long value) => Write(value.ToString(_formatProvider));
    public virtual void Write(ulong value) => Write(value.ToString(_formatProvider));
    public virtual void Write(float value) => Write(value.ToString(_formatProvider));
    public virtual void Write(double value) => Write(value.ToString(_formatProvider));
    public virtual void Write(decimal value) => Write(value.ToString(_formatProvider));
    public virtual void Write(object value) => Write(TextOf(value));
    public virtual void Write(string format, object arg0) => Write(format, new[] {arg0});
    public virtual void Write(string format, object arg0, object arg1) => Write(format, new[] {arg0, arg1});
    public virtual void Write(string format, object arg0, object arg1, object arg2) =>
        Write(format, new[] {arg0, arg1, arg2});
    public virtual void Write(string format, params object[] arg) => Write(string.Format(_formatProvider, format, arg));

    public virtual void WriteLine() => Write(NewLine);
    public virtual void WriteLine(string value) => Write(value + NewLine);
    public virtual void WriteLine(char value) => WriteLine(value.ToString());
    public virtual void WriteLine(char[] buffer) => WriteLine(string.Construct(buffer));
    public virtual void WriteLine(char[] buffer, int index, int count) =>
        WriteLine(string.Construct(buffer, index, count));
    public virtual void WriteLine(ReadOnlySpan<char> buffer) => WriteLine(buffer.ToString());
    public virtual void WriteLine(bool value) => WriteLine(value.ToString());
    public virtual void WriteLine(int value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(uint value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(long value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(ulong value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(float value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(double value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(decimal value) => WriteLine(value.ToString(_formatProvider));
    public virtual void WriteLine(object value) => WriteLine(TextOf(value));
    public virtual void WriteLine(string format, object arg0) => WriteLine(format, new[] {arg0});
    public virtual void WriteLine(string format, object arg0, object arg1) => WriteLine(format, new[] {arg0, arg1});
    public virtual void WriteLine(string format, object arg0, object arg1, object arg2) =>
        WriteLine(format, new[] {arg0, arg1, arg2});
    public virtual void WriteLine(string format, params object[] arg) =>
        WriteLine(string.Format(_formatProvider, format, arg));

    public virtual Task FlushAsync() => Later(Flush);
    public virtual Task WriteLineAsync() => Later(WriteLine);
    public virtual Task WriteAsync(char value) => Later(() => Write(value));
    public virtual Task WriteAsync(string value) => Later(() => Write(value));
    public Task WriteAsync(char[] buffer) => Later(() => Write(buffer));
    public virtual Task WriteAsync(char[] buffer, int index, int count) => Later(() => Write(buffer, index, count));
    public virtual Task WriteLineAsync(char value) => Later(() => WriteLine(value));
    public virtual Task WriteLineAsync(string value) => Later(() => WriteLine(value));
    public Task WriteLineAsync(char[] buffer) => Later(() => WriteLine(buffer));
    public virtual Task WriteLineAsync(char[] buffer, int index, int count) =>
        Later(() => WriteLine(buffer, index, count));

    /// Does `work` as the asynchronous members do it.
    internal virtual Task Later(Action work) => AtOnce.Do(work);

    string TextOf(object value) =>
        value is IFormattable formattable ? formattable.ToString(null, _formatProvider) : value?.ToString();

    sealed class NullWriter : TextWriter {
      public override Encoding Encoding => Encoding.Unicode;
    }

    /// One that several threads may use at once. What is written by one call stays together.
    public static TextWriter Synchronized(TextWriter writer) =>
        new SharedWriter(Argument.NotNull(writer, nameof(writer)));

    sealed class SharedWriter : TextWriter {
      readonly TextWriter _writer;

      public SharedWriter(TextWriter writer) : base(writer.FormatProvider) {
        _writer = writer;
        CoreNewLine = writer.CoreNewLine;
      }

      public override Encoding Encoding => _writer.Encoding;

      public override void Write(char value) {
        lock (_writer) _writer.Write(value);
      }
      public override void Write(string value) {
        lock (_writer) _writer.Write(value);
      }
      public override void Flush() {
        lock (_writer) _writer.Flush();
      }
      protected override void Dispose(bool disposing) {
        lock (_writer) _writer.Dispose();
      }
    }
  }

  public class StringWriter : TextWriter {
    readonly StringBuilder _text;
    bool _isClosed;

    public StringWriter() : this(new StringBuilder(), null) {}
    public StringWriter(IFormatProvider formatProvider) : this(new StringBuilder(), formatProvider) {}
    public StringWriter(StringBuilder sb) : this(sb, null) {}
    public StringWriter(StringBuilder sb, IFormatProvider formatProvider) : base(formatProvider) {
      _text = Argument.NotNull(sb, nameof(sb));
    }

    public override Encoding Encoding => Encoding.Unicode;
    StringBuilder Open =>
        _isClosed ? throw new ObjectDisposedException(null, "Cannot write to a closed TextWriter.") : _text;

    public virtual StringBuilder GetStringBuilder() => _text;
    public override void Write(char value) => Open.Append(value);
    public override void Write(string value) => Open.Append(value);
    public override void Write(char[] buffer, int index, int count) => Open.Append(buffer, index, count);
    public override string ToString() => _text.ToString();
    protected override void Dispose(bool disposing) => _isClosed = true;
  }
}
