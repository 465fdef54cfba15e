using System;
using System.Collections.Generic;

// A list that grows, is sorted by hand and is walked.
static class Lists {
  static void Sort(List<int> items, int low, int high) {
    while (low < high) {
      int pivot = items[low], i = low, j = high;
      while (i <= j) {
        while (items[i] < pivot) i++;
        while (items[j] > pivot) j--;
        if (i <= j) {
          int kept = items[i];
          items[i++] = items[j];
          items[j--] = kept;
        }
      }
      Sort(items, low, j);
      low = i;
    }
  }

  static void Main() {
    var items = new List<int>();
    long seed = 1;
    for (int i = 0; i < 400000; i++) {
      seed = seed * 16807 % 2147483647;
      items.Add((int)(seed % 1000000));
    }
    Sort(items, 0, items.Count - 1);
    long check = 0;
    foreach (int item in items) check = (check * 31 + item) % 1000000007;
    Console.WriteLine(check);
  }
}
