using System.Collections.Generic;
using Engine;

namespace Games {
  /// <summary>Cards that stand one above another, each on its board.</summary>
  public class Column : Component {
    public const int RowHeight = 330;

    public SceneObject card;

    readonly List<Card> _cards = new List<Card>();

    /// <summary>Shows these games from the top. There may be fewer than rows.</summary>
    public void Show(List<Game> games, int rows) {
      while (_cards.Count < games.Count) _cards.Add(card.Copy(Owner).GetComponent<Card>());
      for (int i = 0; i < _cards.Count; i++) {
        _cards[i].Transform.LocalPosition = new Vector3(0, ((rows - 1) / 2f - i) * RowHeight, 0);
        if (i < games.Count) _cards[i].Show(games[i]);
        _cards[i].Owner.SetActive(i < games.Count);
      }
    }
  }
}
