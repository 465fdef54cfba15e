using System;
using System.Linq;
using App.Main;
using Engine;

/// Calls on transforms, the rectangles of widgets, and what rays meet.
static class Placement {
  static Transform New(string name, Transform parent = null) => SceneObject.Create(name).Transform.Parent(parent);

  public static void ObjectsAreFound() {
    Transform a = New("A"), b = New("B", a), c = New("C", b), deep = New("X", c), near = New("X", a);
    Check.Equal("A", a.GetPath());
    Check.Equal("A/B/C", c.GetPath());
    Check.Equal(c, a.FindByPath("B.C"));
    Check.Equal(c, a.FindByPath("B/C"));
    Check.True(a.FindByPath("C") == null);
    Check.Equal(near, a.SeekTrans("X"));
    Check.Equal(deep, b.SeekTrans("X"));
    Check.True(a.SeekTrans("Y") == null);
    Check.Equal(a, a.FindChildRecursion("a", StringComparison.OrdinalIgnoreCase));
    Check.Equal(deep, a.FindChildRecursion("X"));
    Check.Equal(near, a.FindChildRecursion(each => each.ChildCount == 0 && each.Parent == a));
    string names = "";
    a.ActionRecursion(each => names += each.Name);
    Check.Equal("ABCXX", names);
    Check.Items("B, X", a.GetComponentsInFirstHierarchyChildren<Transform>().Select(each => each.Name));
  }

  public static void ObjectsAreRearranged() {
    Transform room = New("room").Position(1, 2, 3), a = New("a", room), b = New("b", room), c = New("c").LocalScale(2);
    b.AsFirstSibling();
    Check.Equal(1, a.Owner.SiblingIndex);
    b.AsLastSibling();
    Check.Equal(0, a.SiblingIndex(0).Owner.SiblingIndex);
    a.LocalPosition(5, 6, 7).LocalRotation(0, 90, 0);
    c.CopyDataFromTrans(a);
    Check.Equal(room, c.Parent);
    Check.Equal(new Vector3(6, 8, 10), c.Position);
    Check.Equal(Vector3.One, c.LocalScale);
    Check.Equal(new Vector3(6, 8, 10), c.AsRootTransform().Position);
    New("lid", New("box", room));
    room.ActionRecursion(each => { if (each.Name == "box") each.DestroySceneObj(); });
    Check.Equal(null, room.SeekTrans("lid"));
    Check.Equal(room.Owner, room.Owner.DestroyChildren());
    Check.True(a == null && b == null && c != null);
    room.DestroyChildren();  // they are still listed until the end of the frame
    Check.Equal(null, room.SeekTrans("a"));
  }

  public static void SingleNumbersAreSet() {
    Transform t = New("t").Position(1, 2, 3);
    t.SetX(4);
    t.SetY(5);
    t.SetZ(6);
    Check.Equal(new Vector3(4, 5, 6), t.Position);
    t.SetXY(new Vector3(7, 8, 9));
    Check.Equal(new Vector3(7, 8, 6), t.Position);
    t.SetXZ(new Vector3(1, 2, 3));
    Check.Equal(new Vector3(1, 8, 3), t.Position);
    Check.Equal(new Vector3(2, 2, 2), t.Position(2).Position);
    Check.Equal(new Vector3(3, 4, 2), t.Position(3, 4).Position);
    Check.Equal(new Vector3(3, 1, 4), t.PositionY(1).PositionZ(z => z * 2).Position);

    Transform child = New("child", t.LocalScale(2).Rotation(0, 0, 90));
    child.LocalIdentity().LocalPositionX(1).LocalPositionY(2);
    child.SetLocalZ(3);
    Check.Equal(new Vector3(1, 2, 3), child.LocalPosition);
    Check.Equal(new Vector3(1, 2, 5), child.LocalScale(1, 2).LocalScaleZ(5).GetLocalScale());
    child.SetLocalAngleX(30);
    child.SetLocalAngleY(40);
    Check.True((child.LocalEulerAngles - new Vector3(30, 40, 0)).Length < 0.001f);
    Check.True(child.Identity().GetPosition().Length < 0.001f);
    Check.True((child.LocalScaleIdentity().GetWorldScale() - new Vector3(2, 2, 2)).Length < 0.001f);
  }

  public static void TheWorldsAxesCount() {
    Transform t = New("t", New("parent").Rotation(0, 90, 0)).LocalRotation(90, 0, 0).Position(0);
    t.TranslateWorld(1, 2, 3);
    t.TranslateWorld(new Vector2(1, 1));
    Check.True((t.Position - new Vector3(2, 3, 3)).Length < 0.001f);
    Vector3 up = t.Up;
    t.RotateWorld(0, 90);
    Check.True((t.Up - Quaternion.Euler(0, 90, 0) * up).Length < 0.001f);
  }

  public static void WidgetsHaveRectangles() {
    var card = New("canvas").Owner.AddComponent<UiTransform>();
    var a = New("a", card).Owner.AddComponent<UiTransform>();
    var b = New("b", card).Owner.AddComponent<UiTransform>();
    Check.Equal(a, a.GetRectTransform());
    Check.True(New("plain").GetRectTransform() == null);
    a.AnchorPosX(3).AnchorPosY(4).SetSizeWidth(50).SetSizeHeight(60);
    Check.Equal(new Vector2(3, 4), a.AnchoredPosition);
    a.AnchorPositionZ(5);
    a.SetAnchoredX(7);
    a.SetHeight(70);
    a.Pivot = new Vector2(0, 1);
    a.AnchorMin = Vector2.Zero;
    b.CopyFrom(a);
    Check.Equal(a.AnchoredPosition3D, b.AnchoredPosition3D);
    Check.Equal(a.SizeDelta, b.SizeDelta);
    Check.Equal(a.Rect.Size, b.Rect.Size);
    Check.Equal(a.Pivot, b.Pivot);

    b.SetAnchors(Vector2.Zero, Vector2.Zero);
    b.Pivot = new Vector2(0.5f, 0.5f);
    b.SetSize(new Vector2(20, 10));
    b.AnchorPosition(30, 40, 0);
    Check.Equal(new Vector2(-20, -10), b.GetPosInRootTrans(card));  // the canvas's middle is its origin
    Check.Equal(new Vector2(20, 10), b.GetWorldSize());
  }

  static SceneObject Ball(string name, float x, float y, float z, int layer = 0) {
    SceneObject ball = SceneObject.Create(name).Layer(layer);
    ball.Transform.Position(x, y, z);
    ball.AddComponent<SphereCollider>();
    return ball;
  }

  public static void RaysMeetWhatIsInTheirWay() {
    SceneObject near = Ball("near", 0, 0, 5, 2), far = Ball("far", 0, 0, 1500), beyond = Ball("beyond", 0, 0, 2500);
    Ray ray = Ray.From(Vector3.Zero, Vector3.Forward);
    Check.True(near.IsRayHit(ray) && far.IsRayHit(ray) && !beyond.IsRayHit(ray));
    Check.Equal(near, ray.RayHit());
    Check.Equal(far, ray.RayHit(1));
    Check.True(ray.RayHit(1 << 9) == null);

    Camera camera = SceneObject.Create("camera").AddComponent<Camera>();
    Vector2 middle = new Vector2(camera.PixelWidth / 2f, camera.PixelHeight / 2f);
    camera.Transform.Position(0, 0, -3);
    Check.Equal(near, camera.RayHit(middle));
    Check.True(far.IsRayHit(camera, middle) && !far.IsRayHit(camera, Vector2.Zero));
    // As a point of the world, the same numbers lie elsewhere.
    Check.True(camera.RayHit(new Vector3(middle.x, middle.y, 0)) == null);
    Check.True(camera.IsInArea(new Vector3(0, 0, 1)) && !camera.IsInArea(new Vector3(0, 9, 0)));
  }

  public static void ProbesLookDown() {
    SceneObject shelf = Ball("shelf", 100, -10, 0), floor = Ball("floor", 100, -150, 0), top = Ball("top", 100, 10, 0);
    Transform probe = New("probe").Position(100, 0, 0);
    Check.True(shelf.IsRayDownHit(probe) && !floor.IsRayDownHit(probe) && !top.IsRayDownHit(probe));
    Check.Equal(shelf, probe.RayDownHit());
    Check.Equal(1, probe.GetRayDownHits().Length);
    Check.True((probe.GetRayDownHitPoint() - new Vector3(100, -9.5f, 0)).Length < 0.001f);
    Check.True((floor.GetRayDownHitPoint(probe, -1, new Vector3(0, -100, 0)) - new Vector3(100, -149.5f, 0)).Length < 0.01f);
    Check.Equal(Vector3.Zero, floor.GetRayDownHitPoint(probe));
    Check.Equal(top, probe.Rotation(180, 0, 0).RayDownHit());
  }
}
