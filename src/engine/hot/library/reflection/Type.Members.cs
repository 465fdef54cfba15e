using System.Collections.Generic;
using System.Globalization;
using System.Reflection;

namespace System {
  public abstract partial class Type {
    const BindingFlags Usual = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static;
    internal const BindingFlags Own = Usual | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    public FieldInfo[] GetFields() => GetFields(Usual);
    public FieldInfo[] GetFields(BindingFlags bindingAttr) => Select<FieldInfo>(null, bindingAttr);
    public FieldInfo GetField(string name) => GetField(name, Usual);
    public FieldInfo GetField(string name, BindingFlags bindingAttr) => Nearest(Named<FieldInfo>(name, bindingAttr));

    public EventInfo[] GetEvents() => GetEvents(Usual);
    public EventInfo[] GetEvents(BindingFlags bindingAttr) => Select<EventInfo>(null, bindingAttr);
    public EventInfo GetEvent(string name) => GetEvent(name, Usual);
    public EventInfo GetEvent(string name, BindingFlags bindingAttr) => Nearest(Named<EventInfo>(name, bindingAttr));

    public Type[] GetNestedTypes() => GetNestedTypes(Usual);
    public Type[] GetNestedTypes(BindingFlags bindingAttr) => Select<Type>(null, bindingAttr);
    public Type GetNestedType(string name) => GetNestedType(name, Usual);
    public Type GetNestedType(string name, BindingFlags bindingAttr) => Nearest(Named<Type>(name, bindingAttr));

    public MemberInfo[] GetMembers() => GetMembers(Usual);
    public MemberInfo[] GetMembers(BindingFlags bindingAttr) => Select<MemberInfo>(null, bindingAttr);
    public MemberInfo[] GetMember(string name) => GetMember(name, Usual);
    public MemberInfo[] GetMember(string name, BindingFlags bindingAttr) => Named<MemberInfo>(name, bindingAttr);
    public MemberInfo[] GetMember(string name, MemberTypes type, BindingFlags bindingAttr) =>
        Array.FindAll(GetMember(name, bindingAttr), member => (member.MemberType & type) != 0);

    public PropertyInfo[] GetProperties() => GetProperties(Usual);
    public PropertyInfo[] GetProperties(BindingFlags bindingAttr) => Select<PropertyInfo>(null, bindingAttr);
    public PropertyInfo GetProperty(string name) => GetProperty(name, Usual);
    public PropertyInfo GetProperty(string name, BindingFlags bindingAttr) =>
        Nearest(Named<PropertyInfo>(name, bindingAttr));
    public PropertyInfo GetProperty(string name, Type returnType) => GetProperty(name, returnType, null);
    public PropertyInfo GetProperty(string name, Type[] types) => GetProperty(name, null, types);
    public PropertyInfo GetProperty(string name, Type returnType, Type[] types) =>
        GetProperty(name, Usual, null, returnType, types, null);
    public PropertyInfo GetProperty(string name, BindingFlags bindingAttr, Binder binder, Type returnType, Type[] types,
                                    ParameterModifier[] modifiers) =>
        Nearest(Array.FindAll(Named<PropertyInfo>(name, bindingAttr),
                              property => (returnType == null || property.PropertyType == returnType) &&
                                          (types == null || AreSame(property.IndexTypes, types))));

    public MethodInfo[] GetMethods() => GetMethods(Usual);
    public MethodInfo[] GetMethods(BindingFlags bindingAttr) => Select<MethodInfo>(null, bindingAttr);
    public MethodInfo GetMethod(string name) => GetMethod(name, Usual);
    public MethodInfo GetMethod(string name, Type[] types) => GetMethod(name, Usual, null, types, null);
    public MethodInfo GetMethod(string name, BindingFlags bindingAttr, Binder binder, Type[] types,
                                ParameterModifier[] modifiers) =>
        Calls.Choose(Named<MethodInfo>(name, bindingAttr), Argument.NotNull(types, "types"));

    public MethodInfo GetMethod(string name, BindingFlags bindingAttr, Binder binder, CallingConventions callConvention,
                                Type[] types, ParameterModifier[] modifiers) =>
        GetMethod(name, bindingAttr, binder, types, modifiers);

    public MethodInfo GetMethod(string name, BindingFlags bindingAttr) {
      MethodInfo[] found = Named<MethodInfo>(name, bindingAttr);
      if (found.Length > 1 && !Array.TrueForAll(found, found[0].HasParametersOf)) throw new AmbiguousMatchException();
      return Nearest(found);
    }

    public ConstructorInfo TypeInitializer =>
        Nearest(GetConstructors(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic));
    public ConstructorInfo[] GetConstructors() => GetConstructors(BindingFlags.Public | BindingFlags.Instance);
    public ConstructorInfo[] GetConstructors(BindingFlags bindingAttr) => Select<ConstructorInfo>(null, bindingAttr);
    public ConstructorInfo GetConstructor(Type[] types) =>
        Calls.Choose(GetConstructors(), Argument.NotNull(types, "types"));
    public ConstructorInfo GetConstructor(BindingFlags bindingAttr, Binder binder, Type[] types,
                                          ParameterModifier[] modifiers) =>
        Calls.Choose(GetConstructors(bindingAttr), Argument.NotNull(types, "types"));

    public static Binder DefaultBinder => null;

    public object InvokeMember(string name, BindingFlags invokeAttr, Binder binder, object target, object[] args,
                               CultureInfo culture) => InvokeMember(name, invokeAttr, binder, target, args);

    public object InvokeMember(string name, BindingFlags invokeAttr, Binder binder, object target, object[] args) {
      Predicate<BindingFlags> wants = use => (invokeAttr & use) != 0;
      BindingFlags flags = wants(BindingFlags.Public | BindingFlags.NonPublic) ? invokeAttr : invokeAttr | Usual;
      if (wants(BindingFlags.CreateInstance)) return Activator.CreateInstance(this, flags, binder, args, null);
      FieldInfo field = wants(BindingFlags.GetField | BindingFlags.SetField) ? GetField(name, flags) : null;
      if (field != null) {
        if (wants(BindingFlags.GetField)) return field.GetValue(target);
        field.SetValue(target, args?.Length == 1 ? args[0] : throw new TargetParameterCountException());
        return null;
      }
      string prefix = wants(BindingFlags.InvokeMethod) ? "" : wants(BindingFlags.SetProperty) ? "set_" : "get_";
      MethodInfo method = GetMethod(prefix + name, flags, binder, Calls.TypesOf(args), null);
      if (method == null) throw new MissingMethodException("Method '" + this + "." + name + "' not found.");
      return method.Invoke(target, args);
    }

    internal OwnMembers Members => _members ?? (_members = new OwnMembers(this));
    internal MethodBase MethodDefinedAs(long definition) =>
        Array.Find(Members.Methods, method => method._declared.Member == definition);

    T[] Named<T>(string name, BindingFlags flags) where T : MemberInfo =>
        Select<T>(Argument.NotNull(name, "name"), flags);

    /// Its own members first, in the order of their declaration, and then those of each base class.
    T[] Select<T>(string name, BindingFlags flags) where T : MemberInfo {
      var comparison =
          (flags & BindingFlags.IgnoreCase) != 0 ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
      var found = new List<T>();
      for (Type type = this; type != null; type = (flags & BindingFlags.DeclaredOnly) != 0 ? null : type.Parent) {
        int nearer = found.Count;
        foreach (MemberInfo member in type.Members.OfKind(typeof(T))) {
          if (!(member is T wanted) || (name != null && !string.Equals(member.Name, name, comparison))) continue;
          bool isListed = Matches(member, flags, type != this);
          for (int i = 0; isListed && i < nearer; i++) isListed = !found[i].Hides(member);
          if (isListed) found.Add(wanted);
        }
      }
      return found.ToArray();
    }

    static bool Matches(MemberInfo member, BindingFlags flags, bool isInherited) {
      Declaration declared = member.Declared;
      if ((flags & (declared.Access == Declaration.Reach.Public ? BindingFlags.Public : BindingFlags.NonPublic)) == 0)
        return false;
      if (member is Type) return !isInherited;
      bool isStatic = declared.Is(Declaration.Trait.Static);
      if ((flags & (isStatic ? BindingFlags.Static : BindingFlags.Instance)) == 0) return false;
      return !isInherited || (declared.Access != Declaration.Reach.Private && !(member is ConstructorInfo) &&
                              (!isStatic || (flags & BindingFlags.FlattenHierarchy) != 0));
    }

    static T Nearest<T>(T[] found) where T : MemberInfo {
      if (found.Length > 1 && found[0].DeclaringType == found[1].DeclaringType) throw new AmbiguousMatchException();
      return found.Length == 0 ? null : found[0];
    }
  }
}
