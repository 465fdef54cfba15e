namespace System {
  public static partial class Convert {
    public static bool ToBoolean(bool value) => value;
    public static bool ToBoolean(char value) => throw Invalid("Char", "Boolean");
    public static bool ToBoolean(string value) => value != null && bool.Parse(value);
    public static bool ToBoolean(string value, IFormatProvider provider) => ToBoolean(value);

    public static char ToChar(char value) => value;
    public static char ToChar(bool value) => throw Invalid("Boolean", "Char");
    public static char ToChar(decimal value) => throw Invalid("Decimal", "Char");
    public static char ToChar(string value) => char.Parse(value);
    public static char ToChar(string value, IFormatProvider provider) => char.Parse(value);

    public static decimal ToDecimal(decimal value) => value;
    public static decimal ToDecimal(char value) => throw Invalid("Char", "Decimal");

    public static DateTime ToDateTime(DateTime value) => value;
    public static DateTime ToDateTime(string value) => value == null ? DateTime.MinValue : DateTime.Parse(value);
    public static DateTime ToDateTime(string value, IFormatProvider provider) => ToDateTime(value);
    public static DateTime ToDateTime(object value) => ToDateTime(value, null);
    public static DateTime ToDateTime(object value, IFormatProvider provider) =>
        ((IConvertible)value)?.ToDateTime(provider) ?? DateTime.MinValue;

    public static string ToString(DateTime value) => value.ToString();
    public static string ToString(DateTime value, IFormatProvider provider) => value.ToString(provider);
    public static string ToString(string value) => value;
    public static string ToString(string value, IFormatProvider provider) => value;
    public static string ToString(object value) => ToString(value, null);
    public static string ToString(object value, IFormatProvider provider) =>
        (value as IConvertible)?.ToString(provider) ?? (value as IFormattable)?.ToString(null, provider) ??
        value?.ToString() ?? "";

    public static string ToString(byte value, int toBase) => InBase(value, value, toBase);
    public static string ToString(short value, int toBase) => InBase(value, (ushort)value, toBase);
    public static string ToString(int value, int toBase) => InBase(value, (uint)value, toBase);
    public static string ToString(long value, int toBase) => InBase(value, (ulong)value, toBase);

    public static readonly object DBNull = System.DBNull.Value;
    public static bool IsDBNull(object value) => value == DBNull || GetTypeCode(value) == TypeCode.DBNull;

    public static TypeCode GetTypeCode(object value) =>
        value == null ? TypeCode.Empty : (value as IConvertible)?.GetTypeCode() ?? TypeCode.Object;

    public static object ChangeType(object value, Type conversionType) => ChangeType(value, conversionType, null);
    public static object ChangeType(object value, TypeCode typeCode) => ChangeType(value, typeCode, null);

    public static object ChangeType(object value, Type conversionType, IFormatProvider provider) {
      Argument.NotNull(conversionType, nameof(conversionType));
      if (value is IConvertible convertible) {
        TypeCode code = CodeOf(conversionType);
        return code != TypeCode.Empty ? ChangeType(value, code, provider) :
            convertible.ToType(conversionType, provider);
      }
      if (value == null ? !conversionType.IsValueType : value.GetType() == conversionType) return value;
      throw new InvalidCastException(
          value == null ? "Null object cannot be converted to a value type." : "Object must implement IConvertible.");
    }

    public static object ChangeType(object value, TypeCode typeCode, IFormatProvider provider) {
      if (value == null && (typeCode <= TypeCode.Object || typeCode == TypeCode.String)) return null;
      var from = value as IConvertible ?? throw new InvalidCastException("Object must implement IConvertible.");
      switch (typeCode) {
        case TypeCode.Object: return value;
        case TypeCode.Boolean: return from.ToBoolean(provider);
        case TypeCode.Char: return from.ToChar(provider);
        case TypeCode.SByte: return from.ToSByte(provider);
        case TypeCode.Byte: return from.ToByte(provider);
        case TypeCode.Int16: return from.ToInt16(provider);
        case TypeCode.UInt16: return from.ToUInt16(provider);
        case TypeCode.Int32: return from.ToInt32(provider);
        case TypeCode.UInt32: return from.ToUInt32(provider);
        case TypeCode.Int64: return from.ToInt64(provider);
        case TypeCode.UInt64: return from.ToUInt64(provider);
        case TypeCode.Single: return from.ToSingle(provider);
        case TypeCode.Double: return from.ToDouble(provider);
        case TypeCode.Decimal: return from.ToDecimal(provider);
        case TypeCode.DateTime: return from.ToDateTime(provider);
        case TypeCode.String: return from.ToString(provider);
        default: throw Invalid(value.GetType().ToString(), typeCode.ToString());
      }
    }

    /// `IConvertible.ToType` of the library's own types.
    internal static object ToKnownType(object value, Type type, IFormatProvider provider) {
      if (value.GetType() == Argument.NotNull(type, "conversionType")) return value;
      TypeCode code = CodeOf(type);
      if (code == TypeCode.Empty) throw Invalid(value.GetType().ToString(), type.ToString());
      return ChangeType(value, code, provider);
    }

    internal static Exception Invalid(string from, string to) =>
        new InvalidCastException("Invalid cast from '" + from + "' to '" + to + "'.");

    /// `Empty` unless it is exactly one of the types that have a code.
    static TypeCode CodeOf(Type type) {
      TypeCode code = Type.GetTypeCode(type);
      return type.IsEnum || (code == TypeCode.Object && type != typeof(object)) ? TypeCode.Empty : code;
    }

    static int Radix(int radix) =>
        radix == 2 || radix == 8 || radix == 10 || radix == 16 ? radix : throw new ArgumentException("Invalid Base.");

    /// Only base 10 has a sign; the others show the bits.
    static string InBase(long value, ulong bits, int radix) =>
        Radix(radix) == 10 ? value.ToString() : NumberText.InBase(bits, radix);

    static long FromBase(string text, int radix, bool isSigned, int bits, string type) {
      Radix(radix);
      if (text == null) return 0;
      if (text == "") throw new ArgumentOutOfRangeException(null, "Index was out of range.");
      bool isNegative = text[0] == '-';
      if (isNegative && radix != 10) {
        throw new ArgumentException("String cannot contain a minus sign if the base is not 10.");
      }
      int first = isNegative || text[0] == '+' ? 1 : 0;
      if (radix == 16 && string.Compare(text, first, "0x", 0, 2, StringComparison.OrdinalIgnoreCase) == 0) first += 2;

      ulong limit = ulong.MaxValue >> (64 - bits);
      if (radix == 10 && isSigned) limit = limit / 2 + (isNegative ? 1UL : 0);
      else if (isNegative) throw NumberText.Overflow(type);
      ulong value = 0;
      int at = first;
      for (; at < text.Length; at++) {
        uint digit = (uint)"0123456789abcdef".IndexOf(char.ToLower(text[at]));
        if (digit >= radix) break;
        if (value > (limit - digit) / (uint)radix) throw NumberText.Overflow(type);
        value = value * (uint)radix + digit;
      }
      if (at == first) throw new FormatException("Could not find any recognizable digits.");
      if (at < text.Length) {
        throw new FormatException("Additional non-parsable characters are at the end of the string.");
      }
      return isNegative ? -(long)value : (long)value;
    }
  }
}
