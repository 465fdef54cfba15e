using System.Runtime.Serialization;

namespace System.Reflection {
  public sealed class TargetInvocationException : ApplicationException {
    public TargetInvocationException(Exception inner)
        : base("Exception has been thrown by the target of an invocation.", inner) {}
    public TargetInvocationException(string message, Exception inner) : base(message, inner) {}
  }

  public class TargetException : ApplicationException {
    public TargetException() : base("The target is not valid.") {}
    public TargetException(string message) : base(message) {}
    public TargetException(string message, Exception inner) : base(message, inner) {}
    protected TargetException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public sealed class TargetParameterCountException : ApplicationException {
    public TargetParameterCountException() : base("Parameter count mismatch.") {}
    public TargetParameterCountException(string message) : base(message) {}
    public TargetParameterCountException(string message, Exception inner) : base(message, inner) {}
  }

  public sealed class AmbiguousMatchException : SystemException {
    public AmbiguousMatchException() : base("Ambiguous match found.") {}
    public AmbiguousMatchException(string message) : base(message) {}
    public AmbiguousMatchException(string message, Exception inner) : base(message, inner) {}
  }

  /// For programs to catch: `Assembly.GetTypes` leaves out what can't be loaded, and throws none.
  public sealed class ReflectionTypeLoadException : SystemException {
    public ReflectionTypeLoadException(Type[] classes, Exception[] exceptions) {
      Types = classes;
      LoaderExceptions = exceptions;
    }

    public Type[] Types { get; }
    public Exception[] LoaderExceptions { get; }
  }

  public class CustomAttributeFormatException : FormatException {
    public CustomAttributeFormatException() : base("Binary format of the specified custom attribute was invalid.") {}
    public CustomAttributeFormatException(string message) : base(message) {}
    public CustomAttributeFormatException(string message, Exception inner) : base(message, inner) {}
    protected CustomAttributeFormatException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }
}
