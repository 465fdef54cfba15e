using System.Collections.Generic;

namespace System.Globalization {
  [Flags]
  public enum CultureTypes { NeutralCultures = 1, SpecificCultures = 2, InstalledWin32Cultures = 4, AllCultures = 7 }

  /// Cultures differ only in how they write numbers and dates. The invariant one is current in all threads, until a
  /// program chooses another.
  public partial class CultureInfo : IFormatProvider, ICloneable {
    static CultureInfo _current;
    NumberFormatInfo _numberFormat;  // made when it is first wanted

    /// In any case of its letters.
    public CultureInfo(string name) {
      string[] parts = Argument.NotNull(name, nameof(name)).Split('-');
      for (int i = 0; i < parts.Length; i++) {
        string part = parts[i] = parts[i].ToLowerInvariant();
        if (i > 0 && part.Length == 2) parts[i] = part.ToUpperInvariant();
        if (i > 0 && part.Length == 4) parts[i] = char.ToUpperInvariant(part[0]) + part.Substring(1);
      }
      Name = string.Join("-", parts);
    }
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


    /// Those whose customs are known, with their languages and the invariant one.
    public static CultureInfo[] GetCultures(CultureTypes types) {
      var all = new List<CultureInfo>();
      if ((types & CultureTypes.NeutralCultures) != 0) {
        all.Add(InvariantCulture);
        foreach (string name in DateCustoms.Cultures) {
          if (!all.Exists(known => known.Name == name.Substring(0, 2))) all.Add(new CultureInfo(name.Substring(0, 2)));
        }
      }
      if ((types & CultureTypes.SpecificCultures) != 0)
        all.AddRange(Array.ConvertAll(DateCustoms.Cultures, GetCultureInfo));
      return all.ToArray();
    }

    /// The same for all who only read it.
    public static CultureInfo ReadOnly(CultureInfo ci) {
      if (Argument.NotNull(ci, nameof(ci)).IsReadOnly) return ci;
      var copy = (CultureInfo)ci.Clone();
      copy._numberFormat = NumberFormatInfo.ReadOnly(copy._numberFormat);
      copy._dateTimeFormat = DateTimeFormatInfo.ReadOnly(copy._dateTimeFormat);
      copy.IsReadOnly = true;
      return copy;
    }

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
    public virtual TextInfo TextInfo => new TextInfo(this);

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
    readonly CultureInfo _culture;

    internal TextInfo(CultureInfo culture) { _culture = culture; }

    public string CultureName => _culture.Name;
    /// Another one than stands in numbers.
    public virtual string ListSeparator => _culture.NumberFormat.NumberDecimalSeparator == "," ? ";" : ",";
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
