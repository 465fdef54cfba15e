using System.Globalization;
using System.Reflection;

namespace System {
  public static class Activator {
    const BindingFlags Public = BindingFlags.Public | BindingFlags.Instance;

    /// What `new T()` calls.
    public static T CreateInstance<T>() {
      if (default(T) != null) return default(T);
      long constructor = Plain<T>.Constructor;
      if (constructor == 0) {
        ConstructorInfo found = typeof(T).IsAbstract ? null : typeof(T).GetConstructor(Type.NoTypes);
        if (found == null) return (T)CreateInstance(typeof(T));
        constructor = Plain<T>.Constructor = found.Handle;
      }
      try {
        return (T)Calls.Construct(constructor, Calls.NoArguments);
      } catch (Exception error) {
        throw new TargetInvocationException(error);
      }
    }

    public static object CreateInstance(Type type) => CreateInstance(type, false);
    public static object CreateInstance(Type type, bool nonPublic) =>
        CreateInstance(type, nonPublic ? Public | BindingFlags.NonPublic : Public, null, null, null);
    public static object CreateInstance(Type type, params object[] args) =>
        CreateInstance(type, Public, null, args, null);

    public static object CreateInstance(Type type, BindingFlags bindingAttr, Binder binder, object[] args,
                                        CultureInfo culture) {
      if (Argument.NotNull(type, "type").ContainsGenericParameters)
        throw new ArgumentException("Cannot create an instance of " + type + " because it has open type parameters.");
      if (type.IsInterface) throw new MissingMethodException("Cannot create an instance of an interface.");
      if (type.IsAbstract) throw new MissingMethodException("Cannot create an abstract class.");
      bool isPlain = args == null || args.Length == 0;
      if (isPlain && type.IsValueType) return type.Form == Form.Nullable ? null : Calls.ZeroOf(type);
      if (type.IsArray && !isPlain)
        return Array.CreateInstance(type.Element, Array.ConvertAll(args, length => (int)length));
      if ((bindingAttr & (BindingFlags.Public | BindingFlags.NonPublic)) == 0) bindingAttr |= Public;
      ConstructorInfo constructor =
          type.GetConstructor(bindingAttr & ~BindingFlags.Static, binder, Calls.TypesOf(args), null);
      if (constructor != null) return constructor.Invoke(args);
      foreach (ConstructorInfo variadic in type.GetConstructors(bindingAttr & ~BindingFlags.Static)) {
        if (Calls.Gathered(variadic, args ?? Calls.NoArguments) is object[] gathered) return variadic.Invoke(gathered);
      }
      throw new MissingMethodException(isPlain ? "No parameterless constructor defined for this object."
                                               : "Constructor on type '" + type + "' not found.");
    }

    static class Plain<T> {
      public static long Constructor;
    }
  }
}
