namespace System {
  public partial struct Span<T> {
    public static implicit operator ReadOnlySpan<T>(Span<T> span) =>
        new ReadOnlySpan<T>(span._array, span._start, span.Length);

    public void Clear() => Array.Clear(Items, _start, Length);
    public void Fill(T value) => Array.Fill(Items, value, _start, Length);
  }

  public partial struct Memory<T> {
    public static implicit operator ReadOnlyMemory<T>(Memory<T> memory) => new ReadOnlyMemory<T>(memory.Span);
  }

  public static partial class MemoryExtensions {
    public static Span<T> AsSpan<T>(this T[] array) => array;
    public static Span<T> AsSpan<T>(this T[] array, int start) => array.AsSpan().Slice(start);
    public static Span<T> AsSpan<T>(this T[] array, int start, int length) => new Span<T>(array, start, length);
    public static Memory<T> AsMemory<T>(this T[] array) => array;
    public static Memory<T> AsMemory<T>(this T[] array, int start) => array.AsMemory().Slice(start);
    public static Memory<T> AsMemory<T>(this T[] array, int start, int length) => new Memory<T>(array, start, length);
    public static void CopyTo<T>(this T[] source, Span<T> destination) => source.AsSpan().CopyTo(destination);
    public static void Reverse<T>(this Span<T> span) => Array.Reverse(span.Items, span._start, span.Length);

    public static ReadOnlySpan<char> AsSpan(this string text) => text.AsSpan(0);
    public static ReadOnlySpan<char> AsSpan(this string text, int start) =>
        text.AsSpan(start, (text ?? "").Length - start);
    public static ReadOnlySpan<char> AsSpan(this string text, int start, int length) =>
        (text ?? "").ToCharArray(start, length);
    public static ReadOnlyMemory<char> AsMemory(this string text) => new ReadOnlyMemory<char>(text.AsSpan());

    public static ReadOnlySpan<char> Trim(this ReadOnlySpan<char> span) => span.TrimStart().TrimEnd();

    public static ReadOnlySpan<char> TrimStart(this ReadOnlySpan<char> span) {
      int start = 0;
      while (start < span.Length && char.IsWhiteSpace(span[start])) start++;
      return span.Slice(start);
    }

    public static ReadOnlySpan<char> TrimEnd(this ReadOnlySpan<char> span) {
      int length = span.Length;
      while (length > 0 && char.IsWhiteSpace(span[length - 1])) length--;
      return span.Slice(0, length);
    }

    public static bool IsWhiteSpace(this ReadOnlySpan<char> span) => span.TrimStart().IsEmpty;
    public static bool Equals(this ReadOnlySpan<char> span, ReadOnlySpan<char> other, StringComparison comparison) =>
        span.ToString().Equals(other.ToString(), comparison);
    public static bool Contains(this ReadOnlySpan<char> span, ReadOnlySpan<char> value, StringComparison comparison) =>
        span.ToString().Contains(value.ToString(), comparison);
  }
}
