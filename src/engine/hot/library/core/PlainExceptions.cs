using System.Runtime.Serialization;

// The exceptions that have nothing but their class and their message.
namespace System {
  public class SystemException : Exception {
    public SystemException() : base("System error.") {}
    public SystemException(string message) : base(message) {}
    public SystemException(string message, Exception inner) : base(message, inner) {}
    protected SystemException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class ApplicationException : Exception {
    public ApplicationException() : base("Error in the application.") {}
    public ApplicationException(string message) : base(message) {}
    public ApplicationException(string message, Exception inner) : base(message, inner) {}
    protected ApplicationException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class ArithmeticException : SystemException {
    public ArithmeticException() : base("Overflow or underflow in the arithmetic operation.") {}
    public ArithmeticException(string message) : base(message) {}
    public ArithmeticException(string message, Exception inner) : base(message, inner) {}
    protected ArithmeticException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class DivideByZeroException : ArithmeticException {
    public DivideByZeroException() : base("Attempted to divide by zero.") {}
    public DivideByZeroException(string message) : base(message) {}
    public DivideByZeroException(string message, Exception inner) : base(message, inner) {}
    protected DivideByZeroException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class OverflowException : ArithmeticException {
    public OverflowException() : base("Arithmetic operation resulted in an overflow.") {}
    public OverflowException(string message) : base(message) {}
    public OverflowException(string message, Exception inner) : base(message, inner) {}
    protected OverflowException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class ArrayTypeMismatchException : SystemException {
    public ArrayTypeMismatchException()
        : base("Attempted to access an element as a type incompatible with the array.") {}
    public ArrayTypeMismatchException(string message) : base(message) {}
    public ArrayTypeMismatchException(string message, Exception inner) : base(message, inner) {}
    protected ArrayTypeMismatchException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class BadImageFormatException : SystemException {
    public BadImageFormatException() : base("Format of the executable or library is invalid.") {}
    public BadImageFormatException(string message) : base(message) {}
    public BadImageFormatException(string message, Exception inner) : base(message, inner) {}
    protected BadImageFormatException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class FormatException : SystemException {
    public FormatException() : base("One of the identified items was in an invalid format.") {}
    public FormatException(string message) : base(message) {}
    public FormatException(string message, Exception inner) : base(message, inner) {}
    protected FormatException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class IndexOutOfRangeException : SystemException {
    public IndexOutOfRangeException() : base("Index was outside the bounds of the array.") {}
    public IndexOutOfRangeException(string message) : base(message) {}
    public IndexOutOfRangeException(string message, Exception inner) : base(message, inner) {}
    protected IndexOutOfRangeException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class InvalidCastException : SystemException {
    public InvalidCastException() : base("Specified cast is not valid.") {}
    public InvalidCastException(string message) : base(message) {}
    public InvalidCastException(string message, Exception inner) : base(message, inner) {}
    protected InvalidCastException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class InvalidOperationException : SystemException {
    public InvalidOperationException() : base("Operation is not valid due to the current state of the object.") {}
    public InvalidOperationException(string message) : base(message) {}
    public InvalidOperationException(string message, Exception inner) : base(message, inner) {}
    protected InvalidOperationException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class InvalidProgramException : SystemException {
    public InvalidProgramException() : base("The program is not valid.") {}
    public InvalidProgramException(string message) : base(message) {}
    public InvalidProgramException(string message, Exception inner) : base(message, inner) {}
    protected InvalidProgramException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class MemberAccessException : SystemException {
    public MemberAccessException() : base("Cannot access member.") {}
    public MemberAccessException(string message) : base(message) {}
    public MemberAccessException(string message, Exception inner) : base(message, inner) {}
    protected MemberAccessException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class MissingMemberException : MemberAccessException {
    public MissingMemberException() : base("Attempted to access a missing member.") {}
    public MissingMemberException(string message) : base(message) {}
    public MissingMemberException(string message, Exception inner) : base(message, inner) {}
    public MissingMemberException(string className, string memberName)
        : base("Member '" + className + "." + memberName + "' not found.") {}
    protected MissingMemberException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class MissingFieldException : MissingMemberException {
    public MissingFieldException() : base("Attempted to access a non-existing field.") {}
    public MissingFieldException(string message) : base(message) {}
    public MissingFieldException(string message, Exception inner) : base(message, inner) {}
    public MissingFieldException(string className, string fieldName)
        : base("Field '" + className + "." + fieldName + "' not found.") {}
    protected MissingFieldException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class MissingMethodException : MissingMemberException {
    public MissingMethodException() : base("Attempted to access a missing method.") {}
    public MissingMethodException(string message) : base(message) {}
    public MissingMethodException(string message, Exception inner) : base(message, inner) {}
    public MissingMethodException(string className, string methodName)
        : base("Method '" + className + "." + methodName + "' not found.") {}
    protected MissingMethodException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class NotImplementedException : SystemException {
    public NotImplementedException() : base("The method or operation is not implemented.") {}
    public NotImplementedException(string message) : base(message) {}
    public NotImplementedException(string message, Exception inner) : base(message, inner) {}
    protected NotImplementedException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class NotSupportedException : SystemException {
    public NotSupportedException() : base("Specified method is not supported.") {}
    public NotSupportedException(string message) : base(message) {}
    public NotSupportedException(string message, Exception inner) : base(message, inner) {}
    protected NotSupportedException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class NullReferenceException : SystemException {
    public NullReferenceException() : base("Object reference not set to an instance of an object.") {}
    public NullReferenceException(string message) : base(message) {}
    public NullReferenceException(string message, Exception inner) : base(message, inner) {}
    protected NullReferenceException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class OutOfMemoryException : SystemException {
    public OutOfMemoryException() : base("Insufficient memory to continue the execution of the program.") {}
    public OutOfMemoryException(string message) : base(message) {}
    public OutOfMemoryException(string message, Exception inner) : base(message, inner) {}
    protected OutOfMemoryException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class RankException : SystemException {
    public RankException() : base("Attempted to operate on an array with the incorrect number of dimensions.") {}
    public RankException(string message) : base(message) {}
    public RankException(string message, Exception inner) : base(message, inner) {}
    protected RankException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class StackOverflowException : SystemException {
    public StackOverflowException() : base("Operation caused a stack overflow.") {}
    public StackOverflowException(string message) : base(message) {}
    public StackOverflowException(string message, Exception inner) : base(message, inner) {}
    protected StackOverflowException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class TimeoutException : SystemException {
    public TimeoutException() : base("The operation has timed out.") {}
    public TimeoutException(string message) : base(message) {}
    public TimeoutException(string message, Exception inner) : base(message, inner) {}
    protected TimeoutException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class TypeLoadException : SystemException {
    public TypeLoadException() : base("Failure has occurred while loading a type.") {}
    public TypeLoadException(string message) : base(message) {}
    public TypeLoadException(string message, Exception inner) : base(message, inner) {}
    protected TypeLoadException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class UnauthorizedAccessException : SystemException {
    public UnauthorizedAccessException() : base("Attempted to perform an unauthorized operation.") {}
    public UnauthorizedAccessException(string message) : base(message) {}
    public UnauthorizedAccessException(string message, Exception inner) : base(message, inner) {}
    protected UnauthorizedAccessException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public sealed class InsufficientExecutionStackException : SystemException {
    public InsufficientExecutionStackException()
        : base("Insufficient stack to continue executing the program safely.") {}
    public InsufficientExecutionStackException(string message) : base(message) {}
    public InsufficientExecutionStackException(string message, Exception inner) : base(message, inner) {}
  }

  public class FieldAccessException : MemberAccessException {
    public FieldAccessException() : base("Attempted to access a field that is not accessible by the caller.") {}
    public FieldAccessException(string message) : base(message) {}
    public FieldAccessException(string message, Exception inner) : base(message, inner) {}
    protected FieldAccessException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class MethodAccessException : MemberAccessException {
    public MethodAccessException() : base("Attempted to access a method that is not accessible by the caller.") {}
    public MethodAccessException(string message) : base(message) {}
    public MethodAccessException(string message, Exception inner) : base(message, inner) {}
    protected MethodAccessException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class NotFiniteNumberException : ArithmeticException {
    public NotFiniteNumberException() : base("Number encountered was not a finite quantity.") {}
    public NotFiniteNumberException(string message) : base(message) {}
    public NotFiniteNumberException(string message, Exception inner) : base(message, inner) {}
    protected NotFiniteNumberException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class PlatformNotSupportedException : NotSupportedException {
    public PlatformNotSupportedException() : base("Operation is not supported on this platform.") {}
    public PlatformNotSupportedException(string message) : base(message) {}
    public PlatformNotSupportedException(string message, Exception inner) : base(message, inner) {}
    protected PlatformNotSupportedException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public sealed class InsufficientMemoryException : OutOfMemoryException {
    public InsufficientMemoryException() : base("Insufficient memory to continue the execution of the program.") {}
    public InsufficientMemoryException(string message) : base(message) {}
    public InsufficientMemoryException(string message, Exception inner) : base(message, inner) {}
  }
}
