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

  public class InvalidEnumArgumentException : ArgumentException {
    public InvalidEnumArgumentException() {}
    public InvalidEnumArgumentException(string message) : base(message) {}
    public InvalidEnumArgumentException(string argumentName, int invalidValue, Type enumClass)
        : base($"The value of argument '{argumentName}' ({invalidValue}) is invalid for Enum type '{enumClass.Name}'.",
               argumentName) {}
  }

  public class CancelEventArgs : EventArgs {
    public CancelEventArgs() {}
    public CancelEventArgs(bool cancel) { Cancel = cancel; }

    public bool Cancel { get; set; }
  }
}
