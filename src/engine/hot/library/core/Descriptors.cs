using System.Collections;
using System.Collections.Generic;

namespace System.ComponentModel {
  /// What a program tells of a member that isn't declared, such as a column of a table that it has read.
  public abstract class MemberDescriptor {
    protected MemberDescriptor(string name) : this(name, null) {}
    protected MemberDescriptor(string name, Attribute[] attributes) {
      Name = string.IsNullOrEmpty(name) ? throw new ArgumentException("Invalid member name.", nameof(name)) : name;
      Attributes = new AttributeCollection(attributes);
    }
    protected MemberDescriptor(MemberDescriptor descr) : this(descr.Name, descr.Attributes._all.ToArray()) {}

    public virtual string Name { get; }
    public virtual string DisplayName => Name;
    public virtual string Category => "Misc";
    public virtual string Description => "";
    public virtual bool IsBrowsable => true;
    public virtual AttributeCollection Attributes { get; }
    public override bool Equals(object obj) => obj is MemberDescriptor other && other.Name == Name;
    public override int GetHashCode() => Name.GetHashCode();
  }

  public abstract class PropertyDescriptor : MemberDescriptor {
    protected PropertyDescriptor(string name, Attribute[] attrs) : base(name, attrs) {}
    protected PropertyDescriptor(MemberDescriptor descr) : base(descr) {}

    public abstract Type ComponentType { get; }
    public abstract Type PropertyType { get; }
    public abstract bool IsReadOnly { get; }
    public virtual TypeConverter Converter => TypeDescriptor.GetConverter(PropertyType);

    public abstract bool CanResetValue(object component);
    public abstract object GetValue(object component);
    public abstract void ResetValue(object component);
    public abstract void SetValue(object component, object value);
    public abstract bool ShouldSerializeValue(object component);
  }

  public abstract class EventDescriptor : MemberDescriptor {
    protected EventDescriptor(string name, Attribute[] attrs) : base(name, attrs) {}

    public abstract Type ComponentType { get; }
    public abstract Type EventType { get; }
    public abstract bool IsMulticast { get; }
    public abstract void AddEventHandler(object component, Delegate value);
    public abstract void RemoveEventHandler(object component, Delegate value);
  }

  [SharedBase]
  public abstract class DescriptorCollection<T> : ICollection {
    internal readonly List<T> _all;

    internal DescriptorCollection(T[] all) { _all = new List<T>(all ?? new T[0]); }

    public int Count => _all.Count;
    public virtual T this[int index] => _all[index];
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;
    public void CopyTo(Array array, int index) => ((ICollection)_all).CopyTo(array, index);
    public IEnumerator GetEnumerator() => _all.GetEnumerator();
  }

  public class AttributeCollection : DescriptorCollection<Attribute> {
    public static readonly AttributeCollection Empty = new AttributeCollection(null);

    public AttributeCollection(params Attribute[] attributes) : base(attributes) {}

    public virtual Attribute this[Type attributeType] => _all.Find(attributeType.IsInstanceOfType);
  }

  public class PropertyDescriptorCollection : DescriptorCollection<PropertyDescriptor> {
    public static readonly PropertyDescriptorCollection Empty = new PropertyDescriptorCollection(null);

    public PropertyDescriptorCollection(PropertyDescriptor[] properties) : base(properties) {}

    public virtual PropertyDescriptor this[string name] => Find(name, false);

    public int Add(PropertyDescriptor value) {
      _all.Add(value);
      return Count - 1;
    }

    public virtual PropertyDescriptor Find(string name, bool ignoreCase) => _all.Find(property => string.Equals(
        property.Name, name, ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal));
  }

  public class EventDescriptorCollection : DescriptorCollection<EventDescriptor> {
    public static readonly EventDescriptorCollection Empty = new EventDescriptorCollection(null);

    public EventDescriptorCollection(EventDescriptor[] events) : base(events) {}
  }

  /// Implemented by an object that has other properties than its class declares.
  public interface ICustomTypeDescriptor {
    AttributeCollection GetAttributes();
    string GetClassName();
    string GetComponentName();
    TypeConverter GetConverter();
    EventDescriptor GetDefaultEvent();
    PropertyDescriptor GetDefaultProperty();
    object GetEditor(Type editorBaseType);
    EventDescriptorCollection GetEvents();
    EventDescriptorCollection GetEvents(Attribute[] attributes);
    PropertyDescriptorCollection GetProperties();
    PropertyDescriptorCollection GetProperties(Attribute[] attributes);
    object GetPropertyOwner(PropertyDescriptor pd);
  }

  /// Implemented by a list that knows the properties of its items.
  public interface ITypedList {
    string GetListName(PropertyDescriptor[] listAccessors);
    PropertyDescriptorCollection GetItemProperties(PropertyDescriptor[] listAccessors);
  }

  public enum ListSortDirection { Ascending, Descending }

  /// Implemented by a list that tells of its changes, and may sort itself and search.
  public interface IBindingList : IList {
    bool AllowEdit { get; }
    bool AllowNew { get; }
    bool AllowRemove { get; }
    bool IsSorted { get; }
    ListSortDirection SortDirection { get; }
    PropertyDescriptor SortProperty { get; }
    bool SupportsChangeNotification { get; }
    bool SupportsSearching { get; }
    bool SupportsSorting { get; }
    event ListChangedEventHandler ListChanged;
    void AddIndex(PropertyDescriptor property);
    object AddNew();
    void ApplySort(PropertyDescriptor property, ListSortDirection direction);
    int Find(PropertyDescriptor property, object key);
    void RemoveIndex(PropertyDescriptor property);
    void RemoveSort();
  }
}
