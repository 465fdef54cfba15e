using System.Collections.Generic;
using System.Linq;

namespace System.Collections {
  public class Queue : ICollection, ICloneable {
    readonly Queue<object> _queue;

    public Queue() : this(0) {}
    public Queue(int capacity) { _queue = new Queue<object>(capacity); }
    public Queue(ICollection col) { _queue = new Queue<object>(Argument.NotNull(col, "col").Cast<object>()); }

    public virtual int Count => _queue.Count;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;

    public virtual void Enqueue(object obj) => _queue.Enqueue(obj);
    public virtual object Dequeue() => _queue.Dequeue();
    public virtual object Peek() => _queue.Peek();
    public virtual bool Contains(object obj) => _queue.Contains(obj);
    public virtual void Clear() => _queue.Clear();
    public virtual void TrimToSize() => _queue.TrimExcess();
    public virtual object Clone() => new Queue(_queue);
    public virtual object[] ToArray() => _queue.ToArray();
    public virtual void CopyTo(Array array, int index) => Untyped.CopyTo(_queue, array, index);
    public virtual IEnumerator GetEnumerator() => _queue.GetEnumerator();
  }

  public class Stack : ICollection, ICloneable {
    readonly Stack<object> _stack;

    public Stack() : this(0) {}
    public Stack(int initialCapacity) { _stack = new Stack<object>(initialCapacity); }
    public Stack(ICollection col) { _stack = new Stack<object>(Argument.NotNull(col, "col").Cast<object>()); }

    public virtual int Count => _stack.Count;
    public virtual bool IsSynchronized => false;
    public virtual object SyncRoot => this;

    public virtual void Push(object obj) => _stack.Push(obj);
    public virtual object Pop() => _stack.Pop();
    public virtual object Peek() => _stack.Peek();
    public virtual bool Contains(object obj) => _stack.Contains(obj);
    public virtual void Clear() => _stack.Clear();
    public virtual object Clone() => new Stack(_stack.Reverse().ToArray());
    public virtual object[] ToArray() => _stack.ToArray();
    public virtual void CopyTo(Array array, int index) => Untyped.CopyTo(_stack, array, index);
    public virtual IEnumerator GetEnumerator() => _stack.GetEnumerator();
  }
}
