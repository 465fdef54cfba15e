using System.Collections;
using System.Collections.Generic;
using System.Reflection;

namespace System {
  [AttributeUsage(AttributeTargets.All)]
  public abstract class Attribute {
    public virtual object TypeId => GetType();
    public virtual bool IsDefaultAttribute() => false;
    public virtual bool Match(object obj) => Equals(obj);
    public override int GetHashCode() => GetType().GetHashCode();

    /// Field by field, also by those that reflection doesn't show.
    public override bool Equals(object obj) {
      if (obj?.GetType() != GetType()) return false;
      for (Type type = GetType(); type != null; type = type.BaseType) {
        Declaration field;
        for (int i = 0; (field = Declaration.MemberAt(type, Declaration.Table.Fields, i)).Name != null; i++) {
          if (field.Is(Declaration.Trait.Static)) continue;
          if (!AreEqual(Calls.LoadField(type, field.Member, this), Calls.LoadField(type, field.Member, obj)))
            return false;
        }
      }
      return true;
    }

    public static Attribute GetCustomAttribute(MemberInfo element, Type attributeType) =>
        GetCustomAttribute(element, attributeType, true);
    public static Attribute GetCustomAttribute(MemberInfo element, Type attributeType, bool inherit) =>
        Single(All(element, attributeType, inherit));
    public static Attribute GetCustomAttribute(ParameterInfo element, Type attributeType) =>
        GetCustomAttribute(element, attributeType, true);
    public static Attribute GetCustomAttribute(ParameterInfo element, Type attributeType, bool inherit) =>
        Single(All(element, attributeType, inherit));

    public static Attribute[] GetCustomAttributes(MemberInfo element) => GetCustomAttributes(element, true);
    public static Attribute[] GetCustomAttributes(MemberInfo element, bool inherit) =>
        All(element, typeof(Attribute), inherit);
    public static Attribute[] GetCustomAttributes(MemberInfo element, Type type) => All(element, type, true);
    public static Attribute[] GetCustomAttributes(MemberInfo element, Type type, bool inherit) =>
        All(element, type, inherit);

    public static bool IsDefined(MemberInfo element, Type attributeType) => IsDefined(element, attributeType, true);
    public static bool IsDefined(MemberInfo element, Type attributeType, bool inherit) =>
        Argument.NotNull(element, "element").IsDefined(attributeType, inherit);

    public static Attribute[] GetCustomAttributes(ParameterInfo element) => All(element, typeof(Attribute), true);
    public static Attribute[] GetCustomAttributes(ParameterInfo element, Type attributeType) =>
        All(element, attributeType, true);
    public static Attribute[] GetCustomAttributes(ParameterInfo element, bool inherit) =>
        All(element, typeof(Attribute), inherit);
    public static Attribute[] GetCustomAttributes(ParameterInfo element, Type attributeType, bool inherit) =>
        All(element, attributeType, inherit);
    public static bool IsDefined(ParameterInfo element, Type attributeType) => IsDefined(element, attributeType, true);
    public static bool IsDefined(ParameterInfo element, Type attributeType, bool inherit) =>
        Argument.NotNull(element, "element").IsDefined(attributeType, inherit);

    public static Attribute GetCustomAttribute(Assembly element, Type attributeType) =>
        Single(All(element, attributeType, true));
    public static Attribute[] GetCustomAttributes(Assembly element) => All(element, typeof(Attribute), true);
    public static Attribute[] GetCustomAttributes(Assembly element, Type attributeType) =>
        All(element, attributeType, true);
    public static bool IsDefined(Assembly element, Type attributeType) =>
        Argument.NotNull(element, "element").IsDefined(attributeType, true);

    internal static Attribute[] All(ICustomAttributeProvider element, Type type, bool inherit) {
      if (!typeof(Attribute).IsAssignableFrom(Argument.NotNull(type, "type")))
        throw new ArgumentException("Type passed in must be derived from System.Attribute or System.Attribute itself.");
      return (Attribute[])Argument.NotNull(element, "element").GetCustomAttributes(type, inherit);
    }

    static bool AreEqual(object a, object b) => StructuralComparisons.StructuralEqualityComparer.Equals(a, b);

    static Attribute Single(Attribute[] found) => found.Length == 0 ? null : found.Length == 1 ? found[0]
        : throw new AmbiguousMatchException("Multiple custom attributes of the same type found.");
  }
}

namespace System.Reflection {
  public static class CustomAttributeExtensions {
    public static T GetCustomAttribute<T>(this MemberInfo element) where T : Attribute =>
        element.GetCustomAttribute<T>(true);
    public static T GetCustomAttribute<T>(this MemberInfo element, bool inherit) where T : Attribute =>
        (T)Attribute.GetCustomAttribute(element, typeof(T), inherit);
    public static T GetCustomAttribute<T>(this ParameterInfo element) where T : Attribute =>
        (T)Attribute.GetCustomAttribute(element, typeof(T));
    public static Attribute GetCustomAttribute(this MemberInfo element, Type attributeType) =>
        Attribute.GetCustomAttribute(element, attributeType);
    public static Attribute GetCustomAttribute(this MemberInfo element, Type attributeType, bool inherit) =>
        Attribute.GetCustomAttribute(element, attributeType, inherit);

    public static IEnumerable<T> GetCustomAttributes<T>(this MemberInfo element) where T : Attribute =>
        element.GetCustomAttributes<T>(true);
    public static IEnumerable<T> GetCustomAttributes<T>(this MemberInfo element, bool inherit) where T : Attribute =>
        (T[])Attribute.All(element, typeof(T), inherit);
    public static IEnumerable<T> GetCustomAttributes<T>(this ParameterInfo element) where T : Attribute =>
        (T[])Attribute.All(element, typeof(T), true);
    public static IEnumerable<Attribute> GetCustomAttributes(this MemberInfo element) =>
        Attribute.GetCustomAttributes(element);
    public static IEnumerable<Attribute> GetCustomAttributes(this MemberInfo element, Type attributeType) =>
        Attribute.GetCustomAttributes(element, attributeType);
    public static IEnumerable<Attribute> GetCustomAttributes(this MemberInfo element, bool inherit) =>
        Attribute.GetCustomAttributes(element, inherit);
    public static IEnumerable<Attribute> GetCustomAttributes(this ParameterInfo element) =>
        Attribute.GetCustomAttributes(element);
    public static IEnumerable<Attribute> GetCustomAttributes(this ParameterInfo element, Type attributeType) =>
        Attribute.GetCustomAttributes(element, attributeType);

    public static T GetCustomAttribute<T>(this Assembly element) where T : Attribute =>
        (T)Attribute.GetCustomAttribute(element, typeof(T));
    public static Attribute GetCustomAttribute(this Assembly element, Type attributeType) =>
        Attribute.GetCustomAttribute(element, attributeType);
    public static IEnumerable<T> GetCustomAttributes<T>(this Assembly element) where T : Attribute =>
        (T[])Attribute.All(element, typeof(T), true);
    public static IEnumerable<Attribute> GetCustomAttributes(this Assembly element) =>
        Attribute.GetCustomAttributes(element);

    public static bool IsDefined(this MemberInfo element, Type attributeType) =>
        Attribute.IsDefined(element, attributeType);
    public static bool IsDefined(this ParameterInfo element, Type attributeType) =>
        element.IsDefined(attributeType, true);
  }
}
