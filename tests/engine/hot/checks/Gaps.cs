using System;
using System.Runtime.Remoting;
using System.Runtime.Remoting.Messaging;
using System.Security.Permissions;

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

  class Letter {
    public Header Top;
    public string Text = "text";
  }

  static string Read(Letter letter, Header top) => top == null && letter.Top == null ? letter.Text : "";

  /// Whoever asks in case somebody hands him such an object gets his answer.
  public static void NoObjectIsOfAMissingType() {
    object any = "a";
    var header = any as Header;
    var letter = new Letter {Top = any as Header};
    Check.True(header == null && !(any is Header) && !(any is Header[]));
    Check.True(typeof(Header) != any.GetType() && !typeof(Header).IsAssignableFrom(typeof(string)));
    Check.Equal("Header", typeof(Header).Name);
    Check.Throws<MissingMethodException>(() => Activator.CreateInstance(typeof(Header)));
    Check.Equal("text", Read(letter, header));
    PermissionState state;
    if (any is int) state = PermissionState.None;
  }

  public static void FailWhereTheyAreReached() {
    Check.Throws<TypeLoadException>(() => Careful(false));
    Check.True(Check.Throws<TypeLoadException>(() => Careful(true)).Message.Contains("Header"));
  }
}
