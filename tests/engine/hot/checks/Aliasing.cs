using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

/// Where sparing a copy or a load would show.
static class Aliasing {
  struct Point : IComparable<Point>, ICounter {
    public int x, y;
    public Point(int x, int y) {
      this.x = x;
      this.y = y;
    }
    public static Point operator +(Point a, Point b) => new Point(a.x + b.x, a.y + b.y);
    public Point Turned() => new Point(-y, x);
    public void Swap() => this = new Point(y, x);
    public int Next() => ++x;
    public int CompareTo(Point other) => x - other.x;
    public override string ToString() => x + "/" + y;
  }

  interface ICounter { int Next(); }
  struct Line { public Point from, to; }
  struct Small { public byte low; public sbyte high; public bool flag; }
  struct Large { public Line a, b, c, d, e; }
  class Node { public int value; public Point place; public Node next; }

  [StructLayout(LayoutKind.Explicit)]
  struct Union {
    [FieldOffset(0)] public float real;
    [FieldOffset(0)] public int bits;
    [FieldOffset(3)] public byte top;
  }

  [MethodImpl(MethodImplOptions.NoInlining)] static T Hide<T>(T value) => value;
  [MethodImpl(MethodImplOptions.NoInlining)] static int Bump(ref int n) => ++n;
  [MethodImpl(MethodImplOptions.NoInlining)] static void Set<T>(out T place, T value) => place = value;
  static int Pair(int a, int b) => a * 10 + b;
  static void Ignore(ref Point point) {}
  static int Spoil(Point copy) => copy.Next();
  static ref int Larger(ref int a, ref int b) => ref a > b ? ref a : ref b;

  public static void OperandsKeepTheValueTheyHadWhenEvaluated() {
    int i = Hide(1);
    Check.Equal(12, Pair(i, ++i));
    Check.Equal(23, Pair(i++, i));
    Check.Equal(3 + 7 * 7, i + (i = 7) * i);
    Check.Equal(7 + 8 + 8, i + Bump(ref i) + i);
    int[] a = {0, 0, 0};
    int k = Hide(0);
    a[k++] = k++;
    a[k] = k = 0;
    Check.Items("1, 0, 0", a);
    int x = Hide(1), y = Hide(2);
    for (int turn = 0; turn < 3; turn++) {
      int kept = x;
      x = y;
      y = kept;
    }
    Check.Equal(21, Pair(x, y));
  }

  public static void StructsAreReadBeforeTheyAreOverwritten() {
    Point p = Hide(new Point(1, 2));
    p = new Point(p.y, p.x);
    Check.Equal("2/1", p.ToString());
    p = p.Turned() + p;
    Check.Equal("1/3", p.ToString());
    Point q = Hide(p), r = q;
    q.Swap();
    Check.Equal(4, Spoil(q));
    Check.Equal(3113, Pair(q.x, q.y) * 100 + Pair(r.x, r.y));

    Line line = Hide(new Line {from = q, to = r});
    line = new Line {from = line.to, to = line.from};
    Check.Equal(13, Pair(line.from.x, line.to.x));
    var large = new Large {e = line};
    Large other = large;
    large.e.to.y = 9;
    Check.Equal(91, Pair(Hide(large).e.to.y, Hide(other).e.to.y));
  }

  public static void VariablesOfInlinedMethodsStartAfresh() {
    int sum = 0;
    for (int i = 0; i < 3; i++) sum += Counted();
    Check.Equal(3, sum);
  }

  static int Counted() => new Point().Next();

  public static void StoresReachEveryNameOfAPlace() {
    Node a = Hide(new Node()), b = Hide(a);
    int before = a.value;
    b.value = 1;
    ref int value = ref Hide(a).value;
    int between = a.value;
    value = 2;
    Check.Equal(12, before * 100 + Pair(between, a.value));
    before = a.place.y;
    b.place = new Point(3, 4);
    Check.Equal(4, Pair(before, a.place.y));

    int[] items = Hide(new int[2]), same = Hide(items);
    int sum = items[0];
    for (int i = 0; i < 3; i++) {
      sum += items[0];
      Larger(ref same[1], ref same[0])++;
    }
    Check.Equal(3, sum);
    int m = Hide(1), n = Hide(2);
    Larger(ref m, ref n) = 5;
    Check.Equal(15, Pair(m, n));
  }

  public static void NarrowValuesAreWidenedWhereverTheyLie() {
    sbyte n = Hide((sbyte)-1);
    Set(out n, (sbyte)5);
    Check.Equal(5, (int)n);
    var small = new Small {low = Hide((byte)255), high = -2, flag = true};
    small.low += 3;
    Check.Equal(0, small.low + small.high);
    Check.True(Hide(small).flag);
    var union = new Union {real = Hide(1f) * 2};
    Check.Equal(0x40000000, union.bits);
    union.top = 0x3F;
    Check.Equal(0.5f, union.real);
  }

  static int Twice<T>(T counter) where T : ICounter => Pair(counter.Next(), counter.Next());
  static int TwiceBoxed<T>(T counter) => Pair(((ICounter)counter).Next(), ((ICounter)counter).Next());
  static int TwiceShared(ICounter counter) => Pair(counter.Next(), counter.Next());

  public static void BoxesAreCopiesWithAnIdentity() {
    Check.Equal(12, Twice(new Point()));
    Check.Equal(11, TwiceBoxed(new Point()));
    Check.Equal(12, TwiceShared(new Point()));
    object box = Hide(1), same = box;
    Check.True(box == same && box != (object)Hide(1));
    Check.Throws<InvalidCastException>(() => Hide((long)(object)Hide(1)));
    Check.True((object)Hide<int?>(null) == null && (object)Hide<int?>(3) is int && (int?)box == 1);
  }

  public static void NullIsFoundBeforeAnythingElseHappens() {
    Node none = Hide<Node>(null);
    var log = new List<int>();
    Check.Throws<NullReferenceException>(() => { int unused = none.value; });
    Check.Throws<NullReferenceException>(() => Ignore(ref none.place));
    Check.Throws<NullReferenceException>(() => none.place.x = log.Count);
    Check.Throws<NullReferenceException>(() => Hide<Plain>(null).Note(log));
    Check.Equal(0, log.Count);
  }

  class Plain {
    public void Note(List<int> log) => log.Add(1);
  }

  public static void ArraysKeepTheirRealElementClass() {
    object[] objects = Hide(new string[1]);
    Check.Throws<ArrayTypeMismatchException>(() => objects[0] = 1);
    Check.Throws<ArrayTypeMismatchException>(() => Set(out objects[0], "a"));
    Check.Throws<ArrayTypeMismatchException>(() => ((object[,]) new string[1, 1])[0, 0] = 1);
    objects[0] = "a";
    Check.Equal("a", FirstText(objects));
  }

  static string FirstText<T>(T[] items) => items[0].ToString();
}
