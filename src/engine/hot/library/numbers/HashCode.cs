using System.Collections.Generic;

namespace System {
  public struct HashCode {
    int _hash;

    public void Add<T>(T value) => _hash = Mixed(_hash, value);
    public void Add<T>(T value, IEqualityComparer<T> comparer) =>
        Add(value == null ? 0 : comparer?.GetHashCode(value) ?? value.GetHashCode());
    public int ToHashCode() => _hash;

    static int Mixed<T>(int hash, T value) {
      uint mixed = (uint)(hash + (value?.GetHashCode() ?? 0) + 1) * 0x9E3779B1;
      return (int)(mixed ^ mixed >> 15);
    }

    public static int Combine<T1>(T1 value1) => Mixed(0, value1);
    public static int Combine<T1, T2>(T1 value1, T2 value2) =>
        Mixed(Combine(value1), value2);
    public static int Combine<T1, T2, T3>(T1 value1, T2 value2, T3 value3) =>
        Mixed(Combine(value1, value2), value3);
    public static int Combine<T1, T2, T3, T4>(T1 value1, T2 value2, T3 value3, T4 value4) =>
        Mixed(Combine(value1, value2, value3), value4);
    public static int Combine<T1, T2, T3, T4, T5>(T1 value1, T2 value2, T3 value3, T4 value4, T5 value5) =>
        Mixed(Combine(value1, value2, value3, value4), value5);
    public static int Combine<T1, T2, T3, T4, T5, T6>(
        T1 value1, T2 value2, T3 value3, T4 value4, T5 value5, T6 value6) =>
        Mixed(Combine(value1, value2, value3, value4, value5), value6);
    public static int Combine<T1, T2, T3, T4, T5, T6, T7>(
        T1 value1, T2 value2, T3 value3, T4 value4, T5 value5, T6 value6, T7 value7) =>
        Mixed(Combine(value1, value2, value3, value4, value5, value6), value7);
    public static int Combine<T1, T2, T3, T4, T5, T6, T7, T8>(
        T1 value1, T2 value2, T3 value3, T4 value4, T5 value5, T6 value6, T7 value7, T8 value8) =>
        Mixed(Combine(value1, value2, value3, value4, value5, value6, value7), value8);
  }
}
