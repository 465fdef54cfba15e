using System;
using System.Runtime.InteropServices;

enum Color : byte { Red, Green }

struct Item : IComparable<Item> {
  public byte tag;
  public string text;
  public long weight;
  public int CompareTo(Item other) => weight.CompareTo(other.weight);
  public override string ToString() => text;
}

[StructLayout(LayoutKind.Explicit, Size = 16)]
struct Overlay {
  [FieldOffset(0)] public float real;
  [FieldOffset(0)] public int bits;
  [FieldOffset(8)] public long rest;
}

class Cell<T> {
  public static T last;
  public T value;
  public virtual Cell<U> With<U>(U other) => new Cell<U> { value = Cell<U>.last = other };
}

static class Values {
  static ref T Larger<T>(ref T a, ref T b) where T : IComparable<T> {
    if (a.CompareTo(b) > 0) return ref a;
    return ref b;
  }

  static Item Make(int weight) => new Item { text = "item", weight = weight };

  static int Main() {
    Item[] items = { Make(1), Make(2) };
    Item local = default(Item);
    Larger(ref items[1], ref local).tag++;
    object boxed = items[1];
    Item? maybe = boxed as Item?;
    var grid = new Item[2, 3];
    grid[1, 2] = maybe.Value;
    grid[1, 2].weight += new Overlay { real = 1 }.bits;
    Cell<Color> cell = new Cell<int>().With(grid[1, 2]).With(Color.Green);
    return (int)cell.value + Cell<Item>.last.ToString().Length + ((Item)boxed).tag + (byte)(object)cell.value;
  }
}
