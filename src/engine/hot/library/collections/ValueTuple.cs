using System.Collections;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace System {
  public struct ValueTuple : IEquatable<ValueTuple>, IComparable<ValueTuple>, IAnyTuple {
    public static ValueTuple Create() => new ValueTuple();
    public static ValueTuple<T1> Create<T1>(T1 item1) => new ValueTuple<T1>(item1);
    public static ValueTuple<T1, T2> Create<T1, T2>(T1 item1, T2 item2) => new ValueTuple<T1, T2>(item1, item2);
    public static ValueTuple<T1, T2, T3> Create<T1, T2, T3>(T1 item1, T2 item2, T3 item3) =>
        new ValueTuple<T1, T2, T3>(item1, item2, item3);
    public static ValueTuple<T1, T2, T3, T4> Create<T1, T2, T3, T4>(T1 item1, T2 item2, T3 item3, T4 item4) =>
        new ValueTuple<T1, T2, T3, T4>(item1, item2, item3, item4);
    public static ValueTuple<T1, T2, T3, T4, T5> Create<T1, T2, T3, T4, T5>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5) =>
        new ValueTuple<T1, T2, T3, T4, T5>(item1, item2, item3, item4, item5);
    public static ValueTuple<T1, T2, T3, T4, T5, T6> Create<T1, T2, T3, T4, T5, T6>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6) =>
        new ValueTuple<T1, T2, T3, T4, T5, T6>(item1, item2, item3, item4, item5, item6);
    public static ValueTuple<T1, T2, T3, T4, T5, T6, T7> Create<T1, T2, T3, T4, T5, T6, T7>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7) =>
        new ValueTuple<T1, T2, T3, T4, T5, T6, T7>(item1, item2, item3, item4, item5, item6, item7);
    public static ValueTuple<T1, T2, T3, T4, T5, T6, T7, ValueTuple<T8>> Create<T1, T2, T3, T4, T5, T6, T7, T8>(
        T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7, T8 item8) =>
        new ValueTuple<T1, T2, T3, T4, T5, T6, T7, ValueTuple<T8>>(
            item1, item2, item3, item4, item5, item6, item7, Create(item8));

    public bool Equals(ValueTuple other) => true;
    public override bool Equals(object obj) => obj is ValueTuple;
    public override int GetHashCode() => 0;
    public int CompareTo(ValueTuple other) => 0;
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => "()";
    int ITuple.Length => 0;
    object ITuple.this[int index] => throw new IndexOutOfRangeException();
  }

  public struct ValueTuple<T1> : IEquatable<ValueTuple<T1>>, IComparable<ValueTuple<T1>>, IAnyTuple {
    public T1 Item1;

    public ValueTuple(T1 item1) {
      Item1 = item1;
    }

    public bool Equals(ValueTuple<T1> other) => Natural.Equal(Item1, other.Item1);
    public override bool Equals(object obj) => obj is ValueTuple<T1> && Equals((ValueTuple<T1>)obj);
    public override int GetHashCode() => Natural.Hash(Item1);
    public int CompareTo(ValueTuple<T1> other) => Natural.Compare(Item1, other.Item1);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 1;
    object ITuple.this[int index] => new object[] { Item1 }[index];
  }

  public struct ValueTuple<T1, T2> : IEquatable<ValueTuple<T1, T2>>, IComparable<ValueTuple<T1, T2>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;

    public ValueTuple(T1 item1, T2 item2) {
      Item1 = item1;
      Item2 = item2;
    }

    public bool Equals(ValueTuple<T1, T2> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2> && Equals((ValueTuple<T1, T2>)obj);
    public override int GetHashCode() => Natural.Hash(Item1).And(Item2);
    public int CompareTo(ValueTuple<T1, T2> other) => Natural.Compare(Item1, other.Item1).Then(Item2, other.Item2);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 2;
    object ITuple.this[int index] => new object[] { Item1, Item2 }[index];
  }

  public struct ValueTuple<T1, T2, T3>
      : IEquatable<ValueTuple<T1, T2, T3>>, IComparable<ValueTuple<T1, T2, T3>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;

    public ValueTuple(T1 item1, T2 item2, T3 item3) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
    }

    public bool Equals(ValueTuple<T1, T2, T3> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3> && Equals((ValueTuple<T1, T2, T3>)obj);
    public override int GetHashCode() => Natural.Hash(Item1).And(Item2).And(Item3);
    public int CompareTo(ValueTuple<T1, T2, T3> other) => Natural.Compare(Item1, other.Item1).Then(Item2, other.Item2)
        .Then(Item3, other.Item3);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 3;
    object ITuple.this[int index] => new object[] { Item1, Item2, Item3 }[index];
  }

  public struct ValueTuple<T1, T2, T3, T4>
      : IEquatable<ValueTuple<T1, T2, T3, T4>>, IComparable<ValueTuple<T1, T2, T3, T4>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;
    public T4 Item4;

    public ValueTuple(T1 item1, T2 item2, T3 item3, T4 item4) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
    }

    public bool Equals(ValueTuple<T1, T2, T3, T4> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3) && Natural.Equal(Item4, other.Item4);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3, T4> &&
        Equals((ValueTuple<T1, T2, T3, T4>)obj);
    public override int GetHashCode() => Natural.Hash(Item1).And(Item2).And(Item3).And(Item4);
    public int CompareTo(ValueTuple<T1, T2, T3, T4> other) => Natural.Compare(Item1, other.Item1)
        .Then(Item2, other.Item2).Then(Item3, other.Item3).Then(Item4, other.Item4);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 4;
    object ITuple.this[int index] => new object[] { Item1, Item2, Item3, Item4 }[index];
  }

  public struct ValueTuple<T1, T2, T3, T4, T5>
      : IEquatable<ValueTuple<T1, T2, T3, T4, T5>>, IComparable<ValueTuple<T1, T2, T3, T4, T5>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;
    public T4 Item4;
    public T5 Item5;

    public ValueTuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
    }

    public bool Equals(ValueTuple<T1, T2, T3, T4, T5> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3) && Natural.Equal(Item4, other.Item4) &&
        Natural.Equal(Item5, other.Item5);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3, T4, T5> &&
        Equals((ValueTuple<T1, T2, T3, T4, T5>)obj);
    public override int GetHashCode() => Natural.Hash(Item1).And(Item2).And(Item3).And(Item4).And(Item5);
    public int CompareTo(ValueTuple<T1, T2, T3, T4, T5> other) => Natural.Compare(Item1, other.Item1)
        .Then(Item2, other.Item2).Then(Item3, other.Item3).Then(Item4, other.Item4).Then(Item5, other.Item5);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 5;
    object ITuple.this[int index] => new object[] { Item1, Item2, Item3, Item4, Item5 }[index];
  }

  public struct ValueTuple<T1, T2, T3, T4, T5, T6>
      : IEquatable<ValueTuple<T1, T2, T3, T4, T5, T6>>, IComparable<ValueTuple<T1, T2, T3, T4, T5, T6>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;
    public T4 Item4;
    public T5 Item5;
    public T6 Item6;

    public ValueTuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
    }

    public bool Equals(ValueTuple<T1, T2, T3, T4, T5, T6> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3) && Natural.Equal(Item4, other.Item4) &&
        Natural.Equal(Item5, other.Item5) && Natural.Equal(Item6, other.Item6);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3, T4, T5, T6> &&
        Equals((ValueTuple<T1, T2, T3, T4, T5, T6>)obj);
    public override int GetHashCode() => Natural.Hash(Item1).And(Item2).And(Item3).And(Item4).And(Item5).And(Item6);
    public int CompareTo(ValueTuple<T1, T2, T3, T4, T5, T6> other) => Natural.Compare(Item1, other.Item1)
        .Then(Item2, other.Item2).Then(Item3, other.Item3).Then(Item4, other.Item4).Then(Item5, other.Item5)
        .Then(Item6, other.Item6);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 6;
    object ITuple.this[int index] => new object[] { Item1, Item2, Item3, Item4, Item5, Item6 }[index];
  }

  public struct ValueTuple<T1, T2, T3, T4, T5, T6, T7>
      : IEquatable<ValueTuple<T1, T2, T3, T4, T5, T6, T7>>,
        IComparable<ValueTuple<T1, T2, T3, T4, T5, T6, T7>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;
    public T4 Item4;
    public T5 Item5;
    public T6 Item6;
    public T7 Item7;

    public ValueTuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
      Item7 = item7;
    }

    public bool Equals(ValueTuple<T1, T2, T3, T4, T5, T6, T7> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3) && Natural.Equal(Item4, other.Item4) &&
        Natural.Equal(Item5, other.Item5) && Natural.Equal(Item6, other.Item6) && Natural.Equal(Item7, other.Item7);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3, T4, T5, T6, T7> &&
        Equals((ValueTuple<T1, T2, T3, T4, T5, T6, T7>)obj);
    public override int GetHashCode() =>
        Natural.Hash(Item1).And(Item2).And(Item3).And(Item4).And(Item5).And(Item6).And(Item7);
    public int CompareTo(ValueTuple<T1, T2, T3, T4, T5, T6, T7> other) => Natural.Compare(Item1, other.Item1)
        .Then(Item2, other.Item2).Then(Item3, other.Item3).Then(Item4, other.Item4).Then(Item5, other.Item5)
        .Then(Item6, other.Item6).Then(Item7, other.Item7);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 7;
    object ITuple.this[int index] => new object[] { Item1, Item2, Item3, Item4, Item5, Item6, Item7 }[index];
  }

  public struct ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest>
      : IEquatable<ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest>>,
        IComparable<ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest>>, IAnyTuple {
    public T1 Item1;
    public T2 Item2;
    public T3 Item3;
    public T4 Item4;
    public T5 Item5;
    public T6 Item6;
    public T7 Item7;
    public TRest Rest;

    public ValueTuple(T1 item1, T2 item2, T3 item3, T4 item4, T5 item5, T6 item6, T7 item7, TRest rest) {
      Item1 = item1;
      Item2 = item2;
      Item3 = item3;
      Item4 = item4;
      Item5 = item5;
      Item6 = item6;
      Item7 = item7;
      Rest = rest;
    }

    public bool Equals(ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest> other) => Natural.Equal(Item1, other.Item1) &&
        Natural.Equal(Item2, other.Item2) && Natural.Equal(Item3, other.Item3) && Natural.Equal(Item4, other.Item4) &&
        Natural.Equal(Item5, other.Item5) && Natural.Equal(Item6, other.Item6) && Natural.Equal(Item7, other.Item7) &&
        Natural.Equal(Rest, other.Rest);
    public override bool Equals(object obj) => obj is ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest> &&
        Equals((ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest>)obj);
    public override int GetHashCode() =>
        Natural.Hash(Item1).And(Item2).And(Item3).And(Item4).And(Item5).And(Item6).And(Item7).And(Rest);
    public int CompareTo(ValueTuple<T1, T2, T3, T4, T5, T6, T7, TRest> other) => Natural.Compare(Item1, other.Item1)
        .Then(Item2, other.Item2).Then(Item3, other.Item3).Then(Item4, other.Item4).Then(Item5, other.Item5)
        .Then(Item6, other.Item6).Then(Item7, other.Item7).Then(Rest, other.Rest);
    int IComparable.CompareTo(object other) => Tuples.Compare(this, other, null);
    int IStructuralComparable.CompareTo(object other, IComparer comparer) => Tuples.Compare(this, other, comparer);
    bool IStructuralEquatable.Equals(object other, IEqualityComparer comparer) => Tuples.Equal(this, other, comparer);
    int IStructuralEquatable.GetHashCode(IEqualityComparer comparer) => Tuples.ItemsOf(this).GetHashCode(comparer);
    public override string ToString() => Tuples.ToText(this);
    int ITuple.Length => 7 + Tuples.LengthOf(Rest);
    object ITuple.this[int index] => index < 7
        ? new object[] { Item1, Item2, Item3, Item4, Item5, Item6, Item7 }[index]
        : Tuples.ItemOf(Rest, index - 7);
  }
}
