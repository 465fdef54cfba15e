// A game of falling blocks, played by a bot that tries every turn and column of each piece.
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using System.Text;

enum Shape { I = 1, O, T, S, Z, J, L }

struct Cell {
  public int X { get; }
  public int Y { get; }

  public Cell(int x, int y) {
    X = x;
    Y = y;
  }

  public static Cell operator +(Cell a, Cell b) => new Cell(a.X + b.X, a.Y + b.Y);
  public static Cell operator -(Cell a, Cell b) => new Cell(a.X - b.X, a.Y - b.Y);
}

sealed class Block : IEnumerable<Cell> {
  static readonly Dictionary<Shape, Block[]> TurnsByShape;

  readonly Cell[] _cells;

  static Block() {
    var pictures = new[] { "####", "##/##", "###/.#.", "##./.##", ".##/##.", "###/#..", "###/..#" };
    TurnsByShape = Enum.GetValues(typeof(Shape)).Cast<Shape>()
        .ToDictionary(shape => shape, shape => Parse(pictures[(int)shape - 1]).Turns().ToArray());
  }

  Block(IEnumerable<Cell> cells) {
    var corner = new Cell(cells.Min(cell => cell.X), cells.Min(cell => cell.Y));
    _cells = cells.Select(cell => cell - corner).ToArray();
    Width = _cells.Max(cell => cell.X) + 1;
  }

  public int Width { get; }

  public static IReadOnlyList<Block> TurnsOf(Shape shape) => TurnsByShape[shape];

  static Block Parse(string picture) {
    var rows = picture.Split('/');
    return new Block(from y in Enumerable.Range(0, rows.Length)
                     from x in Enumerable.Range(0, rows[y].Length)
                     where rows[y][x] == '#'
                     select new Cell(x, y));
  }

  IEnumerable<Block> Turns() {
    var block = this;
    do {
      yield return block;
      block = new Block(block.Select(cell => new Cell(cell.Y, -cell.X)));
    } while (!new HashSet<Cell>(block).SetEquals(this));
  }

  public IEnumerator<Cell> GetEnumerator() => ((IEnumerable<Cell>)_cells).GetEnumerator();
  IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}

class Well : ICloneable {
  public const int Width = 8, Height = 14;

  Shape?[,] _cells = new Shape?[Height, Width];

  Shape? this[Cell cell] {
    get { return _cells[cell.Y, cell.X]; }
    set { _cells[cell.Y, cell.X] = value; }
  }

  public object Clone() => new Well { _cells = (Shape?[,])_cells.Clone() };

  public int HeightAt(int x) {
    int y = Height;
    while (y > 0 && _cells[y - 1, x] == null) y--;
    return y;
  }

  public int Filled => _cells.OfType<Shape>().Count();

  // Gives the number of rows that vanish, or null where the block has no room.
  public int? Drop(Shape shape, Block block, int x) {
    var at = new Cell(x, block.Max(cell => HeightAt(x + cell.X) - cell.Y));
    if (block.Any(cell => (cell + at).Y >= Height)) return null;
    foreach (var cell in block) this[cell + at] = shape;
    return Sweep();
  }

  int Sweep() {
    int kept = 0;
    for (int y = 0; y < Height; y++) {
      int x = 0;
      while (x < Width && _cells[y, x].HasValue) x++;
      if (x < Width) Array.Copy(_cells, y * Width, _cells, kept++ * Width, Width);
    }
    Array.Clear(_cells, kept * Width, (Height - kept) * Width);
    return Height - kept;
  }

  public override string ToString() {
    var text = new StringBuilder();
    for (int y = Enumerable.Range(0, Width).Max(x => HeightAt(x)) - 1; y >= 0; y--) {
      text.Append('|');
      for (int x = 0; x < Width; x++) text.Append(_cells[y, x]?.ToString() ?? " ");
      text.AppendLine("|");
    }
    return text.Append('+').Append('-', Width).Append('+').ToString();
  }
}

class SweptEventArgs : EventArgs {
  public int Rows { get; set; }
}

class Game {
  readonly Queue<Shape> _bag = new Queue<Shape>();
  uint _seed = 2463534242;

  public event EventHandler<SweptEventArgs> Swept;

  public Well Well { get; private set; } = new Well();

  int Roll(int sides) {
    _seed ^= _seed << 13;
    _seed ^= _seed >> 17;
    _seed ^= _seed << 5;
    return (int)(_seed % sides);
  }

  Shape Draw() {
    if (_bag.Count == 0) {
      var shapes = (Shape[])Enum.GetValues(typeof(Shape));
      foreach (var shape in shapes.OrderBy(_ => Roll(100))) _bag.Enqueue(shape);
    }
    return _bag.Dequeue();
  }

  static double Rate(Well well, int rows) {
    var heights = Enumerable.Range(0, Well.Width).Select(well.HeightAt).ToList();
    int bumps = heights.Zip(heights.Skip(1), (a, b) => Math.Abs(a - b)).Sum();
    return 0.76 * rows - 0.51 * heights.Sum() - 0.36 * (heights.Sum() - well.Filled) - 0.18 * bumps;
  }

  public bool Step() {
    var shape = Draw();
    var best = (from block in Block.TurnsOf(shape)
                from x in Enumerable.Range(0, Well.Width - block.Width + 1)
                let well = (Well)Well.Clone()
                let rows = well.Drop(shape, block, x)
                where rows != null
                orderby Rate(well, rows.Value) descending
                select new { well, rows }).FirstOrDefault();
    if (best?.rows > 0) Swept?.Invoke(this, new SweptEventArgs { Rows = (int)best.rows });
    Well = best?.well ?? Well;
    return best != null;
  }
}

static class FallingBlocks {
  static readonly int[] Points = { 0, 40, 100, 300, 1200 };

  static void Main() {
    var game = new Game();
    var sweeps = new SortedDictionary<int, int>();
    int score = 0, rows = 0;
    game.Swept += (sender, e) => score += Points[e.Rows] * (1 + rows / 10);
    game.Swept += delegate(object sender, SweptEventArgs e) {
      rows += e.Rows;
      sweeps[e.Rows] = sweeps.TryGetValue(e.Rows, out int count) ? count + 1 : 1;
    };
    for (int piece = 1; piece <= 90 && game.Step(); piece++) {
      if (piece % 30 == 0)
        Console.WriteLine("piece {0:D3}, rows {1}, score {2:N0}\n{3}", piece, rows, score, game.Well);
    }
    Console.WriteLine(string.Join(" ", sweeps));
  }
}
