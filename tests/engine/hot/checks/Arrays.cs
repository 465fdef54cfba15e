using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

static class Arrays {
  enum Suit : byte { Clubs, Hearts = 200, Spades = 7 }

  public static void KnowTheirDimensions() {
    var grid = new[,] { { 1, 2, 3 }, { 4, 5, 6 } };
    Check.Items("2, 6, 2, 3, 2, 0", new[] {
      grid.Rank, grid.Length, grid.GetLength(0), grid.GetLength(1), grid.GetUpperBound(1), grid.GetLowerBound(1),
    });
    var copy = (int[,])grid.Clone();
    grid.SetValue((byte)9, 1, 0);
    Check.Items("1, 2, 3, 9, 5, 6", grid.Cast<int>());
    Check.Equal<object>(4, copy.GetValue(1, 0));
    Array.Clear(grid, 2, 2);
    Check.Items("1, 2, 0, 0, 5, 6", grid.Cast<int>());
    Check.True(Array.CreateInstance(typeof(string), 2, 0, 4) is string[,,]);
    Check.Throws<IndexOutOfRangeException>(() => grid.GetValue(0, 3));
    Check.Throws<IndexOutOfRangeException>(() => grid.GetLength(2));
    Check.Throws<InvalidCastException>(() => grid.SetValue(1L, 0, 0));
    Check.Throws<RankException>(() => Array.Copy(grid, new int[6], 6));
  }

  public static void CopyByTheRulesOfTypes() {
    Func<Array, Array, string> copied = (from, to) => {
      try {
        Array.Copy(from, to, 2);
        return to.GetValue(0) + " " + to.GetValue(1);
      } catch (Exception error) {
        return error.GetType().Name;
      }
    };
    Check.Equal("-1 2", copied(new[] { -1, 2 }, new long[2]));
    Check.Equal("-1 2", copied(new[] { -1, 2 }, new double[2]));
    Check.Equal("1 2", copied(new[] { 1, 2 }, new object[2]));
    Check.Equal("1 2", copied(new object[] { 1, 2 }, new int[2]));
    Check.Equal("a b", copied(new object[] { "a", "b" }, new string[2]));
    Check.Equal("Hearts Spades", copied(new byte[] { 200, 7 }, new Suit[2]));
    Check.Equal("InvalidCastException", copied(new object[] { "a", 2 }, new string[2]));
    Check.Equal("ArrayTypeMismatchException", copied(new long[2], new int[2]));
    Check.Equal("ArrayTypeMismatchException", copied(new int[2], new ulong[2]));
    Check.Equal("ArrayTypeMismatchException", copied(new long[2], new string[2]));
    Check.Equal("ArgumentException", copied(new int[1], new int[2]));
    Check.Equal("ArgumentNullException", copied(null, new int[2]));

    var row = new[] { "a", "b", "c", "d" };
    Array.Copy(row, 0, row, 1, 3);
    Check.Items("a, a, b, c", row);
    Check.Throws<ArgumentException>(() => Array.Copy(row, 1, row, 0, int.MaxValue));
    Check.Throws<ArrayTypeMismatchException>(() => Array.Fill<object>(row, 1));
    Check.Throws<IndexOutOfRangeException>(() => Array.Clear(row, 3, 2));
  }

  public static void ShowOnlyTheBytesOfPrimitives() {
    var bytes = new byte[5];
    Buffer.BlockCopy(new[] { 0x04030201, 0x08070605 }, 2, bytes, 1, 4);
    Check.Items("0, 3, 4, 5, 6", bytes);
    Check.Throws<ArgumentException>(() => Buffer.BlockCopy(bytes, 0, new object[1], 0, 1));
    Check.Throws<ArgumentException>(() => Buffer.BlockCopy(bytes, 2, bytes, 0, 4));
    Check.Throws<ArgumentOutOfRangeException>(() => Buffer.BlockCopy(bytes, -1, bytes, 0, 1));
  }

  public static void AreSearchedAndRearranged() {
    int[] numbers = { 5, 3, 8, 3 };
    Check.Items("1, 3, 3, -1, 2, 1", new[] {
      Array.IndexOf(numbers, 3), Array.IndexOf(numbers, 3, 2), Array.LastIndexOf(numbers, 3),
      Array.IndexOf(numbers, 7), Array.FindIndex(numbers, n => n > 5),
      Array.IndexOf(new[] { 0, double.NaN }, double.NaN),
    });
    Check.Equal(1, Array.IndexOf(new object[] { new object(), "ab" }, new string(new[] { 'a', 'b' })));
    Array.Resize(ref numbers, 7);
    Array.Fill(numbers, 9, 4, 3);
    Array.Reverse(numbers, 0, 5);
    Check.Items("9, 3, 8, 3, 5, 9, 9", numbers);
    Check.Items("~0, 1, ~2, ~3", new[] { 0, 20, 25, 99 }.Select(n => Array.BinarySearch(new[] { 10, 20, 30 }, n))
                                     .Select(at => at < 0 ? "~" + ~at : "" + at));
    Check.Items("3, 8", new ArraySegment<int>(numbers, 1, 2));
  }

  public static void AreFixedLists() {
    IList<object> covariant = new[] { "a", "b" };
    Check.Equal("b2", "" + covariant[1] + covariant.Count);
    Check.Throws<ArrayTypeMismatchException>(() => covariant[0] = 1);
    Check.Throws<NotSupportedException>(() => covariant.Add("c"));
    Check.Throws<ArgumentOutOfRangeException>(() => covariant[2].ToString());
    Check.Equal(1, ((IList)new[] { 4, 5 }).IndexOf(5));
  }

  public static void SortInEveryWay() {
    var reals = new[] { 2, double.NaN, -1, double.NegativeInfinity };
    Array.Sort(reals);
    Check.Items("NaN, -Infinity, -1, 2", reals);
    var suits = new[] { Suit.Hearts, Suit.Spades, Suit.Clubs };
    var names = new[] { "h", "s", "c" };
    Array.Sort(suits, names);
    Check.Items("c, s, h", names);
    Array untyped = new[] { 3, 1, 2 };
    Array.Sort(untyped);
    Check.Items("1, 2, 3", (int[])untyped);
    var error = Check.Throws<InvalidOperationException>(() => Array.Sort(new[] { new object(), new object() }));
    Check.True(error.InnerException is ArgumentException);

    foreach (int length in new[] { 0, 1, 2, 3, 16, 17, 500 }) {
      int[] shuffled = Enumerable.Range(0, length).Select(i => i * 7919 % length).ToArray();
      Array.Sort(shuffled, (x, y) => y - x);
      Check.True(shuffled.SequenceEqual(Enumerable.Range(0, length).Reverse()));
    }
  }

  public static void SortInTimeAndLoseNothingWithAnyComparer() {
    int calls = 0;
    foreach (Comparison<int> wild in new Comparison<int>[] { (x, y) => -1, (x, y) => 1, (x, y) => calls * 7 % 3 - 1 }) {
      int[] numbers = Enumerable.Range(0, 1000).ToArray();
      calls = 0;
      Array.Sort(numbers, (x, y) => { calls++; return wild(x, y); });
      Check.True(calls < 100000);
      Check.Equal(1000, numbers.Distinct().Count());
    }
  }

  /// The comparer fixes the values as late as it can, so that each pivot is the worst.
  public static void SortAgainstAnAdversary() {
    const int Count = 2000, Open = Count;
    int[] values = Enumerable.Repeat(Open, Count).ToArray(), order = Enumerable.Range(0, Count).ToArray();
    int next = 0, candidate = 0, calls = 0;
    Array.Sort(order, (x, y) => {
      calls++;
      if (values[x] == Open && values[y] == Open) values[x == candidate ? x : y] = next++;
      candidate = values[x] == Open ? x : values[y] == Open ? y : candidate;
      return values[x] - values[y];
    });
    Check.True(calls < Count * 60);
    Check.True(order.Zip(order.Skip(1), (x, y) => values[x] <= values[y]).All(isInOrder => isInOrder));
  }
}
