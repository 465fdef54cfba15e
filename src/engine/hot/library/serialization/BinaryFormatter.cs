using System.IO;
using System.Text;

namespace System.Runtime.Serialization.Formatters.Binary {
  /// Stores an object with all that it refers to, and reads it again, in a later version of the program, too: new
  /// fields keep their zeros. Nothing else can read the bytes.
  public sealed class BinaryFormatter : IFormatter {
    public BinaryFormatter() : this(null, new StreamingContext(StreamingContextStates.All)) {}
    public BinaryFormatter(ISurrogateSelector selector, StreamingContext context) {
      SurrogateSelector = selector;
      Context = context;
    }

    public ISurrogateSelector SurrogateSelector { get; set; }
    public SerializationBinder Binder { get; set; }
    public StreamingContext Context { get; set; }

    public void Serialize(Stream serializationStream, object graph) {
      using (var writer = new BinaryWriter(serializationStream, Encoding.UTF8, true))
        new ObjectWriter(this, writer).WriteAll(graph);
    }

    public object Deserialize(Stream serializationStream) {
      using (var reader = new BinaryReader(serializationStream, Encoding.UTF8, true))
        return new ObjectReader(this, reader).ReadAll();
    }

    internal ISerializationSurrogate SurrogateOf(Type type) => SurrogateSelector?.GetSurrogate(type, Context, out _);
  }

  /// What the bytes of a value begin with.
  enum Kind : byte {
    Null,
    Known,   // the number of an object that came before
    Text,
    Plain,   // a type and a text
    Array,   // the type of the elements, the lengths and the items
    Object,  // a type, the items of a collection and the fields
    Made,    // a type and the arguments of its constructor, then as `Object`
    Told,    // a type, what its object has told by name, and the fields
    Shared,  // a type and the name of a static property
  }
}
