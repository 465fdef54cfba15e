using System.Runtime.Serialization;

namespace System.IO {
  public class IOException : SystemException {
    public IOException() : base("I/O error occurred.") {}
    public IOException(string message) : base(message) {}
    public IOException(string message, Exception innerException) : base(message, innerException) {}
    protected IOException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class EndOfStreamException : IOException {
    public EndOfStreamException() : base("Attempted to read past the end of the stream.") {}
    public EndOfStreamException(string message) : base(message) {}
    public EndOfStreamException(string message, Exception innerException) : base(message, innerException) {}
    protected EndOfStreamException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class DirectoryNotFoundException : IOException {
    public DirectoryNotFoundException() : base("Attempted to access a path that is not on the disk.") {}
    public DirectoryNotFoundException(string message) : base(message) {}
    public DirectoryNotFoundException(string message, Exception innerException) : base(message, innerException) {}
    protected DirectoryNotFoundException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class PathTooLongException : IOException {
    public PathTooLongException() : base("The specified path, file name, or both are too long.") {}
    public PathTooLongException(string message) : base(message) {}
    public PathTooLongException(string message, Exception innerException) : base(message, innerException) {}
    protected PathTooLongException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public sealed class InvalidDataException : SystemException {
    public InvalidDataException() : base("Found invalid data while decoding.") {}
    public InvalidDataException(string message) : base(message) {}
    public InvalidDataException(string message, Exception innerException) : base(message, innerException) {}
  }

  public class FileNotFoundException : IOException {
    public FileNotFoundException() : base("Unable to find the specified file.") {}
    public FileNotFoundException(string message) : base(message) {}
    public FileNotFoundException(string message, Exception innerException) : base(message, innerException) {}
    public FileNotFoundException(string message, string fileName) : this(message, fileName, null) {}
    public FileNotFoundException(string message, string fileName, Exception innerException)
        : base(message, innerException) {
      FileName = fileName;
    }
    protected FileNotFoundException(SerializationInfo info, StreamingContext context) : base(info, context) {
      FileName = info.GetString("FileName");
    }

    public string FileName { get; }

    public override void GetObjectData(SerializationInfo info, StreamingContext context) {
      base.GetObjectData(info, context);
      info.AddValue("FileName", FileName);
    }
  }

  public class FileLoadException : IOException {
    public FileLoadException() : base("Could not load the specified file.") {}
    public FileLoadException(string message) : base(message) {}
    public FileLoadException(string message, Exception innerException) : base(message, innerException) {}
    public FileLoadException(string message, string fileName) : this(message, fileName, null) {}
    public FileLoadException(string message, string fileName, Exception innerException)
        : base(message, innerException) {
      FileName = fileName;
    }
    protected FileLoadException(SerializationInfo info, StreamingContext context) : base(info, context) {
      FileName = info.GetString("FileName");
    }

    public string FileName { get; }

    public override void GetObjectData(SerializationInfo info, StreamingContext context) {
      base.GetObjectData(info, context);
      info.AddValue("FileName", FileName);
    }
  }
}
