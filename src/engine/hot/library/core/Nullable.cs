using System.Collections.Generic;

namespace System {
  public struct Nullable<T> where T : struct {
    // The interpreter knows these two by their places.
    readonly bool _hasValue;
    internal readonly T _value;

    public Nullable(T value) {
      _hasValue = true;
      _value = value;
    }

    public bool HasValue => _hasValue;
    public T Value => _hasValue ? _value : throw new InvalidOperationException("Nullable object must have a value.");
    public T GetValueOrDefault() => _value;
    public T GetValueOrDefault(T defaultValue) => _hasValue ? _value : defaultValue;

    public override bool Equals(object other) => _hasValue ? other != null && _value.Equals(other) : other == null;
    public override int GetHashCode() => _hasValue ? _value.GetHashCode() : 0;
    public override string ToString() => _hasValue ? _value.ToString() : "";

    public static implicit operator T?(T value) => new T?(value);
    public static explicit operator T(T? value) => value.Value;
  }

  public static class Nullable {
    public static Type GetUnderlyingType(Type nullableType) =>
        Argument.NotNull(nullableType, "nullableType").Form == Form.Nullable ? nullableType.Element : null;

    public static bool Equals<T>(T? n1, T? n2) where T : struct =>
        n1.HasValue == n2.HasValue && (!n1.HasValue || EqualityComparer<T>.Default.Equals(n1._value, n2._value));

    public static int Compare<T>(T? n1, T? n2) where T : struct =>
        n1.HasValue && n2.HasValue
            ? Comparer<T>.Default.Compare(n1._value, n2._value) : n1.HasValue.CompareTo(n2.HasValue);
  }
}
