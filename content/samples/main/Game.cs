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
    public bool IsHere { get; private set; }     // in whatever version and language: it can be played until better ones have come
    public bool IsCurrent { get; private set; }  // here, and the server has nothing better for this device
    public ISubAppDownloadDetail Download { get; private set; }
    public event Action Changed;  // any of these, or how far the download is

    const float Patience = 10;  // in seconds, for an update to begin

    readonly Component _shelf;
    SubAppVersionInfo _lowestShelf;  // the first version of this shelf that runs what the server has
    bool _isOpening;

    public Game(string id, Component shelf) {
      this.id = id;
      _shelf = shelf;
    }

    public void Update(BundleSubAppDataModel.SubAppModel offer) {
      Name = offer.Name;
      CoverUrl = offer.CoverImageUrl;
      _lowestShelf = new SubAppVersionInfo(offer.LowestMainVersion);
      Look();
    }

    void Look() {
      IsHere = SubAppSystem.IsInstalled(id) || SubAppSystem.Manager.GetVersion(id).Version != "0.0.0";
      IsCurrent = IsHere && !HasServerBetter();
      Changed?.Invoke();
    }

    /// <summary>Whether the server has a newer version, or the language that the device speaks now.</summary>
    bool HasServerBetter() {
      try {
        if (_lowestShelf.GreaterThan(SubAppSystem.Manager.GetVersion("main"))) return false;
        return !SubAppSystem.IsInstalled(id) || SubAppSystem.Manager.NeedsUpdateSync(id);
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
        Look();                                      // at the last tap, the game's files may have proved to be spoilt
        if (!IsCurrent) {
          Download = SubAppSystem.Download(id);
          double begin = Time.Now;
          while (!Download.IsDone || Scene.HasSession) {
            // The server may be silent, or busy with another game. A child who can play now doesn't wait for that.
            if (IsHere && Download.Progress == 0 && Time.Now > begin + Patience) Download.Stop();
            Changed?.Invoke();
            yield return null;
          }
          Download = null;
          Look();
          if (!IsCurrent) SubAppDataService.StartService();  // the server may have moved on since it was asked
        }
        if (IsHere) SubAppSystem.Launch(id);
      } finally {
        _isOpening = false;
      }
    }
  }
}
