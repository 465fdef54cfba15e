using System;
using App.Main;

namespace Games {
  /// <summary>A game that the server has offered, and what this device has of it.</summary>
  public class Game {
    public readonly string id;

    public string Name { get; private set; }
    public string CoverUrl { get; private set; }
    public bool IsInstalled { get; private set; }
    public bool IsCurrent { get; private set; }  // installed, and the server has nothing newer
    public ISubAppDownloadDetail Download { get; private set; }
    public int Changes { get; private set; }  // how often any of these has changed

    bool _isWanted;

    public Game(string id) => this.id = id;

    public void Update(BundleSubAppDataModel.SubAppModel offer) {
      Name = offer.Name;
      CoverUrl = offer.CoverImageUrl;
      Look();
    }

    void Look() {
      IsInstalled = SubAppSystem.IsInstalled(id);
      IsCurrent = IsInstalled && !IsOutdated();
      Changes++;
    }

    bool IsOutdated() {
      try {
        return SubAppSystem.Manager.NeedsUpdateSync(id);
      } catch (FormatException) {
        return false;  // the server offers something that is no version, and what is here can still be played
      }
    }

    /// <summary>Opens the game. If the server has something newer, that is downloaded first.</summary>
    public void Open() => _isWanted = Download == null;

    /// <summary>Goes on with what was asked for.</summary>
    public void Step() {
      if (_isWanted) {
        _isWanted = false;
        if (IsCurrent) SubAppSystem.Launch(id);
        else Download = SubAppSystem.Download(id);
        Changes++;
      } else if (Download != null && Download.IsDone) {
        Download = null;
        Look();
        if (!IsCurrent) SubAppDataService.StartService();  // the server may have moved on since it was asked
        if (IsInstalled) SubAppSystem.Launch(id);          // without a network, in the version that is there
      }
    }
  }
}
