using System.Reflection;
using System.Threading;

namespace Border {
  static class HostCalls {
    /// Has the main thread call a method in its next turn.
    static void Post(long method, object[] arguments) => MainQueue.Post(() => Calls.Run(method, arguments));
  }
}
