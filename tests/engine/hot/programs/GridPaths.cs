using System;
using System.Collections.Generic;
using System.Linq;

struct Cell : IEquatable<Cell> {
  public readonly int X, Y;
  public Cell(int x, int y) { X = x; Y = y; }
  public bool Equals(Cell other) => X == other.X && Y == other.Y;
  public override bool Equals(object other) => other is Cell && Equals((Cell)other);
  public override int GetHashCode() => X * 397 ^ Y;
}

class GridPaths {
  const int Width = 40, Height = 14, Wall = 0;
  static readonly int[,] Costs = new int[Height, Width];
  static readonly (int dx, int dy)[] Steps = { (1, 0), (0, 1), (-1, 0), (0, -1) };

  static IEnumerable<Cell> Neighbours(Cell cell) =>
      Steps.Select(s => new Cell(cell.X + s.dx, cell.Y + s.dy))
          .Where(c => c.X >= 0 && c.Y >= 0 && c.X < Costs.GetLength(1) && c.Y < Costs.GetLength(0))
          .Where(c => Costs[c.Y, c.X] != Wall);

  static Stack<Cell> Search(Cell start, Cell goal, Func<Cell, int> estimate) {
    var best = new Dictionary<Cell, int> { [start] = 0 };
    var cameFrom = new Dictionary<Cell, Cell>();
    var open = new SortedSet<(int rank, int x, int y)> { (estimate(start), start.X, start.Y) };
    int visited = 0;
    while (open.Count > 0) {
      var first = open.Min;
      open.Remove(first);
      visited++;
      var cell = new Cell(first.x, first.y);
      if (cell.Equals(goal)) break;
      foreach (Cell next in Neighbours(cell)) {
        int cost = best[cell] + Costs[next.Y, next.X], known = best.GetValueOrDefault(next, 9999);
        if (cost >= known) continue;
        open.Remove((known + estimate(next), next.X, next.Y));
        open.Add((cost + estimate(next), next.X, next.Y));
        best[next] = cost;
        cameFrom[next] = cell;
      }
    }
    var path = new Stack<Cell>(new[] { goal });
    while (cameFrom.TryGetValue(path.Peek(), out Cell previous)) path.Push(previous);
    Console.WriteLine($"cost {best[goal]} in {path.Count - 1} steps, {visited} visited");
    return path;
  }

  static void Main() {
    long seed = 11;
    for (int y = 0; y < Height; y++) {
      for (int x = 0; x < Width; x++) Costs[y, x] = (int)((seed = seed * 48271 % 2147483647) % 5);
    }
    var start = new Cell(Width / 2, Height / 2);
    var seen = new HashSet<Cell> { start };
    var queue = new Queue<Cell>(seen);
    Cell goal = start;
    while (queue.Any()) {
      goal = queue.Dequeue();
      foreach (Cell next in Neighbours(goal).Where(seen.Add)) queue.Enqueue(next);
    }
    Console.WriteLine($"{seen.Count} cells in reach, the farthest at {goal.X},{goal.Y}");

    Search(start, goal, c => 0);
    var path = Search(start, goal, c => Math.Abs(c.X - goal.X) + Math.Abs(c.Y - goal.Y)).ToHashSet();
    for (int y = 0; y < Height; y++) {
      Console.WriteLine(new string(Enumerable.Range(0, Width)
          .Select(x => path.Contains(new Cell(x, y)) ? '*' : Costs[y, x] == Wall ? '#' : '.').ToArray()));
    }
  }
}
