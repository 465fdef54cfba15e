namespace System {
  public abstract partial class Array {
    Array() {}

    public extern int Length { get; }
  }

  /// What a `T[]` does for the generic interfaces that it has: the interpreter calls the method of the same name.
  static class ArrayInterfaces<T> {}
}
