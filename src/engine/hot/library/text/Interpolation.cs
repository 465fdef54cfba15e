using System.Text;

namespace System.Runtime.CompilerServices {
  /// What current compilers make of `$"{a} and {b,5:x2}"`.
  public struct DefaultInterpolatedStringHandler {
    readonly StringBuilder _text;
    readonly IFormatProvider _provider;

    public DefaultInterpolatedStringHandler(int literalLength, int formattedCount)
        : this(literalLength, formattedCount, null) {}
    public DefaultInterpolatedStringHandler(int literalLength, int formattedCount, IFormatProvider provider) {
      _text = new StringBuilder(literalLength + 8 * formattedCount);
      _provider = provider;
    }
    public DefaultInterpolatedStringHandler(int literalLength, int formattedCount, IFormatProvider provider,
                                            Span<char> initialBuffer)
        : this(literalLength, formattedCount, provider) {}

    public void AppendLiteral(string value) => _text.Append(value);
    public void AppendFormatted<T>(T value) => _text.AppendFormatted(value, 0, null, _provider);
    public void AppendFormatted<T>(T value, string format) => _text.AppendFormatted(value, 0, format, _provider);
    public void AppendFormatted<T>(T value, int alignment) => _text.AppendFormatted(value, alignment, null, _provider);
    public void AppendFormatted<T>(T value, int alignment, string format) =>
        _text.AppendFormatted(value, alignment, format, _provider);
    public void AppendFormatted(ReadOnlySpan<char> value) => _text.Append(value);
    public void AppendFormatted(ReadOnlySpan<char> value, int alignment = 0, string format = null) =>
        _text.AppendFormatted(value.ToString(), alignment, format, _provider);
    public void AppendFormatted(string value) => _text.AppendFormatted(value, 0, null, _provider);
    public void AppendFormatted(string value, int alignment = 0, string format = null) =>
        _text.AppendFormatted(value, alignment, format, _provider);
    public void AppendFormatted(object value, int alignment = 0, string format = null) =>
        _text.AppendFormatted(value, alignment, format, _provider);

    public override string ToString() => _text.ToString();
    public string ToStringAndClear() {
      string text = _text.ToString();
      _text.Clear();
      return text;
    }
  }
}
