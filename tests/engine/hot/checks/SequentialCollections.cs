using System;
using System.Collections;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Linq;

static class SequentialCollections {
  public static void ListsChange() {
    var list = new List<string> { "c", "a" };
    list.Insert(1, "b");
    list.InsertRange(1, list);
    Check.Items("c, c, b, a, b, a", list);
    Check.True(list.Remove("b") && !list.Remove("x"));
    Check.Equal(2, list.RemoveAll(item => item == "c"));
    list.AddRange("xyz".Select(letter => "" + letter));
    list.RemoveRange(0, 1);
    list.Reverse(1, 3);
    Check.Items("b, y, x, a, z", list);
    Check.Items("y, x", list.GetRange(1, 2));
    list.Sort();
    Check.Equal(~2, list.BinarySearch("c"));
    list.RemoveAt(4);
    Check.True(list.IndexOf("z") < 0 && list.FindLast(item => item != "y") == "x" && list.LastIndexOf("a") == 0);
    Check.Equal(-1, new List<int>(8).LastIndexOf(0));
  }

  public static void ListsEndAtTheirCountWhateverTheirCapacity() {
    var list = new List<int>(10) { 1, 2 };
    foreach (Action misuse in new Action[] {
               () => list[2]++, () => list[-1] = 0, () => list.RemoveAt(2), () => list.Insert(3, 0),
               () => list.IndexOf(0, 3), () => list.FindIndex(1, 2, n => true), () => list.Capacity = 1 }) {
      Check.Throws<ArgumentOutOfRangeException>(misuse);
    }
    Check.Throws<ArgumentException>(() => list.GetRange(1, 2));
    Check.Throws<ArgumentException>(() => ((IList)list).Add("text"));
    Check.Throws<NotSupportedException>(() => ((IList)list.AsReadOnly()).Add(3));
    Check.True(!list.Contains(0));
  }

  static void NoticesChange<T>(T items, Action<T> add) where T : IEnumerable<int> {
    add(items);
    Check.Throws<InvalidOperationException>(() => { foreach (int item in items) add(items); });
  }

  public static void EnumeratorsNoticeChanges() {
    NoticesChange(new List<int>(), items => items.Add(0));
    NoticesChange(new Queue<int>(), items => items.Enqueue(0));
    NoticesChange(new Stack<int>(), items => items.Push(0));
    NoticesChange(new LinkedList<int>(), items => items.AddFirst(0));
    NoticesChange(new HashSet<int>(), items => items.Add(items.Count));
    NoticesChange(new SortedSet<int>(), items => items.Add(items.Count));
  }

  public static void QueuesKeepTheirOrderWhileTheyWrapAndGrow() {
    var queue = new Queue<int>();
    for (int added = 0, taken = 0; added < 100; added++) {
      queue.Enqueue(added);
      if (added % 3 == 2) Check.Equal(taken++, queue.Dequeue());
      Check.True(queue.ToArray().SequenceEqual(Enumerable.Range(taken, added + 1 - taken)));
      Check.True(queue.Contains(added) && !queue.Contains(taken - 1) && queue.Last() == added);
    }
    queue.Clear();
    Check.True(!queue.TryDequeue(out int none));
    Check.Throws<InvalidOperationException>(() => queue.Peek());
  }

  public static void StacksShowTheirTopFirst() {
    var stack = new Stack<char>("abc");
    Check.Items("c, b, a", stack.ToArray());
    Check.True(stack.TryPop(out char top) && top == 'c');
    Check.Items("a, b", new Stack<char>(stack));
    Check.Throws<InvalidOperationException>(() => new Stack<int>().Pop());
  }

  public static void NodesBelongToOneList() {
    var list = new LinkedList<int>(new[] { 1, 2, 3 });
    LinkedListNode<int> node = list.Find(2);
    Check.Throws<InvalidOperationException>(() => list.AddFirst(node));
    list.Remove(node);
    Check.Throws<InvalidOperationException>(() => list.AddAfter(node, 0));
    list.AddBefore(list.First, node);
    list.AddAfter(list.Last, 4);
    Check.Items("2, 1, 3, 4", list);
    Check.True(list.Last.Previous.Previous.Previous == node && node.Previous == null && list.Count == 4);
  }

  public static void ObservedCollectionsTellEachChange() {
    var told = new List<string>();
    var items = new ObservableCollection<char>("ab");
    items.CollectionChanged += (sender, e) =>
        told.Add($"{e.Action} {e.OldItems?[0]}{e.OldStartingIndex} {e.NewItems?[0]}{e.NewStartingIndex}");
    items.Add('c');
    items.Move(0, 2);
    items[0] = 'x';
    items.Remove('c');
    items.Clear();
    Check.Items("Add -1 c2, Move a0 a2, Replace b0 x0, Remove c1 -1, Reset -1 -1", told);
  }

  public static void BitsBeyondTheLengthStayHidden() {
    var bits = new BitArray(35, true);
    bits[33] = false;
    bits.Length = 40;
    var bytes = new byte[5];
    bits.Xor(new BitArray(new byte[] { 1, 0, 0, 128, 0 })).CopyTo(bytes, 0);
    Check.Items("254, 255, 255, 127, 5", bytes);
    Check.Throws<ArgumentOutOfRangeException>(() => bits[40] = true);
  }

  public static void UntypedCollectionsHoldAnything() {
    Check.Equal((object)"b", new SortedList { { 2, "b" }, { 3, "c" }, { 1, "a" } }.GetByIndex(1));
    var inOrder = new System.Collections.Specialized.OrderedDictionary { { "x", 1 }, { "y", 2 } };
    inOrder.Remove("x");
    inOrder["a"] = 3;
    Check.Items("y2, a3", inOrder.Cast<DictionaryEntry>().Select(entry => "" + entry.Key + entry.Value));
    var list = new ArrayList { 3, 1, 2 };
    list.Sort();
    list.Remove(2);
    Check.Items("1, 3", (int[])list.ToArray(typeof(int)));
    var table = new Hashtable { { 1, "one" }, { "two", 2 } };
    Check.True((string)table[1] == "one" && table[1L] == null && table.ContainsValue(2));
    Check.True(new Queue(list).Dequeue().Equals(1) && ((Stack)new Stack(list).Clone()).Pop().Equals(3));
  }

  public static void SharedBasesStayHidden() {
    foreach (Type type in new[] { typeof(List<int>), typeof(Dictionary<,>), typeof(Tuple<int>), typeof(Hashtable) }) {
      Check.Equal(typeof(object), type.BaseType);
    }
    Check.Equal(typeof(Collection<int>), typeof(ObservableCollection<int>).BaseType);
    Check.True(typeof(Hashtable).GetProperty("Count") != null);
  }

  public static void TuplesCompareAndPrintByTheirItems() {
    Check.True(StructuralComparisons.StructuralEqualityComparer.Equals((1, new[] { 2 }), (1, new[] { 2 })));
    Check.True(StructuralComparisons.StructuralComparer.Compare((1, new[] { 2 }), (1, new[] { 3 })) < 0);
    Check.Equal("(1, , x)", (1, (string)null, 'x').ToString());
    Check.Equal("(1, 2, 3, 4, 5, 6, 7, 8)", Tuple.Create(1, 2, 3, 4, 5, 6, 7, 8).ToString());
    Check.Items("(1, b), (2, a), (2, b)", new SortedSet<(int, string)> { (2, "b"), (1, "b"), (2, "a"), (1, "b") });
    Check.Items("(1, 5), (1, 7)", new[] { Tuple.Create(1, 7), Tuple.Create(1, 5) }.OrderBy(tuple => tuple));
    Check.True(!Tuple.Create(1, 2).Equals((1, 2)) && !Tuple.Create(1, 2).Equals(Tuple.Create(1L, 2L)));
    IEqualityComparer deep = StructuralComparisons.StructuralEqualityComparer;
    Check.True(deep.Equals(Tuple.Create(new[] { 1 }), Tuple.Create(new[] { 1 })));
  }
}
