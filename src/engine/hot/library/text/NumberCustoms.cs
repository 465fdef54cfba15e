namespace System.Globalization {
  /// How a country writes its numbers, for the cultures that programs ask for by name.
  sealed class NumberCustoms {
    const string Blank = "\u00A0";

    // A language alone stands for its first row. The patterns are those of `NumberFormatInfo`.
    static readonly NumberCustoms[] All = {
      new NumberCustoms("en-US", ".", ",", "$", 0, 0),
      new NumberCustoms("en-GB", ".", ",", "£", 0, 1),
      new NumberCustoms("de-DE", ",", ".", "€", 3, 8, spacesPercent: true),
      new NumberCustoms("es-ES", ",", ".", "€", 3, 8, spacesPercent: true),
      new NumberCustoms("fr-FR", ",", Blank, "€", 3, 8, spacesPercent: true),
      new NumberCustoms("it-IT", ",", ".", "€", 3, 8),
      new NumberCustoms("pt-BR", ",", ".", "R$", 2, 9),
      new NumberCustoms("ru-RU", ",", Blank, "₽", 3, 8),
      new NumberCustoms("ja-JP", ".", ",", "¥", 0, 1, currencyDigits: 0),
      new NumberCustoms("zh-CN", ".", ",", "¥", 0, 2),
    };

    readonly string _culture;
    readonly NumberFormatInfo _format = new NumberFormatInfo();

    NumberCustoms(string culture, string point, string group, string currency, int positivePattern,
                  int negativePattern, bool spacesPercent = false, int currencyDigits = 2) {
      _culture = culture;
      _format.NumberDecimalSeparator = _format.CurrencyDecimalSeparator = _format.PercentDecimalSeparator = point;
      _format.NumberGroupSeparator = _format.CurrencyGroupSeparator = _format.PercentGroupSeparator = group;
      _format.CurrencySymbol = currency;
      _format.CurrencyDecimalDigits = currencyDigits;
      _format.CurrencyPositivePattern = positivePattern;
      _format.CurrencyNegativePattern = negativePattern;
      _format.PercentPositivePattern = _format.PercentNegativePattern = spacesPercent ? 0 : 1;
    }

    /// A new one; like the invariant one for a culture that isn't known.
    public static NumberFormatInfo Of(string culture) {
      NumberCustoms found =
          Array.Find(All, row => (row._culture + "-").StartsWith(culture + "-", StringComparison.OrdinalIgnoreCase));
      return (NumberFormatInfo)found?._format.Clone() ?? new NumberFormatInfo();
    }
  }
}
