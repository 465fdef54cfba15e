namespace System {
  public partial struct DateTime : IConvertible {
    public TypeCode GetTypeCode() => TypeCode.DateTime;
    DateTime IConvertible.ToDateTime(IFormatProvider provider) => this;
    object IConvertible.ToType(Type type, IFormatProvider provider) => Convert.ToKnownType(this, type, provider);
    bool IConvertible.ToBoolean(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Boolean");
    char IConvertible.ToChar(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Char");
    sbyte IConvertible.ToSByte(IFormatProvider provider) => throw Convert.Invalid("DateTime", "SByte");
    byte IConvertible.ToByte(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Byte");
    short IConvertible.ToInt16(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Int16");
    ushort IConvertible.ToUInt16(IFormatProvider provider) => throw Convert.Invalid("DateTime", "UInt16");
    int IConvertible.ToInt32(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Int32");
    uint IConvertible.ToUInt32(IFormatProvider provider) => throw Convert.Invalid("DateTime", "UInt32");
    long IConvertible.ToInt64(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Int64");
    ulong IConvertible.ToUInt64(IFormatProvider provider) => throw Convert.Invalid("DateTime", "UInt64");
    float IConvertible.ToSingle(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Single");
    double IConvertible.ToDouble(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Double");
    decimal IConvertible.ToDecimal(IFormatProvider provider) => throw Convert.Invalid("DateTime", "Decimal");
  }
}
