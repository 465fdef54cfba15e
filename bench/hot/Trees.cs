using System;

// Allocation and collection: many short lives beside one long one.
class Node {
  readonly Node _left, _right;

  public Node(Node left, Node right) {
    _left = left;
    _right = right;
  }

  public int Count() { return _left == null ? 1 : 1 + _left.Count() + _right.Count(); }
}

static class Trees {
  static Node Grow(int depth) { return depth == 0 ? new Node(null, null) : new Node(Grow(depth - 1), Grow(depth - 1)); }

  static void Main() {
    Node old = Grow(15);
    int total = 0;
    for (int round = 0; round < 200; round++) total += Grow(12).Count();
    Console.WriteLine(total + old.Count());
  }
}
