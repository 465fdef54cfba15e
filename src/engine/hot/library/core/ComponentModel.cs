using System.Runtime.Serialization;

namespace System.ComponentModel {
  public interface INotifyPropertyChanged { event PropertyChangedEventHandler PropertyChanged; }
  public delegate void PropertyChangedEventHandler(object sender, PropertyChangedEventArgs e);

  public class PropertyChangedEventArgs : EventArgs {
    public PropertyChangedEventArgs(string propertyName) { PropertyName = propertyName; }

    public virtual string PropertyName { get; }
  }

  public interface INotifyPropertyChanging { event PropertyChangingEventHandler PropertyChanging; }
  public delegate void PropertyChangingEventHandler(object sender, PropertyChangingEventArgs e);

  public class PropertyChangingEventArgs : EventArgs {
    public PropertyChangingEventArgs(string propertyName) { PropertyName = propertyName; }

    public virtual string PropertyName { get; }
  }

  public enum ListChangedType { Reset, ItemAdded, ItemDeleted, ItemMoved, ItemChanged }
  public delegate void ListChangedEventHandler(object sender, ListChangedEventArgs e);

  public class ListChangedEventArgs : EventArgs {
    public ListChangedEventArgs(ListChangedType listChangedType, int newIndex) : this(listChangedType, newIndex, -1) {}
    public ListChangedEventArgs(ListChangedType listChangedType, int newIndex, int oldIndex) {
      ListChangedType = listChangedType;
      NewIndex = newIndex;
      OldIndex = oldIndex;
    }

    public ListChangedType ListChangedType { get; }
    public int NewIndex { get; }
    public int OldIndex { get; }
  }

  public delegate void AddingNewEventHandler(object sender, AddingNewEventArgs e);
  public class AddingNewEventArgs : EventArgs { public object NewObject { get; set; } }

  public class InvalidEnumArgumentException : ArgumentException {
    public InvalidEnumArgumentException() {}
    public InvalidEnumArgumentException(string message) : base(message) {}
    public InvalidEnumArgumentException(string argumentName, int invalidValue, Type enumClass)
        : base($"The value of argument '{argumentName}' ({invalidValue}) is invalid for Enum type '{enumClass.Name}'.",
               argumentName) {}
    protected InvalidEnumArgumentException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class CancelEventArgs : EventArgs {
    public CancelEventArgs() {}
    public CancelEventArgs(bool cancel) { Cancel = cancel; }

    public bool Cancel { get; set; }
  }
}
