namespace System.Globalization {
  /// Cultures differ only in how they write numbers and dates. The invariant one is current in all threads, until a
  /// program chooses another.
  public partial class CultureInfo : IFormatProvider, ICloneable {
    static CultureInfo _current;
    NumberFormatInfo _numberFormat;  // made when it is first wanted

    public CultureInfo(string name) { Name = Argument.NotNull(name, nameof(name)); }
    public CultureInfo(string name, bool useUserOverride) : this(name) {}

    public static CultureInfo InvariantCulture { get; } =
        new CultureInfo("") {_numberFormat = NumberFormatInfo.InvariantInfo, IsReadOnly = true};
    public static CultureInfo CurrentCulture {
      get => _current ?? InvariantCulture;
      set {
        _current = Argument.NotNull(value, nameof(value));
        NumberFormatInfo.Current = ReferenceEquals(value, InvariantCulture) ? null : value.NumberFormat;
      }
    }
    public static CultureInfo CurrentUICulture { get; set; } = InvariantCulture;
    public static CultureInfo InstalledUICulture => InvariantCulture;
    public static CultureInfo DefaultThreadCurrentCulture { get; set; }
    public static CultureInfo DefaultThreadCurrentUICulture { get; set; }
    public static CultureInfo GetCultureInfo(string name) => name == "" ? InvariantCulture : new CultureInfo(name);
    public static CultureInfo CreateSpecificCulture(string name) => new CultureInfo(name);

    public virtual string Name { get; }
    /// The names of a culture that isn't known are its code.
    public virtual string EnglishName => NameIn(DateCustoms.English);
    public virtual string NativeName => NameIn(DateCustoms.Native);
    public virtual string DisplayName => EnglishName;
    public virtual bool IsNeutralCulture => Name != "" && Name.IndexOf('-') < 0;
    public virtual CultureInfo Parent =>
        Name.IndexOf('-') < 0 ? InvariantCulture : new CultureInfo(Name.Substring(0, Name.LastIndexOf('-')));
    public virtual string TwoLetterISOLanguageName => Name == "" ? "iv" : Name.Split('-')[0].ToLower();
    public virtual CompareInfo CompareInfo => CompareInfo.Invariant;
    public bool IsReadOnly { get; private set; }
    public virtual TextInfo TextInfo { get; } = new TextInfo();

    public virtual NumberFormatInfo NumberFormat {
      get => _numberFormat ?? (_numberFormat = NumberCustoms.Of(Name));
      set {
        if (IsReadOnly) throw new InvalidOperationException("Instance is read-only.");
        _numberFormat = Argument.NotNull(value, nameof(value));
      }
    }

    public virtual object GetFormat(Type formatType) =>
        formatType == typeof(NumberFormatInfo) ? NumberFormat :
        formatType == typeof(DateTimeFormatInfo) ? (object)DateTimeFormat : null;
    public virtual object Clone() => new CultureInfo(Name) {
      _numberFormat = (NumberFormatInfo)NumberFormat.Clone(),
      _dateTimeFormat = (DateTimeFormatInfo)DateTimeFormat.Clone(),
    };
    public override bool Equals(object value) => (value as CultureInfo)?.Name == Name;
    public override int GetHashCode() => Name.GetHashCode();
    public override string ToString() => Name;

    string NameIn(int field) {
      if (Name == "") return "Invariant Language (Invariant Country)";
      string name = DateCustoms.Of(Name)?[field] ?? Name;
      return IsNeutralCulture ? name.Split(' ')[0] : name;
    }
  }

  public class TextInfo {
    internal TextInfo() {}

    public virtual string ListSeparator => ",";
    public virtual char ToLower(char c) => char.ToLower(c);
    public virtual char ToUpper(char c) => char.ToUpper(c);
    public virtual string ToLower(string str) => Argument.NotNull(str, nameof(str)).ToLower();
    public virtual string ToUpper(string str) => Argument.NotNull(str, nameof(str)).ToUpper();

    /// Words that are all capitals stay so.
    public string ToTitleCase(string str) {
      var title = new Text.StringBuilder(Argument.NotNull(str, nameof(str)).Length);
      for (int at = 0, end; at < str.Length; at = end) {
        end = at + 1;
        if (char.IsLetter(str[at])) {
          while (end < str.Length && (char.IsLetterOrDigit(str[end]) || str[end] == '\'')) end++;
        }
        string word = str.Substring(at, end - at);
        title.Append(word == word.ToUpper() ? word : char.ToUpper(word[0]) + word.Substring(1).ToLower());
      }
      return title.ToString();
    }
  }
}
