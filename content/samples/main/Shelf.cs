using System.Collections.Generic;
using App.Main;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Games {
  /// <summary>Shows a card for each game that the server has offered, now or in an earlier run. The panel beside it scrolls
  /// them, and needs only as many cards as the screen has room for.</summary>
  public class Shelf : Component {
    public List<string> games;
    public SceneObject waiting;  // seen while there is no game yet

    readonly List<Game> _offered = new List<Game>();

    protected override void OnCreate() {
      Owner.GetComponent<ScrollAdapter>().SetScrollData(() => _offered.Count, (card, i) => card.GetComponent<Card>().Show(_offered[i]));
      ReadOffers();
      SubAppDataService.OnServiceStopped.AddListener(OnAnswer);
      SubAppDataService.StartService();
    }
    protected override void OnDestroy() => SubAppDataService.OnServiceStopped.RemoveListener(OnAnswer);

    void OnAnswer(bool hasAnswered) {
      if (hasAnswered) ReadOffers();
      else InvokeAfter(30, SubAppDataService.StartService);
    }

    void ReadOffers() {
      foreach (string id in games) {
        BundleSubAppDataModel.SubAppModel offer = SubAppDataService.Current.GetData(id);
        if (offer == null) continue;
        Game game = _offered.Find(each => each.id == id);
        if (game == null) _offered.Add(game = new Game(id));
        game.Update(offer);
      }
      waiting.SetActive(_offered.Count == 0);
    }

    protected override void OnUpdate() {
      foreach (Game game in _offered) game.Step();
    }
  }
}
