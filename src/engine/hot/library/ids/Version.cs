namespace System {
  /// An absent component is -1, and so lower than 0.
  public sealed class Version : ICloneable, IComparable, IComparable<Version>, IEquatable<Version> {
    public Version() : this(0, 0) {}
    public Version(int major, int minor) {
      Major = Component(major, nameof(major));
      Minor = Component(minor, nameof(minor));
    }
    public Version(int major, int minor, int build) : this(major, minor) { Build = Component(build, nameof(build)); }
    public Version(int major, int minor, int build, int revision) : this(major, minor, build) {
      Revision = Component(revision, nameof(revision));
    }
    public Version(string version) {
      Version parsed = Parse(version);
      Major = parsed.Major;
      Minor = parsed.Minor;
      Build = parsed.Build;
      Revision = parsed.Revision;
    }

    public int Major { get; }
    public int Minor { get; }
    public int Build { get; } = -1;
    public int Revision { get; } = -1;
    public short MajorRevision => (short)(Revision >> 16);
    public short MinorRevision => (short)Revision;
    int Count => Build < 0 ? 2 : Revision < 0 ? 3 : 4;

    public static Version Parse(string input) {
      int[] parts = Array.ConvertAll(Argument.NotNull(input, nameof(input)).Split('.'),
                                     part => input.Contains(".") ? int.Parse(part) : 0);
      switch (parts.Length) {
        case 2: return new Version(parts[0], parts[1]);
        case 3: return new Version(parts[0], parts[1], parts[2]);
        case 4: return new Version(parts[0], parts[1], parts[2], parts[3]);
        default: throw new ArgumentException("Version string portion was too short or too long.");
      }
    }

    public static bool TryParse(string input, out Version result) {
      string[] parts = (input ?? "").Split('.');
      bool isValid = parts.Length >= 2 && parts.Length <= 4 &&
                     Array.TrueForAll(parts, part => int.TryParse(part, out int value) && value >= 0);
      result = isValid ? Parse(input) : null;
      return isValid;
    }

    public override string ToString() => ToString(Count);
    public string ToString(int fieldCount) {
      if ((uint)fieldCount > Count) {
        throw new ArgumentException($"Argument must be between 0 and {Count}.", nameof(fieldCount));
      }
      return string.Join(".", new[] {"" + Major, "" + Minor, "" + Build, "" + Revision}, 0, fieldCount);
    }

    public int CompareTo(Version value) => (object)value == null ? 1 :
        Major != value.Major ? Major.CompareTo(value.Major) : Minor != value.Minor ? Minor.CompareTo(value.Minor) :
        Build != value.Build ? Build.CompareTo(value.Build) : Revision.CompareTo(value.Revision);
    public int CompareTo(object version) => version == null || version is Version
        ? CompareTo((Version)version) : throw new ArgumentException("Object must be of type Version.");
    public bool Equals(Version obj) => CompareTo(obj) == 0;
    public override bool Equals(object obj) => Equals(obj as Version);
    public override int GetHashCode() => Major << 28 | (Minor & 0xFF) << 20 | (Build & 0xFF) << 12 | Revision & 0xFFF;
    public object Clone() => MemberwiseClone();

    public static bool operator ==(Version v1, Version v2) => Order(v1, v2) == 0;
    public static bool operator !=(Version v1, Version v2) => Order(v1, v2) != 0;
    public static bool operator <(Version v1, Version v2) => Order(v1, v2) < 0;
    public static bool operator <=(Version v1, Version v2) => Order(v1, v2) <= 0;
    public static bool operator >(Version v1, Version v2) => Order(v1, v2) > 0;
    public static bool operator >=(Version v1, Version v2) => Order(v1, v2) >= 0;

    static int Order(Version a, Version b) => a?.CompareTo(b) ?? ((object)b == null ? 0 : -1);
    static int Component(int value, string name) => value >= 0 ? value :
        throw new ArgumentOutOfRangeException(name, "Version's parameters must be greater than or equal to zero.");
  }
}
