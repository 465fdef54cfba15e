using System.Collections.Generic;

namespace System.Runtime.Serialization {
  public interface ISerializable { void GetObjectData(SerializationInfo info, StreamingContext context); }
  public struct StreamingContext {}
  public interface IFormatterConverter {}
  public class FormatterConverter : IFormatterConverter {}

  /// Values by name. Nothing here turns them into bytes.
  public sealed class SerializationInfo {
    readonly Dictionary<string, object> _values = new Dictionary<string, object>();

    public SerializationInfo(Type type, IFormatterConverter converter) { ObjectType = Argument.NotNull(type, "type"); }

    public Type ObjectType { get; }
    public int MemberCount => _values.Count;

    public void AddValue(string name, object value, Type type) => AddValue(name, value);
    public void AddValue(string name, bool value) => AddValue(name, (object)value);
    public void AddValue(string name, int value) => AddValue(name, (object)value);
    public void AddValue(string name, long value) => AddValue(name, (object)value);
    public void AddValue(string name, double value) => AddValue(name, (object)value);

    public void AddValue(string name, object value) {
      if (_values.ContainsKey(name))
        throw new SerializationException("Cannot add the same member twice to a SerializationInfo object.");
      _values.Add(name, value);
    }

    public object GetValue(string name, Type type) => _values.TryGetValue(name, out object value)
        ? Reflection.Calls.Coerce(
            value, type) : throw new SerializationException("Member '" + name + "' was not found.");
    public string GetString(string name) => (string)GetValue(name, typeof(string));
    public bool GetBoolean(string name) => (bool)GetValue(name, typeof(bool));
    public int GetInt32(string name) => (int)GetValue(name, typeof(int));
    public long GetInt64(string name) => (long)GetValue(name, typeof(long));
    public double GetDouble(string name) => (double)GetValue(name, typeof(double));
  }

  public static class FormatterServices {
    /// Only of the guest's classes: the others rely on their constructors.
    public static object GetUninitializedObject(Type type) {
      if (Argument.NotNull(type, "type").Origin == Origin.Guest) return Reflection.Calls.ZeroOf(type);
      return type.IsValueType ? Activator.CreateInstance(type)
                              : throw new NotSupportedException("A " + type + " is made only by its constructor.");
    }
  }

  public class SerializationException : SystemException {
    public SerializationException() : base("Serialization error.") {}
    public SerializationException(string message) : base(message) {}
    public SerializationException(string message, Exception innerException) : base(message, innerException) {}
  }
}
