using System;
using System.Collections.Generic;

partial class ReflectionExtensions {
  public static T InvokeConstructor<T>(Type type, IEnumerable<Type> paramTypes = null, IEnumerable<object> paramValues = null) =>
      InvokeConstructor<T>(type, false, paramTypes, paramValues);
  public static T InvokeConstructor<T>(Type type, bool throwExceptionIfNull, IEnumerable<Type> paramTypes = null,
      IEnumerable<object> paramValues = null) =>
      To<T>(InvokeConstructor(type, throwExceptionIfNull, paramTypes, paramValues), false);

  partial class ReflectionExtensionsObject {
    public T GetFieldValue<T>(string name, bool throwExceptionIfNull = false) =>
        To<T>(GetFieldValue(name), throwExceptionIfNull);
    public T GetPropertyValue<T>(string name, bool throwExceptionIfNull = false) =>
        To<T>(GetPropertyValue(name), throwExceptionIfNull);
    public T Invoke<T>(string methodName, IEnumerable<object> args = null) => To<T>(Invoke(methodName, args), false);
    public T InvokeEx<T>(string methodName, bool throwExceptionIfNull, IEnumerable<object> args = null) =>
        To<T>(Invoke(methodName, args), throwExceptionIfNull);
    public T InvokeType<T>(string methodName, IEnumerable<Type> types, IEnumerable<object> args = null) =>
        To<T>(InvokeType(methodName, types, args), false);
    public T InvokeTypeEx<T>(string methodName, IEnumerable<Type> types, bool throwExceptionIfNull,
        IEnumerable<object> args = null) => To<T>(InvokeType(methodName, types, args), throwExceptionIfNull);
  }

  // What isn't a T is an InvalidCastException. None stays none, or is a NullReferenceException if the caller wants that.
  static T To<T>(object value, bool throwExceptionIfNull) {
    if (value != null) return (T)value;
    return throwExceptionIfNull ? throw new NullReferenceException() : default(T);
  }
}
