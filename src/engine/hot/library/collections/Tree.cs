namespace System.Collections.Generic {
  /// The AVL tree inside sorted sets and dictionaries. Nodes know their parents, so walking it needs no stack.
  sealed class Tree<K, V> {
    public sealed class Node {
      public KeyValuePair<K, V> Pair;
      public Node Left, Right, Parent;
      public int Height = 1;

      public Node First() {
        Node node = this;
        while (node.Left != null) node = node.Left;
        return node;
      }

      public Node Last() {
        Node node = this;
        while (node.Right != null) node = node.Right;
        return node;
      }

      public Node Next() {
        if (Right != null) return Right.First();
        Node node = this;
        while (node.Parent != null && node == node.Parent.Right) node = node.Parent;
        return node.Parent;
      }

      public Node Previous() {
        if (Left != null) return Left.Last();
        Node node = this;
        while (node.Parent != null && node == node.Parent.Left) node = node.Parent;
        return node.Parent;
      }
    }

    readonly IComparer<K> _comparer;
    Node _root;
    public int Count;
    public int Version;

    public Tree(IComparer<K> comparer) { _comparer = Natural.OrNull(comparer); }

    public IComparer<K> Comparer => _comparer ?? Comparer<K>.Default;
    public Node First => _root?.First();
    public Node Last => _root?.Last();

    public int Compare(K x, K y) => Natural.Compare(x, y, _comparer);

    public Node Find(K key) {
      Node node = Descend(key, out int order);
      return order == 0 ? node : null;
    }

    public Node FirstFrom(K key) {
      Node node = Descend(key, out int order);
      return order > 0 ? node?.Next() : node;
    }

    public Node LastUpTo(K key) {
      Node node = Descend(key, out int order);
      return order < 0 ? node?.Previous() : node;
    }

    /// The node of a key, which is added with the default value where it is new.
    public Node Place(K key, out bool isNew) {
      Node parent = Descend(key, out int order);
      isNew = order != 0;
      if (!isNew) return parent;
      var node = new Node { Parent = parent };
      node.Pair._key = key;
      if (parent == null) _root = node;
      else if (order < 0) parent.Left = node;
      else parent.Right = node;
      Count++;
      Rebalance(parent);
      return node;
    }

    /// False for null.
    public bool Remove(Node node) {
      if (node == null) return false;
      if (node.Left != null && node.Right != null) {
        Node next = node.Next();
        node.Pair = next.Pair;
        node = next;
      }
      Replace(node, node.Left ?? node.Right);
      Count--;
      Rebalance(node.Parent);
      return true;
    }

    public void Clear() {
      _root = null;
      Count = 0;
      Version++;
    }

    /// The node at which the search for a key ends, and how the key compares with it; null and 1 in an empty tree.
    Node Descend(K key, out int order) {
      Node last = null;
      int side = 1;
      for (Node node = _root; node != null; node = side < 0 ? node.Left : node.Right) {
        last = node;
        side = Natural.Compare(key, node.Pair._key, _comparer);
        if (side == 0) break;
      }
      order = side;
      return last;
    }

    void Rebalance(Node node) {
      Version++;
      for (; node != null; node = node.Parent) {
        int before = node.Height, lean = LeanOf(node);
        if (lean > 1) node = Lift(LeanOf(node.Right) < 0 ? Lift(node.Right.Left) : node.Right);
        else if (lean < -1) node = Lift(LeanOf(node.Left) > 0 ? Lift(node.Left.Right) : node.Left);
        else Measure(node);
        if (node.Height == before) return;
      }
    }

    /// Rotates a node above its parent.
    Node Lift(Node node) {
      Node parent = node.Parent, inner;
      Replace(parent, node);
      if (node == parent.Left) {
        inner = parent.Left = node.Right;
        node.Right = parent;
      } else {
        inner = parent.Right = node.Left;
        node.Left = parent;
      }
      if (inner != null) inner.Parent = parent;
      parent.Parent = node;
      Measure(parent);
      Measure(node);
      return node;
    }

    void Replace(Node old, Node node) {
      Node parent = old.Parent;
      if (parent == null) _root = node;
      else if (parent.Left == old) parent.Left = node;
      else parent.Right = node;
      if (node != null) node.Parent = parent;
    }

    static int HeightOf(Node node) => node == null ? 0 : node.Height;
    static int LeanOf(Node node) => HeightOf(node.Right) - HeightOf(node.Left);
    static void Measure(Node node) => node.Height = Math.Max(HeightOf(node.Left), HeightOf(node.Right)) + 1;

    /// From one node to another, both included; over nothing when the first is null.
    public struct Walk {
      readonly Tree<K, V> _tree;
      readonly int _version;
      readonly Node _first, _last;
      readonly bool _isBackwards;
      Node _next;
      public KeyValuePair<K, V> Current;

      public Walk(Tree<K, V> tree, Node first, Node last, bool isBackwards = false) : this() {
        _tree = tree;
        _version = tree.Version;
        _next = _first = first;
        _last = last;
        _isBackwards = isBackwards;
      }

      public bool MoveNext() {
        if (_version != _tree.Version) throw Misuse.Modified();
        if (_next == null) return false;
        Current = _next.Pair;
        _next = _next == _last ? null : _isBackwards ? _next.Previous() : _next.Next();
        return true;
      }

      public void Restart() => _next = _first;
    }
  }
}
