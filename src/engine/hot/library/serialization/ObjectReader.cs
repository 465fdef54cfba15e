using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace System.Runtime.Serialization.Formatters.Binary {
  sealed class ObjectReader {
    readonly BinaryFormatter _formatter;
    readonly BinaryReader _from;
    readonly Dictionary<string, Type> _types = new Dictionary<string, Type>();
    readonly List<object> _known = new List<object>();
    readonly HashSet<int> _unfinished = new HashSet<int>();
    readonly List<Action> _afterwards = new List<Action>();
    int _early;

    public ObjectReader(BinaryFormatter formatter, BinaryReader from) {
      _formatter = formatter;
      _from = from;
    }

    public object ReadAll() {
      object root = Read();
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
        case Kind.Plain: return PlainText.Parse(ReadType(), _from.ReadString());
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
          _formatter.Binder?.BindToType(Assembly.GetExecutingAssembly().FullName, name) ?? Type.GetType(name) ??
          throw new SerializationException("There is no type '" + name + "' any more.");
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
      _known.Add(array);
      var at = new int[lengths.Length];
      for (int count = array.Length; count > 0; count--) {
        array.SetValue(Read(), at);
        for (int i = at.Length - 1; i >= 0 && ++at[i] == lengths[i]; i--) at[i] = 0;
      }
      return array;
    }

    object ReadObject(Type type, bool hasArguments) {
      Shape shape = Shape.Of(type);
      shape.Require();
      object value = shape.Make(hasArguments ? ReadValues() : Calls.NoArguments, out object filled);
      int number = Begin(value, shape);
      int early = _early;
      object[] items = ReadValues();
      // A key is found by what it holds, so it has to be whole when it is added. Older files have also the items of a
      // guest's own lists, whose fields follow.
      if (shape.IsCollection && early == _early) Items.Fill(filled, items);
      else if (shape.IsCollection) _afterwards.Add(() => Items.Fill(filled, items));
      return Finish(value, shape, number);
    }

    object ReadTold(Type type) {
      ISerializationSurrogate surrogate = _formatter.SurrogateOf(type);
      Shape shape = Shape.Of(type);
      if (surrogate == null) shape.Require();
      object value = shape.Allocate();
      int number = Begin(value, shape);
      var info = new SerializationInfo(type, new FormatterConverter());
      for (int left = _from.ReadInt32(); left > 0; left--) info.AddValue(_from.ReadString(), Read());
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
        if (shape.Fields.TryGetValue(name, out FieldInfo field)) field.SetValue(value, content);
      }
      _unfinished.Remove(number);
      return _known[number] = (value as IObjectReference)?.GetRealObject(_formatter.Context) ?? value;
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
