using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  /// The groups of a pattern in the order of their numbers. Named ones get the numbers that the others leave.
  sealed class GroupTable {
    public readonly List<int> Numbers = new List<int> {0};
    public readonly List<string> Names = new List<string> {"0"};
    readonly List<string> _unnumbered = new List<string>();

    public bool IsComplete { get; private set; }
    public int Count => Numbers.Count;

    public void Declare(string name) {
      if (int.TryParse(name, out int number)) Insert(number, number.ToString());
      else if (!_unnumbered.Contains(name)) _unnumbered.Add(name);
    }

    public void Complete(int unnamed) {
      int number = unnamed;
      foreach (string name in _unnumbered) {
        while (!Insert(++number, name)) {}
      }
      IsComplete = true;
    }

    /// Both give -1 where there is none.
    public int PlaceOf(int number) => Math.Max(Numbers.BinarySearch(number), -1);
    public int PlaceOf(string name) =>
        name != "" && char.IsDigit(name[0]) && int.TryParse(name, out int number)
            ? PlaceOf(number) : Names.IndexOf(name);

    bool Insert(int number, string name) {
      int place = ~Numbers.BinarySearch(number);
      if (place < 0) return false;
      Numbers.Insert(place, number);
      Names.Insert(place, name);
      return true;
    }
  }
}
