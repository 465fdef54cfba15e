using System;

// A floating-point loop on fields.
class Body {
  public double x, y, z, vx, vy, vz, mass;
}

static class Planets {
  static void Advance(Body[] bodies, double dt) {
    for (int i = 0; i < bodies.Length; i++) {
      Body a = bodies[i];
      for (int j = i + 1; j < bodies.Length; j++) {
        Body b = bodies[j];
        double dx = a.x - b.x, dy = a.y - b.y, dz = a.z - b.z;
        double squared = dx * dx + dy * dy + dz * dz + 0.01;
        double pull = dt / (squared * Math.Sqrt(squared));
        a.vx -= dx * b.mass * pull;
        a.vy -= dy * b.mass * pull;
        a.vz -= dz * b.mass * pull;
        b.vx += dx * a.mass * pull;
        b.vy += dy * a.mass * pull;
        b.vz += dz * a.mass * pull;
      }
    }
    foreach (Body body in bodies) {
      body.x += dt * body.vx;
      body.y += dt * body.vy;
      body.z += dt * body.vz;
    }
  }

  static void Main() {
    var bodies = new Body[5];
    for (int i = 0; i < bodies.Length; i++) {
      bodies[i] = new Body { x = 3 * i, z = 0.1 * i, vy = i == 0 ? 0 : Math.Sqrt(40.0 / (3 * i)), mass = i == 0 ? 40 : 0.01 };
    }
    for (int step = 0; step < 80000; step++) Advance(bodies, 0.001);
    Console.WriteLine(bodies[4].x.ToString("F6"));
  }
}
