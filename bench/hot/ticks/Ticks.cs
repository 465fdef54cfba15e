using System.Collections.Generic;
using Engine;

// A game's frames: every object reads the vectors of its body in the host, and writes them back.
abstract class Actor {
  public Bench.Body body;
  public abstract void Update(float dt);
}

class Drifter : Actor {
  public override void Update(float dt) {
    Vector3 at = body.Position, by = body.Velocity;
    body.Position = new Vector3(at.x + by.x * dt, at.y + by.y * dt, at.z + by.z * dt);
  }
}

class Ball : Drifter {
  public override void Update(float dt) {
    Vector3 by = body.Velocity;
    by.y = body.Position.y < 0 ? 5 : by.y - 9.8f * dt;
    body.Velocity = by;
    base.Update(dt);
  }
}

static class Ticks {
  static readonly List<Actor> actors = new List<Actor>();

  static void Populate(int count) {
    for (int i = 0; i < count; i++) {
      Actor actor = i % 2 == 0 ? new Ball() : new Drifter();
      actor.body = new Bench.Body { Velocity = new Vector3(1, i % 5, 2) };
      actors.Add(actor);
    }
  }

  static void Tick(float dt) {
    foreach (Actor actor in actors) actor.Update(dt);
  }
}

// A world of so many live objects, a few of which are replaced in every frame, among much that dies at once.
static class Litter {
  class Thing {
    public Thing neighbour;
    public string name;
  }

  static Thing[] things;
  static int next;

  static void Populate(int count) {
    things = new Thing[count];
    for (int i = 0; i < count; i++) things[i] = new Thing();
    for (int i = 0; i < count; i++) things[i].neighbour = things[(int)(i * 7919L % count)];
  }

  static void Tick(float dt) {
    for (int i = 0; i < 1000; i++) {
      var thing = new Thing { name = "thing" + i };
      if (i % 10 == 0) things[next = (next + 4999) % things.Length].neighbour = thing;
    }
  }
}
