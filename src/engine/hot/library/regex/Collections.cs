using System.Collections;
using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  /// What the collections of matches, groups and captures share. They may find their items as they are asked for.
  public abstract class Findings<T> : IList<T>, IReadOnlyList<T>, ICollection {
    internal readonly List<T> Found;

    internal Findings(List<T> found) { Found = found; }

    public int Count => All.Count;
    public bool IsReadOnly => true;
    public bool IsSynchronized => false;
    public object SyncRoot => this;
    public IEnumerator GetEnumerator() => Items();
    public void CopyTo(Array array, int arrayIndex) => ((ICollection)All).CopyTo(array, arrayIndex);
    public void CopyTo(T[] array, int arrayIndex) => All.CopyTo(array, arrayIndex);

    T IReadOnlyList<T>.this[int index] => At(index);
    T IList<T>.this[int index] { get => At(index); set => throw Misuse.ReadOnly(); }
    IEnumerator<T> IEnumerable<T>.GetEnumerator() => Items();
    int IList<T>.IndexOf(T item) => All.IndexOf(item);
    bool ICollection<T>.Contains(T item) => All.Contains(item);
    void ICollection<T>.Add(T item) => throw Misuse.ReadOnly();
    void ICollection<T>.Clear() => throw Misuse.ReadOnly();
    bool ICollection<T>.Remove(T item) => throw Misuse.ReadOnly();
    void IList<T>.Insert(int index, T item) => throw Misuse.ReadOnly();
    void IList<T>.RemoveAt(int index) => throw Misuse.ReadOnly();

    internal virtual bool Reaches(int index) => index < Found.Count;
    internal T At(int i) => i >= 0 && Reaches(i) ? Found[i] : throw new ArgumentOutOfRangeException(nameof(i));

    List<T> All {
      get {
        Reaches(int.MaxValue);
        return Found;
      }
    }

    IEnumerator<T> Items() {
      for (int i = 0; Reaches(i); i++) yield return Found[i];
    }
  }

  public class CaptureCollection : Findings<Capture> {
    internal CaptureCollection(List<Capture> captures) : base(captures) {}

    public Capture this[int i] => At(i);
  }

  public class GroupCollection : Findings<Group> {
    readonly GroupTable _table;  // null for a match that failed

    internal GroupCollection(List<Group> groups, GroupTable table) : base(groups) { _table = table; }

    public Group this[int groupnum] => OrNone(_table?.PlaceOf(groupnum) ?? (groupnum == 0 ? 0 : -1));
    public Group this[string groupname] =>
        OrNone(_table?.PlaceOf(Argument.NotNull(groupname, nameof(groupname))) ?? -1);

    Group OrNone(int place) => place < 0 ? Group.None : Found[place];
  }

  public class MatchCollection : Findings<Match> {
    readonly Func<Match> _first;
    bool _isComplete;

    internal MatchCollection(Func<Match> first) : base(new List<Match>()) { _first = first; }

    public virtual Match this[int i] => At(i);

    internal override bool Reaches(int index) {
      while (index >= Found.Count && !_isComplete) {
        Match next = Found.Count == 0 ? _first() : Found[Found.Count - 1].NextMatch();
        if (next.Success) Found.Add(next);
        else _isComplete = true;
      }
      return index < Found.Count;
    }
  }
}
