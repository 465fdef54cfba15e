using System.Collections;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Reflection;
using System.Runtime.Serialization;
using System.Text;

namespace System.Resources {
  public class MissingManifestResourceException : SystemException {
    public MissingManifestResourceException() : base("Unable to find manifest resource.") {}
    public MissingManifestResourceException(string message) : base(message) {}
    public MissingManifestResourceException(string message, Exception inner) : base(message, inner) {}
    protected MissingManifestResourceException(SerializationInfo info, StreamingContext context)
        : base(info, context) {}
  }

  /// On an assembly: the language of its texts.
  public sealed class NeutralResourcesLanguageAttribute : Attribute {
    public NeutralResourcesLanguageAttribute(string cultureName) { CultureName = cultureName; }

    public string CultureName { get; }
  }

  /// Texts and other values by name, from a ".resources" file that is embedded in the assembly. They are the same in
  /// every culture, because other languages come in assemblies of their own.
  public class ResourceManager {
    readonly Assembly _assembly;
    Dictionary<string, object> _values;

    public ResourceManager(Type resourceSource)
        : this(Argument.NotNull(resourceSource, nameof(resourceSource)).FullName, resourceSource.Assembly) {}
    public ResourceManager(string baseName, Assembly assembly) {
      BaseName = Argument.NotNull(baseName, nameof(baseName));
      _assembly = assembly ?? throw new ArgumentNullException(nameof(assembly));
    }

    public virtual string BaseName { get; }
    public virtual bool IgnoreCase { get; set; }
    public virtual string GetString(string name) => GetString(name, null);
    public virtual string GetString(string name, CultureInfo culture) => (string)GetObject(name, culture);
    public virtual object GetObject(string name) => GetObject(name, null);

    /// Null for an unknown name.
    public virtual object GetObject(string name, CultureInfo culture) {
      Argument.NotNull(name, nameof(name));
      _values = _values ?? Load();
      if (_values.TryGetValue(name, out object value) || !IgnoreCase) return value;
      foreach (var pair in _values) {
        if (string.Equals(pair.Key, name, StringComparison.OrdinalIgnoreCase)) return pair.Value;
      }
      return null;
    }

    Dictionary<string, object> Load() {
      string file = BaseName + ".resources";
      Stream stream = _assembly.GetManifestResourceStream(file) ??
          throw new MissingManifestResourceException("The assembly has no embedded file " + file + ".");
      var values = new Dictionary<string, object>();
      foreach (DictionaryEntry entry in new ResourceReader(stream)) values[(string)entry.Key] = entry.Value;
      return values;
    }
  }

  /// Reads a ".resources" file: names with their places first, then the values.
  public sealed class ResourceReader : IEnumerable, IDisposable {
    const uint Magic = 0xBEEFCACE;

    readonly BinaryReader _from;
    readonly long[] _names;
    readonly long _nameSection, _dataSection;

    public ResourceReader(Stream stream) {
      _from = new BinaryReader(stream);
      if (_from.ReadUInt32() != Magic) throw new ArgumentException("Stream is not a valid resource file.");
      _from.ReadInt32();
      int rest = _from.ReadInt32();
      stream.Position += rest;
      if (_from.ReadInt32() != 2) throw new ArgumentException("The resource file is of an unknown version.");
      _names = new long[_from.ReadInt32()];
      for (int types = _from.ReadInt32(); types > 0; types--) _from.ReadString();
      stream.Position = (stream.Position + 7) / 8 * 8 + 4L * _names.Length;  // past the hashes
      for (int i = 0; i < _names.Length; i++) _names[i] = _from.ReadInt32();
      _dataSection = _from.ReadInt32();
      _nameSection = stream.Position;
    }

    public IDictionaryEnumerator GetEnumerator() {
      var values = new Dictionary<string, object>();
      foreach (long place in _names) {
        _from.BaseStream.Position = _nameSection + place;
        string name = Encoding.Unicode.GetString(_from.ReadBytes(_from.Read7BitEncodedInt()));
        _from.BaseStream.Position = _dataSection + _from.ReadInt32();
        values[name] = ReadValue();
      }
      return ((IDictionary)values).GetEnumerator();
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    public void Close() => Dispose();
    public void Dispose() => _from.Dispose();

    object ReadValue() {
      int type = _from.Read7BitEncodedInt();
      switch (type) {
        case 0: return null;
        case 1: return _from.ReadString();
        case 2: return _from.ReadBoolean();
        case 3: return (char)_from.ReadUInt16();
        case 4: return _from.ReadByte();
        case 5: return _from.ReadSByte();
        case 6: return _from.ReadInt16();
        case 7: return _from.ReadUInt16();
        case 8: return _from.ReadInt32();
        case 9: return _from.ReadUInt32();
        case 10: return _from.ReadInt64();
        case 11: return _from.ReadUInt64();
        case 12: return _from.ReadSingle();
        case 13: return _from.ReadDouble();
        case 14: return _from.ReadDecimal();
        case 15: return DateTime.FromBinary(_from.ReadInt64());
        case 16: return new TimeSpan(_from.ReadInt64());
        case 32: return _from.ReadBytes(_from.ReadInt32());
        case 33: return new MemoryStream(_from.ReadBytes(_from.ReadInt32()), false);
        default: throw new NotSupportedException("Resources of this type can't be read.");
      }
    }
  }
}
