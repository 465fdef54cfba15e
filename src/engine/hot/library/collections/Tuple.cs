using System.Collections;
using System.Runtime.CompilerServices;

namespace System {
  /// What the tuples that are classes have in common.
  [SharedBase]
  public abstract class TupleBase : IAnyTuple {
    internal TupleBase() {}

    /// The same items as a value tuple.
    internal abstract ITuple Value { get; }

    public override bool Equals(object obj) => obj?.GetType() == GetType() && Value.Equals(((TupleBase)obj).Value);
    public override int GetHashCode() => Value.GetHashCode();
    public override string ToString() => Value.ToString();

    int IComparable.CompareTo(object obj) => Tuples.Compare(this, obj, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    int ITuple.Length => Value.Length;
    object ITuple.this[int index] => Value[index];
  }

  public static class Tuple {
    public static Tuple<T1> Create<T1>(T1 item1) => new Tuple<T1>(item1);
    public static Tuple<T1, T2> Create<T1, T2>(T1 item1, T2 item2) => new Tuple<T1, T2>(item1, item2);
    public static Tuple<T1, T2, T3> Create<T1, T2, T3>(T1 item1, T2 item2, T3 item3) =>
        new Tuple<T1, T2, T3>(item1, item2, item3);
    public static Tuple<T1, T2, T3, T4> Create<T1, T2, T3, T4>(T1 item1, T2 item2, T3 item3, T4 item4) =>
        new Tuple<T1, T2, T3, T4>(item1, item2, item3, item4);
    public static Tuple<T1, T2, T3, T4, T5> Create<T1, T2, T3, T4, T5>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5) =>
        new Tuple<T1, T2, T3, T4, T5>(item1, item2, item3, item4, item5);
    public static Tuple<T1, T2, T3, T4, T5, T6> Create<T1, T2, T3, T4, T5, T6>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6) =>
        new Tuple<T1, T2, T3, T4, T5, T6>(item1, item2, item3, item4, item5, item6);
    public static Tuple<T1, T2, T3, T4, T5, T6, T7> Create<T1, T2, T3, T4, T5, T6, T7>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7) =>
        new Tuple<T1, T2, T3, T4, T5, T6, T7>(item1, item2, item3, item4, item5, item6, item7);
    public static Tuple<T1, T2, T3, T4, T5, T6, T7, Tuple<T8>> Create<T1, T2, T3, T4, T5, T6, T7, T8>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7, T8 item8) =>
        new Tuple<T1, T2, T3, T4, T5, T6, T7, Tuple<T8>>(
            item1, item2, item3, item4, item5, item6, item7, Create(item8));
  }

  public class Tuple<T1> : TupleBase {
    public Tuple(T1 item1) {
      Item1 = item1;
    }

    public T1 Item1 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1);
  }

  public class Tuple<T1, T2> : TupleBase {
    public Tuple(T1 item1, T2 item2) {
      Item1 = item1;
      Item2 = item2;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2);
  }

  public class Tuple<T1, T2, T3> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2, Item3);
  }

  public class Tuple<T1, T2, T3, T4> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3, T4 item4) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    public T4 Item4 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2, Item3, Item4);
  }

  public class Tuple<T1, T2, T3, T4, T5> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    public T4 Item4 { get; }
    public T5 Item5 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2, Item3, Item4, Item5);
  }

  public class Tuple<T1, T2, T3, T4, T5, T6> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    public T4 Item4 { get; }
    public T5 Item5 { get; }
    public T6 Item6 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2, Item3, Item4, Item5, Item6);
  }

  public class Tuple<T1, T2, T3, T4, T5, T6, T7> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
      Item7 = item7;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    public T4 Item4 { get; }
    public T5 Item5 { get; }
    public T6 Item6 { get; }
    public T7 Item7 { get; }
    internal override ITuple Value => ValueTuple.Create(Item1, Item2, Item3, Item4, Item5, Item6, Item7);
  }

  public class Tuple<T1, T2, T3, T4, T5, T6, T7, TRest> : TupleBase {
    public Tuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7, TRest rest) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
      Item7 = item7;
      Rest = rest;
    }

    public T1 Item1 { get; }
    public T2 Item2 { get; }
    public T3 Item3 { get; }
    public T4 Item4 { get; }
    public T5 Item5 { get; }
    public T6 Item6 { get; }
    public T7 Item7 { get; }
    public TRest Rest { get; }
    internal override ITuple Value => new ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest>(
        Item1, Item2, Item3, Item4, Item5, Item6, Item7, Rest);
  }

  public static class TupleExtensions {
    public static void Deconstruct<T1, T2>(this Tuple<T1, T2> value, out T1 item1, out T2 item2) {
      item1 = value.Item1;
      item2 = value.Item2;
    }

    public static void Deconstruct<T1, T2, T3>(this Tuple<T1, T2, T3> value, out T1 item1, out T2 item2, out T3 item3) {
      item1 = value.Item1;
      item2 = value.Item2;
      item3 = value.Item3;
    }

    public static void Deconstruct<T1, T2, T3, T4>(this Tuple<T1, T2, T3, T4> value, out T1 item1, out T2 item2,
        out T3 item3, out T4 item4) {
      item1 = value.Item1;
      item2 = value.Item2;
      item3 = value.Item3;
      item4 = value.Item4;
    }

    public static void Deconstruct<T1, T2, T3, T4, T5>(this Tuple<T1, T2, T3, T4, T5> value, out T1 item1, out T2 item2,
        out T3 item3, out T4 item4, out T5 item5) {
      item1 = value.Item1;
      item2 = value.Item2;
      item3 = value.Item3;
      item4 = value.Item4;
      item5 = value.Item5;
    }

    public static ValueTuple<T1, T2> ToValueTuple<T1, T2>(this Tuple<T1, T2> value) =>
        ValueTuple.Create(value.Item1, value.Item2);
    public static Tuple<T1, T2> ToTuple<T1, T2>(this ValueTuple<T1, T2> value) =>
        Tuple.Create(value.Item1, value.Item2);
    public static ValueTuple<T1, T2, T3> ToValueTuple<T1, T2, T3>(this Tuple<T1, T2, T3> value) =>
        ValueTuple.Create(value.Item1, value.Item2, value.Item3);
    public static Tuple<T1, T2, T3> ToTuple<T1, T2, T3>(this ValueTuple<T1, T2, T3> value) =>
        Tuple.Create(value.Item1, value.Item2, value.Item3);
    public static ValueTuple<T1, T2, T3, T4> ToValueTuple<T1, T2, T3, T4>(this Tuple<T1, T2, T3, T4> value) =>
        ValueTuple.Create(value.Item1, value.Item2, value.Item3, value.Item4);
    public static Tuple<T1, T2, T3, T4> ToTuple<T1, T2, T3, T4>(this ValueTuple<T1, T2, T3, T4> value) =>
        Tuple.Create(value.Item1, value.Item2, value.Item3, value.Item4);
  }
}
