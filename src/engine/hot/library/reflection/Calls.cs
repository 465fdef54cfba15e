namespace System.Reflection {
  /// The interpreter's side of calls by reflection, and the way of values there. A `long` is one of its pointers.
  static class Calls {
    public static readonly object[] NoArguments = new object[0];

    public static extern long MethodOf(Type owner, long definition, Type[] typeArguments);
    public static extern long PartsOf(long method, out Type owner, out Type[] typeArguments);
    /// A `ref` argument is an array of one element.
    public static extern object Call(long method, object target, object[] arguments);
    /// Runs exactly this method, whatever overrides it. `this` is the first argument.
    public static extern void Run(long method, object[] arguments);
    public static extern long ImplementationOf(Type type, long method);
    public static extern object Construct(long constructor, object[] arguments);
    public static extern object ZeroOf(Type type);
    public static extern object LoadField(Type owner, long definition, object target);
    public static extern void StoreField(Type owner, long definition, object target, object value);
    public static extern Delegate Bind(Type delegateType, long method, object target);

    /// Whether a value of one type may be given for the other: as it is, or as a wider number.
    public static bool Converts(Type from, Type to) {
      if (to.IsByRef && !from.IsByRef) return to.Element.Accepts(from);
      if (to.Accepts(from)) return true;
      TypeCode source = Type.GetTypeCode(from), target = Type.GetTypeCode(to);
      if (to.IsEnum || source < TypeCode.Char || source > TypeCode.Double || target > TypeCode.Double) return false;
      if (source == target) return true;
      if (target <= source) return target == TypeCode.Char && source == TypeCode.Byte;
      if (target >= TypeCode.Single) return true;
      return IsSigned(source) ? IsSigned(target) : target > (source == TypeCode.Char ? TypeCode.Int16 : source);
    }

    public static bool IsSigned(TypeCode integer) =>
        integer == TypeCode.SByte || integer == TypeCode.Int16 || integer == TypeCode.Int32 ||
            integer == TypeCode.Int64;

    /// Null stays, and stands for zero.
    public static object Coerce(object value, Type type) {
      if (value == null || type.IsInstanceOfType(value)) return value;
      Type given = value.GetType();
      if (!Converts(given, type.IsEnum ? type.Element : type))
        throw new ArgumentException("Object of type '" + given + "' cannot be converted to type '" + type + "'.");
      if (value is float single) return (double)single;
      long bits = Enum.BitsOf(value);
      bool isHuge = bits < 0 && !IsSigned(Type.GetTypeCode(given));
      if (type == typeof(float)) return isHuge ? (float)(ulong)bits : bits;
      if (type == typeof(double)) return isHuge ? (double)(ulong)bits : bits;
      return Enum.BoxOf(type, bits);
    }

    /// The best of the methods that take arguments of these types, or null. A null type is that of a null.
    public static T Choose<T>(T[] candidates, Type[] types) where T : MethodBase {
      T[] fitting = Array.FindAll(candidates, candidate => Takes(candidate, types));
      foreach (T one in fitting) {
        if (Array.TrueForAll(fitting, other => Takes(other, one.ParameterTypes))) return one;
      }
      return fitting.Length == 0 ? default(T) : throw new AmbiguousMatchException();
    }

    /// The arguments with the last of them in the array that the method takes as `params`; null when it doesn't.
    public static object[] Gathered(MethodBase method, object[] arguments) {
      Type[] types = method.ParameterTypes;
      int last = types.Length - 1;
      if (last < 0 || last > arguments.Length || !types[last].IsArray) return null;
      if (!method.GetParameters()[last].IsDefined(typeof(ParamArrayAttribute), false)) return null;
      var gathered = new object[types.Length];
      Array rest = Array.CreateInstance(types[last].Element, arguments.Length - last);
      for (int i = 0; i < arguments.Length; i++) {
        Type type = i < last ? types[i] : types[last].Element;
        if (arguments[i] != null && !Converts(arguments[i].GetType(), type)) return null;
        if (i < last) gathered[i] = arguments[i];
        else rest.SetValue(Coerce(arguments[i], type), i - last);
      }
      gathered[last] = rest;
      return gathered;
    }

    static bool Takes(MethodBase method, Type[] types) {
      if (method._declared.Parameters != types.Length || !method.HasKnownTypes) return false;
      for (int i = 0; i < types.Length; i++) {
        if (types[i] != null && !Converts(types[i], method.ParameterTypes[i])) return false;
      }
      return true;
    }

    public static Type[] TypesOf(object[] values) => Array.ConvertAll(values ?? NoArguments, value => value?.GetType());
  }
}
