using System;
using System.Runtime.Remoting;
using System.Runtime.Remoting.Messaging;

/// The compiler's own library has all of these, and ours has none.
static class Gaps {
  static int Careful(bool isReckless) {
    Header header = null;
    if (isReckless) {
      header = new Header("", 1);
      return header.Name.Length;
    }
    try {
      RemotingServices.GetRealProxy(null);
      return 1;
    } catch (RemotingException) {
      return 2;
    } catch (TypeLoadException error) {
      Check.True(error.Message.Contains("RemotingServices") && error.Message.Contains("Gaps.Careful"));
      Check.True(error.StackTrace.StartsWith("  at Gaps.Careful"));
    } finally {
      RemotingServices.IsTransparentProxy(AppDomain.CurrentDomain);
    }
    return 3;
  }

  public static void FailWhereTheyAreReached() {
    Check.Throws<TypeLoadException>(() => Careful(false));
    Check.True(Check.Throws<TypeLoadException>(() => Careful(true)).Message.Contains("Header"));
  }
}
