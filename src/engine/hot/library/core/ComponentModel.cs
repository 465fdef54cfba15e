namespace System.ComponentModel {
  public interface INotifyPropertyChanged { event PropertyChangedEventHandler PropertyChanged; }
  public delegate void PropertyChangedEventHandler(object sender, PropertyChangedEventArgs e);

  public class PropertyChangedEventArgs : EventArgs {
    public PropertyChangedEventArgs(string propertyName) { PropertyName = propertyName; }

    public virtual string PropertyName { get; }
  }

  public class CancelEventArgs : EventArgs {
    public CancelEventArgs() {}
    public CancelEventArgs(bool cancel) { Cancel = cancel; }

    public bool Cancel { get; set; }
  }
}
