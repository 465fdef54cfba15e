using System.Collections.Generic;

namespace System.Reflection {
  public abstract class TypeInfo : Type {
    internal TypeInfo() {}

    public IEnumerable<FieldInfo> DeclaredFields => GetFields(Own);
    public IEnumerable<PropertyInfo> DeclaredProperties => GetProperties(Own);
    public IEnumerable<MethodInfo> DeclaredMethods => GetMethods(Own);
    public IEnumerable<ConstructorInfo> DeclaredConstructors => GetConstructors(Own);
    public IEnumerable<MemberInfo> DeclaredMembers => GetMembers(Own);
    public IEnumerable<EventInfo> DeclaredEvents => GetEvents(Own);
    public IEnumerable<TypeInfo> DeclaredNestedTypes => Of(GetNestedTypes(Own));
    public Type[] GenericTypeParameters => IsGenericTypeDefinition ? GetGenericArguments() : NoTypes;
    public IEnumerable<Type> ImplementedInterfaces => GetInterfaces();

    public FieldInfo GetDeclaredField(string name) => GetField(name, Own);
    public PropertyInfo GetDeclaredProperty(string name) => GetProperty(name, Own);
    public MethodInfo GetDeclaredMethod(string name) => GetMethod(name, Own);
    public Type AsType() => this;
    public bool IsAssignableFrom(TypeInfo typeInfo) => IsAssignableFrom((Type)typeInfo);

    internal static TypeInfo[] Of(Type[] types) => Array.ConvertAll(types, type => (TypeInfo)type);
  }

  public static class IntrospectionExtensions {
    public static TypeInfo GetTypeInfo(this Type type) => (TypeInfo)Argument.NotNull(type, "type");
  }

  public static class RuntimeReflectionExtensions {
    const BindingFlags All = Type.Own & ~BindingFlags.DeclaredOnly;

    public static IEnumerable<FieldInfo> GetRuntimeFields(this Type type) => type.GetFields(All);
    public static IEnumerable<PropertyInfo> GetRuntimeProperties(this Type type) => type.GetProperties(All);
    public static IEnumerable<MethodInfo> GetRuntimeMethods(this Type type) => type.GetMethods(All);
    public static FieldInfo GetRuntimeField(this Type type, string name) => type.GetField(name);
    public static PropertyInfo GetRuntimeProperty(this Type type, string name) => type.GetProperty(name);
    public static MethodInfo GetRuntimeMethod(this Type type, string name, Type[] parameters) =>
        type.GetMethod(name, parameters);
    public static MethodInfo GetMethodInfo(this Delegate del) => del.Method;
  }
}
