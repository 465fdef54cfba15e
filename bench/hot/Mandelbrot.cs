using System;

// A floating-point loop on variables.
static class Mandelbrot {
  static void Main() {
    const int size = 600;
    int inside = 0;
    for (int y = 0; y < size; y++) {
      for (int x = 0; x < size; x++) {
        double cr = 2.0 * x / size - 1.5, ci = 2.0 * y / size - 1.0, zr = 0, zi = 0;
        int i = 0;
        while (i < 50 && zr * zr + zi * zi <= 4.0) {
          double next = zr * zr - zi * zi + cr;
          zi = 2.0 * zr * zi + ci;
          zr = next;
          i++;
        }
        if (i == 50) inside++;
      }
    }
    Console.WriteLine(inside);
  }
}
