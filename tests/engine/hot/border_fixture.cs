using System;
using System.Collections.Generic;
using System.Linq;

namespace Harbour {

/// What only C# can say of this host: generic classes, extensions and further members of the host's own classes.
public class Berth<T> where T : class {
  readonly Func<Boat, T> _keeper;

  public Berth(Boat boat, Func<Boat, T> keeper) {
    Boat = boat;
    _keeper = keeper;
  }

  public Boat Boat { get; }
  public T Keeper => _keeper(Boat);
  public static int Count { get; private set; }
  public static Berth<T> Next(Boat boat, Func<Boat, T> keeper) {
    ++Count;
    return new Berth<T>(boat, keeper);
  }
}

public static class Lists {
  public static T Busiest<T>(this List<T> items, Func<T, int> busyness) => items.OrderByDescending(busyness).First();
  public static string Join<T>(this T[] items, string separator) => string.Join(separator, items);
}

public interface IBerthed<T> { T Berth { get; } }
partial interface IMoored : IBerthed<int> {}

partial class Port {
  public static (string label, int weight) Heaviest(IEnumerable<Crate> crates = null, Dictionary<string, int> barrels = null) {
    var crate = FormerHeaviest(crates, barrels);
    return (crate.label, crate.weight);
  }

  static int _moored;

  public static Berth<T> Moor<T>(Boat boat) where T : class, new() {
    ++_moored;
    Func<string> describe = () => _moored + " " + Secret(boat);
    boat.name = describe();
    return Berth<T>.Next(boat, _ => new T());
  }
  static string Secret(Boat boat) => boat.Kind();

  public static int Sum(params int[] numbers) => numbers.Select(number => Negate((sbyte)-number)).Sum(number => (int)number);
}

partial class Boat : IEnumerable<int> {
  public IEnumerator<int> GetEnumerator() {
    foreach (int depth in soundings) yield return depth;
  }
  System.Collections.IEnumerator System.Collections.IEnumerable.GetEnumerator() => GetEnumerator();
}

partial struct Ray {
  public Ray(Engine.Vector3 direction) : this(new Engine.Vector3(), direction) {}
  public float Length => Math.Abs(direction.x) + Math.Abs(direction.y) + Math.Abs(direction.z);
  public static Ray operator *(Ray ray, float factor) =>
      new Ray(ray.origin, new Engine.Vector3(ray.direction.x * factor, ray.direction.y * factor, ray.direction.z * factor));
}

}
