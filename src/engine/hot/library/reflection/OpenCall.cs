namespace System.Reflection {
  /// The target of a delegate whose first argument is the `this` of its method, as for the accessors of a property.
  sealed class OpenCall {
    readonly long _method;

    OpenCall(MethodInfo method) { _method = method.Handle; }

    /// Null when the delegate type doesn't fit.
    public static Delegate Bind(Type delegateType, MethodInfo method) {
      MethodInfo invoke = delegateType.GetMethod("Invoke");
      Type[] passed = invoke.ParameterTypes, needed = method.ParameterTypes;
      if (passed.Length != needed.Length + 1 || !Flows(passed[0], method.DeclaringType)) return null;
      for (int i = 0; i < needed.Length; i++) {
        if (!Flows(passed[i + 1], needed[i])) return null;
      }
      if (!Flows(method.ReturnType, invoke.ReturnType)) return null;
      if (passed.Length > 3 || Array.Exists(passed, type => type.IsByRef))
        throw new NotSupportedException(
            "A delegate without a target takes up to three arguments, and none by reference.");

      var arguments = (Type[])passed.Clone();
      bool isFunction = invoke.ReturnType != typeof(void);
      if (isFunction) {
        Array.Resize(ref arguments, passed.Length + 1);
        arguments[passed.Length] = invoke.ReturnType;
      }
      for (int i = 0;; i++) {
        Declaration shape = Declaration.MemberAt(typeof(OpenCall), Declaration.Table.Methods, i);
        if (shape.Name == (isFunction ? "Get" : "Do") && shape.Parameters == passed.Length)
          return Calls.Bind(
              delegateType, Calls.MethodOf(typeof(OpenCall), shape.Member, arguments), new OpenCall(method));
      }
    }

    static bool Flows(Type from, Type to) => from == to || (!from.IsValueType && to.Accepts(from));

    object Call(object self, params object[] arguments) =>
        Calls.Call(_method, self ?? throw new NullReferenceException(), arguments);

    void Do<T>(T self) => Call(self);
    void Do<T, A>(T self, A a) => Call(self, new object[] { a });
    void Do<T, A, B>(T self, A a, B b) => Call(self, a, b);
    R Get<T, R>(T self) => (R)Call(self);
    R Get<T, A, R>(T self, A a) => (R)Call(self, new object[] { a });
    R Get<T, A, B, R>(T self, A a, B b) => (R)Call(self, a, b);
  }
}
