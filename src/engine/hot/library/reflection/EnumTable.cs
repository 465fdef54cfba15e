using System.Reflection;

namespace System {
  /// The members of an enumeration, in the order of their values read without a sign.
  sealed class EnumTable {
    public readonly string[] Names;
    public readonly ulong[] Values;
    public readonly bool IsFlags;
    readonly Type _type;

    public EnumTable(Type type) {
      _type = type;
      int fields = 0, count = 0;
      while (Declaration.MemberAt(type, Declaration.Table.Fields, fields).Name != null) fields++;
      Names = new string[fields];
      Values = new ulong[fields];
      for (int i = 0; i < fields; i++) {
        Declaration field = Declaration.MemberAt(type, Declaration.Table.Fields, i);
        if (field.Constant != 0)
          Insert(count++, field.Name, (ulong)Enum.BitsOfAny(Declaration.ValueOf(field.Constant)));
      }
      Array.Resize(ref Names, count);
      Array.Resize(ref Values, count);
      for (int i = 0; Declaration.AttributeAt(type, type.Declared.Attributes, i, out Type attribute); i++)
        IsFlags |= attribute == typeof(FlagsAttribute);
    }

    /// The name of a value, or null when it has none. If it has two, this gives the one that is declared first.
    public string NameOf(long bits) {
      int low = 0, high = Values.Length;
      while (low < high) {
        int middle = (low + high) >> 1;
        if (Values[middle] < (ulong)bits) low = middle + 1;
        else high = middle;
      }
      return low < Values.Length && Values[low] == (ulong)bits ? Names[low] : null;
    }

    /// Null unless members make up all of it.
    public string FlagsOf(long bits) {
      string text = null;
      for (int i = Values.Length - 1; i >= 0 && Values[i] != 0; i--) {
        long flag = (long)Values[i];
        if ((bits & flag) != flag) continue;
        bits &= ~flag;
        text = text == null ? Names[i] : Names[i] + ", " + text;
      }
      return bits == 0 ? text : null;
    }

    /// A number that fits, or names with commas between them. Null for all else.
    public object Read(string text, bool ignoreCase) {
      if (text == "") return null;
      if (char.IsDigit(text[0]) || text[0] == '-' || text[0] == '+') return ReadNumber(text);
      var comparison = ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
      ulong bits = 0;
      foreach (string part in text.Split(',')) {
        string wanted = part.Trim();
        int index = Array.FindIndex(Names, name => string.Equals(name, wanted, comparison));
        if (index < 0) return null;
        bits |= Values[index];
      }
      return Enum.BoxOf(_type, (long)bits);
    }

    object ReadNumber(string text) {
      if (_type.Element == typeof(ulong))
        return ulong.TryParse(text, out ulong large) ? Enum.BoxOf(_type, (long)large) : null;
      if (!long.TryParse(text, out long bits)) return null;
      object value = Enum.BoxOf(_type, bits);
      return Enum.BitsOf(value) == bits ? value : null;
    }

    void Insert(int at, string name, ulong value) {
      for (; at > 0 && Values[at - 1] > value; at--) {
        Names[at] = Names[at - 1];
        Values[at] = Values[at - 1];
      }
      Names[at] = name;
      Values[at] = value;
    }
  }
}
