using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace System.Runtime.Serialization.Formatters {
  /// Whether names of types are written with all that is known of their assemblies.
  public enum FormatterAssemblyStyle { Simple, Full }
}

namespace System.Runtime.Serialization {
  public interface IFormatter {
    ISurrogateSelector SurrogateSelector { get; set; }
    SerializationBinder Binder { get; set; }
    StreamingContext Context { get; set; }
    void Serialize(Stream serializationStream, object graph);
    object Deserialize(Stream serializationStream);
  }

  [Flags]
  public enum StreamingContextStates {
    CrossProcess = 1, CrossMachine = 2, File = 4, Persistence = 8, Remoting = 16, Other = 32, Clone = 64,
    CrossAppDomain = 128, All = 255,
  }

  /// Handed to all methods of a class that are called when it is stored or read.
  public struct StreamingContext {
    public StreamingContext(StreamingContextStates state) : this(state, null) {}
    public StreamingContext(StreamingContextStates state, object additional) {
      State = state;
      Context = additional;
    }

    public StreamingContextStates State { get; }
    public object Context { get; }
  }

  /// On a method that takes a `StreamingContext`: called before or after an object of its class is stored or read.
  public sealed class OnSerializingAttribute : Attribute {}
  public sealed class OnSerializedAttribute : Attribute {}
  public sealed class OnDeserializingAttribute : Attribute {}
  public sealed class OnDeserializedAttribute : Attribute {}

  /// All fields may be missing in older data, so this changes nothing.
  public sealed class OptionalFieldAttribute : Attribute { public int VersionAdded { get; set; } }

  /// Called once everything that was stored together has been read.
  public interface IDeserializationCallback { void OnDeserialization(object sender); }

  /// Implemented by a class whose objects stand for another one, which takes their place when they are read.
  public interface IObjectReference { object GetRealObject(StreamingContext context); }

  /// Chooses the types of what is read, for instance after a class was renamed. Null leaves it to the stored name.
  public abstract class SerializationBinder {
    public abstract Type BindToType(string assemblyName, string typeName);

    public virtual void BindToName(Type serializedType, out string assemblyName, out string typeName) {
      assemblyName = null;
      typeName = null;
    }
  }

  /// Says what is stored of a type that doesn't do so itself.
  public interface ISerializationSurrogate {
    void GetObjectData(object obj, SerializationInfo info, StreamingContext context);
    object SetObjectData(object obj, SerializationInfo info, StreamingContext context, ISurrogateSelector selector);
  }

  public interface ISurrogateSelector {
    void ChainSelector(ISurrogateSelector selector);
    ISurrogateSelector GetNextSelector();
    ISerializationSurrogate GetSurrogate(Type type, StreamingContext context, out ISurrogateSelector selector);
  }

  /// The surrogates count in every context.
  public class SurrogateSelector : ISurrogateSelector {
    readonly Dictionary<Type, ISerializationSurrogate> _surrogates = new Dictionary<Type, ISerializationSurrogate>();
    ISurrogateSelector _next;

    public virtual void AddSurrogate(Type type, StreamingContext context, ISerializationSurrogate surrogate) =>
        _surrogates.Add(type, Argument.NotNull(surrogate, nameof(surrogate)));
    public virtual void RemoveSurrogate(Type type, StreamingContext context) => _surrogates.Remove(type);
    public virtual void ChainSelector(ISurrogateSelector selector) => _next = selector;
    public virtual ISurrogateSelector GetNextSelector() => _next;

    public virtual ISerializationSurrogate GetSurrogate(Type type, StreamingContext context,
                                                        out ISurrogateSelector selector) {
      selector = this;
      return _surrogates.TryGetValue(type, out ISerializationSurrogate found)
          ? found : _next?.GetSurrogate(type, context, out selector);
    }
  }

  public static class FormatterServices {
    /// Only of the guest's classes: the others rely on their constructors.
    public static object GetUninitializedObject(Type type) {
      if (Argument.NotNull(type, nameof(type)).Origin == Origin.Guest) return Calls.ZeroOf(type);
      return type.IsValueType ? Activator.CreateInstance(type)
                              : throw new NotSupportedException("A " + type + " is made only by its constructor.");
    }
  }
}
