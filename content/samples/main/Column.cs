using System.Collections.Generic;
using Engine;

namespace Games {
  /// <summary>Cards that stand one above another, each on its board.</summary>
  public class Column : Component {
    public const int Width = 300, RowHeight = 330;

    public SceneObject card;

    readonly List<Card> _cards = new List<Card>();

    /// <summary>Shows as many games as there are rows, from the top. The last column may have fewer.</summary>
    public void Show(List<Game> games, int first, int rows) {
      while (_cards.Count < rows) _cards.Add(card.Copy(Owner).GetComponent<Card>());
      for (int i = 0; i < _cards.Count; i++) {
        bool isShown = i < rows && first + i < games.Count;
        if (isShown) _cards[i].Show(games[first + i]);
        _cards[i].Owner.SetActive(isShown);
        _cards[i].Transform.LocalPosition = new Vector3(0, ((rows - 1) / 2f - i) * RowHeight, 0);
      }
    }
  }
}
