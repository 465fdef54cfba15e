using System;
using System.Collections.Generic;
using System.Linq;
using App.Main;
using Engine;
using Lumora.Nimbra.Interaction;
using Pivra;

namespace Games {
  /// <summary>Shows a card for each game that the server has offered, now or in an earlier run. They stand on as many boards as
  /// the screen has room for. The panel beside this scrolls them, and needs only as many columns as are seen.</summary>
  public class Shelf : Component {
    public List<string> games;   // those that come first, in this order
    public UiTransform boards;   // a picture of one, which is repeated
    public SceneObject waiting;  // seen while there is no game yet

    const int Sky = 100;  // stays free above and below the boards

    readonly List<Game> _offered = new List<Game>();
    UiTransform _screen;
    ScrollPanel _panel;
    Save.IRegion _saved;
    int _rows;
    float _width;
    float _place;  // how far the cards are scrolled

    protected override void OnCreate() {
      SubAppDataService.OnServiceStopped.AddListener(OnAnswer);
      SubAppDataService.StartService();
      _screen = (UiTransform)Transform.Parent;
      ReadOffers();
      Arrange();

      _saved = Save.Provider.GetRegion("shelf");
      _panel = Owner.GetComponent<ScrollPanel>();
      _panel.initScrollVal = _place = _saved.FloatValue["place"];  // as the last game was opened there
      Owner.GetComponent<ScrollAdapter>().SetScrollData(
          () => ColumnsOf(_rows),
          (column, i) => column.GetComponent<Column>().Show(_offered, i * _rows, _rows));
    }
    protected override void OnDestroy() => SubAppDataService.OnServiceStopped.RemoveListener(OnAnswer);

    /// <summary>An app may stay open for days, and the server has something new meanwhile.</summary>
    protected override void OnPause(bool isAway) {
      if (!isAway) SubAppDataService.StartService();
    }

    void OnAnswer(bool hasAnswered) {
      if (hasAnswered) ReadOffers();
      else InvokeAfter(30, SubAppDataService.StartService);
    }

    void ReadOffers() {
      var offers = SubAppDataHelper.LoadServerData<BundleSubAppDataModel>()?.SubApps ?? new BundleSubAppDataModel.SubAppModel[0];
      string own = SubAppDataHelper.GetServerSubAppId("main");
      Dictionary<string, Game> known = _offered.ToDictionary(game => game.id);
      foreach (BundleSubAppDataModel.SubAppModel offer in offers.OrderBy(each => (uint)games.IndexOf(each.Id))) {
        string id = offer.Id;
        if (id == own || string.IsNullOrEmpty(id)) continue;
        if (!known.TryGetValue(id, out Game game)) _offered.Add(known[id] = game = new Game(id, this));
        game.Update(offer);
      }
      waiting.SetActive(_offered.Count == 0);
    }

    /// <summary>Uses the height of the screen, which may turn. When all cards are seen at once, they stand in its middle.</summary>
    void Arrange() {
      Rect screen = _screen.Rect;
      int rows = Math.Max(1, (int)((screen.height - Sky) / Column.RowHeight));
      float width = Math.Min(screen.width, Math.Max(1, ColumnsOf(rows)) * Column.Width);
      if (rows == _rows && width == _width) return;
      _rows = rows;
      _width = width;
      ((UiTransform)Transform).SizeDelta = new Vector2(width, 0);
      boards.SizeDelta = new Vector2(0, rows * Column.RowHeight);
      if (_panel) _panel.ForceUpdate();
    }

    int ColumnsOf(int rows) => (_offered.Count + rows - 1) / rows;

    protected override void OnUpdate() {
      Arrange();
      if (_panel.CurrentScrollVal != _place) _saved.FloatValue["place"] = _place = _panel.CurrentScrollVal;
    }
  }
}
