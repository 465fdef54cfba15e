using System.Globalization;

namespace System.ComponentModel {
  public interface ITypeDescriptorContext : IServiceProvider { object Instance { get; } }

  /// Names the converter of a type.
  public sealed class TypeConverterAttribute : Attribute {
    public TypeConverterAttribute() : this("") {}
    public TypeConverterAttribute(Type type) : this(type.AssemblyQualifiedName) {}
    public TypeConverterAttribute(string typeName) { ConverterTypeName = typeName; }

    public string ConverterTypeName { get; }
  }

  public static class TypeDescriptor {
    public static TypeConverter GetConverter(object component) =>
        GetConverter(Argument.NotNull(component, nameof(component)).GetType());

    public static TypeConverter GetConverter(Type type) {
      var named = (TypeConverterAttribute)Attribute.GetCustomAttribute(type, typeof(TypeConverterAttribute));
      Type converter = named == null ? null : Type.GetType(named.ConverterTypeName, true);
      if (converter?.GetConstructor(new[] { typeof(Type) }) != null)
        return (TypeConverter)Activator.CreateInstance(converter, type);
      if (converter != null) return (TypeConverter)Activator.CreateInstance(converter);
      return TextConverter.Serves(type) ? new TextConverter(type) : new TypeConverter();
    }
  }

  /// Converts the values of one type from and to others. By itself it only makes texts of them.
  public class TypeConverter {
    public bool CanConvertFrom(Type sourceType) => CanConvertFrom(null, sourceType);
    public virtual bool CanConvertFrom(ITypeDescriptorContext context, Type sourceType) => false;
    public bool CanConvertTo(Type destinationType) => CanConvertTo(null, destinationType);
    public virtual bool CanConvertTo(ITypeDescriptorContext context, Type destinationType) =>
        destinationType == typeof(string);

    public object ConvertFrom(object value) => ConvertFrom(null, CultureInfo.CurrentCulture, value);
    public virtual object ConvertFrom(ITypeDescriptorContext context, CultureInfo culture, object value) =>
        throw new NotSupportedException(
            GetType().Name + " cannot convert from " + (value?.GetType().ToString() ?? "null"));
    public object ConvertFromString(string text) => ConvertFrom(text);
    public object ConvertFromString(ITypeDescriptorContext context, CultureInfo culture, string text) =>
        ConvertFrom(context, culture, text);
    public object ConvertFromInvariantString(string text) => ConvertFrom(null, CultureInfo.InvariantCulture, text);

    public object ConvertTo(object value, Type destinationType) =>
        ConvertTo(null, CultureInfo.CurrentCulture, value, destinationType);
    public virtual object ConvertTo(ITypeDescriptorContext context, CultureInfo culture, object value,
                                    Type destinationType) =>
        Argument.NotNull(destinationType, nameof(destinationType)) == typeof(string)
            ? Convert.ToString(value, culture)
            : throw new NotSupportedException("'" + GetType().Name + "' is unable to convert '" + value?.GetType() +
                                              "' to '" + destinationType + "'.");
    public string ConvertToString(object value) => (string)ConvertTo(value, typeof(string));
    public string ConvertToString(ITypeDescriptorContext context, CultureInfo culture, object value) =>
        (string)ConvertTo(context, culture, value, typeof(string));
    public string ConvertToInvariantString(object value) =>
        ConvertToString(null, CultureInfo.InvariantCulture, value);

    public virtual bool IsValid(ITypeDescriptorContext context, object value) => true;
  }

  // Nobody gets one of these: they are here to be asked for.
  public class ReferenceConverter : TypeConverter { internal ReferenceConverter() {} }
  public class ComponentConverter : ReferenceConverter { internal ComponentConverter() {} }

  /// For the library's own types that can be read from a text.
  sealed class TextConverter : TypeConverter {
    readonly Type _type;
    readonly bool _takesNothing;

    public TextConverter(Type type) {
      _type = Nullable.GetUnderlyingType(type) ?? type;
      _takesNothing = _type != type;
    }

    public static bool Serves(Type type) {
      type = Nullable.GetUnderlyingType(type) ?? type;
      return type.IsEnum || Type.GetTypeCode(type) >= TypeCode.Boolean || type == typeof(Guid) ||
             type == typeof(TimeSpan) || type == typeof(DateTimeOffset) || type == typeof(Uri) ||
             type == typeof(CultureInfo);
    }

    public override bool CanConvertFrom(ITypeDescriptorContext context, Type sourceType) =>
        sourceType == typeof(string);

    public override object ConvertFrom(ITypeDescriptorContext context, CultureInfo culture, object value) {
      if (!(value is string text)) return base.ConvertFrom(context, culture, value);
      if (_type == typeof(string)) return text;
      text = text.Trim();
      if (_takesNothing && text == "") return null;
      if (_type.IsEnum) return Enum.Parse(_type, text, true);
      if (_type == typeof(Guid)) return new Guid(text);
      if (_type == typeof(TimeSpan)) return TimeSpan.Parse(text, culture);
      if (_type == typeof(DateTimeOffset)) return DateTimeOffset.Parse(text, culture);
      if (_type == typeof(Uri)) return new Uri(text, UriKind.RelativeOrAbsolute);
      if (_type == typeof(CultureInfo)) return new CultureInfo(text);
      return Convert.ChangeType(text, _type, culture);
    }
  }
}
