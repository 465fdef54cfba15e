using System.Threading;
using App.Main;
using Engine;

public static class TweenTokenExtensions {
  /// <summary>Has the tween killed when the token fires, and returns it.</summary>
  public static T SetToken<T>(this T t, CancellationToken token) where T : Tween {
    if (t != null && t.IsActive) TweenTokenManager.Ins.SetToken(t, token);
    return t;
  }

  /// <summary>Lets you wait for the tween's end: <c>await tween;</c>.</summary>
  // Not generic: the compiler would take a generic one for that of every other class, and refuse to await those.
  public static TweenAwaiter GetAwaiter(this Tween t) => t.GetAwaiter(false);

  /// <summary>Waits by <c>await tween.GetAwaiter(true);</c>, which throws when the tween was killed.</summary>
  public static TweenAwaiter GetAwaiter(this Tween t, bool cancelOnKilled) =>
      t != null && t.IsActive ? new TweenAwaiter(t, cancelOnKilled) : TweenAwaiter.Empty;
}
