using System;
using Engine;
using Lumora.Nimbra.Loaders;
using Pivra;

namespace Games {
  /// <summary>Shows a game on the shelf. A tap opens it.</summary>
  public class Card : Component, IPointerDownReceiver, IPointerUpReceiver, IPointerClickReceiver {
    public UrlLoader cover;
    public Image progress;
    public SceneObject arrow;  // says that there is something to download
    public Label title;

    Game _game, _pressed;
    bool _isLoading;

    /// <summary>The shelf uses a card for one game after another while a child scrolls.</summary>
    public void Show(Game game) {
      if (_game != game) {
        Leave();
        _game = game;
        _game.Changed += ShowState;
        _isLoading = false;
        Owner.Name = game.id;
      }
      ShowState();
    }

    /// <summary>Another card may show the game next, and takes its name. A finger that has scrolled this one away isn't heard
    /// when it's lifted.</summary>
    protected override void OnDisable() {
      Leave();
      if (!Owner) return;
      Owner.Name = "Card";
      Tweens.KillAll(Transform);
      Transform.LocalScale = new Vector3(1, 1, 1);
    }

    void Leave() {
      if (_game != null) _game.Changed -= ShowState;
      _game = null;
    }

    void ShowState() {
      title.Text = _game.Name;
      // A tablet that has just woken up needs a while to join its network.
      bool hasFailed = cover.Exception != null && _game.Download == null;
      if (cover.url != _game.CoverUrl || hasFailed) {
        cover.Reset();
        cover.url = _game.CoverUrl;
        cover.Load();
      }
      ShowDownload();
      cover.Owner.GetComponent<OpacityGroup>().Alpha = _isLoading ? 0.5f : 1;
      arrow.SetActive(!_game.IsCurrent && !_isLoading);
    }

    void ShowDownload() {
      bool wasLoading = _isLoading;
      _isLoading = _game.Download != null;
      float shown = wasLoading ? progress.FillAmount : 0;
      progress.FillAmount = _isLoading ? Math.Min(_game.Download.Progress, shown + 3 * Time.Delta) : 0;
      progress.Owner.SetActive(progress.FillAmount > 0);
      if (wasLoading && !_isLoading && !_game.IsHere) Tweens.ShakeRotation(Transform, 0.5f, new Vector3(0, 0, 10));
    }

    public void OnPointerDown(PointerEventData data) {
      _pressed = _game;
      Aud.GetChannel("shelf").Play("sounds/tap.wav", Aud.PlayPolicy.Multiple);
      Tweens.Scale(Transform, 0.93f, 0.1f);
    }
    public void OnPointerUp(PointerEventData data) => Tweens.Scale(Transform, 1, 0.1f);
    public void OnPointerClick(PointerEventData data) {
      if (_game == _pressed) _game.Open();  // the shelf may have moved on under the finger
    }
  }
}
