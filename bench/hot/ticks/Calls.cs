using System;
using System.Collections.Generic;
using System.Linq;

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

  struct OwnVector {
    public float x, y, z;
    public OwnVector(float x, float y, float z) {
      this.x = x;
      this.y = y;
      this.z = z;
    }
    public static OwnVector operator +(OwnVector a, OwnVector b) => new OwnVector(a.x + b.x, a.y + b.y, a.z + b.z);
    public static OwnVector operator *(OwnVector a, float s) => new OwnVector(a.x * s, a.y * s, a.z * s);
  }

  static float MoveOwn(int times) {
    OwnVector at = new OwnVector(), speed = new OwnVector(1, 2, 3);
    for (int i = 0; i < times; i++) at = at + speed * 0.016f;
    return at.x + at.y + at.z;
  }

  static float MoveHost(int times) {
    Engine.Vector3 at = new Engine.Vector3(), speed = new Engine.Vector3 { x = 1, y = 2, z = 3 };
    for (int i = 0; i < times; i++) at = at + speed * 0.016f;
    return at.x + at.y + at.z;
  }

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

  static string[][] rows;
  static void KeepOwnRows(int count) => rows = Bench.Body.NewLabels(count).ToArray();
  static void KeepSharedRows(int count) => rows = hosts[0].KeepLabels(count).ToArray();

  static List<List<int>> lists;
  static void MakeLists(int count) => lists = Enumerable.Range(0, count).Select(i => new List<int> { i }).ToList();

  /// The host keeps the lists, and each of them comes back as the one that it was.
  static bool LendLists() {
    hosts[0].Cargo = lists;
    return lists.All(list => list.Count == 1) && hosts[0].Cargo == lists;
  }

  static event Action Rung;
  static Action[] listeners;
  static void MakeListeners(int count) {
    Rung = null;
    listeners = Enumerable.Range(0, count).Select(i => new Action(() => i++)).ToArray();
  }
  static void AddListeners() {
    foreach (Action listener in listeners) Rung += listener;
  }

  class Item {
    public int weight;
  }
  static Item[] MakeItems(int count) => Enumerable.Range(0, count).Select(i => new Item { weight = i }).ToArray();

  static int RenameHost(int times) {
    Bench.Body body = hosts[0];
    string name = names[0];
    int force = 0;
    for (int i = 0; i < times; i++) force = body.Rename(name);
    return force;
  }
}
