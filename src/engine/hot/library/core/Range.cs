namespace System {
  /// `2` or `^2`: a place counted from the start or from the end.
  public readonly struct Index : IEquatable<Index> {
    readonly int _value;  // ~value when it counts from the end

    public Index(int value, bool fromEnd = false) {
      Argument.NotNegative(value, nameof(value));
      _value = fromEnd ? ~value : value;
    }

    public static Index Start => new Index(0);
    public static Index End => new Index(0, true);
    public static Index FromStart(int value) => new Index(value);
    public static Index FromEnd(int value) => new Index(value, true);
    public static implicit operator Index(int value) => new Index(value);

    public int Value => IsFromEnd ? ~_value : _value;
    public bool IsFromEnd => _value < 0;
    public int GetOffset(int length) => IsFromEnd ? length - Value : _value;

    public bool Equals(Index other) => _value == other._value;
    public override bool Equals(object value) => value is Index other && Equals(other);
    public override int GetHashCode() => _value;
    public override string ToString() => (IsFromEnd ? "^" : "") + (uint)Value;
  }

  /// `2..^2`, without its end.
  public readonly struct Range : IEquatable<Range> {
    public Range(Index start, Index end) {
      Start = start;
      End = end;
    }

    public static Range All => new Range(Index.Start, Index.End);
    public static Range StartAt(Index start) => new Range(start, Index.End);
    public static Range EndAt(Index end) => new Range(Index.Start, end);

    public Index Start { get; }
    public Index End { get; }

    public (int Offset, int Length) GetOffsetAndLength(int length) {
      int start = Start.GetOffset(length), end = End.GetOffset(length);
      if ((uint)end > (uint)length || (uint)start > (uint)end) throw new ArgumentOutOfRangeException(nameof(length));
      return (start, end - start);
    }

    public bool Equals(Range other) => Start.Equals(other.Start) && End.Equals(other.End);
    public override bool Equals(object value) => value is Range other && Equals(other);
    public override int GetHashCode() => Start.GetHashCode() * 31 + End.GetHashCode();
    public override string ToString() => Start + ".." + End;
  }
}

namespace System.Runtime.CompilerServices {
  /// What a `switch` expression throws when none of its arms fits.
  public sealed class SwitchExpressionException : InvalidOperationException {
    public SwitchExpressionException() : this((string)null) {}
    public SwitchExpressionException(string message)
        : base(message ?? "Non-exhaustive switch expression failed to match its input.") {}
    public SwitchExpressionException(string message, Exception innerException) : base(message, innerException) {}
    public SwitchExpressionException(Exception innerException) : this(null, innerException) {}
    public SwitchExpressionException(object unmatchedValue) : this() { UnmatchedValue = unmatchedValue; }

    public object UnmatchedValue { get; }
    public override string Message =>
        UnmatchedValue == null ? base.Message : base.Message + "\nUnmatched value was " + UnmatchedValue + ".";
  }
}
