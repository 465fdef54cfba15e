using System;

// Drops that fall through grids of two and three dimensions: structs in arrays, fields, arguments and results.
struct Point {
  public int x, y, z;

  public Point(int x, int y, int z) {
    this.x = x;
    this.y = y;
    this.z = z;
  }

  public static Point operator +(Point a, Point b) => new Point(a.x + b.x, a.y + b.y, a.z + b.z);
}

struct Drop {
  public string name;
  public Point place;
  public short age;
  public bool rests;
}

static class Fluid {
  const int Width = 5, Height = 7;
  static readonly Point[] ways = {
    new Point(0, -1, 0), new Point(1, -1, 0), new Point(-1, -1, 0), new Point(0, -1, 1), new Point(0, -1, -1),
  };
  static readonly string[,,] taken = new string[Width, Height, Width];
  static readonly Drop[,] highest = new Drop[Width, Width];

  static bool IsFree(Point place) {
    try {
      return taken[place.x, place.y, place.z] == null;
    } catch (IndexOutOfRangeException) {
      return false;
    }
  }

  static Drop Fall(Drop drop) {
    for (int i = 0; i < ways.Length; i++) {
      Point next = drop.place + ways[i == 0 ? 0 : 1 + (i + drop.age) % 4];
      if (!IsFree(next)) continue;
      drop.place = next;
      drop.age++;
      return drop;
    }
    drop.rests = true;
    return drop;
  }

  static void Main() {
    var drops = new Drop[60];
    for (int i = 0; i < drops.Length; i++) {
      ref Drop drop = ref drops[i];
      drop = new Drop { name = "d" + i, place = new Point(i * i % Width, Height - 1, i / 3 % 2 + 1), age = (short)i };
      while (!drop.rests) drop = Fall(drop);
      taken[drop.place.x, drop.place.y, drop.place.z] = drop.name;
      if (drop.place.y >= highest[drop.place.x, drop.place.z].place.y) highest[drop.place.x, drop.place.z] = drop;
    }
    for (int x = 0; x < Width; x++) {
      for (int z = 0; z < Width; z++) {
        Drop drop = highest[x, z];
        Console.Write(drop.rests ? $"[{drop.name} {drop.place.y} {drop.age}]" : "[]");
      }
      Console.WriteLine();
    }
  }
}
