using System.Collections;
using System.Globalization;
using System.Reflection;

namespace System.Runtime.Serialization.Formatters.Binary {
  /// The values that are stored as a text.
  static class PlainText {
    public static bool IsFor(object value) =>
        value is Enum || value is decimal || value is DateTime || value is TimeSpan || value is Guid || value is Type ||
        value.GetType().IsPrimitive;

    public static string Of(object value) {
      if (value is Enum) return ((Enum)value).ToString("D");
      if (value is DateTime) return ((DateTime)value).ToBinary().ToString();
      return value is IFormattable ? ((IFormattable)value).ToString(value is float || value is double ? "R" : null,
                                                                    CultureInfo.InvariantCulture) : value.ToString();
    }

    public static object Parse(Type type, string text) {
      if (type.IsEnum) return Enum.Parse(type, text);
      if (type == typeof(DateTime)) return DateTime.FromBinary(long.Parse(text));
      if (type == typeof(TimeSpan)) return TimeSpan.Parse(text, CultureInfo.InvariantCulture);
      return type == typeof(Guid) ? new Guid(text) : Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
    }
  }

  /// The comparers of the library, of which there is one each, in a static property.
  static class SharedComparer {
    const BindingFlags Static = BindingFlags.Public | BindingFlags.Static | BindingFlags.DeclaredOnly;

    public static PropertyInfo PropertyOf(object value) {
      if (!(value is IComparer || value is IEqualityComparer)) return null;
      for (Type type = value.GetType(); type != null; type = type.BaseType) {
        if (type.Origin == Origin.Guest) return null;
        foreach (PropertyInfo property in type.GetProperties(Static)) {
          if (property.GetValue(null) == value) return property;
        }
      }
      return null;
    }

    public static object Find(Type type, string name) {
      PropertyInfo property = type.Origin == Origin.Library ? type.GetProperty(name, Static) : null;
      object value = property?.GetValue(null);
      return PropertyOf(value) != null
          ? value : throw new SerializationException("There is no comparer " + type + "." + name + ".");
    }
  }
}
