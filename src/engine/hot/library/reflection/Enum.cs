namespace System {
  public abstract class Enum : ValueType, IComparable, IFormattable, IConvertible {
    public static Type GetUnderlyingType(Type enumType) => Checked(enumType).Element;
    public static string[] GetNames(Type enumType) => (string[])TableOf(enumType).Names.Clone();
    public static string GetName(Type enumType, object value) => TableOf(enumType).NameOf(BitsOfAny(value));
    public static string Format(Type enumType, object value, string format) =>
        ((Enum)ToObject(enumType, value)).ToString(Argument.NotNull(format, "format"));

    public static Array GetValues(Type enumType) {
      ulong[] values = TableOf(enumType).Values;
      Array array = Array.CreateInstance(enumType, values.Length);
      for (int i = 0; i < values.Length; i++) array.SetValue(BoxOf(enumType, (long)values[i]), i);
      return array;
    }

    public static bool IsDefined(Type enumType, object value) {
      EnumTable table = TableOf(enumType);
      if (Argument.NotNull(value, "value") is string name) return Array.IndexOf(table.Names, name) >= 0;
      if (value.GetType() != enumType && value.GetType() != enumType.Element) throw OtherType(value, enumType);
      return table.NameOf(BitsOf(value)) != null;
    }

    public static object ToObject(Type enumType, object value) => ToObject(enumType, BitsOfAny(value));
    public static object ToObject(Type enumType, long value) => BoxOf(Checked(enumType), value);
    public static object ToObject(Type enumType, ulong value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, int value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, uint value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, short value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, ushort value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, sbyte value) => ToObject(enumType, (long)value);
    public static object ToObject(Type enumType, byte value) => ToObject(enumType, (long)value);

    public static object Parse(Type enumType, string value) => Parse(enumType, value, false);
    public static TEnum Parse<TEnum>(string value) where TEnum : struct => Parse<TEnum>(value, false);
    public static TEnum Parse<TEnum>(string value, bool ignoreCase) where TEnum : struct =>
        (TEnum)Parse(typeof(TEnum), value, ignoreCase);

    public static object Parse(Type enumType, string value, bool ignoreCase) {
      if (TryParse(enumType, Argument.NotNull(value, "value"), ignoreCase, out object result)) return result;
      if (value.Trim() == "") throw new ArgumentException("Must specify valid information for parsing in the string.");
      if (double.TryParse(value, out double number) && number % 1 == 0)
        throw new OverflowException("Value was either too large or too small for " + enumType.Element.Name + ".");
      throw new ArgumentException("Requested value '" + value + "' was not found.");
    }

    public static bool TryParse<TEnum>(string value, out TEnum result) where TEnum : struct =>
        TryParse(value, false, out result);
    public static bool TryParse(Type enumType, string value, out object result) =>
        TryParse(enumType, value, false, out result);

    public static bool TryParse<TEnum>(string value, bool ignoreCase, out TEnum result) where TEnum : struct {
      bool isRead = TryParse(typeof(TEnum), value, ignoreCase, out object read);
      result = isRead ? (TEnum)read : default(TEnum);
      return isRead;
    }

    public static bool TryParse(Type enumType, string value, bool ignoreCase, out object result) {
      result = TableOf(enumType).Read(value?.Trim() ?? "", ignoreCase);
      return result != null;
    }

    public bool HasFlag(Enum flag) {
      if (Argument.NotNull(flag, "flag").GetType() != GetType()) throw OtherType(flag, GetType());
      long bits = BitsOf(flag);
      return (BitsOf(this) & bits) == bits;
    }

    public int CompareTo(object target) {
      if (target == null) return 1;
      if (target.GetType() != GetType()) throw OtherType(target, GetType());
      long a = BitsOf(this), b = BitsOf(target);
      return a == b ? 0 : (GetTypeCode() == TypeCode.UInt64 ? (ulong)a < (ulong)b : a < b) ? -1 : 1;
    }

    public TypeCode GetTypeCode() => Type.GetTypeCode(GetType());
    public override bool Equals(object obj) => obj != null && obj.GetType() == GetType() && BitsOf(obj) == BitsOf(this);
    public override int GetHashCode() => Number.GetHashCode();

    public override string ToString() {
      EnumTable table = TableOf(GetType());
      return table.NameOf(BitsOf(this)) ?? (table.IsFlags ? table.FlagsOf(BitsOf(this)) : null) ?? Number.ToString();
    }

    public string ToString(IFormatProvider provider) => ToString();
    public string ToString(string format, IFormatProvider provider) => ToString(format);

    public string ToString(string format) {
      switch (format?.ToUpperInvariant() ?? "") {
        case "":
        case "G": return ToString();
        case "D": return Number.ToString();
        case "F": return GetName(GetType(), this) ?? TableOf(GetType()).FlagsOf(BitsOf(this)) ?? Number.ToString();
        case "X":
          int digits = GetTypeCode() == TypeCode.Char ? 4 : 2 << Math.Max(GetTypeCode() - TypeCode.SByte, 0) / 2;
          return BitsOf(this).ToString("X16").Substring(16 - digits);
        default: throw new FormatException(
            "Format String can be only \"G\", \"g\", \"X\", \"x\", \"F\", \"f\", \"D\" or \"d\".");
      }
    }

    bool IConvertible.ToBoolean(IFormatProvider provider) => Convert.ToBoolean(Number);
    char IConvertible.ToChar(IFormatProvider provider) => Convert.ToChar(Number);
    sbyte IConvertible.ToSByte(IFormatProvider provider) => Convert.ToSByte(Number);
    byte IConvertible.ToByte(IFormatProvider provider) => Convert.ToByte(Number);
    short IConvertible.ToInt16(IFormatProvider provider) => Convert.ToInt16(Number);
    ushort IConvertible.ToUInt16(IFormatProvider provider) => Convert.ToUInt16(Number);
    int IConvertible.ToInt32(IFormatProvider provider) => Convert.ToInt32(Number);
    uint IConvertible.ToUInt32(IFormatProvider provider) => Convert.ToUInt32(Number);
    long IConvertible.ToInt64(IFormatProvider provider) => Convert.ToInt64(Number);
    ulong IConvertible.ToUInt64(IFormatProvider provider) => Convert.ToUInt64(Number);
    float IConvertible.ToSingle(IFormatProvider provider) => Convert.ToSingle(Number);
    double IConvertible.ToDouble(IFormatProvider provider) => Convert.ToDouble(Number);
    decimal IConvertible.ToDecimal(IFormatProvider provider) => Convert.ToDecimal(Number);
    DateTime IConvertible.ToDateTime(IFormatProvider provider) => throw Convert.Invalid("Enum", "DateTime");
    object IConvertible.ToType(Type type, IFormatProvider provider) =>
        type.IsInstanceOfType(this) ? this : type == typeof(string) ? ToString() : Convert.ChangeType(Number, type);

    /// The bits of a boxed integer or enumeration, with the sign extended.
    internal static extern long BitsOf(object box);
    /// For any primitive type or enumeration: it takes as many of the low bytes as it needs.
    internal static extern object BoxOf(Type type, long bits);

    internal static long BitsOfAny(object value) {
      TypeCode code = Type.GetTypeCode(Argument.NotNull(value, "value").GetType());
      if (code >= TypeCode.Boolean && code <= TypeCode.UInt64) return BitsOf(value);
      throw new ArgumentException(
          "The value passed in must be an enum base or an underlying type for an enum, such as an Int32.", "value");
    }

    object Number => BoxOf(GetType().Element, BitsOf(this));

    static Type Checked(Type enumType) => Argument.NotNull(enumType, "enumType").IsEnum ? enumType
        : throw new ArgumentException("Type provided must be an Enum.", "enumType");
    static EnumTable TableOf(Type enumType) =>
        enumType?._enumTable ?? (Checked(enumType)._enumTable = new EnumTable(enumType));
    static Exception OtherType(object value, Type enumType) =>
        new ArgumentException(
            "The argument type, '" + value.GetType() + "', is not the same as the enum type '" + enumType + "'.");
  }
}
