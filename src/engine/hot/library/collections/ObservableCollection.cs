using System.Collections.Generic;
using System.Collections.Specialized;
using System.ComponentModel;

namespace System.Collections.Specialized {
  public enum NotifyCollectionChangedAction { Add, Remove, Replace, Move, Reset }
  public delegate void NotifyCollectionChangedEventHandler(object sender, NotifyCollectionChangedEventArgs e);
  public interface INotifyCollectionChanged { event NotifyCollectionChangedEventHandler CollectionChanged; }

  public class NotifyCollectionChangedEventArgs : EventArgs {
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action) { Action = action; }

    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, object changedItem)
        : this(action, changedItem, -1) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, object changedItem, int index)
        : this(action, new[] { changedItem }, index) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, IList changedItems)
        : this(action, changedItems, -1) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, IList changedItems, int startingIndex)
        : this(action) {
      if (action == NotifyCollectionChangedAction.Remove) {
        OldItems = changedItems;
        OldStartingIndex = startingIndex;
      } else if (action == NotifyCollectionChangedAction.Add) {
        NewItems = changedItems;
        NewStartingIndex = startingIndex;
      } else if (action != NotifyCollectionChangedAction.Reset) {
        throw new ArgumentException("Such a change has old and new items.", nameof(action));
      }
    }

    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, object newItem, object oldItem)
        : this(action, newItem, oldItem, -1) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, object newItem, object oldItem,
                                            int index)
        : this(action, new[] { newItem }, new[] { oldItem }, index) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, IList newItems, IList oldItems)
        : this(action, newItems, oldItems, -1) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, IList newItems, IList oldItems,
                                            int startingIndex)
        : this(action) {
      NewItems = newItems;
      OldItems = oldItems;
      NewStartingIndex = OldStartingIndex = startingIndex;
    }

    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, object changedItem, int index,
                                            int oldIndex)
        : this(action, new[] { changedItem }, index, oldIndex) {}
    public NotifyCollectionChangedEventArgs(NotifyCollectionChangedAction action, IList changedItems, int index,
                                            int oldIndex)
        : this(action, changedItems, changedItems, index) {
      OldStartingIndex = oldIndex;
    }

    public NotifyCollectionChangedAction Action { get; }
    public IList NewItems { get; internal set; }
    public IList OldItems { get; internal set; }
    public int NewStartingIndex { get; internal set; } = -1;
    public int OldStartingIndex { get; internal set; } = -1;
  }
}

namespace System.Collections.ObjectModel {
  using Change = NotifyCollectionChangedAction;

  public class ObservableCollection<T> : Collection<T>, INotifyCollectionChanged, INotifyPropertyChanged {
    int _notifying;

    public ObservableCollection() {}
    public ObservableCollection(IEnumerable<T> collection) : base(new List<T>(collection)) {}
    public ObservableCollection(List<T> list) : base(new List<T>(list)) {}

    public virtual event NotifyCollectionChangedEventHandler CollectionChanged;
    public virtual event PropertyChangedEventHandler PropertyChanged;

    public void Move(int oldIndex, int newIndex) => MoveItem(oldIndex, newIndex);

    protected override void InsertItem(int index, T item) {
      CheckReentrancy();
      base.InsertItem(index, item);
      Tell(Change.Add, -1, item, index);
    }

    protected override void RemoveItem(int index) {
      T old = Before(index);
      base.RemoveItem(index);
      Tell(Change.Remove, index, old, -1);
    }

    protected override void SetItem(int index, T item) {
      T old = Before(index);
      base.SetItem(index, item);
      Tell(Change.Replace, index, old, index);
    }

    protected virtual void MoveItem(int oldIndex, int newIndex) {
      T item = Before(oldIndex);
      Demand.Index(newIndex, Count);
      base.RemoveItem(oldIndex);
      base.InsertItem(newIndex, item);
      Tell(Change.Move, oldIndex, item, newIndex);
    }

    protected override void ClearItems() {
      CheckReentrancy();
      base.ClearItems();
      Tell(Change.Reset, -1, default(T), -1);
    }

    protected virtual void OnPropertyChanged(PropertyChangedEventArgs e) => PropertyChanged?.Invoke(this, e);

    protected virtual void OnCollectionChanged(NotifyCollectionChangedEventArgs e) {
      _notifying++;
      try {
        CollectionChanged?.Invoke(this, e);
      } finally {
        _notifying--;
      }
    }

    /// A listener may change the collection only where no other would be told of the changes out of order.
    protected void CheckReentrancy() {
      if (_notifying > 0 && CollectionChanged?.GetInvocationList().Length > 1) {
        throw Misuse.Invalid("Cannot change ObservableCollection during a CollectionChanged event.");
      }
    }

    T Before(int index) {
      CheckReentrancy();
      return this[index];
    }

    void Tell(Change action, int oldIndex, T old, int newIndex) {
      var change = new NotifyCollectionChangedEventArgs(action) {
        OldStartingIndex = oldIndex,
        OldItems = oldIndex < 0 ? null : new object[] { old },
        NewStartingIndex = newIndex,
        NewItems = newIndex < 0 ? null : new object[] { this[newIndex] },
      };
      if (action != Change.Replace && action != Change.Move) OnPropertyChanged(new PropertyChangedEventArgs("Count"));
      OnPropertyChanged(new PropertyChangedEventArgs("Item[]"));
      OnCollectionChanged(change);
    }
  }
}
