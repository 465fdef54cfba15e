using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Pivra;

#if LATER
public enum Hat { Crown, Scarf }
public class Garden {
  public int coins;
  public int level = 7;
  public int stars = 8;
  public List<int> tools = new List<int> { 9 };
  public Dictionary<Hat, int> hats;
  public string colour = "red";
  public List<int> sizes = new List<int> { 6 };
  public string fresh = "new";
  public List<string> birds;
  public Queue<string> fruits;
#else
public enum Hat { Cap, Crown }
public class Garden {
  public int coins = 5;
  public string level = "three";
  public List<int> stars = new List<int> { 1, 2 };
  public int tools = 3;
  public Dictionary<Hat, int> hats = new Dictionary<Hat, int> { { Hat.Cap, 1 }, { Hat.Crown, 2 } };
  public Color colour = new Color(0, 0, 1, 1);
  public List<string> sizes = new List<string> { "small", "large" };
  public string dropped = "old";
  public HashSet<string> birds = new HashSet<string> { "robin", "wren" };
  public List<string> fruits = new List<string> { "plum" };
#endif
  public DateTime lastGift;
  public Guid id;
  public DateTime birthday;
  public int[,] beds = { { 1, 2, 3 }, { 4, 5, 6 } };
  public string[,,] signs = new string[1, 2, 1];
  public HashSet<string> found = new HashSet<string> { "worm" };
  public ISet<string> friends = new HashSet<string>();
  public Dictionary<DateTime, int> visits = new Dictionary<DateTime, int> { { new DateTime(2024, 5, 1), 2 } };
}

public class Way {
  public int length;
  public Way next;
}
public enum Size : byte { Small, Large }
public class Pot {
  public int coins;
  public Size size;
}
public class Roses {
  public int coins;
  public Dictionary<Vector2Int, string> colours = new Dictionary<Vector2Int, string>();
}

public class Hedge {
  public int height;
}
public class Maze : Hedge {
  public new string height = "high";
}
public class Shed {
  Way _way;
  public int Length {
    get => _way.length;
    set => _way = new Way { length = value };
  }
}

static class Game {
  static Save.IRegion Region => Save.Regions["garden"];
  static Way _way;

  public static void Plant() {
    var garden = new Garden();
    garden.signs[0, 1, 0] = "keep out";
    garden.id = new Guid("0f8fad5b-d9cb-469f-a165-70867728950e");
    garden.birthday = new DateTime(1965, 5, 1);
    garden.friends.Add("frog");
    Region.TValue<Garden>()["garden"] = garden;
  }

  public static string Look() {
    Garden garden = Region.TValue<Garden>()["garden"];
    return string.Join(
        "|", garden.coins, garden.level, string.Join(",", garden.hats.Select(hat => hat.Key + "=" + hat.Value)),
        garden.lastGift == default(DateTime), garden.beds.GetLength(1) + garden.beds[1, 2], garden.signs[0, 1, 0],
        string.Join(",", garden.found), garden.id.ToString().Substring(0, 8), garden.birthday.Year,
        string.Join(",", garden.friends), garden.visits[new DateTime(2024, 5, 1)]);
  }

#if LATER
  public static string LookAtChanges() {
    Garden garden = Region.TValue<Garden>()["garden"];
    return string.Join(
        "|", garden.stars, string.Join(",", garden.tools), garden.fresh, garden.colour, garden.sizes[0],
        string.Join(",", garden.birds), garden.fruits.Peek());
  }
#endif

  /// What is wrong with a way in a circle, places as keys, a small enumeration, a name twice and a getter that throws.
  public static string Refusals() =>
      TryToKeep(Circle()) + "|" + TryToKeep(new Roses { colours = { [new Vector2Int(1, 2)] = "red" } }) + "|" +
      TryToKeep(new Pot()) + "|" + TryToKeep(new Maze()) + "|" + TryToKeep(new Shed());
  static string TryToKeep<T>(T value) {
    try {
      Region.TValue<T>()["refused"] = value;
      return "nothing";
    } catch (Exception error) {
      return error.Message;
    }
  }
  static Way Circle() {
    var way = new Way();
    return way.next = way;
  }

  public static void Walk() => Region.TValue<Way>()["way"] = _way = new Way { length = 3 };
  public static void CloseTheCircle() {
    _way.next = _way;
    Save.IRegionProperty<int> numbers = Region.IntValue;
    numbers["steps"] += 1;
  }
  public static void OpenTheCircle() => _way.next = null;
}
