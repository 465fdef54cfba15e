using System.Collections.Generic;
using System.Linq;
using App.Main;
using Engine;
using Lumora.Nimbra.Interaction;
using Scene = Pivra.Scene;

namespace Games {
  /// <summary>Shows a card for each game that the server has offered, now or in an earlier run. The panel beside it scrolls
  /// them, and needs only as many cards as the screen has room for.</summary>
  public class Shelf : Component {
    public List<string> games;   // those that come first, in this order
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
      var offers = SubAppDataHelper.LoadServerData<BundleSubAppDataModel>()?.SubApps ?? new BundleSubAppDataModel.SubAppModel[0];
      string own = SubAppDataHelper.GetServerSubAppId("main");
      foreach (BundleSubAppDataModel.SubAppModel offer in offers.OrderBy(each => (uint)games.IndexOf(each.Id))) {
        if (offer.Id == own) continue;
        Game game = _offered.Find(each => each.id == offer.Id);
        if (game == null) _offered.Add(game = new Game(offer.Id));
        game.Update(offer);
      }
      waiting.SetActive(_offered.Count == 0);
    }

    protected override void OnUpdate() {
      if (Scene.HasSession) return;  // no game can be opened while the shelf is still being shown, or left
      foreach (Game game in _offered) game.Step();
    }
  }
}
