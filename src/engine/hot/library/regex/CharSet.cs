using System.Collections.Generic;

namespace System.Text.RegularExpressions {
  /// A class of characters. It is put together, then sealed, and then asked.
  sealed class CharSet {
    /// In the order of `UnicodeCategory`.
    const string CategoryNames = "LuLlLtLmLoMnMcMeNdNlNoZsZlZpCcCfCsCoPcPdPsPePiPfPoSmScSkSoCn";

    public static readonly CharSet Any = new CharSet().Seal(true), NotNewLine = Of('\n', false).Inverse();
    public static readonly CharSet Digit = Named("Nd"), NotDigit = Digit.Inverse();
    public static readonly CharSet Word =
        new CharSet {_categories = MaskOf("L") | MaskOf("Mn") | MaskOf("Nd") | MaskOf("Pc")}.Seal(false);
    public static readonly CharSet Space =
        new CharSet {_categories = MaskOf("Z")}.Add('\t', '\r').Add('\x85', '\x85').Seal(false);
    public static readonly CharSet NotWord = Word.Inverse(), NotSpace = Space.Inverse();

    public readonly bool[] Ascii = new bool[128];
    readonly List<char> _ranges = new List<char>();  // the first and the last of each
    readonly List<CharSet> _parts = new List<CharSet>();
    int _categories;
    bool _isNegated, _ignoresCase;
    CharSet _excluded;

    public static CharSet Of(char c, bool ignoresCase) => new CharSet().Add(c, c).Seal(false, ignoresCase);

    /// A category, the first letter of some, or one of the common blocks; else null.
    public static CharSet Named(string name) {
      if (MaskOf(name) != 0) return new CharSet {_categories = MaskOf(name)}.Seal(false);
      switch (name) {
        case "IsBasicLatin": return Block('\0', '\x7F');
        case "IsLatin-1Supplement": return Block('\x80', '\xFF');
        case "IsCombiningDiacriticalMarks": return Block('\u0300', '\u036F');
        case "IsGreek": case "IsGreekandCoptic": return Block('\u0370', '\u03FF');
        case "IsCyrillic": return Block('\u0400', '\u04FF');
        case "IsHebrew": return Block('\u0590', '\u05FF');
        case "IsArabic": return Block('\u0600', '\u06FF');
        case "IsThai": return Block('\u0E00', '\u0E7F');
        case "IsHiragana": return Block('\u3040', '\u309F');
        case "IsKatakana": return Block('\u30A0', '\u30FF');
        case "IsCJKUnifiedIdeographs": return Block('\u4E00', '\u9FFF');
        case "IsHangulSyllables": return Block('\uAC00', '\uD7AF');
        default: return null;
      }
    }

    public CharSet Add(char first, char last) {
      _ranges.Add(first);
      _ranges.Add(last);
      for (int c = first; c <= last && c < 128; c++) Ascii[c] = true;
      return this;
    }

    public CharSet Add(CharSet part) {
      _parts.Add(part);
      for (int c = 0; c < 128; c++) Ascii[c] |= part.Ascii[c];
      return this;
    }

    public CharSet Seal(bool isNegated, bool ignoresCase = false, CharSet excluded = null) {
      _isNegated = isNegated;
      _ignoresCase = ignoresCase;
      _excluded = excluded;
      for (char c = '\0'; c < 128 && _categories != 0; c++) Ascii[c] |= IsInCategory(c);
      for (int c = 'A'; c <= 'Z' && ignoresCase; c++) Ascii[c] = Ascii[c + 32] |= Ascii[c];
      for (int c = 0; c < 128 && isNegated; c++) Ascii[c] = !Ascii[c];
      for (int c = 0; c < 128 && excluded != null; c++) Ascii[c] &= !excluded.Ascii[c];
      return this;
    }

    public CharSet Inverse() => new CharSet().Add(this).Seal(true);
    public bool Has(char c) => c < 128 ? Ascii[c] : HasBeyondAscii(c);

    static CharSet Block(char first, char last) => new CharSet().Add(first, last).Seal(false);

    static int MaskOf(string name) {
      int mask = 0;
      for (int i = 0; i < CategoryNames.Length && (name.Length == 1 || name.Length == 2); i += 2) {
        if (CategoryNames.Substring(i, name.Length) == name) mask |= 1 << i / 2;
      }
      return mask;
    }

    bool IsInCategory(char c) => (_categories >> (int)char.GetUnicodeCategory(c) & 1) != 0;

    bool HasBeyondAscii(char c) =>
        (Lists(c) || _ignoresCase && (Lists(char.ToLower(c)) || Lists(char.ToUpper(c)))) != _isNegated &&
        (_excluded == null || !_excluded.Has(c));

    bool Lists(char c) {
      for (int i = 0; i < _ranges.Count; i += 2) {
        if (c >= _ranges[i] && c <= _ranges[i + 1]) return true;
      }
      for (int i = 0; i < _parts.Count; i++) {
        if (_parts[i].Has(c)) return true;
      }
      return _categories != 0 && IsInCategory(c);
    }
  }
}
