using System;
using System.Threading.Tasks;
using App.Main;
using Engine;
using Lumora.Nimbra.Caching;
using Pivra;

namespace Games {
  /// <summary>Stands for one game. A tap opens the game; if the server has something newer, that is downloaded
  /// first.</summary>
  public class Card : Component, IPointerClickReceiver {
    public Image cover;
    public Image progress;
    public SceneObject arrow;  // says that the game has to be downloaded
    public Label title;

    string _game, _coverUrl;
    ISubAppDownloadDetail _download;
    bool _isWanted;

    public void Show(BundleSubAppDataModel.SubAppModel offer) {
      _game = offer.Id;
      title.Text = offer.Name;
      ShowState();
      if (_coverUrl != offer.CoverImageUrl) ShowCover(_coverUrl = offer.CoverImageUrl);
    }

    void ShowState() {
      bool isInstalled = SubAppSystem.IsInstalled(_game);
      arrow.SetActive(_download == null && !IsCurrent());
      progress.Owner.SetActive(_download != null);
      cover.Color = new Color(1, 1, 1, isInstalled && _download == null ? 1 : 0.5f);
    }

    bool IsCurrent() => SubAppSystem.IsInstalled(_game) && !SubAppSystem.Manager.NeedsUpdateSync(_game);

    /// <summary>The cache keeps the picture for days without a network.</summary>
    async void ShowCover(string url) {
      try {
        byte[] file = await NimbraCaching.GetCacheFile(url, "covers").ReadAllBytes();
        var picture = new Texture(1, 1);
        if (!this || !picture.LoadImage(file)) return;
        cover.Sprite = Sprite.Create(picture);
        cover.Owner.SetActive(true);
      } catch (Exception e) {
        Log.Exception(e);
      }
    }

    public void OnPointerClick(PointerEventData data) {
      if (_download != null || _isWanted) return;
      _isWanted = true;
      Tweens.ShakeScale(Transform, 0.3f, new Vector3(0.1f, 0.1f, 0));
    }

    protected override void OnUpdate() {
      if (_download != null) progress.FillAmount = Math.Min(_download.Progress, progress.FillAmount + 3 * Time.Delta);
      if (Pivra.Scene.HasSession) return;  // the shelf is still being shown, or left
      if (_isWanted) Open();
      else if (_download != null && _download.IsDone) EndDownload();
    }

    void Open() {
      _isWanted = false;
      if (IsCurrent()) {
        SubAppSystem.Launch(_game);
        return;
      }
      progress.FillAmount = 0;
      _download = SubAppSystem.Download(_game);
      ShowState();
    }

    void EndDownload() {
      _download = null;
      ShowState();
      if (SubAppSystem.IsInstalled(_game)) SubAppSystem.Launch(_game);  // without a network, in the version that is there
      else Tweens.ShakeRotation(Transform, 0.5f, new Vector3(0, 0, 10));
    }
  }
}
