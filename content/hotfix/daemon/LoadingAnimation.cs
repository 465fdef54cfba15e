using System;
using System.Threading.Tasks;
using Engine;
using Scene = Pivra.Scene;

namespace CrossLoading {
  /// <summary>The animation between two games: a rainbow grows over the screen, and flies away when the next game has
  /// been loaded.</summary>
  public class LoadingAnimation : Scene.ISwitchSceneAnimation {
    static readonly Color[] _colors = {
      new Color(0.96f, 0.42f, 0.42f, 1), new Color(0.98f, 0.68f, 0.35f, 1), new Color(0.99f, 0.87f, 0.42f, 1),
      new Color(0.52f, 0.82f, 0.49f, 1), new Color(0.42f, 0.72f, 0.93f, 1), new Color(0.67f, 0.53f, 0.88f, 1),
    };
    const float Seconds = 0.35f, Delay = 0.05f;  // how long a stripe moves, and how much later the next one starts

    SceneObject _rainbow;

    public async Task CurrentToLoadingPhase() {
      if (_rainbow) _rainbow.Destroy();
      _rainbow = SceneObject.Create("Rainbow");
      _rainbow.KeepAcrossLoads();
      Canvas canvas = _rainbow.AddComponent<Canvas>();
      canvas.mode = CanvasMode.Overlay;
      canvas.sortingOrder = 900;
      _rainbow.AddComponent<Image>().Color = new Color(0, 0, 0, 0);  // until the switch is over, no scene gets a touch
      foreach (Color color in _colors) {
        Image stripe = SceneObject.Create("Stripe").AddComponent<Image>();
        stripe.Owner.SetParent(_rainbow, false);
        stripe.Color = color;
      }
      await Move(true);
    }
    public Task LoadingPhaseComplete() => Task.CompletedTask;
    public Task LoadingToTargetPhase() => Task.CompletedTask;
    public async Task TargetPhaseComplete() {
      try {
        await Move(false);
      } finally {
        if (_rainbow) _rainbow.Destroy();
      }
    }

    /// <summary>In real time, since a paused game stops the other one.</summary>
    async Task Move(bool grows) {
      float end = Seconds + Delay * (_colors.Length - 1);
      for (float time = 0; _rainbow; time += Time.UnscaledDelta) {
        for (int i = 0; i < _colors.Length; i++) {
          float way = Math.Max(0, Math.Min(1, (time - i * Delay) / Seconds));
          way = way * way * (3 - 2 * way);
          Image stripe = _rainbow.GetChild(i).GetComponent<Image>();
          stripe.Rectangle.SetAnchors(new Vector2((float)i / _colors.Length, grows ? 0 : way),
                                      new Vector2((i + 1f) / _colors.Length, grows ? way : 1));
          stripe.Rectangle.OffsetMin = stripe.Rectangle.OffsetMax = new Vector2(0, 0);
        }
        if (time >= end) return;
        await Task.Yield();
      }
    }
  }
}
