using System.Linq;
using System.Text;

namespace System.Globalization {
  [Flags]
  public enum DateTimeStyles {
    None = 0, AllowLeadingWhite = 1, AllowTrailingWhite = 2, AllowInnerWhite = 4, AllowWhiteSpaces = 7,
    NoCurrentDateDefault = 8, AdjustToUniversal = 16, AssumeLocal = 32, AssumeUniversal = 64, RoundtripKind = 128,
  }

  /// The natives know only the invariant form. For another one, patterns and texts are translated before they see them.
  public sealed class DateTimeFormatInfo : IFormatProvider, ICloneable {
    string[] _days = Words("Sunday Monday Tuesday Wednesday Thursday Friday Saturday");
    string[] _shortDays = Words("Sun Mon Tue Wed Thu Fri Sat");
    string[] _months = Words("January February March April May June July August September October November December");
    string[] _shortMonths = Words("Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec");
    string[] _datedMonths;  // beside the number of a day, where that is another form
    string _shortDate = "MM/dd/yyyy", _longDate = "dddd, dd MMMM yyyy", _shortTime = "HH:mm", _longTime = "HH:mm:ss";
    string _full, _monthDay = "MMMM dd", _yearMonth = "yyyy MMMM", _morning = "AM", _afternoon = "PM";
    string _dateSeparator = "/", _timeSeparator = ":";
    DayOfWeek _firstDay;
    CalendarWeekRule _weekRule;

    public DateTimeFormatInfo() {}

    internal DateTimeFormatInfo(string[] customs) {
      _days = Words(customs[DateCustoms.Days]);
      _shortDays = Words(customs[DateCustoms.ShortDays]);
      _months = Words(customs[DateCustoms.Months]);
      _shortMonths = Words(customs[DateCustoms.ShortMonths]);
      if (customs.Length > DateCustoms.DatedMonths) _datedMonths = Words(customs[DateCustoms.DatedMonths]);
      _shortDate = customs[DateCustoms.ShortDate];
      _longDate = customs[DateCustoms.LongDate];
      _shortTime = customs[DateCustoms.ShortTime];
      _longTime = _shortTime.Replace("mm", "mm:ss");
      _monthDay = customs[DateCustoms.MonthDay];
      _yearMonth = customs[DateCustoms.YearMonth];
      _morning = customs[DateCustoms.Morning];
      _afternoon = customs[DateCustoms.Afternoon];
      _dateSeparator = _shortDate.First(letter => !char.IsLetter(letter)).ToString();
      _firstDay = (DayOfWeek)int.Parse(customs[DateCustoms.FirstDay]);
      _weekRule = (CalendarWeekRule)int.Parse(customs[DateCustoms.WeekRule]);
    }

    public static DateTimeFormatInfo InvariantInfo { get; } = new DateTimeFormatInfo {IsReadOnly = true};
    public static DateTimeFormatInfo CurrentInfo => CultureInfo.CurrentCulture.DateTimeFormat;
    public bool IsReadOnly { get; private set; }

    public Calendar Calendar { get; } = new GregorianCalendar();
    public CalendarWeekRule CalendarWeekRule { get => _weekRule; set => _weekRule = Changed(value); }
    public DayOfWeek FirstDayOfWeek { get => _firstDay; set => _firstDay = Changed(value); }
    public string ShortDatePattern { get => _shortDate; set => _shortDate = Given(value); }
    public string LongDatePattern { get => _longDate; set => _longDate = Given(value); }
    public string ShortTimePattern { get => _shortTime; set => _shortTime = Given(value); }
    public string LongTimePattern { get => _longTime; set => _longTime = Given(value); }
    public string FullDateTimePattern { get => _full ?? _longDate + " " + _longTime; set => _full = Given(value); }
    public string MonthDayPattern { get => _monthDay; set => _monthDay = Given(value); }
    public string YearMonthPattern { get => _yearMonth; set => _yearMonth = Given(value); }
    public string RFC1123Pattern => "ddd, dd MMM yyyy HH':'mm':'ss 'GMT'";
    public string SortableDateTimePattern => "yyyy'-'MM'-'dd'T'HH':'mm':'ss";
    public string UniversalSortableDateTimePattern => "yyyy'-'MM'-'dd HH':'mm':'ss'Z'";
    public string AMDesignator { get => _morning; set => _morning = Given(value); }
    public string PMDesignator { get => _afternoon; set => _afternoon = Given(value); }
    public string DateSeparator { get => _dateSeparator; set => _dateSeparator = Given(value); }
    public string TimeSeparator { get => _timeSeparator; set => _timeSeparator = Given(value); }
    public string[] DayNames { get => Copy(_days); set => _days = Given(value, 7); }
    public string[] AbbreviatedDayNames { get => Copy(_shortDays); set => _shortDays = Given(value, 7); }
    /// There are thirteen, because some calendars have as many months. Here the last is empty.
    public string[] MonthNames { get => Thirteen(_months); set => _months = Given(value, 13); }
    public string[] AbbreviatedMonthNames { get => Thirteen(_shortMonths); set => _shortMonths = Given(value, 13); }
    public string[] MonthGenitiveNames { get => Thirteen(DatedMonths); set => _datedMonths = Given(value, 13); }
    public string[] AbbreviatedMonthGenitiveNames {
      get => AbbreviatedMonthNames;
      set => AbbreviatedMonthNames = value;
    }
    public string[] ShortestDayNames { get => AbbreviatedDayNames; set => AbbreviatedDayNames = value; }

    public string GetDayName(DayOfWeek dayofweek) => _days[(int)dayofweek];
    public string GetAbbreviatedDayName(DayOfWeek dayofweek) => _shortDays[(int)dayofweek];
    public string GetShortestDayName(DayOfWeek dayOfWeek) => GetAbbreviatedDayName(dayOfWeek);
    public string GetMonthName(int month) => MonthNames[month - 1];
    public string GetAbbreviatedMonthName(int month) => AbbreviatedMonthNames[month - 1];

    public static DateTimeFormatInfo GetInstance(IFormatProvider provider) => Of(provider) ?? InvariantInfo;
    public object GetFormat(Type formatType) => formatType == typeof(DateTimeFormatInfo) ? this : null;

    public static DateTimeFormatInfo ReadOnly(DateTimeFormatInfo dtfi) {
      var copy = (DateTimeFormatInfo)Argument.NotNull(dtfi, nameof(dtfi)).Clone();
      copy.IsReadOnly = true;
      return copy;
    }

    public object Clone() {
      var copy = (DateTimeFormatInfo)MemberwiseClone();
      copy.IsReadOnly = false;
      return copy;
    }

    /// Null where the provider has none, or the invariant one.
    internal static DateTimeFormatInfo Of(IFormatProvider provider) {
      if (NumberFormatInfo.IsInvariant(provider)) return null;
      var found = (provider ?? CultureInfo.CurrentCulture).GetFormat(typeof(DateTimeFormatInfo)) as DateTimeFormatInfo;
      return found == InvariantInfo ? null : found;
    }

    /// The invariant culture's pattern that writes `time` as `format` does in this culture.
    internal string Spell(DateTime time, string format) {
      bool isDated = false;
      string pattern = Replace(PatternOf(format), (letter, count) => {
        isDated |= letter == 'd' && count < 3;
        return null;
      });
      return Replace(pattern, (letter, count) => {
        if (letter == 't') return Literal(time.Hour < 12 ? Half(_morning, count) : Half(_afternoon, count));
        if (letter == 'd' && count > 2) return Literal((count == 3 ? _shortDays : _days)[(int)time.DayOfWeek]);
        if (letter == 'M' && count > 2) {
          return Literal((count == 3 ? _shortMonths : isDated ? DatedMonths : _months)[time.Month - 1]);
        }
        return Separator(letter);
      });
    }

    /// The invariant culture's pattern for a text that `Translate` has gone over.
    internal string ForReading(string format) =>
        Replace(PatternOf(format), (letter, count) => count == 3 && letter == 'M' ? "MMMM" :
                                                      count == 3 && letter == 'd' ? "dddd" : Separator(letter));

    internal string[] Patterns => new[] {_longDate, FullDateTimePattern, _longDate + " " + _shortTime, _yearMonth};

    /// The text with the invariant culture's words, none of them shortened. With `reorders`, the month comes before the
    /// day where both are numbers.
    internal string Translate(string text, bool reorders = true) {
      var translated = new StringBuilder();
      for (int at = 0; at < text.Length;) {
        string own = "", invariant = null;
        if (at == 0 || !char.IsLetter(text[at - 1])) {
          Seek(text, at, DatedMonths, InvariantInfo._months, ref own, ref invariant);
          Seek(text, at, _months, InvariantInfo._months, ref own, ref invariant);
          Seek(text, at, _days, InvariantInfo._days, ref own, ref invariant);
          Seek(text, at, _shortMonths, InvariantInfo._months, ref own, ref invariant);
          Seek(text, at, _shortDays, InvariantInfo._days, ref own, ref invariant);
          Seek(text, at, new[] {_morning, _afternoon}, new[] {"AM", "PM"}, ref own, ref invariant);
        }
        translated.Append(invariant ?? text.Substring(at, 1));
        at += Math.Max(own.Length, 1);
      }
      if (!reorders) return translated.ToString();
      string[] parts = translated.ToString().Split(new[] {' '}, 2);
      string[] numbers = parts[0].Split('/', '.', '-');
      if (numbers.Length == 3 && numbers[0].Length < 3 && _shortDate.IndexOf('d') < _shortDate.IndexOf('M')) {
        parts[0] = numbers[1] + "/" + numbers[0] + "/" + numbers[2];
      }
      return string.Join(" ", parts);
    }

    static void Seek(string text, int at, string[] words, string[] meanings, ref string own, ref string invariant) {
      for (int i = 0; i < meanings.Length; i++) {
        if (words[i].Length <= own.Length) continue;
        if (string.Compare(text, at, words[i], 0, words[i].Length, StringComparison.OrdinalIgnoreCase) != 0) continue;
        own = words[i];
        invariant = meanings[i];
      }
    }

    string[] DatedMonths => _datedMonths ?? _months;
    string Separator(char letter) =>
        letter == '/' ? Literal(_dateSeparator) : letter == ':' ? Literal(_timeSeparator) : null;
    static string Literal(string text) => string.Concat(text.Select(character => "\\" + character));
    static string Half(string name, int count) => count == 1 && name != "" ? name.Substring(0, 1) : name;

    string PatternOf(string format) {
      switch (format) {
        case "d": return _shortDate;
        case "D": return _longDate;
        case "f": return _longDate + " " + _shortTime;
        case "F": return FullDateTimePattern;
        case "g": return _shortDate + " " + _shortTime;
        case "G": return _shortDate + " " + _longTime;
        case "t": return _shortTime;
        case "T": return _longTime;
        case "m": case "M": return _monthDay;
        case "y": case "Y": return _yearMonth;
        default: return format;
      }
    }

    /// The pattern with another piece for each run of a letter for which `piece` gives one.
    static string Replace(string pattern, Func<char, int, string> piece) {
      if (pattern.Length < 2) return pattern;  // a standard format that is the same everywhere
      var replaced = new StringBuilder();
      for (int at = 0, end; at < pattern.Length; at = end) {
        char letter = pattern[at];
        end = at + 1;
        string other = null;
        if (letter == '\\') {
          end++;
        } else if (letter == '\'' || letter == '"') {
          end = pattern.IndexOf(letter, end) + 1;
        } else {
          while (end < pattern.Length && pattern[end] == letter) end++;
          other = piece(letter, end - at);
        }
        if (end == 0 || end > pattern.Length) end = pattern.Length;
        replaced.Append(other ?? pattern.Substring(at, end - at));
      }
      return replaced.ToString();
    }

    static string[] Words(string words) => words.Split(' ');
    static string[] Copy(string[] names) => (string[])names.Clone();
    static string[] Thirteen(string[] months) => months.Length == 13 ? Copy(months) : months.Append("").ToArray();
    string Given(string value) => Changed(Argument.NotNull(value, nameof(value)));
    string[] Given(string[] value, int count) =>
        Argument.NotNull(value, nameof(value)).Length == count
            ? Changed(Copy(value)) : throw new ArgumentException($"Length of the array must be {count}.");
    T Changed<T>(T value) => IsReadOnly ? throw new InvalidOperationException("Instance is read-only.") : value;
  }

  public partial class CultureInfo {
    DateTimeFormatInfo _dateTimeFormat;  // made when it is first wanted

    public virtual DateTimeFormatInfo DateTimeFormat {
      get => _dateTimeFormat ?? (_dateTimeFormat = MadeDateTimeFormat());
      set {
        if (IsReadOnly) throw new InvalidOperationException("Instance is read-only.");
        _dateTimeFormat = Argument.NotNull(value, nameof(value));
      }
    }

    public virtual Calendar Calendar => DateTimeFormat.Calendar;

    DateTimeFormatInfo MadeDateTimeFormat() {
      if (Name == "") return DateTimeFormatInfo.InvariantInfo;
      // A country that isn't known writes as others of its language do; outside America, the English put the day first.
      string[] customs =
          DateCustoms.Of(Name) ?? DateCustoms.Of(Name.StartsWith("en-") ? "en-GB" : Name.Split('-')[0]);
      return customs == null ? new DateTimeFormatInfo() : new DateTimeFormatInfo(customs);
    }
  }
}
