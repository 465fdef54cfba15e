using System.Collections;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Reflection;
using System.Text;

namespace System.Runtime.Serialization {
  public interface IFormatter {
    void Serialize(Stream serializationStream, object graph);
    object Deserialize(Stream serializationStream);
  }
}

namespace System.Runtime.Serialization.Formatters.Binary {
  /// Stores an object with all that it refers to, and reads it again, in a later version of the program, too: new
  /// fields keep their zeros. Nothing else can read the bytes.
  public sealed class BinaryFormatter : IFormatter {
    enum Kind : byte { Null, Known, Text, Plain, Array, Object }

    const BindingFlags Own =
        BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    public void Serialize(Stream serializationStream, object graph) {
      using (var writer = new BinaryWriter(serializationStream, Encoding.UTF8, true)) new Writer(writer).Write(graph);
    }

    public object Deserialize(Stream serializationStream) {
      using (var reader = new BinaryReader(serializationStream, Encoding.UTF8, true)) return new Reader(reader).Read();
    }

    static bool IsPlain(Type type) =>
        type.IsPrimitive || type.IsEnum || type == typeof(decimal) || type == typeof(DateTime) ||
        type == typeof(TimeSpan) || type == typeof(Guid);

    /// Those of a class and its bases, but for what the library keeps to itself.
    static IEnumerable<KeyValuePair<string, FieldInfo>> FieldsOf(Type type) {
      for (; type != null; type = type.BaseType) {
        foreach (FieldInfo field in type.GetFields(Own)) {
          if (field.IsNotSerialized || type.Origin != Origin.Guest && !field.IsPublic) continue;
          yield return new KeyValuePair<string, FieldInfo>(type.Name + "." + field.Name, field);
        }
      }
    }

    sealed class SameObject : IEqualityComparer<object> {
      bool IEqualityComparer<object>.Equals(object x, object y) => ReferenceEquals(x, y);
      int IEqualityComparer<object>.GetHashCode(object obj) => CompilerServices.RuntimeHelpers.GetHashCode(obj);
    }

    sealed class Writer {
      readonly BinaryWriter _to;
      readonly Dictionary<object, int> _known = new Dictionary<object, int>(new SameObject());

      public Writer(BinaryWriter to) { _to = to; }

      public void Write(object value) {
        Type type = value?.GetType();
        if (value == null) {
          _to.Write((byte)Kind.Null);
        } else if (value is string) {
          _to.Write((byte)Kind.Text);
          _to.Write((string)value);
        } else if (IsPlain(type)) {
          Begin(Kind.Plain, type);
          _to.Write(TextOf(value));
        } else if (!type.IsValueType && _known.TryGetValue(value, out int place)) {
          _to.Write((byte)Kind.Known);
          _to.Write(place);
        } else {
          _known.Add(value, _known.Count);
          if (value is Array) WriteArray((Array)value);
          else WriteObject(value, type);
        }
      }

      void Begin(Kind kind, Type type) {
        _to.Write((byte)kind);
        _to.Write(type.FullName);
      }

      static string TextOf(object value) {
        if (value is Enum) return ((Enum)value).ToString("D");
        if (value is DateTime) return ((DateTime)value).ToBinary().ToString();
        return value is IFormattable ? ((IFormattable)value).ToString(value is float || value is double ? "R" : null,
                                                                      CultureInfo.InvariantCulture) : value.ToString();
      }

      void WriteArray(Array array) {
        Begin(Kind.Array, array.GetType().GetElementType());
        _to.Write(array.Rank);
        for (int i = 0; i < array.Rank; i++) _to.Write(array.GetLength(i));
        foreach (object item in array) Write(item);
      }

      void WriteObject(object value, Type type) {
        bool isOfLibrary = type.Origin != Origin.Guest;
        if (value is Delegate || !(isOfLibrary ? type.IsValueType || value is IEnumerable : type.IsSerializable)) {
          throw new SerializationException("Type '" + type + "' in Assembly '" + type.Assembly.FullName +
                                           "' is not marked as serializable.");
        }
        Begin(Kind.Object, type);
        var items = new List<object>();
        if (value is IDictionary) {
          foreach (DictionaryEntry entry in (IDictionary)value) items.AddRange(new[] {entry.Key, entry.Value});
        } else if (value is IList || isOfLibrary && value is IEnumerable) {
          foreach (object item in (IEnumerable)value) items.Add(item);
          if (type.Name == "Stack`1") items.Reverse();
        }
        _to.Write(items.Count);
        items.ForEach(Write);
        var fields = new List<KeyValuePair<string, FieldInfo>>(FieldsOf(type));
        _to.Write(fields.Count);
        foreach (var field in fields) {
          _to.Write(field.Key);
          Write(field.Value.GetValue(value));
        }
      }
    }

    sealed class Reader {
      readonly BinaryReader _from;
      readonly List<object> _known = new List<object>();

      public Reader(BinaryReader from) { _from = from; }

      public object Read() {
        switch ((Kind)_from.ReadByte()) {
          case Kind.Null: return null;
          case Kind.Known: return _known[_from.ReadInt32()];
          case Kind.Text: return _from.ReadString();
          case Kind.Plain: return Parse(TypeOf(_from.ReadString()), _from.ReadString());
          case Kind.Array: return ReadArray(TypeOf(_from.ReadString()));
          case Kind.Object: return ReadObject(TypeOf(_from.ReadString()));
          default: throw new SerializationException("The input stream is not a valid binary format.");
        }
      }

      static Type TypeOf(string name) =>
          Type.GetType(name) ?? throw new SerializationException("There is no type '" + name + "' any more.");

      static object Parse(Type type, string text) {
        if (type.IsEnum) return Enum.Parse(type, text);
        if (type == typeof(DateTime)) return DateTime.FromBinary(long.Parse(text));
        if (type == typeof(TimeSpan)) return TimeSpan.Parse(text, CultureInfo.InvariantCulture);
        return type == typeof(Guid) ? new Guid(text) : Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
      }

      object ReadArray(Type element) {
        var lengths = new int[_from.ReadInt32()];
        for (int i = 0; i < lengths.Length; i++) lengths[i] = _from.ReadInt32();
        Array array = Array.CreateInstance(element, lengths);
        _known.Add(array);
        var at = new int[lengths.Length];
        for (int count = array.Length; count > 0; count--) {
          array.SetValue(Read(), at);
          for (int i = at.Length - 1; i >= 0 && ++at[i] == lengths[i]; i--) at[i] = 0;
        }
        return array;
      }

      object ReadObject(Type type) {
        int place = _known.Count;
        _known.Add(null);
        bool isCollection = typeof(IEnumerable).IsAssignableFrom(type);
        bool isFilled = typeof(IList).IsAssignableFrom(type) || typeof(IDictionary).IsAssignableFrom(type);
        object value = isFilled ? Activator.CreateInstance(type, true) :
                       isCollection && type.Origin != Origin.Guest ? null :
                       FormatterServices.GetUninitializedObject(type);
        _known[place] = value;
        int count = _from.ReadInt32();
        if (value == null) {
          Array items = Array.CreateInstance(type.GetGenericArguments()[0], count);
          for (int i = 0; i < count; i++) items.SetValue(Read(), i);
          _known[place] = value = Activator.CreateInstance(type, new object[] {items});
        } else if (value is IDictionary) {
          for (; count > 0; count -= 2) ((IDictionary)value).Add(Read(), Read());
        } else {
          for (; count > 0; count--) ((IList)value).Add(Read());
        }
        var fields = new Dictionary<string, FieldInfo>();
        foreach (var field in FieldsOf(type)) fields[field.Key] = field.Value;
        for (int left = _from.ReadInt32(); left > 0; left--) {
          string name = _from.ReadString();
          object content = Read();
          if (fields.TryGetValue(name, out FieldInfo field)) field.SetValue(value, content);
        }
        return value;
      }
    }
  }
}
