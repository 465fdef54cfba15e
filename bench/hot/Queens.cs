using System;

// Recursion over small arrays.
static class Queens {
  const int Size = 10;
  static readonly int[] columns = new int[Size];

  static bool IsFree(int row, int column) {
    for (int above = 0; above < row; above++) {
      int taken = columns[above];
      if (taken == column || taken - above == column - row || taken + above == column + row) return false;
    }
    return true;
  }

  static int Place(int row) {
    if (row == Size) return 1;
    int count = 0;
    for (int column = 0; column < Size; column++) {
      if (IsFree(row, column)) {
        columns[row] = column;
        count += Place(row + 1);
      }
    }
    return count;
  }

  static void Main() { Console.WriteLine(Place(0) + Place(0) + Place(0)); }
}
