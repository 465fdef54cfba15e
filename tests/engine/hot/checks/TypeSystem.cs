using System;
using System.Collections;
using System.Collections.Generic;
using System.Runtime.InteropServices;

static class TypeSystem {
  interface INamed { string Name(); }
  interface IPicker { string Pick<T>(T value); }
  interface ISource<out T> { T Get(); }
  interface ISink<in T> { string Put(T value); }

  class Animal : INamed, IPicker {
    public virtual string Name() => "animal";
    public virtual string Sound() => "...";
    public virtual string Pick<T>(T value) => "animal " + typeof(T).Name;
  }

  class Dog : Animal {
    public override string Name() => "dog";
    public new virtual string Sound() => "woof";
    public override string Pick<T>(T value) => "dog " + value + ", " + base.Pick(value);
  }

  class Puppy : Dog, INamed {
    string INamed.Name() => "puppy";
    public sealed override string Sound() => "yip";
  }

  class Unaware { public string Name() => "unaware"; }
  class Heir : Unaware, INamed {}
  class Hider : Heir { public new string Name() => "hider"; }

  public static void OverridingHidingAndReimplementing() {
    var puppy = new Puppy();
    Check.Equal("dog", puppy.Name());
    Check.Equal("puppy", ((INamed)puppy).Name());
    Check.Equal("dog", ((INamed)new Dog()).Name());
    Check.Equal("...", ((Animal)puppy).Sound());
    Check.Equal("yip", ((Dog)puppy).Sound());
    Check.Equal("unaware", ((INamed)new Hider()).Name());
    Check.Equal("dog 2.5, animal Double", ((Animal)puppy).Pick(2.5));
    Check.Equal("dog a, animal String", ((IPicker)puppy).Pick("a"));
  }

  abstract class Store<T> {
    public abstract string Add(T item);
    public virtual string Add(int count) => "count";
    public string AddItem(T item) => Add(item);
    public virtual Store<Store<T>> Deeper() => null;
  }

  class Shelf<T> : Store<T> {
    public override string Add(T item) => "shelf item";
    public override string Add(int count) => "shelf count";
  }

  class Rack : Store<List<string>> { public override string Add(List<string> item) => "rack"; }

  public static void OverridesAreFoundUnderTypeArguments() {
    Store<int> shelf = new Shelf<int>();
    Check.Equal("shelf item", shelf.AddItem(1));
    Check.Equal("shelf count", shelf.Add(1));
    Check.Equal("rack", new Rack().AddItem(null));
    Check.True(shelf.Deeper() == null);
  }

  class Kennel : ISource<Dog>, ISink<Animal>, ISource<int> {
    Dog ISource<Dog>.Get() => new Dog();
    int ISource<int>.Get() => 7;
    public string Put(Animal value) => value.Name();
  }

  enum Small : byte { One = 1 }

  public static void WhatIsWhat() {
    var kennel = new Kennel();
    Check.Equal("dog", ((ISource<INamed>)kennel).Get().Name());
    Check.Equal("dog", ((ISink<Puppy>)kennel).Put(new Puppy()));
    Check.Equal(7, ((ISource<int>)kennel).Get());
    Is<ISource<object>>(kennel, true);
    Is<ISource<Puppy>>(kennel, false);
    Is<ISource<ValueType>>(kennel, false);
    Is<ISink<object>>(kennel, false);
    Is<Func<Puppy, object>>(new Func<Animal, string>(animal => ""), true);
    Is<Func<object>>(new Func<int>(() => 1), false);
    Is<INamed[]>(new Dog[0], true);
    Is<object[]>(new INamed[0], true);
    Is<Dog[]>(new Animal[0], false);
    Is<object[]>(new int[0], false);
    Is<object[]>(new int[0][], true);
    Is<Animal[,]>(new Dog[0, 0], true);
    Is<Animal[]>(new Dog[0, 0], false);
    Is<byte[]>(new Small[0], true);
    Is<bool[]>(new byte[0], false);
    Is<float[]>(new int[0], false);
    Is<IList<Animal>>(new Dog[0], true);
    Is<IEnumerable<object>>(new int[0], false);
    Is<IEnumerable<int>>(new int[0, 0], false);
    Is<IList>(new int[0, 0], true);
    Is<int?>(1, true);
    Is<Enum>(Small.One, true);
    Is<byte>(Small.One, false);
  }

  static void Is<T>(object value, bool expected) =>
      Check.Equal(value + " is " + typeof(T) + ": " + expected, value + " is " + typeof(T) + ": " + (value is T));

  public static void ArraysAreLists() {
    IList<Animal> animals = new Dog[] { new Dog(), new Puppy() };
    Check.Equal(2, animals.Count);
    Check.Equal("yip", ((Dog)animals[1]).Sound());
    Check.Throws<ArrayTypeMismatchException>(() => animals[0] = new Animal());
    Check.Items("1, 2", (IReadOnlyList<int>)new[] { 1, 2 });
  }

  static class Counter<T> { public static int Count = typeof(T).Name.Length; }

  public static void EachInstanceHasItsOwnStatics() {
    Counter<int>.Count += 10;
    Check.Equal(15, Counter<int>.Count);
    Check.Equal(6, Counter<string>.Count);
    Check.Equal(3, Counter<Dog>.Count);
  }

  struct Pair<A, B> {
    public static readonly Pair<A, B> Zero = default(Pair<A, B>);
    public A First;
    public B Second;
  }

  static Pair<A, B> PairOf<A, B>(A a, B b) => new Pair<A, B> { First = a, Second = b };

  struct Caseless {
    public string Text;
    public override bool Equals(object other) => ((Caseless)other).Text.ToLower() == Text.ToLower();
    public override int GetHashCode() => Text.Length;
  }

  static void Alike(object a, object b) {
    Check.Equal(a, b);
    Check.Equal(a.GetHashCode(), b.GetHashCode());
  }

  public static void StructsAreEqualByTheirFields() {
    Alike(PairOf((byte)1, PairOf("ab", 2L)), PairOf((byte)1, PairOf("a" + "B".ToLower(), 2L)));
    Alike(PairOf(double.NaN, 0f), PairOf(-double.NaN, -1 / float.PositiveInfinity));
    Alike(PairOf(new Caseless { Text = "A" }, (int?)3), PairOf(new Caseless { Text = "a" }, (int?)3));
    Alike(Pair<string, int?>.Zero, PairOf((string)null, (int?)null));
    Check.True(!PairOf(1, "a").Equals(PairOf(1, "b")) && !PairOf(1, (int?)0).Equals(PairOf(1, (int?)null)));
    Check.True(!PairOf(1, 2).Equals(PairOf(1, 2u)) && PairOf(1, 2).GetHashCode() != PairOf(2, 1).GetHashCode());
  }

  [StructLayout(LayoutKind.Explicit)]
  struct Bits {
    [FieldOffset(0)] public float Real;
    [FieldOffset(0)] public uint Whole;
    [FieldOffset(3)] public byte Top;
  }

  public static void NumbersMayOverlap() {
    var bits = new Bits { Real = 1 };
    Check.Equal(0x3F800000u, bits.Whole);
    bits.Top |= 0x80;
    Check.Equal(-1f, bits.Real);
  }

  static int Endless<T>(int depth) => depth == 0 ? 0 : 1 + Endless<List<T>>(depth - 1);

  public static void EndlessGenericsEndInAnError() {
    Check.Equal(10, Endless<int>(10));
    Check.Throws<TypeLoadException>(() => Endless<int>(1000));
  }
}
