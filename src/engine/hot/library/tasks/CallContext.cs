using System.Collections.Concurrent;
using System.Threading;

namespace System.Runtime.Remoting.Messaging {
  /// Values by name that go along with the work, as an `AsyncLocal` does.
  public sealed class CallContext {
    static readonly ConcurrentDictionary<string, AsyncLocal<object>> _slots =
        new ConcurrentDictionary<string, AsyncLocal<object>>();

    CallContext() {}

    public static object LogicalGetData(string name) => SlotOf(name).Value;
    public static void LogicalSetData(string name, object data) => SlotOf(name).Value = data;
    public static object GetData(string name) => SlotOf(name).Value;
    public static void SetData(string name, object data) => SlotOf(name).Value = data;
    public static void FreeNamedDataSlot(string name) => SlotOf(name).Value = null;

    static AsyncLocal<object> SlotOf(string name) => _slots.GetOrAdd(name, _ => new AsyncLocal<object>());
  }
}
