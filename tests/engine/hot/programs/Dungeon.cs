// A crawl through a dungeon: entities with components, an event bus, behaviour trees, and coroutines for what lasts.
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

interface IComponent {}

struct Place : IComponent {
  public int X, Y;

  public IEnumerable<Place> Neighbours() {
    yield return new Place { X = X + 1, Y = Y };
    yield return new Place { X = X, Y = Y + 1 };
    yield return new Place { X = X - 1, Y = Y };
    yield return new Place { X = X, Y = Y - 1 };
  }
}

struct Body : IComponent {
  public string Name;
  public short Health, Strength;
  public Traits Traits;
}

[Flags]
enum Traits : byte { None = 0, Hero = 1, Venomous = 2, Slow = 4 }

static class Store<T> where T : struct, IComponent {
  public static T[] All = new T[1];
}

struct Entity {
  static int _count;

  int _id;

  public static Entity New() => new Entity { _id = _count++ };

  public ref T Get<T>() where T : struct, IComponent {
    if (_id >= Store<T>.All.Length) Array.Resize(ref Store<T>.All, 2 * _id);
    return ref Store<T>.All[_id];
  }

  public Entity With<T>(T component) where T : struct, IComponent {
    Get<T>() = component;
    return this;
  }

  public bool Is(Traits traits) => (Get<Body>().Traits & traits) != 0;
  public bool IsAlive => Get<Body>().Health > 0;
  public override string ToString() => Get<Body>().Name;
}

abstract class Happening {
  public Entity Victim;
}

class Wound : Happening {
  public object Cause;
  public int Damage;
  public override string ToString() => $"{Cause} takes {Damage} from {Victim}, leaving {Victim.Get<Body>().Health}";
}

class Death : Happening {
  public override string ToString() => $"{Victim} ({Victim.Get<Body>().Traits}) dies";
}

class Bus {
  readonly List<Delegate> _listeners = new List<Delegate>();

  public IDisposable On<T>(Action<T> listener) where T : Happening {
    _listeners.Add(listener);
    return new Subscription { End = () => _listeners.Remove(listener) };
  }

  // Who listens for a base class hears of all that derive from it.
  public void Tell<T>(T happening) where T : Happening {
    foreach (var listener in _listeners.OfType<Action<T>>().ToList()) listener(happening);
  }

  class Subscription : IDisposable {
    public Action End;
    void IDisposable.Dispose() => End();
  }
}

class Behaviour {
  public readonly Predicate<Entity> Run;

  public Behaviour(Predicate<Entity> run) { Run = run; }

  public static Behaviour operator &(Behaviour a, Behaviour b) => new Behaviour(self => a.Run(self) && b.Run(self));
  public static Behaviour operator |(Behaviour a, Behaviour b) => new Behaviour(self => a.Run(self) || b.Run(self));
}

class Dungeon {
  static readonly string[] Map = {
    "###############",
    "#@..#...s.#..o#",
    "#.#.#.###.#.#.#",
    "#.#...#r....#.#",
    "#.###.#.###.#.#",
    "#r....#...#..s#",
    "###############"
  };

  static readonly IReadOnlyDictionary<char, Body> Kinds = new Dictionary<char, Body> {
    ['@'] = new Body { Name = "knight", Health = 60, Strength = 6, Traits = Traits.Hero },
    ['r'] = new Body { Name = "rat", Health = 5, Strength = 2 },
    ['s'] = new Body { Name = "snake", Health = 8, Strength = 3, Traits = Traits.Venomous },
    ['o'] = new Body { Name = "ogre", Health = 20, Strength = 9, Traits = Traits.Slow | Traits.Venomous }
  };

  readonly List<Entity> _entities = new List<Entity>();
  readonly List<IEnumerator> _effects = new List<IEnumerator>();
  readonly Bus _bus = new Bus();
  int _turn, _dice = 7;

  Dungeon() {
    for (int y = 0; y < Map.Length; y++) {
      for (int x = 0; x < Map[y].Length; x++) {
        if (Kinds.TryGetValue(Map[y][x], out Body body))
          _entities.Add(Entity.New().With(body).With(new Place { X = x, Y = y }));
      }
    }
  }

  IEnumerable<Entity> Living => _entities.Where(entity => entity.IsAlive);

  IEnumerable<Entity> FoesOf(Entity self) => Living.Where(other => other.Is(Traits.Hero) != self.Is(Traits.Hero));

  int Roll(int sides) => 1 + (_dice = (int)(_dice * 48271L % int.MaxValue)) % sides;

  void Hurt(Entity victim, object cause, int damage) {
    ref Body body = ref victim.Get<Body>();
    body.Health -= (short)damage;
    _bus.Tell(new Wound { Victim = victim, Cause = cause, Damage = damage });
    if (body.Health <= 0) _bus.Tell(new Death { Victim = victim });
  }

  IEnumerator Venom(Entity victim) {
    try {
      for (int dose = 2; dose > 0 && victim.IsAlive; dose--) {
        Hurt(victim, "venom", dose);
        yield return null;
      }
    } finally {
      Log("venom wears off");
    }
  }

  bool Strike(Entity self) {
    foreach (Entity foe in FoesOf(self)) {
      if (!self.Get<Place>().Neighbours().Contains(foe.Get<Place>())) continue;
      Hurt(foe, self, Roll(self.Get<Body>().Strength));
      if (self.Is(Traits.Venomous)) _effects.Add(Venom(foe));
      return true;
    }
    return false;
  }

  // Floods out from the foes; where the flood first touches the hunter is the way to the nearest of them.
  bool Hunt(Entity self) {
    var open = new Queue<Place>(FoesOf(self).Select(foe => foe.Get<Place>()));
    var closed = new HashSet<Place>(Living.Select(entity => entity.Get<Place>()));
    while (open.Count > 0) {
      Place place = open.Dequeue();
      foreach (Place next in place.Neighbours()) {
        if (next.Equals(self.Get<Place>())) return self.With(place).IsAlive;
        if (Map[next.Y][next.X] != '#' && closed.Add(next)) open.Enqueue(next);
      }
    }
    return false;
  }

  void Log(object what) => Console.WriteLine("{0:00} {1}", _turn, what);

  void Play() {
    var isAwake = new Behaviour(self => !self.Is(Traits.Slow) || _turn % 2 == 0);
    Behaviour mind = isAwake & (new Behaviour(Strike) | new Behaviour(Hunt));
    var losses = new SortedList<string, int>();
    using (_bus.On<Happening>(Log))
    using (_bus.On((Wound wound) => {
      losses.TryGetValue(wound.Victim.ToString(), out int before);
      losses[wound.Victim.ToString()] = before + wound.Damage;
    })) {
      for (_turn = 1; Living.Any(entity => FoesOf(entity).Any()); _turn++) {
        foreach (Entity entity in Living) mind.Run(entity);
        _effects.RemoveAll(effect => !effect.MoveNext());
      }
    }
    foreach (IDisposable effect in _effects) effect.Dispose();
    _bus.Tell(new Death());
    foreach (var loss in losses) Console.WriteLine(loss.Key.PadRight(8, '.') + new string('*', loss.Value));
  }

  static void Main() => new Dungeon().Play();
}
