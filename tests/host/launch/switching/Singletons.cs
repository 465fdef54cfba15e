using App.Main;
using Engine;

class Conductor : MonoSingleton<Conductor> {
  public int beats = 1;
}

static class Game {
  static void Run() {
    Conductor.Instance.beats = 3;
    System.Console.Write(Conductor.Instance.beats + " " + Conductor.Instance.Name + "; ");
    Conductor.Instance.Owner.DestroyNow();
    System.Console.Write(Conductor.Instance.beats + "; ");
  }
}
