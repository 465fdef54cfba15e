using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace System.Runtime.Serialization.Formatters.Binary {
  sealed class ObjectWriter {
    const int Unmade = -1;

    readonly BinaryFormatter _formatter;
    readonly BinaryWriter _to;
    /// The numbers of the objects so far, in the order in which the reader makes them.
    readonly Dictionary<object, int> _known = new Dictionary<object, int>(new SameObject());
    int _made;

    public ObjectWriter(BinaryFormatter formatter, BinaryWriter to) {
      _formatter = formatter;
      _to = to;
    }

    public void WriteAll(object root) {
      Write(root);
      foreach (object value in _known.Keys)
        Shape.Of(value.GetType()).Call<OnSerializedAttribute>(value, _formatter.Context);
    }

    void Write(object value) {
      Type type = value?.GetType();
      if (value == null) {
        _to.Write((byte)Kind.Null);
      } else if (value is string text) {
        _to.Write((byte)Kind.Text);
        _to.Write(text);
      } else if (PlainText.IsFor(value)) {
        Begin(Kind.Plain, value is Type ? typeof(Type) : type);
        _to.Write(PlainText.Of(value));
      } else if (_known.TryGetValue(value, out int number)) {
        if (number == Unmade) throw new SerializationException("A " + type + " that holds itself can't be stored.");
        _to.Write((byte)Kind.Known);
        _to.Write(number);
      } else if (value is Array) {
        WriteArray((Array)value);
      } else if (SharedComparer.PropertyOf(value) is PropertyInfo property) {
        Begin(Kind.Shared, property.DeclaringType);
        _to.Write(property.Name);
      } else {
        WriteObject(value, type);
      }
    }

    void WriteArray(Array array) {
      Begin(Kind.Array, array.GetType().GetElementType());
      _known[array] = _made++;
      _to.Write(array.Rank);
      for (int i = 0; i < array.Rank; i++) _to.Write(array.GetLength(i));
      foreach (object item in array) Write(item);
    }

    void WriteObject(object value, Type type) {
      ISerializationSurrogate surrogate = _formatter.SurrogateOf(type);
      Shape shape = Shape.Of(type);
      if (surrogate == null && shape.Fault != null) throw new SerializationException(shape.Fault);
      shape.Call<OnSerializingAttribute>(value, _formatter.Context);
      SerializationInfo info = InfoOf(value, shape, surrogate);
      if (info != null) {
        Begin(Kind.Told, info.ObjectType);
        _known[value] = _made++;
        _to.Write(info.MemberCount);
        foreach (SerializationEntry entry in info) WriteNamed(entry.Name, entry.Value);
        if (surrogate != null || info.ObjectType != type) {
          _to.Write(0);
          return;
        }
      } else {
        object[] arguments = shape.ArgumentsOf(value);
        Begin(arguments.Length == 0 ? Kind.Object : Kind.Made, type);
        _known[value] = Unmade;
        if (arguments.Length > 0) WriteAll(arguments);
        _known[value] = _made++;
        WriteAll(shape.IsCollection ? Items.Of(value) : Calls.NoArguments);
      }
      _to.Write(shape.StoredFields);
      foreach (var field in shape.Fields.Take(shape.StoredFields)) WriteNamed(field.Key, field.Value.Get(value));
    }

    /// What an object or its surrogate tells, or null when the fields are all there is. An object may also name another
    /// type that will stand for it, and then it needs no constructor for what it tells.
    SerializationInfo InfoOf(object value, Shape shape, ISerializationSurrogate surrogate) {
      if (surrogate == null && !shape.CanTell) return null;
      Type type = value.GetType();
      var info = new SerializationInfo(type, new FormatterConverter());
      if (surrogate != null) surrogate.GetObjectData(value, info, _formatter.Context);
      else ((ISerializable)value).GetObjectData(info, _formatter.Context);
      return surrogate != null || shape.IsTold || info.ObjectType != type ? info : null;
    }

    void Begin(Kind kind, Type type) {
      _to.Write((byte)kind);
      _to.Write(type.ToString());
    }

    void WriteAll(object[] values) {
      _to.Write(values.Length);
      foreach (object value in values) Write(value);
    }

    void WriteNamed(string name, object value) {
      _to.Write(name);
      Write(value);
    }

    sealed class SameObject : IEqualityComparer<object> {
      bool IEqualityComparer<object>.Equals(object x, object y) => ReferenceEquals(x, y);
      int IEqualityComparer<object>.GetHashCode(object obj) => RuntimeHelpers.GetHashCode(obj);
    }
  }
}
