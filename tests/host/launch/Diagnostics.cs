using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.UEToolkit;
using Pivra;

class Net : Component {
  public int depth = 3;
}

static class Fishing {
  static float speed = 1;
  static readonly Cheat.Entry catchAll = Cheat.Entry.Button("Catch all", () => Console.Write("caught; "));

  public static void AddCheats() {
    Cheat.GetGroup("Fishing").AddCheats(new List<Cheat.Entry> {
      catchAll,
      Cheat.Entry.FloatField("Speed", speed, value => Console.Write("speed " + (speed = value) + "; ")).SetRangeLimit(0, 5),
      Cheat.Entry.ListOptionsField("Fish", "carp", new List<string> { "carp", "pike" }, fish => Console.Write(fish + "; ")),
    });
  }

  public static void Cast() => SceneObject.Create("Boat").AddComponent<Net>();

  public static void Leave() {
    Cheat.GetGroup("Fishing").RemoveCheat(catchAll);
    Cheat.RemoveGroup("Fishing");
  }

  public static void Print() {
    Log.PrintScreen("a line");
    Log.PrintScreen(new Log.PrintScreenOptions { content = "Which one bites?", type = Log.PrintScreenType.Subtitle, timeout = 2 });
    Statistics.Count("fish", Statistics.DisplayType.Any);
    Console.Write(UE.Config == null ? "no questions; " : UE.Config.title);
  }
}
