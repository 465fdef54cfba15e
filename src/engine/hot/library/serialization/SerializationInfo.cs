using System.Collections;
using System.Collections.Generic;

namespace System.Runtime.Serialization {
  /// Implemented by a class that says itself what is stored of it. It also needs a constructor that takes the same two
  /// arguments.
  public interface ISerializable { void GetObjectData(SerializationInfo info, StreamingContext context); }

  /// Makes a stored value one of the type that its reader asks for.
  public interface IFormatterConverter { object Convert(object value, Type type); }

  public class FormatterConverter : IFormatterConverter {
    public object Convert(object value, Type type) => System.Convert.ChangeType(value, type);
  }

  /// Values by name, which a class gives when it is stored and gets when it is read.
  public sealed class SerializationInfo {
    readonly List<SerializationEntry> _entries = new List<SerializationEntry>();
    readonly IFormatterConverter _converter;

    public SerializationInfo(Type type, IFormatterConverter converter) {
      SetType(type);
      _converter = Argument.NotNull(converter, nameof(converter));
    }

    public Type ObjectType { get; private set; }
    public string FullTypeName { get; set; }
    public string AssemblyName { get; set; }
    public int MemberCount => _entries.Count;

    /// An object of this type will be read in place of the stored one.
    public void SetType(Type type) {
      ObjectType = Argument.NotNull(type, nameof(type));
      FullTypeName = type.FullName;
      AssemblyName = type.Assembly.FullName;
    }

    public void AddValue(string name, object value) => AddValue(name, value, value?.GetType() ?? typeof(object));
    public void AddValue(string name, bool value) => AddValue(name, (object)value);
    public void AddValue(string name, char value) => AddValue(name, (object)value);
    public void AddValue(string name, sbyte value) => AddValue(name, (object)value);
    public void AddValue(string name, byte value) => AddValue(name, (object)value);
    public void AddValue(string name, short value) => AddValue(name, (object)value);
    public void AddValue(string name, ushort value) => AddValue(name, (object)value);
    public void AddValue(string name, int value) => AddValue(name, (object)value);
    public void AddValue(string name, uint value) => AddValue(name, (object)value);
    public void AddValue(string name, long value) => AddValue(name, (object)value);
    public void AddValue(string name, ulong value) => AddValue(name, (object)value);
    public void AddValue(string name, float value) => AddValue(name, (object)value);
    public void AddValue(string name, double value) => AddValue(name, (object)value);
    public void AddValue(string name, decimal value) => AddValue(name, (object)value);
    public void AddValue(string name, DateTime value) => AddValue(name, (object)value);

    public void AddValue(string name, object value, Type type) {
      Argument.NotNull(name, nameof(name));
      if (_entries.Exists(entry => entry.Name == name))
        throw new SerializationException("Cannot add the same member twice to a SerializationInfo object.");
      _entries.Add(new SerializationEntry(name, value, Argument.NotNull(type, nameof(type))));
    }

    public object GetValue(string name, Type type) {
      Argument.NotNull(type, nameof(type));
      int index = _entries.FindIndex(entry => entry.Name == Argument.NotNull(name, nameof(name)));
      if (index < 0) throw new SerializationException("Member '" + name + "' was not found.");
      object value = _entries[index].Value;
      return value == null || type.IsInstanceOfType(value) ? value : _converter.Convert(value, type);
    }

    public string GetString(string name) => (string)GetValue(name, typeof(string));
    public bool GetBoolean(string name) => (bool)GetValue(name, typeof(bool));
    public char GetChar(string name) => (char)GetValue(name, typeof(char));
    public sbyte GetSByte(string name) => (sbyte)GetValue(name, typeof(sbyte));
    public byte GetByte(string name) => (byte)GetValue(name, typeof(byte));
    public short GetInt16(string name) => (short)GetValue(name, typeof(short));
    public ushort GetUInt16(string name) => (ushort)GetValue(name, typeof(ushort));
    public int GetInt32(string name) => (int)GetValue(name, typeof(int));
    public uint GetUInt32(string name) => (uint)GetValue(name, typeof(uint));
    public long GetInt64(string name) => (long)GetValue(name, typeof(long));
    public ulong GetUInt64(string name) => (ulong)GetValue(name, typeof(ulong));
    public float GetSingle(string name) => (float)GetValue(name, typeof(float));
    public double GetDouble(string name) => (double)GetValue(name, typeof(double));
    public decimal GetDecimal(string name) => (decimal)GetValue(name, typeof(decimal));
    public DateTime GetDateTime(string name) => (DateTime)GetValue(name, typeof(DateTime));

    public SerializationInfoEnumerator GetEnumerator() => new SerializationInfoEnumerator(_entries);
  }

  public struct SerializationEntry {
    internal SerializationEntry(string name, object value, Type type) {
      Name = name;
      Value = value;
      ObjectType = type;
    }

    public string Name { get; }
    public object Value { get; }
    public Type ObjectType { get; }
  }

  public sealed class SerializationInfoEnumerator : IEnumerator {
    readonly List<SerializationEntry> _entries;
    int _index = -1;

    internal SerializationInfoEnumerator(List<SerializationEntry> entries) { _entries = entries; }

    public SerializationEntry Current => _entries[_index];
    public string Name => Current.Name;
    public object Value => Current.Value;
    public Type ObjectType => Current.ObjectType;
    object IEnumerator.Current => Current;
    public bool MoveNext() => ++_index < _entries.Count;
    public void Reset() => _index = -1;
  }

  public class SerializationException : SystemException {
    public SerializationException() : base("Serialization error.") {}
    public SerializationException(string message) : base(message) {}
    public SerializationException(string message, Exception innerException) : base(message, innerException) {}
    protected SerializationException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }
}
