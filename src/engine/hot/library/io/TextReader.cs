using System.Text;
using System.Threading.Tasks;

namespace System.IO {
  /// All comes down to `Peek` and `Read`, which give -1 at the end.
  public abstract class TextReader : IDisposable {
    public static readonly TextReader Null = new NullReader();

    public virtual void Close() => Dispose(true);
    public void Dispose() => Dispose(true);
    protected virtual void Dispose(bool disposing) {}

    public virtual int Peek() => -1;
    public virtual int Read() => -1;

    public virtual int Read(Span<char> buffer) => Read(buffer.Items, buffer._start, buffer.Length);

    public virtual int Read(char[] buffer, int index, int count) {
      Argument.Part(buffer, index, count);
      int done = 0;
      for (int c; done < count && (c = Read()) >= 0; done++) buffer[index + done] = (char)c;
      return done;
    }

    public virtual int ReadBlock(char[] buffer, int index, int count) {
      int done = 0;
      for (int more; done < count && (more = Read(buffer, index + done, count - done)) > 0;) done += more;
      return done;
    }

    public virtual string ReadLine() {
      int c = Read();
      if (c < 0) return null;
      var line = new StringBuilder();
      for (; c >= 0 && c != '\n' && c != '\r'; c = Read()) line.Append((char)c);
      if (c == '\r' && Peek() == '\n') Read();
      return line.ToString();
    }

    public virtual string ReadToEnd() {
      var rest = new StringBuilder();
      for (int c; (c = Read()) >= 0;) rest.Append((char)c);
      return rest.ToString();
    }

    public virtual Task<string> ReadLineAsync() => AtOnce.Get<string>(ReadLine);
    public virtual Task<string> ReadToEndAsync() => AtOnce.Get<string>(ReadToEnd);
    public virtual Task<int> ReadAsync(char[] buffer, int index, int count) =>
        AtOnce.Get(() => Read(buffer, index, count));
    public virtual Task<int> ReadBlockAsync(char[] buffer, int index, int count) =>
        AtOnce.Get(() => ReadBlock(buffer, index, count));

    sealed class NullReader : TextReader {}

    /// One that several threads may use at once.
    public static TextReader Synchronized(TextReader reader) =>
        new SharedReader(Argument.NotNull(reader, nameof(reader)));

    sealed class SharedReader : TextReader {
      readonly TextReader _reader;

      public SharedReader(TextReader reader) { _reader = reader; }

      public override int Peek() => Alone(_reader.Peek);
      public override int Read() => Alone(_reader.Read);
      public override int Read(char[] buffer, int index, int count) => Alone(() => _reader.Read(buffer, index, count));
      public override string ReadLine() => Alone(_reader.ReadLine);
      public override string ReadToEnd() => Alone(_reader.ReadToEnd);
      protected override void Dispose(bool disposing) => Alone(() => {
        _reader.Dispose();
        return true;
      });

      T Alone<T>(Func<T> work) {
        lock (_reader) return work();
      }
    }
  }

  public class StringReader : TextReader {
    string _text;
    int _at;

    public StringReader(string s) { _text = Argument.NotNull(s, nameof(s)); }

    string Open => _text ?? throw new ObjectDisposedException(null, "Cannot read from a closed TextReader.");

    public override int Peek() => _at < Open.Length ? _text[_at] : -1;
    public override int Read() => _at < Open.Length ? _text[_at++] : -1;
    protected override void Dispose(bool disposing) => _text = null;
  }
}
