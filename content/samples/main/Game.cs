using System;
using System.Collections;
using App.Main;
using Engine;
using Scene = Pivra.Scene;

namespace Games {
  /// <summary>A game that the server has offered, and what this device has of it.</summary>
  public class Game {
    public readonly string id;

    public string Name { get; private set; }
    public string CoverUrl { get; private set; }
    public bool IsInstalled { get; private set; }
    public bool IsCurrent { get; private set; }  // installed, and the server has nothing newer
    public ISubAppDownloadDetail Download { get; private set; }
    public event Action Changed;  // any of these, or how far the download is

    readonly Component _shelf;
    bool _isOpening;

    public Game(string id, Component shelf) {
      this.id = id;
      _shelf = shelf;
    }

    public void Update(BundleSubAppDataModel.SubAppModel offer) {
      Name = offer.Name;
      CoverUrl = offer.CoverImageUrl;
      Look();
    }

    void Look() {
      IsInstalled = SubAppSystem.IsInstalled(id);
      IsCurrent = IsInstalled && !IsOutdated();
      Changed?.Invoke();
    }

    bool IsOutdated() {
      try {
        return SubAppSystem.Manager.NeedsUpdateSync(id);
      } catch (FormatException) {
        return false;  // the server offers something that is no version, and what is here can still be played
      }
    }

    /// <summary>Opens the game. If the server has something newer, that is downloaded first.</summary>
    public void Open() {
      if (!_isOpening) _shelf.StartRoutine(Opening());
    }

    IEnumerator Opening() {
      _isOpening = true;
      try {
        yield return null;
        while (Scene.HasSession) yield return null;  // the shelf is still being shown, or left
        if (!IsCurrent) {
          Download = SubAppSystem.Download(id);
          while (!Download.IsDone || Scene.HasSession) {
            Changed?.Invoke();
            yield return null;
          }
          Download = null;
          Look();
          if (!IsCurrent) SubAppDataService.StartService();  // the server may have moved on since it was asked
        }
        if (IsInstalled) SubAppSystem.Launch(id);  // without a network, in the version that is there
      } finally {
        _isOpening = false;
      }
    }
  }
}
