using System;
using System.Collections.Generic;

// Virtual calls over a thousand entities of three classes.
abstract class Entity {
  public double x, speed;
  public abstract void Update(double dt);
}

class Walker : Entity {
  public override void Update(double dt) { x += speed * dt; }
}

class Bouncer : Entity {
  public override void Update(double dt) {
    x += speed * dt;
    if (x > 10 || x < 0) speed = -speed;
  }
}

class Faller : Entity {
  public override void Update(double dt) {
    speed -= 9.8 * dt;
    x += speed * dt;
    if (x < 0) x = speed = 5;
  }
}

static class Entities {
  static void Main() {
    var all = new List<Entity>();
    for (int i = 0; i < 1000; i++) {
      Entity entity = i % 3 == 0 ? new Walker() : i % 3 == 1 ? (Entity) new Bouncer() : new Faller();
      entity.x = i % 10;
      entity.speed = 1 + i % 7;
      all.Add(entity);
    }
    for (int tick = 0; tick < 3000; tick++) {
      foreach (Entity entity in all) entity.Update(0.016);
    }
    double total = 0;
    foreach (Entity entity in all) total += entity.x;
    Console.WriteLine(total.ToString("F3"));
  }
}
