using System.Collections.Generic;
using System.Collections.ObjectModel;
using System.Runtime.Serialization;
using System.Threading;

namespace System {
  public class OperationCanceledException : SystemException {
    const string Canceled = "The operation was canceled.";

    public OperationCanceledException() : base(Canceled) {}
    public OperationCanceledException(string message) : base(message) {}
    public OperationCanceledException(string message, Exception innerException) : base(message, innerException) {}
    public OperationCanceledException(CancellationToken token) : this(Canceled, null, token) {}
    public OperationCanceledException(string message, CancellationToken token) : this(message, null, token) {}
    public OperationCanceledException(string message, Exception innerException, CancellationToken token)
        : base(message, innerException) {
      CancellationToken = token;
    }
    protected OperationCanceledException(SerializationInfo info, StreamingContext context) : base(info, context) {}

    public CancellationToken CancellationToken { get; }
  }

  public class AggregateException : Exception {
    const string Several = "One or more errors occurred.";

    public AggregateException() : this(Several) {}
    public AggregateException(string message) : this(message, new List<Exception>()) {}
    public AggregateException(string message, Exception innerException) : this(message, new[] { innerException }) {}
    public AggregateException(params Exception[] innerExceptions) : this(Several, innerExceptions) {}
    public AggregateException(IEnumerable<Exception> innerExceptions) : this(Several, innerExceptions) {}
    public AggregateException(string message, params Exception[] innerExceptions)
        : this(message, (IEnumerable<Exception>)innerExceptions) {}
    public AggregateException(string message, IEnumerable<Exception> innerExceptions)
        : this(message, new List<Exception>(Argument.NotNull(innerExceptions, "innerExceptions"))) {}
    protected AggregateException(SerializationInfo info, StreamingContext context) : base(info, context) {
      InnerExceptions =
          (ReadOnlyCollection<Exception>)info.GetValue("InnerExceptions", typeof(ReadOnlyCollection<Exception>));
    }

    AggregateException(string message, List<Exception> errors) : base(message, errors.Count > 0 ? errors[0] : null) {
      if (errors.Exists(error => error == null)) throw new ArgumentException("An element of innerExceptions was null.");
      InnerExceptions = new ReadOnlyCollection<Exception>(errors);
    }

    public ReadOnlyCollection<Exception> InnerExceptions { get; }

    public override void GetObjectData(SerializationInfo info, StreamingContext context) {
      base.GetObjectData(info, context);
      info.AddValue("InnerExceptions", InnerExceptions);
    }

    public override Exception GetBaseException() =>
        InnerExceptions.Count != 1 ? this
                                   : (InnerException as AggregateException)?.GetBaseException() ?? InnerException;

    /// Level by level.
    public AggregateException Flatten() {
      var leaves = new List<Exception>();
      var nested = new List<AggregateException> { this };
      for (int i = 0; i < nested.Count; i++) {
        foreach (Exception error in nested[i].InnerExceptions) {
          if (error is AggregateException) nested.Add((AggregateException)error);
          else leaves.Add(error);
        }
      }
      return new AggregateException(Message, leaves);
    }

    public void Handle(Func<Exception, bool> predicate) {
      Argument.NotNull(predicate, nameof(predicate));
      List<Exception> rest = new List<Exception>(InnerExceptions).FindAll(error => !predicate(error));
      if (rest.Count > 0) throw new AggregateException(Message, rest);
    }

    public override string ToString() {
      string text = base.ToString();
      for (int i = 0; i < InnerExceptions.Count; i++)
        text += "\n---> (Inner Exception #" + i + ") " + InnerExceptions[i] + "<---\n";
      return text;
    }
  }
}

namespace System.Threading.Tasks {
  public class TaskCanceledException : OperationCanceledException {
    const string Canceled = "A task was canceled.";

    public TaskCanceledException() : base(Canceled) {}
    public TaskCanceledException(string message) : base(message) {}
    public TaskCanceledException(string message, Exception innerException) : base(message, innerException) {}
    public TaskCanceledException(Task task) : base(Canceled, task?.Token ?? CancellationToken.None) { Task = task; }
    protected TaskCanceledException(SerializationInfo info, StreamingContext context) : base(info, context) {}

    public Task Task { get; }
  }
}

namespace System.Runtime.ExceptionServices {
  public sealed class ExceptionDispatchInfo {
    readonly long[] _positions;
    readonly string _stackTrace;

    ExceptionDispatchInfo(Exception source) {
      SourceException = source;
      _positions = source._positions;
      _stackTrace = source._stackTrace;
    }

    public static ExceptionDispatchInfo Capture(Exception source) =>
        new ExceptionDispatchInfo(Argument.NotNull(source, nameof(source)));

    public Exception SourceException { get; }

    /// The exception keeps the stack of where it was first thrown.
    public void Throw() {
      try {
        throw SourceException;
      } catch (Exception error) when (Restore(error)) {}
    }

    bool Restore(Exception error) {
      if (_positions != null) error._positions = _positions;
      error._stackTrace = _stackTrace;
      return false;
    }
  }
}
