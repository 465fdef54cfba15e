using System.Globalization;

namespace System.Reflection {
  /// A property or an event: two methods under one name. It is as public as the more public of them.
  struct Accessors {
    public readonly Declaration Declared;
    public readonly MethodInfo First, Second;

    public Accessors(Type owner, Declaration declared) {
      First = owner.MethodDefinedAs(declared.First) as MethodInfo;
      Second = owner.MethodDefinedAs(declared.Second) as MethodInfo;
      Declaration first = First?._declared ?? default(Declaration), second = Second?._declared ?? default(Declaration);
      declared.Access = first.Access > second.Access ? first.Access : second.Access;
      declared.Traits = first.Traits | second.Traits;
      Declared = declared;
    }

    public MethodInfo Either => First ?? Second;
    public static MethodInfo Shown(MethodInfo method, bool nonPublic) =>
        nonPublic || method?.IsPublic == true ? method : null;
  }

  public sealed class PropertyInfo : MemberInfo {
    readonly Accessors _accessors;

    internal PropertyInfo(Type owner, Declaration declared) {
      DeclaringType = owner;
      _accessors = new Accessors(owner, declared);
    }

    public override string Name => _accessors.Declared.Name;
    public override MemberTypes MemberType => MemberTypes.Property;
    public override Type DeclaringType { get; }
    public bool IsSpecialName => false;
    public PropertyAttributes Attributes => PropertyAttributes.None;
    public Type PropertyType => DeclaringType.Resolve(_accessors.Declared.Type);
    public MethodInfo GetMethod => _accessors.First;
    public MethodInfo SetMethod => _accessors.Second;
    public bool CanRead => GetMethod != null;
    public bool CanWrite => SetMethod != null;

    public MethodInfo GetGetMethod() => GetGetMethod(false);
    public MethodInfo GetGetMethod(bool nonPublic) => Accessors.Shown(GetMethod, nonPublic);
    public MethodInfo GetSetMethod() => GetSetMethod(false);
    public MethodInfo GetSetMethod(bool nonPublic) => Accessors.Shown(SetMethod, nonPublic);
    public MethodInfo[] GetAccessors() => GetAccessors(false);
    public MethodInfo[] GetAccessors(bool nonPublic) =>
        Array.FindAll(new[] { GetGetMethod(nonPublic), GetSetMethod(nonPublic) }, method => method != null);

    public ParameterInfo[] GetIndexParameters() {
      ParameterInfo[] parameters = _accessors.Either?.GetParameters() ?? new ParameterInfo[0];
      if (!CanRead && parameters.Length > 0) Array.Resize(ref parameters, parameters.Length - 1);
      return parameters;
    }

    public object GetValue(object obj) => GetValue(obj, null);
    public object GetValue(object obj, object[] index) =>
        (GetMethod ?? throw new ArgumentException("Property Get method was not found.")).Invoke(obj, index);
    public object GetValue(object obj, BindingFlags invokeAttr, Binder binder, object[] index, CultureInfo culture) =>
        GetValue(obj, index);

    public void SetValue(object obj, object value) => SetValue(obj, value, null);
    public void SetValue(object obj, object value, BindingFlags invokeAttr, Binder binder, object[] index,
                         CultureInfo culture) => SetValue(obj, value, index);

    public void SetValue(object obj, object value, object[] index) {
      if (!CanWrite) throw new ArgumentException("Property set method not found.");
      var arguments = new object[(index?.Length ?? 0) + 1];
      index?.CopyTo(arguments, 0);
      arguments[arguments.Length - 1] = value;
      SetMethod.Invoke(obj, arguments);
    }

    public override string ToString() =>
        (PropertyType.IsByRef ? PropertyType.Element.NameInSignature + "&" : PropertyType.NameInSignature) + " " + Name;
    public static bool operator ==(PropertyInfo left, PropertyInfo right) => (object)left == (object)right;
    public static bool operator !=(PropertyInfo left, PropertyInfo right) => (object)left != (object)right;

    bool HasKnownTypes => GetMethod?.HasKnownTypes ?? SetMethod?.HasKnownTypes ?? false;
    internal Type[] IndexTypes => Array.ConvertAll(GetIndexParameters(), parameter => parameter.ParameterType);
    internal override Declaration Declared => _accessors.Declared;
    internal override MemberInfo Predecessor =>
        _accessors.Either?.Predecessor?.DeclaringType.GetProperty(Name, Type.Own, null, null, IndexTypes, null);
    internal override bool Hides(MemberInfo inherited) =>
        inherited is PropertyInfo other && other.Name == Name &&
        (!HasKnownTypes || !other.HasKnownTypes ||
            (other.PropertyType == PropertyType && Type.AreSame(other.IndexTypes, IndexTypes)));
  }

  public sealed class EventInfo : MemberInfo {
    readonly Accessors _accessors;

    internal EventInfo(Type owner, Declaration declared) {
      DeclaringType = owner;
      _accessors = new Accessors(owner, declared);
    }

    public override string Name => _accessors.Declared.Name;
    public override MemberTypes MemberType => MemberTypes.Event;
    public override Type DeclaringType { get; }
    public bool IsSpecialName => false;
    public EventAttributes Attributes => EventAttributes.None;
    public Type EventHandlerType => DeclaringType.Resolve(_accessors.Declared.Type);
    public MethodInfo AddMethod => _accessors.First;
    public MethodInfo RemoveMethod => _accessors.Second;

    public MethodInfo GetAddMethod() => GetAddMethod(false);
    public MethodInfo GetAddMethod(bool nonPublic) => Accessors.Shown(AddMethod, nonPublic);
    public MethodInfo GetRemoveMethod() => GetRemoveMethod(false);
    public MethodInfo GetRemoveMethod(bool nonPublic) => Accessors.Shown(RemoveMethod, nonPublic);
    public void AddEventHandler(object target, Delegate handler) => Call(GetAddMethod(), target, handler);
    public void RemoveEventHandler(object target, Delegate handler) => Call(GetRemoveMethod(), target, handler);

    public override string ToString() => EventHandlerType.NameInSignature + " " + Name;
    public static bool operator ==(EventInfo left, EventInfo right) => (object)left == (object)right;
    public static bool operator !=(EventInfo left, EventInfo right) => (object)left != (object)right;

    internal override Declaration Declared => _accessors.Declared;
    internal override bool Hides(MemberInfo inherited) => inherited is EventInfo && inherited.Name == Name;

    static void Call(MethodInfo accessor, object target, Delegate handler) =>
        (accessor ?? throw new InvalidOperationException("The event has no public accessor."))
            .Invoke(target, new object[] { handler });
  }
}
