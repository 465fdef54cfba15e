using System;
using App.Main;
using Engine;
using Object = Engine.Object;

/// Calls on scene objects and their components.
static class SceneObjects {
  class Lamp : Component {
    public int light = 1;
  }

  static SceneObject Room(out SceneObject table, out SceneObject cup) {
    SceneObject room = SceneObject.Create("room");
    table = SceneObject.Create("table");
    cup = SceneObject.Create("cup");
    table.SetParent(room);
    cup.SetParent(table);
    return room;
  }

  public static void LayersReachAsFarAsAsked() {
    SceneObject room = Room(out SceneObject table, out SceneObject cup);
    cup.SetActive(false);
    room.SetLayer(3, false);
    Check.Items("3, 0, 0", new[] {room.layer, table.layer, cup.layer});
    room.SetLayer(5);
    Check.Items("5, 5, 5", new[] {room.layer, table.layer, cup.layer});

    LayerNames.Set(8, "toys");
    Check.Equal("cup", cup.Layer("toys").Name);
    Check.Equal(table.Transform, table.Transform.Layer(4));
    Check.Items("5, 4, 8", new[] {room.layer, table.layer, cup.layer});
    Check.Throws<ArgumentException>(() => cup.Layer("ghosts"));
  }

  public static void ComponentsAreFoundOrAdded() {
    SceneObject lamp = SceneObject.Create("lamp");
    Lamp first = lamp.GetOrAddComponent<Lamp>();
    Check.Equal(first, lamp.Transform.GetOrAddComponent<Lamp>());
    Check.Equal(first, (Lamp)lamp.GetOrAddComponent(typeof(Lamp)));
    first.DestroySelf();
    Check.True(first != lamp.GetOrAddComponent<Lamp>());
  }

  public static void CopiesAreOfTheSameClass() {
    SceneObject room = Room(out SceneObject table, out SceneObject cup);
    cup.Transform.Position = new Vector3(1, 2, 3);
    Lamp lamp = cup.AddComponent<Lamp>();
    cup.AddComponent<Lamp>().light = 7;
    lamp.light = 3;

    Lamp copy = lamp.Instantiate().Name("second");
    Check.Equal(3, copy.light);
    Check.Equal("second", copy.Owner.Name);
    Check.True(copy != lamp && copy.Owner.Parent == null);
    Check.Equal(7, cup.GetComponents<Lamp>()[1].Instantiate(Vector3.Up, Quaternion.Identity).light);

    table.Transform.Position = new Vector3(10, 0, 0);
    SceneObject placed = cup.Instantiate(new Vector3(0, 5, 0), Quaternion.Identity, table.Transform);
    Check.Equal(new Vector3(0, 5, 0), placed.Transform.Position);
    Check.Equal(table, placed.Parent);
    Check.Equal(new Vector3(11, 2, 3), cup.InstantiateWithParent(table.Transform).Transform.Position);
    Check.Equal(new Vector3(1, 2, 3), cup.InstantiateWithParent(room.Transform).Transform.LocalPosition);
    placed = cup.InstantiateWithParent(room.Transform, true);
    Check.Equal(cup.Transform.Position, placed.Transform.Position);
    Check.Throws<NullReferenceException>(() => ((SceneObject)null).Instantiate());
  }

  public static void WhatIsGoneIsLeftAlone() {
    SceneObject room = Room(out SceneObject table, out SceneObject cup);
    Transform place = cup.Transform;
    cup.AddComponent<Lamp>().DestroySceneObj();
    Check.True(cup == null && table != null);
    cup.DestroySelfGracefully();
    place.DestroySceneObjGracefully();
    place.DestroySceneObjAfterDelayGracefully(1);
    Check.Throws<NullReferenceException>(() => cup.DestroySelf());
    Check.Throws<NullReferenceException>(() => place.DestroySceneObj());
    Check.Equal(room, room.DestroySelfAfterDelay(1));
    Check.True(room != null);
  }

  public static void ObjectsOutliveTheirScene() {
    Scene first = Scene.Active();
    Scene second = Scene.Create("second");
    Scene.SetActive(second);
    SceneObject kept = SceneObject.Create("kept").DontDestroyOnLoad(), dropped = SceneObject.Create("dropped");
    SceneObject back = SceneObject.Create("back").Transform.DontDestroyOnLoad().Owner;
    back.RemoveDontDestroyOnLoad();
    Scene.SetActive(first);
    Scene.Unload(second);
    Check.True(kept != null && dropped == null && back == null);
    kept.Destroy();
  }

  public static void ObjectsAreSeenAsOtherClasses() {
    object lamp = SceneObject.Create("lamp");
    Check.Equal("lamp", lamp.As<Object>().Name);
    Check.True(lamp.As<Transform>() == null);
  }
}
