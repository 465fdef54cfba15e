using System.Collections;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Numerics;
using System.Reflection;
using System.Text;

namespace System.Runtime.Serialization.Formatters.Binary {
  /// How the objects of one type are stored. Those of the library are stored as what makes them anew: the arguments of
  /// a constructor and the items of a collection, never private fields.
  sealed class Shape {
    /// How one of its fields is read and written.
    public struct Part {
      public readonly Func<object, object> Get;
      public readonly Action<object, object> Set;

      public Part(Func<object, object> get, Action<object, object> set) {
        Get = get;
        Set = set;
      }
    }

    const BindingFlags Own = Type.Own & ~BindingFlags.Static;

    /// What gives the arguments of a constructor, in its order.
    static readonly Dictionary<Type, string[]> _getters = new Dictionary<Type, string[]> {
      { typeof(KeyValuePair<,>), new[] { "get_Key", "get_Value" } },
      { typeof(DictionaryEntry), new[] { "get_Key", "get_Value" } },
      { typeof(DateTimeOffset), new[] { "get_DateTime", "get_Offset" } },
      { typeof(Complex), new[] { "get_Real", "get_Imaginary" } },
      { typeof(BigInteger), new[] { "ToByteArray" } },
      { typeof(Version), new[] { "ToString" } },
      { typeof(StringBuilder), new[] { "ToString" } },
      { typeof(Globalization.CultureInfo), new[] { "get_Name" } },
    };
    /// What holds the items of a collection that can't be changed.
    static readonly Dictionary<Type, Type> _wrapped = new Dictionary<Type, Type> {
      { typeof(ReadOnlyCollection<>), typeof(List<>) },
      { typeof(ReadOnlyDictionary<,>), typeof(Dictionary<,>) },
    };
    static readonly Type[] _marks = {
      typeof(OnSerializingAttribute), typeof(OnSerializedAttribute), typeof(OnDeserializingAttribute),
      typeof(OnDeserializedAttribute),
    };
    static readonly ConcurrentDictionary<Type, Shape> _known = new ConcurrentDictionary<Type, Shape>();

    readonly Type _type;
    readonly MethodInfo[] _arguments;
    readonly Type _inner;
    readonly long _infoConstructor;
    readonly List<KeyValuePair<Type, MethodInfo>> _callbacks = new List<KeyValuePair<Type, MethodInfo>>();

    /// By the names under which they are stored, those of the type itself first.
    public readonly Dictionary<string, Part> Fields = new Dictionary<string, Part>();
    /// How many of them are stored. When an object says itself what is stored, they are those of the classes that
    /// derive from the one which reads that again.
    public readonly int StoredFields;
    public readonly bool IsCollection;
    /// Whether its objects say by name what is stored of them, and whether they read that again.
    public readonly bool CanTell;
    public bool IsTold => _infoConstructor != 0;

    public static Shape Of(Type type) => _known.GetOrAdd(type, _ => new Shape(type));

    Shape(Type type) {
      _type = type;
      Type definition = type.IsGenericType ? type.GetGenericTypeDefinition() : type, librarys = type;
      while (librarys.Origin == Origin.Guest && librarys.BaseType != null) librarys = librarys.BaseType;
      IsCollection = typeof(IEnumerable).IsAssignableFrom(librarys);
      _wrapped.TryGetValue(definition, out _inner);
      if (_getters.TryGetValue(definition, out string[] getters))
        _arguments = Array.ConvertAll(getters, name => type.GetMethod(name, Type.NoTypes));
      else if (type.IsSubclassOf(typeof(TupleBase)))
        _arguments = Array.ConvertAll(type.GetProperties(), property => property.GetMethod);

      CanTell = typeof(ISerializable).IsAssignableFrom(type) && (type.Origin == Origin.Guest || !IsCollection);
      for (; type != null; type = type.BaseType) {
        if (CanTell && !IsTold && (type.Origin == Origin.Guest || !IsCollection))
          _infoConstructor = InfoConstructorOf(type);
        foreach (FieldInfo field in type.GetFields(Own)) {
          if (!field.IsNotSerialized) Fields[type.Name + "." + field.Name] = new Part(field.GetValue, field.SetValue);
        }
        // Some of the host's structs have properties in place of fields.
        foreach (PropertyInfo property in type.Origin == Origin.Host ? type.GetProperties(Own) : new PropertyInfo[0]) {
          if (property.CanRead && property.CanWrite && type.IsValueType)
            Fields[type.Name + "." + property.Name] = new Part(property.GetValue, property.SetValue);
        }
        if (!IsTold) StoredFields = Fields.Count;
      }
      for (type = _type; type?.Origin == Origin.Guest; type = type.BaseType) {
        foreach (MethodInfo method in type.GetMethods(Own)) {
          foreach (Type mark in _marks) {
            if (method.IsDefined(mark, false)) _callbacks.Insert(0, new KeyValuePair<Type, MethodInfo>(mark, method));
          }
        }
      }
      Fault = FindFault();
    }

    /// Tells why its objects couldn't be read again, or why a file has no business to make them; null for all others.
    public readonly string Fault;

    string FindFault() {
      bool isGuests = _type.Origin == Origin.Guest;
      bool canBeFilled = _inner != null || _type == typeof(BitArray) ||
                         (_type.GetConstructor(Own, null, Type.NoTypes, null) != null && Items.CanFill(_type));
      if (isGuests ? !_type.IsSerializable
          : !IsTold && _arguments == null && _type != typeof(object) &&
                (IsCollection ? !canBeFilled : !_type.IsValueType || Fields.Count == 0))
        return "Type '" + _type + "' in Assembly '" + _type.Assembly.FullName + "' is not marked as serializable.";
      return isGuests && IsCollection && !IsTold && !canBeFilled
          ? "The collection " + _type + " needs a constructor without parameters." : null;
    }

    /// Runs the methods of an object that are marked with the attribute `A`, those of base classes first.
    public void Call<A>(object value, StreamingContext context) {
      foreach (var callback in _callbacks) {
        if (callback.Key == typeof(A)) Calls.Call(callback.Value.Handle, value, new object[] { context });
      }
    }

    public object[] ArgumentsOf(object value) {
      if (_arguments != null) return Array.ConvertAll(_arguments, getter => getter.Invoke(value, null));
      object comparer = _type.Origin == Origin.Guest ? null : (value as ICompared)?.GivenComparer;
      return comparer == null ? Calls.NoArguments : new[] { comparer };
    }

    /// `filled` takes the items of a collection.
    public object Make(object[] arguments, out object filled) {
      if (_inner != null) {
        filled = Activator.CreateInstance(_inner.MakeGenericType(_type.GetGenericArguments()));
        return Activator.CreateInstance(_type, new[] { filled });
      }
      return filled = _type == typeof(BitArray) ? new BitArray(0)
                    : IsCollection || _arguments != null
                        ? Activator.CreateInstance(_type, Own, null, arguments, null)
                        : Calls.ZeroOf(_type);
    }

    /// An object without its contents, for which `Tell` runs the constructor.
    public object Allocate() => IsTold ? Calls.ZeroOf(_type) : FormatterServices.GetUninitializedObject(_type);
    public void Tell(object value, SerializationInfo info, StreamingContext context) {
      if (IsTold) {
        Calls.Call(_infoConstructor, value, new object[] { info, context });
      } else if (CanTell) {
        throw new SerializationException("The constructor to deserialize a " + _type + " was not found.");
      } else {
        foreach (SerializationEntry entry in info) {
          if (Fields.TryGetValue(_type.Name + "." + entry.Name, out Part field)) field.Set(value, entry.Value);
        }
      }
    }

    static long InfoConstructorOf(Type type) {
      for (int i = 0;; i++) {
        Declaration method = Declaration.MemberAt(type, Declaration.Table.Methods, i);
        if (method.Name == null) return 0;
        if (method.Name == ".ctor" && method.Parameters == 2 &&
            type.Resolve(Declaration.ParameterAt(method.Member, 0).Type) == typeof(SerializationInfo))
          return Calls.MethodOf(type, method.Member, Type.NoTypes);
      }
    }
  }
}
