using System;
using System.Reflection;

namespace Brannock {
  partial class ILReflectCache {
    /// <summary>The property of that name in the nearest class that has one, or null.</summary>
    public static PropertyInfo GetProperty(ITypeShell type, string propName, bool isStatic = false) {
      BindingFlags flags = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly |
                           (isStatic ? BindingFlags.Static : BindingFlags.Instance);
      PropertyInfo found = null;
      for (Type each = type?.CLRType; each != null && found == null; each = each.BaseType)
        found = each.GetProperty(propName, flags);
      return found;
    }
  }
}
