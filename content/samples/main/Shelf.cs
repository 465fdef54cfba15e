using System.Collections.Generic;
using App.Main;
using Engine;

namespace Games {
  /// <summary>Shows a card for each game that the server has offered, now or in an earlier run.</summary>
  public class Shelf : Component {
    public List<string> games;
    public Card card;             // the others are copies of it
    public SceneObject waiting;   // seen while there is no game yet

    readonly Dictionary<string, Card> _cards = new Dictionary<string, Card>();

    protected override void OnStart() {
      ShowCards();
      SubAppDataService.OnServiceStopped.AddListener(OnAnswer);
      SubAppDataService.StartService();
    }
    protected override void OnDestroy() => SubAppDataService.OnServiceStopped.RemoveListener(OnAnswer);

    void OnAnswer(bool hasAnswered) {
      if (hasAnswered) ShowCards();
      else InvokeAfter(30, SubAppDataService.StartService);
    }

    void ShowCards() {
      foreach (string game in games) {
        BundleSubAppDataModel.SubAppModel offer = SubAppDataService.Current.GetData(game);
        if (offer == null) continue;
        if (!_cards.ContainsKey(game)) {
          SceneObject copy = card.Owner.Copy(Owner);
          copy.Name = game;
          copy.SetActive(true);
          _cards[game] = copy.GetComponent<Card>();
        }
        _cards[game].Show(offer);
      }
      waiting.SetActive(_cards.Count == 0);
    }
  }
}
