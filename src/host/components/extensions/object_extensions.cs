using System;
using Random = Engine.Random;

namespace App.Main {

/// <summary>Plain tests of references. A destroyed object of the engine isn't null for them: test such an object by
/// itself, as in <c>if (lamp)</c>.</summary>
public static class ClassExtention {
  public static bool IsNull<T>(this T selfObj) where T : class => (object)selfObj == null;
  public static bool IsNotNull<T>(this T selfObj) where T : class => (object)selfObj != null;
  public static void DoIfNotNull<T>(this T selfObj, Action<T> action) where T : class {
    if (selfObj.IsNotNull()) action(selfObj);
  }
}

public static class GenericUtil {
  /// <summary>The class's name with its namespace.</summary>
  public static string GetTypeName<T>() => typeof(T).FullName;
}

public static class TypeEx {
  /// <summary>What <c>default</c> is for this type: all zeros for a struct, otherwise null.</summary>
  public static object DefaultForType(this Type targetType) =>
      targetType.IsValueType ? Activator.CreateInstance(targetType) : null;
}

public static class BasicValueExtension {
  /// <summary>Whether both are the very same object.</summary>
  public static bool Is(this object selfObj, object value) => ReferenceEquals(selfObj, value);
  /// <summary>Calls <c>action</c> if the condition is true, and returns the condition.</summary>
  public static bool Do(this bool selfCondition, Action action) {
    if (selfCondition) action();
    return selfCondition;
  }
  /// <summary>Calls <c>action</c> with the condition, and returns that.</summary>
  public static bool Do(this bool selfCondition, Action<bool> action) {
    action(selfCondition);
    return selfCondition;
  }
}

public static class ProbilityHelper {
  /// <summary>True in so many of a hundred calls.</summary>
  public static bool PercentProbability(int percent) => Random.Range(0, 1000) < percent * 10L;
}

}
