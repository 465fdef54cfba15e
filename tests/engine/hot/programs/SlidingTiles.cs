// Tiles that slide and merge into powers of two, played by three strategies on the same dice.
using System;
using System.Collections.Generic;
using System.Linq;

enum Direction { Left, Right, Up, Down }

// Sixteen exponents of four bits each.
readonly struct Grid : IEquatable<Grid> {
  static readonly (ushort, int)?[] Slid = new (ushort, int)?[1 << 16];

  readonly ulong _bits;

  Grid(ulong bits) { _bits = bits; }

  public int this[int cell] => (int)(_bits >> 4 * cell & 0xF);

  public Grid With(int cell, int exponent) => new Grid(_bits | (ulong)exponent << 4 * cell);

  public IEnumerable<int> Free() {
    for (int cell = 0; cell < 16; cell++) {
      if (this[cell] == 0) yield return cell;
    }
  }

  public (Grid Grid, int Points) Slide(Direction direction) {
    var result = new Grid();
    int points = 0;
    for (int line = 0; line < 4; line++) {
      ushort row = 0;
      for (int i = 0; i < 4; i++) row |= (ushort)(this[CellOf(direction, line, i)] << 4 * i);
      var (slid, gained) = Slid[row] ?? (Slid[row] = SlideRow(row)).Value;
      for (int i = 0; i < 4; i++, slid >>= 4) result = result.With(CellOf(direction, line, i), slid & 0xF);
      points += gained;
    }
    return (result, points);
  }

  static int CellOf(Direction direction, int line, int i) {
    switch (direction) {
      case Direction.Left: return 4 * line + i;
      case Direction.Right: return 4 * line + 3 - i;
      case Direction.Up: return 4 * i + line;
      case Direction.Down: return 4 * (3 - i) + line;
      default: throw new ArgumentOutOfRangeException(nameof(direction));
    }
  }

  static (ushort, int) SlideRow(ushort row) {
    var tiles = new LinkedList<int>(Enumerable.Range(0, 4).Select(i => row >> 4 * i & 0xF).Where(tile => tile > 0));
    int points = 0;
    for (var node = tiles.First; node?.Next != null; node = node.Next) {
      if (node.Value != node.Next.Value) continue;
      tiles.Remove(node.Next);
      points += 1 << ++node.Value;
    }
    return ((ushort)tiles.Select((tile, i) => tile << 4 * i).Sum(), points);
  }

  public bool Equals(Grid other) => _bits == other._bits;
  public override bool Equals(object other) => other is Grid && Equals((Grid)other);
  public override int GetHashCode() => _bits.GetHashCode();
  public static bool operator ==(in Grid a, in Grid b) => a.Equals(b);
  public static bool operator !=(in Grid a, in Grid b) => !(a == b);

  public override string ToString() {
    var self = this;
    var rows = from cell in Enumerable.Range(0, 16)
               group $"{(1 << self[cell]) & ~1,5:#}" by cell / 4 into row
               select string.Concat(row);
    return string.Join(Environment.NewLine, rows);
  }
}

struct Option {
  public Direction Direction;
  public Grid Grid;
  public int Points;

  public static List<Option> AllOn(Grid grid) {
    var options = new List<Option>(4);
    for (var direction = Direction.Left; direction <= Direction.Down; direction++) {
      var option = new Option { Direction = direction };
      (option.Grid, option.Points) = grid.Slide(direction);
      if (option.Grid != grid) options.Add(option);
    }
    return options;
  }
}

interface IStrategy {
  double Rate(Option option);
}

struct Stubborn : IStrategy {
  public double Rate(Option option) => -(int)option.Direction;
}

class Greedy : IStrategy {
  double IStrategy.Rate(Option option) => option.Points;
}

class Farsighted : IStrategy {
  readonly Dictionary<Grid, int> _worth = new Dictionary<Grid, int>();

  public double Rate(Option option) => option.Grid.Free().Take(2).Average(cell => Worth(option.Grid.With(cell, 1)));

  int Worth(Grid grid) {
    if (!_worth.TryGetValue(grid, out int worth))
      _worth.Add(grid, worth = Option.AllOn(grid).Max(option => (int?)Order(option.Grid)) ?? 0);
    return worth;
  }

  static int Order(Grid grid) {
    int order = 0;
    for (int cell = 0; cell < 16; cell++) order += grid[cell] == 0 ? 300 : (16 - cell) << grid[cell];
    return order;
  }
}

class Match<TStrategy> where TStrategy : IStrategy, new() {
  const int MostMoves = 250;

  static ulong _dice = 2048;

  readonly int[] _moves = new int[4];
  Grid _grid;
  int _score;

  static int Roll(int sides) {
    _dice = unchecked(_dice * 6364136223846793005 + 1442695040888963407);
    return (int)(_dice >> 33) % sides;
  }

  static Grid Spawn(Grid grid) {
    int[] free = grid.Free().ToArray();
    return grid.With(free[Roll(free.Length)], Roll(10) == 0 ? 2 : 1);
  }

  public Match<TStrategy> Play() {
    var strategy = new TStrategy();
    _grid = Spawn(Spawn(default(Grid)));
    List<Option> options;
    while (_moves.Sum() < MostMoves && (options = Option.AllOn(_grid)).Any()) {
      Option best = options.OrderByDescending(strategy.Rate).First();
      _moves[(int)best.Direction]++;
      _score += best.Points;
      _grid = Spawn(best.Grid);
    }
    return this;
  }

  public override string ToString() {
    var moves = Enum.GetNames(typeof(Direction)).Zip(_moves, (name, count) => $"{name} {count}");
    return $"{typeof(TStrategy).Name}: {_score:N0} in {_moves.Sum()} moves ({string.Join(", ", moves)})\n{_grid}";
  }
}

static class SlidingTiles {
  static void Main() {
    Console.WriteLine(new Match<Stubborn>().Play());
    Console.WriteLine(new Match<Greedy>().Play());
    Console.WriteLine(new Match<Farsighted>().Play());
  }
}
