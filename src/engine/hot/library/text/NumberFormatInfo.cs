namespace System.Globalization {
  [Flags]
  public enum NumberStyles {
    None = 0, AllowLeadingWhite = 1, AllowTrailingWhite = 2, AllowLeadingSign = 4, AllowTrailingSign = 8,
    AllowParentheses = 16, AllowDecimalPoint = 32, AllowThousands = 64, AllowExponent = 128, AllowCurrencySymbol = 256,
    AllowHexSpecifier = 512, Integer = 7, Number = 111, Float = 167, Currency = 383, Any = 511, HexNumber = 515,
  }

  /// Natives know the fields by their places.
  public sealed class NumberFormatInfo : IFormatProvider, ICloneable {
    string _numberPoint = ".", _numberGroup = ",", _currencyPoint = ".", _currencyGroup = ",";
    string _percentPoint = ".", _percentGroup = ",", _currency = "\u00A4", _percent = "%", _minus = "-", _plus = "+";
    string _nan = "NaN", _infinity = "Infinity", _negativeInfinity = "-Infinity";
    int _numberDigits = 2, _currencyDigits = 2, _percentDigits = 2;
    int _currencyPositive, _currencyNegative, _percentPositive, _percentNegative;
    // Four bits for each size, the first lowest; a last of 0 is written as 15.
    int _numberGroups = 3, _currencyGroups = 3, _percentGroups = 3;

    public static NumberFormatInfo InvariantInfo { get; } = new NumberFormatInfo {IsReadOnly = true};
    public static NumberFormatInfo CurrentInfo => Current ?? InvariantInfo;
    /// Null while the current culture is the invariant one.
    internal static NumberFormatInfo Current;
    public bool IsReadOnly { get; private set; }

    public string NumberDecimalSeparator { get => _numberPoint; set => _numberPoint = Symbol(value); }
    public string NumberGroupSeparator { get => _numberGroup; set => _numberGroup = Symbol(value); }
    public string CurrencyDecimalSeparator { get => _currencyPoint; set => _currencyPoint = Symbol(value); }
    public string CurrencyGroupSeparator { get => _currencyGroup; set => _currencyGroup = Symbol(value); }
    public string PercentDecimalSeparator { get => _percentPoint; set => _percentPoint = Symbol(value); }
    public string PercentGroupSeparator { get => _percentGroup; set => _percentGroup = Symbol(value); }
    public string CurrencySymbol { get => _currency; set => _currency = Symbol(value); }
    public string PercentSymbol { get => _percent; set => _percent = Symbol(value); }
    public string NegativeSign { get => _minus; set => _minus = Symbol(value); }
    public string PositiveSign { get => _plus; set => _plus = Symbol(value); }
    public string NaNSymbol { get => _nan; set => _nan = Symbol(value); }
    public string PositiveInfinitySymbol { get => _infinity; set => _infinity = Symbol(value); }
    public string NegativeInfinitySymbol { get => _negativeInfinity; set => _negativeInfinity = Symbol(value); }
    public int NumberDecimalDigits { get => _numberDigits; set => _numberDigits = UpTo(99, value); }
    public int CurrencyDecimalDigits { get => _currencyDigits; set => _currencyDigits = UpTo(99, value); }
    public int PercentDecimalDigits { get => _percentDigits; set => _percentDigits = UpTo(99, value); }
    public int CurrencyPositivePattern { get => _currencyPositive; set => _currencyPositive = UpTo(3, value); }
    public int CurrencyNegativePattern { get => _currencyNegative; set => _currencyNegative = UpTo(15, value); }
    public int PercentPositivePattern { get => _percentPositive; set => _percentPositive = UpTo(3, value); }
    public int PercentNegativePattern { get => _percentNegative; set => _percentNegative = UpTo(11, value); }

    /// Counted from the point. The last repeats, unless it is 0.
    public int[] NumberGroupSizes { get => Unpacked(_numberGroups); set => _numberGroups = Changed(Packed(value)); }
    public int[] CurrencyGroupSizes {
      get => Unpacked(_currencyGroups);
      set => _currencyGroups = Changed(Packed(value));
    }
    public int[] PercentGroupSizes { get => Unpacked(_percentGroups); set => _percentGroups = Changed(Packed(value)); }

    public static NumberFormatInfo GetInstance(IFormatProvider formatProvider) => Of(formatProvider) ?? InvariantInfo;
    public object GetFormat(Type formatType) => formatType == typeof(NumberFormatInfo) ? this : null;

    public static NumberFormatInfo ReadOnly(NumberFormatInfo nfi) {
      var copy = (NumberFormatInfo)Argument.NotNull(nfi, nameof(nfi)).Clone();
      copy.IsReadOnly = true;
      return copy;
    }

    public object Clone() {
      var copy = (NumberFormatInfo)MemberwiseClone();
      copy.IsReadOnly = false;
      return copy;
    }

    /// Null where the provider has none, or the invariant one. Without a provider the current culture counts.
    internal static NumberFormatInfo Of(IFormatProvider provider) =>
        provider == null ? Current :
        IsInvariant(provider) ? null : provider.GetFormat(typeof(NumberFormatInfo)) as NumberFormatInfo;

    internal static bool IsInvariant(IFormatProvider provider) =>
        provider == null ? Current == null : provider == CultureInfo.InvariantCulture;

    static int[] Unpacked(int sizes) {
      var all = new Collections.Generic.List<int>();
      for (int rest = sizes; rest != 0; rest >>= 4) all.Add((rest & 15) % 15);
      return all.ToArray();
    }

    static int Packed(int[] value) {
      int packed = 0;
      for (int i = Argument.NotNull(value, nameof(value)).Length - 1; i >= 0; i--) {
        if (i > 6 || (uint)value[i] > 9 || value[i] == 0 && packed != 0) {
          throw new ArgumentException("There can be seven sizes of one to nine, of which the last may be zero.");
        }
        packed = packed << 4 | (value[i] == 0 ? 15 : value[i]);
      }
      return packed;
    }

    string Symbol(string value) => Changed(Argument.NotNull(value, nameof(value)));
    int UpTo(uint limit, int value) =>
        (uint)value <= limit ? Changed(value) : throw new ArgumentOutOfRangeException(nameof(value));
    T Changed<T>(T value) => IsReadOnly ? throw new InvalidOperationException("Instance is read-only.") : value;
  }
}
