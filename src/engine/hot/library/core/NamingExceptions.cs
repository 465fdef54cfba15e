using System.Runtime.Serialization;

// The exceptions that name what they are about.
namespace System {
  public class ArgumentException : SystemException {
    public ArgumentException() : base("Value does not fall within the expected range.") {}
    public ArgumentException(string message) : base(message) {}
    public ArgumentException(string message, Exception innerException) : base(message, innerException) {}
    public ArgumentException(string message, string paramName) : this(message, paramName, null) {}
    public ArgumentException(string message, string paramName, Exception innerException)
        : base(message, innerException) {
      ParamName = paramName;
    }
    protected ArgumentException(SerializationInfo info, StreamingContext context) : base(info, context) {
      ParamName = info.GetString("ParamName");
    }

    public virtual string ParamName { get; }
    public override string Message =>
        string.IsNullOrEmpty(ParamName) ? base.Message : base.Message + "\nParameter name: " + ParamName;

    public override void GetObjectData(SerializationInfo info, StreamingContext context) {
      base.GetObjectData(info, context);
      info.AddValue("ParamName", ParamName);
    }
  }

  public class ArgumentNullException : ArgumentException {
    public ArgumentNullException() : this(null) {}
    public ArgumentNullException(string paramName) : this(paramName, "Value cannot be null.") {}
    public ArgumentNullException(string paramName, string message) : base(message, paramName) {}
    public ArgumentNullException(string message, Exception innerException) : base(message, innerException) {}
    protected ArgumentNullException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class ArgumentOutOfRangeException : ArgumentException {
    public ArgumentOutOfRangeException() : this(null) {}
    public ArgumentOutOfRangeException(string paramName)
        : this(paramName, "Specified argument was out of the range of valid values.") {}
    public ArgumentOutOfRangeException(string paramName, string message) : base(message, paramName) {}
    public ArgumentOutOfRangeException(string message, Exception innerException) : base(message, innerException) {}
    public ArgumentOutOfRangeException(string paramName, object actualValue, string message)
        : base(message, paramName) {
      ActualValue = actualValue;
    }
    protected ArgumentOutOfRangeException(SerializationInfo info, StreamingContext context) : base(info, context) {}

    public virtual object ActualValue { get; }
    public override string Message =>
        ActualValue == null ? base.Message : base.Message + "\nActual value was " + ActualValue + ".";
  }

  public class ObjectDisposedException : InvalidOperationException {
    readonly string _objectName;

    public ObjectDisposedException(string objectName) : this(objectName, "Cannot access a disposed object.") {}
    public ObjectDisposedException(string objectName, string message) : base(message) { _objectName = objectName; }
    public ObjectDisposedException(string message, Exception innerException) : base(message, innerException) {}
    protected ObjectDisposedException(SerializationInfo info, StreamingContext context) : base(info, context) {
      _objectName = info.GetString("ObjectName");
    }

    public string ObjectName => _objectName ?? "";
    public override string Message =>
        ObjectName == "" ? base.Message : base.Message + "\nObject name: '" + ObjectName + "'.";

    public override void GetObjectData(SerializationInfo info, StreamingContext context) {
      base.GetObjectData(info, context);
      info.AddValue("ObjectName", _objectName);
    }
  }

  public sealed class TypeInitializationException : SystemException {
    public TypeInitializationException(string fullTypeName, Exception innerException)
        : base("The type initializer for '" + fullTypeName + "' threw an exception.", innerException) {
      TypeName = fullTypeName;
    }

    public string TypeName { get; }
  }
}
