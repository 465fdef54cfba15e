using System;

// Arrays of arrays of numbers.
static class Matrices {
  static double[][] Make(int size, int seed) {
    var rows = new double[size][];
    for (int i = 0; i < size; i++) {
      rows[i] = new double[size];
      for (int j = 0; j < size; j++) rows[i][j] = (i * seed + j) % 7 - 2;
    }
    return rows;
  }

  static void Main() {
    const int size = 250;
    double[][] a = Make(size, 3), b = Make(size, 5);
    double total = 0;
    for (int i = 0; i < size; i++) {
      double[] row = a[i];
      for (int j = 0; j < size; j++) {
        double sum = 0;
        for (int k = 0; k < size; k++) sum += row[k] * b[k][j];
        total += sum;
      }
    }
    Console.WriteLine(total.ToString("F0"));
  }
}
