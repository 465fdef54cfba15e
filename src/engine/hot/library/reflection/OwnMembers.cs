using System.Collections.Generic;
using System.Runtime.Serialization;

namespace System.Reflection {
  /// What one type declares, as far as a guest may see it: of the library and the host only what is public. This is the
  /// one place where members are made, so what isn't here can't be reached.
  sealed class OwnMembers {
    readonly Type _type;
    MethodBase[] _methods;
    MemberInfo[] _fields, _properties, _events, _nested;

    public OwnMembers(Type type) { _type = type; }

    public MethodBase[] Methods => _methods ?? (_methods = Read(
        Declaration.Table.Methods, declared => declared.Name == ".ctor" || declared.Name == ".cctor"
            ? (MethodBase)new ConstructorInfo(_type, declared) : new MethodInfo(_type, declared)));

    public MemberInfo[] OfKind(Type kind) {
      if (kind == typeof(MethodInfo) || kind == typeof(ConstructorInfo)) return Methods;
      if (kind == typeof(FieldInfo))
        return _fields ?? (_fields = Read(Declaration.Table.Fields, declared => new FieldInfo(_type, declared)));
      if (kind == typeof(PropertyInfo))
        return _properties ??
            (_properties = Read(Declaration.Table.Properties, declared => new PropertyInfo(_type, declared)));
      if (kind == typeof(EventInfo))
        return _events ?? (_events = Read(Declaration.Table.Events, declared => new EventInfo(_type, declared)));
      if (kind == typeof(Type)) return _nested ?? (_nested = Nested());
      var all = new List<MemberInfo>(Methods);
      foreach (Type other in new[] { typeof(PropertyInfo), typeof(EventInfo), typeof(FieldInfo), typeof(Type) })
        all.AddRange(OfKind(other));
      return all.ToArray();
    }

    Type[] Nested() {
      Type definition = _type.IsGenericType ? _type.GetGenericTypeDefinition() : _type;
      return _type.Origin == Origin.Guest
          ? Array.FindAll(Assembly.GuestTypes(), type => type.DeclaringType == definition)
                                          : Type.NoTypes;
    }

    /// Whether it is the constructor by which others than `BinaryFormatter` make a stored exception anew, too.
    static bool ReadsException(MemberInfo member) =>
        member is ConstructorInfo constructor && typeof(Exception).IsAssignableFrom(constructor.DeclaringType) &&
        constructor._declared.Parameters == 2 && constructor.ParameterTypes[0] == typeof(SerializationInfo);

    T[] Read<T>(Declaration.Table table, Func<Declaration, T> make) where T : MemberInfo {
      var members = new List<T>();
      for (int i = 0; _type.IsReachable; i++) {
        Declaration declared = Declaration.MemberAt(_type, table, i);
        if (declared.Name == null) break;
        T member = make(declared);
        bool isPublic = member.Declared.Access == Declaration.Reach.Public;
        if (_type.Origin == Origin.Guest || isPublic || ReadsException(member)) members.Add(member);
      }
      return members.ToArray();
    }
  }
}
