// One call each, so many times.
static class Calls {
  abstract class Pushed {
    public abstract int Push(int force);
  }

  class Crate : Pushed {
    int _force;
    public override int Push(int force) => _force += force;
  }

  class Wall : Pushed {
    public override int Push(int force) => 0;
  }

  static readonly Pushed[] own = { new Crate(), new Wall() };
  static readonly Bench.Body[] hosts = { new Bench.Body() };
  static readonly string[] names = { "twelve chars" };

  static int PushOwn(int times) {
    Pushed crate = own[0];
    int force = 0;
    for (int i = 0; i < times; i++) force = crate.Push(i);
    return force;
  }

  static int PushHost(int times) {
    Bench.Body body = hosts[0];
    int force = 0;
    for (int i = 0; i < times; i++) force = body.Push(i);
    return force;
  }

  static int RenameHost(int times) {
    Bench.Body body = hosts[0];
    string name = names[0];
    int force = 0;
    for (int i = 0; i < times; i++) force = body.Rename(name);
    return force;
  }
}
