using Engine;

namespace App.Main {

/// <summary>Says what a finger, a camera's look or a look downwards meets. Only objects with a collider can be met.
/// <code>
/// if (door.IsRayHit(Camera.Main, Input.MousePosition.XY)) Open();
/// ball.Position(ball.GetRayDownHitPoint());   // drops it onto the floor
/// </code>
/// A <c>Vector2</c> is a point of the screen, a <c>Vector3</c> one of the world. <c>layerMask</c> has a bit for each layer
/// that counts.</summary>
public static class RayExtension {
  const float Far = 2000, NearBelow = 100, FarBelow = 1000;

  // Whether the ray meets the object, even behind others.
  public static bool IsRayHit(this SceneObject obj, Camera camera, Vector2 screenPosition, int layerMask = -1) =>
      obj.IsRayHit(ToScreen(camera, screenPosition), layerMask);
  public static bool IsRayHit(this SceneObject obj, Camera camera, Vector3 WorldPosition, int layerMask = -1) =>
      obj.IsRayHit(ToWorld(camera, WorldPosition), layerMask);
  public static bool IsRayHit(this SceneObject obj, Ray ray, int layerMask = -1) =>
      IndexOf(obj, Physics.RaycastAll(ray, Far, layerMask)) >= 0;

  /// <summary>The nearest object that the ray meets, or null.</summary>
  public static SceneObject RayHit(this Ray ray, int layerMask = -1) =>
      Physics.Raycast(ray, out Engine.RayHit hit, Far, layerMask) ? hit.Transform.Owner : null;
  public static SceneObject RayHit(this Camera camera, Vector2 screenPosition, int layerMask = -1) =>
      ToScreen(camera, screenPosition).RayHit(layerMask);
  public static SceneObject RayHit(this Camera camera, Vector3 worldPosition, int layerMask = -1) =>
      ToWorld(camera, worldPosition).RayHit(layerMask);

  /// <summary>Whether the camera sees anything in the direction of this point of the world.</summary>
  public static bool IsInArea(this Camera camera, Vector3 position, int layerMask = -1) =>
      Physics.Raycast(ToWorld(camera, position), Far, layerMask);

  // The other rays begin at an object, moved by `offset`, and go to where its feet point.

  public static RayHit[] GetRayDownHits(this Transform tf, int layerMask = -1, Vector3 offset = default(Vector3)) =>
      Physics.RaycastAll(Down(tf, offset), NearBelow, layerMask);
  public static bool IsRayDownHit(this SceneObject obj, Transform tf, int layerMask = -1) =>
      IndexOf(obj, tf.GetRayDownHits(layerMask)) >= 0;
  /// <summary>Where the ray meets <c>obj</c>; the world's origin when it doesn't.</summary>
  public static Vector3 GetRayDownHitPoint(this SceneObject obj, Transform tf, int layerMask = -1,
                                           Vector3 offset = default(Vector3)) {
    RayHit[] hits = tf.GetRayDownHits(layerMask, offset);
    int index = IndexOf(obj, hits);
    return index >= 0 ? hits[index].point : Vector3.Zero;
  }
  /// <summary>Where the ray meets something first; the world's origin when there is nothing. A <c>MeshCollider</c> is met
  /// from inside, too, so an object that has one finds itself unless <c>layerMask</c> leaves it out.</summary>
  public static Vector3 GetRayDownHitPoint(this Transform tf, int layerMask = -1, Vector3 offset = default(Vector3)) =>
      Physics.Raycast(Down(tf, offset), out Engine.RayHit hit, FarBelow, layerMask) ? hit.point : Vector3.Zero;
  /// <summary>The nearest object below, or null.</summary>
  public static SceneObject RayDownHit(this Transform tf, int layerMask = -1, Vector3 offset = default(Vector3)) =>
      Down(tf, offset).RayHit(layerMask);

  static Ray ToScreen(Camera camera, Vector2 point) => camera.ScreenRay(new Vector3(point.x, point.y, 0));
  static Ray ToWorld(Camera camera, Vector3 point) {
    Vector3 origin = camera.Transform.Position;
    return Ray.From(origin, point - origin);
  }
  static Ray Down(Transform tf, Vector3 offset) => Ray.From(tf.Position + offset, -tf.Up);
  static int IndexOf(SceneObject obj, RayHit[] hits) =>
      System.Array.FindIndex(hits, hit => hit.collider.Owner == obj);
}

}
