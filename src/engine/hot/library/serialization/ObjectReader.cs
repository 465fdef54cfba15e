using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace System.Runtime.Serialization.Formatters.Binary {
  /// Stands for a value that can't be read, so that it costs only the field or the item that holds it.
  struct Lost {}

  sealed class ObjectReader {
    readonly BinaryFormatter _formatter;
    readonly BinaryReader _from;
    readonly Dictionary<string, Type> _types = new Dictionary<string, Type>();
    readonly List<object> _known = new List<object>();
    readonly HashSet<int> _unfinished = new HashSet<int>();
    readonly List<Action> _afterwards = new List<Action>();
    int _early;
    string _fault;  // the first that has cost a value

    public ObjectReader(BinaryFormatter formatter, BinaryReader from) {
      _formatter = formatter;
      _from = from;
    }

    public object ReadAll() {
      object root = Read();
      if (root is Lost) throw new SerializationException(_fault);
      foreach (Action fill in _afterwards) fill();
      foreach (object value in _known)
        Shape.Of(value.GetType()).Call<OnDeserializedAttribute>(value, _formatter.Context);
      foreach (object value in _known) (value as IDeserializationCallback)?.OnDeserialization(null);
      return root;
    }

    object Read() {
      var kind = (Kind)_from.ReadByte();
      switch (kind) {
        case Kind.Null: return null;
        case Kind.Known: return ReadKnown(_from.ReadInt32());
        case Kind.Text: return _from.ReadString();
        case Kind.Plain: return ReadPlain(ReadType(), _from.ReadString());
        case Kind.Array: return ReadArray(ReadType());
        case Kind.Object: return ReadObject(ReadType(), false);
        case Kind.Made: return ReadObject(ReadType(), true);
        case Kind.Told: return ReadTold(ReadType());
        case Kind.Shared: return SharedComparer.Find(ReadType(), _from.ReadString());
        default: throw Invalid();
      }
    }

    Type ReadType() {
      string name = _from.ReadString();
      if (_types.TryGetValue(name, out Type type)) return type;
      return _types[name] =
          _formatter.Binder?.BindToType(Assembly.GetExecutingAssembly().FullName, name) ?? Find(name);
    }

    Type Find(string name) => Type.GetType(name) ?? Lose("There is no type '" + name + "' any more.");

    Type Lose(string fault) {
      Diagnostics.Trace.TraceWarning("A stored value is left out. " + fault);
      _fault = _fault ?? fault;
      return typeof(Lost);
    }

    /// That of `Lost` for a type that may not be read.
    Shape ShapeOf(Type type, ISerializationSurrogate surrogate = null) {
      Shape shape = Shape.Of(type);
      return surrogate != null || shape.Fault == null || type == typeof(Lost) ? shape : Shape.Of(Lose(shape.Fault));
    }

    object ReadPlain(Type type, string text) {
      object value = type == typeof(Type) ? Find(text) : type == typeof(Lost) ? type : PlainText.Parse(type, text);
      return value is Type found && found == typeof(Lost) ? new Lost() : value;
    }

    object ReadKnown(int number) {
      if (_unfinished.Contains(number)) _early++;
      return _known[number];
    }

    object ReadArray(Type element) {
      var lengths = new int[ReadCount()];
      int size = 1;
      for (int i = 0; i < lengths.Length; i++) size *= lengths[i] = ReadCount(size);
      Array array = Array.CreateInstance(element, lengths);
      int number = _known.Count;
      _known.Add(array);
      var at = new int[lengths.Length];
      for (int count = array.Length; count > 0; count--) {
        object item = Read();
        if (item == null || element.IsInstanceOfType(item)) array.SetValue(item, at);
        for (int i = at.Length - 1; i >= 0 && ++at[i] == lengths[i]; i--) at[i] = 0;
      }
      return element == typeof(Lost) ? _known[number] = new Lost() : array;
    }

    object ReadObject(Type type, bool hasArguments) {
      Shape shape = ShapeOf(type);
      object[] arguments = hasArguments ? Array.ConvertAll(ReadValues(), OrNull) : Calls.NoArguments;
      object value = shape.Make(arguments, out object filled);
      int number = Begin(value, shape);
      int early = _early;
      object[] items = Kept(ReadValues(), filled is IDictionary ? 2 : 1);
      // A key is found by what it holds, so it has to be whole when it is added. Older files have also the items of a
      // guest's own lists, whose fields follow.
      if (shape.IsCollection && early == _early) Items.Fill(filled, items);
      else if (shape.IsCollection) _afterwards.Add(() => Items.Fill(filled, items));
      return Finish(value, shape, number);
    }

    object ReadTold(Type type) {
      ISerializationSurrogate surrogate = _formatter.SurrogateOf(type);
      Shape shape = ShapeOf(type, surrogate);
      object value = shape.Allocate();
      int number = Begin(value, shape);
      var info = new SerializationInfo(type, new FormatterConverter());
      for (int left = _from.ReadInt32(); left > 0; left--) info.AddValue(_from.ReadString(), OrNull(Read()));
      if (surrogate == null) shape.Tell(value, info, _formatter.Context);
      else value = surrogate.SetObjectData(value, info, _formatter.Context, _formatter.SurrogateSelector) ?? value;
      return Finish(value, shape, number);
    }

    int Begin(object value, Shape shape) {
      shape.Call<OnDeserializingAttribute>(value, _formatter.Context);
      _unfinished.Add(_known.Count);
      _known.Add(value);
      return _known.Count - 1;
    }

    object Finish(object value, Shape shape, int number) {
      for (int left = _from.ReadInt32(); left > 0; left--) {
        string name = _from.ReadString();
        object content = Read();
        if (content is Lost || !shape.Fields.TryGetValue(name, out Shape.Part field)) continue;
        try {
          field.Set(value, content);
        } catch (ArgumentException error) {
          Lose("The field " + name + " has another type now: " + error.Message);
        }
      }
      _unfinished.Remove(number);
      return _known[number] = (value as IObjectReference)?.GetRealObject(_formatter.Context) ?? value;
    }

    static object OrNull(object value) => value is Lost ? null : value;

    /// The items that can be read. A lost one takes those along that belong `together`, as a key and its value do.
    static object[] Kept(object[] items, int together) {
      if (!Array.Exists(items, item => item is Lost)) return items;
      var kept = new List<object>();
      for (int i = 0; i < items.Length; i += together) {
        if (Array.FindIndex(items, i, together, item => item is Lost) < 0)
          for (int j = i; j < i + together; j++) kept.Add(items[j]);
      }
      return kept.ToArray();
    }

    /// How many items follow. Each takes a byte at least, so a damaged file can't ask for all the memory.
    int ReadCount(int times = 1) {
      int count = _from.ReadInt32();
      Stream stream = _from.BaseStream;
      long most = stream.CanSeek ? stream.Length - stream.Position : int.MaxValue;
      return count >= 0 && (long)count * times <= most ? count : throw Invalid();
    }

    static Exception Invalid() => new SerializationException("The input stream is not a valid binary format.");

    object[] ReadValues() {
      var values = new object[ReadCount()];
      for (int i = 0; i < values.Length; i++) values[i] = Read();
      return values;
    }
  }
}
