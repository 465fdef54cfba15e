using System.Collections.Generic;
using System.Globalization;
using System.Runtime.CompilerServices;

namespace System.Text {
  public sealed class StringBuilder {
    const int UsualCapacity = 16;

    // Natives know these two by their places.
    char[] _chars;
    int _length;

    /// A place for an argument in a format: "{index,width:format}".
    struct Hole {
      public int index, width, formatStart, formatLength;

      public string StyleIn(string format) => formatLength == 0
          ? null
          : format.Substring(formatStart, formatLength).Replace("{{", "{").Replace("}}", "}");
    }

    public StringBuilder() { _chars = new char[UsualCapacity]; }

    public StringBuilder(int capacity) {
      _chars = new char[capacity == 0 ? UsualCapacity : Argument.NotNegative(capacity, nameof(capacity))];
    }

    public StringBuilder(int capacity, int maxCapacity) : this(capacity) {}
    public StringBuilder(string value) : this(value, UsualCapacity) {}
    public StringBuilder(string value, int capacity) : this(capacity) { Append(value); }
    public StringBuilder(string value, int startIndex, int length, int capacity) : this(capacity) {
      Append(value, startIndex, length);
    }

    extern StringBuilder AppendText(string value);
    extern StringBuilder AppendUnits(object units, int start, int count);
    extern StringBuilder AppendRepeated(char value, int count);
    extern StringBuilder AppendInteger(long value);
    extern StringBuilder Splice(int start, int count, string inserted);
    /// Appends the format from `at` up to its next hole, and moves `at` behind that. False when there is none.
    /// Given the `args`, it fills the holes of strings and the usual numbers itself.
    extern bool AppendUpToHole(string format, object[] args, ref int at, out Hole hole);

    public int MaxCapacity => int.MaxValue;

    public int Capacity {
      get => _chars.Length;
      set {
        if (value < _length) throw new ArgumentOutOfRangeException(nameof(value), "Capacity is less than the length.");
        var chars = new char[value];
        string.CopyUnits(_chars, 0, chars, 0, _length);
        _chars = chars;
      }
    }

    public int Length {
      get => _length;
      set {
        if (Argument.NotNegative(value, nameof(value)) > _length) AppendRepeated('\0', value - _length);
        else _length = value;
      }
    }

    [IndexerName("Chars")]
    public char this[int index] {
      get => index < _length ? _chars[index] : throw new IndexOutOfRangeException();
      set {
        if ((uint)index >= (uint)_length) throw new ArgumentOutOfRangeException(nameof(index));
        _chars[index] = value;
      }
    }

    public int EnsureCapacity(int capacity) {
      if (Argument.NotNegative(capacity, nameof(capacity)) > Capacity) Capacity = capacity;
      return Capacity;
    }

    public StringBuilder Clear() {
      _length = 0;
      return this;
    }

    public StringBuilder Append(char value) {
      int length = _length;
      char[] chars = _chars;
      if (length >= chars.Length) return AppendRepeated(value, 1);
      chars[length] = value;
      _length = length + 1;
      return this;
    }

    public StringBuilder Append(char value, int repeatCount) =>
        AppendRepeated(value, Argument.NotNegative(repeatCount, nameof(repeatCount)));
    public StringBuilder Append(string value) => AppendText(value);
    public StringBuilder Append(string value, int startIndex, int count) => AppendUnits(value, startIndex, count);
    public StringBuilder Append(char[] value) => AppendUnits(value, 0, value?.Length ?? 0);
    public StringBuilder Append(char[] value, int startIndex, int charCount) =>
        AppendUnits(value, startIndex, charCount);
    public StringBuilder Append(ReadOnlySpan<char> value) => AppendUnits(value._array, value._start, value.Length);
    public StringBuilder Append(StringBuilder value) => AppendUnits(value?._chars, 0, value?._length ?? 0);
    public StringBuilder Append(StringBuilder value, int startIndex, int count) =>
        Append(value?.ToString(startIndex, count));
    public StringBuilder Append(object value) => AppendText(value?.ToString());
    public StringBuilder Append(sbyte value) => AppendInteger(value);
    public StringBuilder Append(byte value) => AppendInteger(value);
    public StringBuilder Append(short value) => AppendInteger(value);
    public StringBuilder Append(ushort value) => AppendInteger(value);
    public StringBuilder Append(int value) => AppendInteger(value);
    public StringBuilder Append(uint value) => AppendInteger(value);
    public StringBuilder Append(long value) => AppendInteger(value);
    public StringBuilder Append(ulong value) => AppendText(value.ToString());
    public StringBuilder Append(bool value) => AppendText(value.ToString());
    public StringBuilder Append(float value) => AppendText(value.ToString());
    public StringBuilder Append(double value) => AppendText(value.ToString());
    public StringBuilder Append(decimal value) => AppendText(value.ToString());
    public StringBuilder AppendLine() => Append('\n');
    public StringBuilder AppendLine(string value) => AppendText(value).Append('\n');

    public StringBuilder AppendJoin(string separator, params object[] values) => Append(string.Join(separator, values));
    public StringBuilder AppendJoin(string separator, params string[] values) => Append(string.Join(separator, values));
    public StringBuilder AppendJoin(char separator, params object[] values) => Append(string.Join(separator, values));
    public StringBuilder AppendJoin(char separator, params string[] values) => Append(string.Join(separator, values));
    public StringBuilder AppendJoin<T>(char separator, IEnumerable<T> values) =>
        AppendJoin(separator.ToString(), values);

    public StringBuilder AppendJoin<T>(string separator, IEnumerable<T> values) {
      string before = null;
      foreach (T value in Argument.NotNull(values, nameof(values))) {
        AppendText(before);
        if (value != null) AppendText(value.ToString());
        before = separator;
      }
      return this;
    }

    public StringBuilder AppendFormat(string format, object arg0) => AppendFormat(null, format, new[] {arg0});
    public StringBuilder AppendFormat(string format, object arg0, object arg1) =>
        AppendFormat(null, format, new[] {arg0, arg1});
    public StringBuilder AppendFormat(string format, object arg0, object arg1, object arg2) =>
        AppendFormat(null, format, new[] {arg0, arg1, arg2});
    public StringBuilder AppendFormat(string format, params object[] args) => AppendFormat(null, format, args);
    public StringBuilder AppendFormat(IFormatProvider provider, string format, object arg0) =>
        AppendFormat(provider, format, new[] {arg0});
    public StringBuilder AppendFormat(IFormatProvider provider, string format, object arg0, object arg1) =>
        AppendFormat(provider, format, new[] {arg0, arg1});
    public StringBuilder AppendFormat(IFormatProvider provider, string format, object arg0, object arg1, object arg2) =>
        AppendFormat(provider, format, new[] {arg0, arg1, arg2});

    public StringBuilder AppendFormat(IFormatProvider provider, string format, params object[] args) {
      Argument.NotNull(format, nameof(format));
      Argument.NotNull(args, nameof(args));
      object[] plainArgs = NumberFormatInfo.IsInvariant(provider) ? args : null;
      for (int at = 0; AppendUpToHole(format, plainArgs, ref at, out Hole hole);) {
        if (hole.index >= args.Length) {
          throw new FormatException("Index (zero based) must be greater than or equal to zero and less than the " +
                                    "size of the argument list.");
        }
        AppendFormatted(args[hole.index], hole.width, hole.StyleIn(format), provider);
      }
      return this;
    }

    internal void AppendFormatted(object value, int width, string style, IFormatProvider provider) {
      var formatter = provider?.GetFormat(typeof(ICustomFormatter)) as ICustomFormatter;
      string text = formatter?.Format(style, value, provider) ??
          (value is IFormattable formattable ? formattable.ToString(style, provider) : value?.ToString()) ?? "";
      AppendText(width < 0 ? text.PadRight(-width) : text.PadLeft(width));
    }

    public StringBuilder Insert(int index, string value) => Splice(index, 0, value ?? "");
    public StringBuilder Insert(int index, char[] value) => Insert(index, string.Construct(value));
    public StringBuilder Insert(int index, char[] value, int startIndex, int charCount) =>
        Insert(index, string.Construct(value, startIndex, charCount));
    public StringBuilder Insert(int index, object value) => Insert(index, value?.ToString());
    public StringBuilder Insert(int index, char value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, bool value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, sbyte value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, byte value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, short value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, ushort value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, int value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, uint value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, long value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, ulong value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, float value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, double value) => Insert(index, value.ToString());
    public StringBuilder Insert(int index, decimal value) => Insert(index, value.ToString());

    public StringBuilder Insert(int index, string value, int count) {
      var repeated = new StringBuilder();
      for (int i = Argument.NotNegative(count, nameof(count)); i > 0; i--) repeated.AppendText(value);
      return Insert(index, repeated.ToString());
    }

    public StringBuilder Remove(int startIndex, int length) => Splice(startIndex, length, "");
    public StringBuilder Replace(char oldChar, char newChar) => Replace(oldChar, newChar, 0, _length);
    public StringBuilder Replace(char oldChar, char newChar, int startIndex, int count) =>
        Splice(startIndex, count, ToString(startIndex, count).Replace(oldChar, newChar));
    public StringBuilder Replace(string oldValue, string newValue) => Replace(oldValue, newValue, 0, _length);
    public StringBuilder Replace(string oldValue, string newValue, int startIndex, int count) =>
        Splice(startIndex, count, ToString(startIndex, count).Replace(oldValue, newValue));

    public void CopyTo(int sourceIndex, char[] destination, int destinationIndex, int count) =>
        ToString(sourceIndex, count).CopyTo(0, destination, destinationIndex, count);
    public bool Equals(StringBuilder sb) => ToString() == sb?.ToString();
    public override string ToString() => string.Of(_chars, 0, _length);
    public string ToString(int startIndex, int length) => (long)startIndex + length <= _length
        ? string.Of(_chars, startIndex, length)
        : throw new ArgumentOutOfRangeException(startIndex > _length ? nameof(startIndex) : nameof(length));
  }
}
