using System.Collections;
using System.Collections.Generic;
using System.Runtime.Serialization;

namespace System {
  public class Exception : ISerializable {
    readonly string _message;
    // Each `throw` notes the positions and clears the text, which is made when somebody asks.
    internal long[] _positions;
    internal string _stackTrace;

    public Exception() {}
    public Exception(string message) { _message = message; }
    public Exception(string message, Exception innerException) : this(message) { InnerException = innerException; }

    public virtual string Message => _message ?? "Exception of type '" + GetType() + "' was thrown.";
    public Exception InnerException { get; }
    public virtual string StackTrace => _stackTrace ?? (_positions == null ? null : _stackTrace = Describe(_positions));
    public Reflection.MethodBase TargetSite => new Diagnostics.StackTrace(this).GetFrame(0)?.GetMethod();
    static extern string Describe(long[] positions);

    // The interpreter makes exceptions without a constructor, too: all of these are fine at zero.
    IDictionary _data;
    string _source;
    int? _result;

    protected Exception(SerializationInfo info, StreamingContext context)
        : this(Argument.NotNull(info, "info").GetString("Message"),
               (Exception)info.GetValue("InnerException", typeof(Exception))) {
      _data = (IDictionary)info.GetValue("Data", typeof(IDictionary));
      _stackTrace = info.GetString("StackTraceString");
      _source = info.GetString("Source");
      _result = info.GetInt32("HResult");
      HelpLink = info.GetString("HelpURL");
    }

    public virtual string HelpLink { get; set; }
    public int HResult { get => _result ?? unchecked((int)0x80131500); protected set => _result = value; }
    public virtual string Source {
      get => _source ?? (StackTrace == null ? null : Reflection.Assembly.GetExecutingAssembly().FullName);
      set => _source = value;
    }

    /// Once it is thrown it has its stack here, too: that is how the host's log knows a hot exception.
    public virtual IDictionary Data {
      get {
        _data = _data ?? new Dictionary<object, object>();
        if (StackTrace is string stack && !Equals(_data["StackTrace"], stack)) _data["StackTrace"] = stack;
        return _data;
      }
    }

    public new Type GetType() => base.GetType();

    public virtual Exception GetBaseException() {
      Exception first = this;
      while (first.InnerException != null) first = first.InnerException;
      return first;
    }

    public virtual void GetObjectData(SerializationInfo info, StreamingContext context) {
      Argument.NotNull(info, "info").AddValue("ClassName", GetType().ToString());
      info.AddValue("Message", _message);
      info.AddValue("Data", _data);
      info.AddValue("InnerException", InnerException);
      info.AddValue("HelpURL", HelpLink);
      info.AddValue("StackTraceString", StackTrace);
      info.AddValue("HResult", HResult);
      info.AddValue("Source", Source);
    }

    public override string ToString() {
      string text = Message is string message && message != "" ? GetType() + ": " + message : GetType().ToString();
      if (InnerException != null) text += " ---> " + InnerException + "\n   --- End of inner exception stack trace ---";
      return StackTrace is string stack ? text + "\n" + stack : text;
    }
  }
}
