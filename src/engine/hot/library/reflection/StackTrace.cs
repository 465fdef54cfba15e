using System.Collections.Generic;
using System.Reflection;

namespace System.Diagnostics {
  /// The guest's own methods that are running, or were when an exception was thrown; the innermost first.
  public class StackTrace {
    readonly List<StackFrame> _frames = new List<StackFrame>();

    public StackTrace() : this(0) {}
    public StackTrace(bool fNeedFileInfo) : this(0) {}
    public StackTrace(int skipFrames, bool fNeedFileInfo) : this(skipFrames) {}
    public StackTrace(int skipFrames) { Add(MethodsAt(null), Argument.NotNegative(skipFrames, "skipFrames")); }
    public StackTrace(Exception e, bool fNeedFileInfo) : this(e) {}
    public StackTrace(Exception e) { Add(MethodsAt(Argument.NotNull(e, "e")._positions ?? new long[0]), 0); }

    public virtual int FrameCount => _frames.Count;
    public virtual StackFrame GetFrame(int index) => index >= 0 && index < _frames.Count ? _frames[index] : null;
    public virtual StackFrame[] GetFrames() => _frames.ToArray();
    public override string ToString() => string.Concat(_frames.ConvertAll(frame => "  at " + frame + "\n"));

    void Add(long[] handles, int skipped) {
      foreach (long handle in handles) {
        MethodBase method = MethodBase.FromHandle(handle);
        if (method?.DeclaringType.Origin == Origin.Guest && skipped-- <= 0) _frames.Add(new StackFrame(method));
      }
    }

    /// Without positions, those that are running.
    static extern long[] MethodsAt(long[] positions);
  }

  /// Assemblies come without their symbols, so a frame knows neither file nor line.
  public class StackFrame {
    readonly MethodBase _method;

    public StackFrame() : this(0) {}
    public StackFrame(bool fNeedFileInfo) : this(0) {}
    public StackFrame(int skipFrames, bool fNeedFileInfo) : this(skipFrames) {}
    public StackFrame(int skipFrames) : this(new StackTrace(skipFrames).GetFrame(0)?._method) {}
    internal StackFrame(MethodBase method) { _method = method; }

    public virtual MethodBase GetMethod() => _method;
    public virtual string GetFileName() => null;
    public virtual int GetFileLineNumber() => 0;
    public virtual int GetFileColumnNumber() => 0;

    public override string ToString() => _method == null ? "" :
        _method.DeclaringType + "." + _method.Name + "(" + string.Join(", ", (object[])_method.ParameterTypes) + ")";
  }
}
