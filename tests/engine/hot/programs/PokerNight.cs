using System;
using System.Collections.Generic;
using System.Linq;

enum Suit { Clubs, Diamonds, Hearts, Spades }
enum Category { HighCard, Pair, TwoPair, Trips, Straight, Flush, FullHouse, Quads, StraightFlush }

struct Card {
  public int Rank;
  public Suit Suit;
  public override string ToString() => "" + "23456789TJQKA"[Rank] + char.ToLower(Suit.ToString()[0]);
}

class Hand : IComparable<Hand> {
  static readonly Dictionary<string, Category> Shapes = new Dictionary<string, Category> {
    { "41", Category.Quads }, { "32", Category.FullHouse }, { "311", Category.Trips },
    { "221", Category.TwoPair }, { "2111", Category.Pair },
  };

  public readonly string Player;
  public readonly List<Card> Cards;
  public readonly Category Category;
  readonly int[] ranks;

  public Hand(string player, List<Card> cards) {
    Player = player;
    Cards = cards;
    var groups = cards.GroupBy(c => c.Rank).OrderByDescending(g => g.Count()).ThenByDescending(g => g.Key).ToList();
    ranks = groups.ConvertAll(g => g.Key).ToArray();
    if (Shapes.TryGetValue(string.Concat(groups.Select(g => g.Count())), out Category)) return;
    bool flush = cards.TrueForAll(c => c.Suit == cards[0].Suit), straight = ranks.First() - ranks.Last() == 4;
    Category = flush && straight ? Category.StraightFlush : flush ? Category.Flush : straight ? Category.Straight : 0;
  }

  public int CompareTo(Hand other) => Category != other.Category
      ? Category.CompareTo(other.Category)
      : ranks.Zip(other.ranks, (a, b) => a - b).FirstOrDefault(d => d != 0);
}

class PokerNight {
  static void Main() {
    string[] players = { "Ann", "Bob", "Cy", "Dee" };
    var deck = (from suit in Enum.GetValues(typeof(Suit)).Cast<Suit>()
                from rank in Enumerable.Range(0, 13)
                select new Card { Rank = rank, Suit = suit }).ToList();
    var wins = players.ToDictionary(p => p, p => 0);
    var seen = new SortedDictionary<Category, int>();
    var winners = new List<Hand>();
    long seed = 2024;
    for (int round = 0; round < 200; round++) {
      for (int i = deck.Count - 1; i > 0; i--) {
        int j = (int)((seed = seed * 48271 % 2147483647) % (i + 1));
        Card card = deck[i];
        deck[i] = deck[j];
        deck[j] = card;
      }
      Hand[] hands = players.Select((p, i) => new Hand(p, deck.GetRange(i * 5, 5))).ToArray();
      foreach (Hand hand in hands) seen[hand.Category] = seen.ContainsKey(hand.Category) ? seen[hand.Category] + 1 : 1;
      winners.Add(hands.Max());
      wins[winners.Last().Player]++;
    }
    foreach (var pair in seen) Console.WriteLine($"{pair.Key,-10}{pair.Value,4}");
    Console.WriteLine(string.Join(", ", wins.OrderByDescending(p => p.Value).Select(p => p.Key + " " + p.Value)));
    winners.Sort();
    Console.WriteLine($"best: {winners.Last().Player} with {string.Join(" ", winners.Last().Cards)}");
  }
}
