namespace System {
  /// Marks a class that is public only because public ones derive from it. Guests were compiled without it, and
  /// `Type.BaseType` passes it over.
  [AttributeUsage(AttributeTargets.Class)]
  sealed class SharedBaseAttribute : Attribute {}
}
