using System;
using System.Reflection;

namespace App.Main {

/// <summary>Members that are known only by name.</summary>
public static class ReflectionExtension {
  /// <summary>The game's own assembly.</summary>
  public static Assembly GetMainScriptAssembly() => Assembly.GetExecutingAssembly();
  /// <summary>The one with a game's editor tools, which never ships. So there is none.</summary>
  public static Assembly GetEditorScriptAssembly() => null;

  // Public members of an object. Where there is none of that name, they return null.
  public static object InvokeByReflect(this object obj, string methodName, params object[] args) =>
      obj.GetType().GetMethod(methodName, BindingFlags.Public | BindingFlags.Instance)?.Invoke(obj, args);
  public static object GetFieldByReflect(this object obj, string fieldName) =>
      obj.GetType().GetField(fieldName)?.GetValue(obj);
  public static object GetPropertyByReflect(this object obj, string propertyName, object[] index = null) =>
      obj.GetType().GetProperty(propertyName)?.GetValue(obj, index);

  /// <summary>Whether a class or one of its members has such an attribute.</summary>
  public static bool HasAttribute(this MemberInfo member, Type attributeType, bool inherit) =>
      member.IsDefined(attributeType, inherit);
}

}
