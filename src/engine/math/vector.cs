// What hot code does so often that a call of the host would be most of it: the interpreter inlines these.
namespace Engine {

partial struct Vector2 {
  public static Vector2 operator +(Vector2 a, Vector2 b) => new Vector2 { x = a.x + b.x, y = a.y + b.y };
  public static Vector2 operator -(Vector2 a, Vector2 b) => new Vector2 { x = a.x - b.x, y = a.y - b.y };
  public static Vector2 operator -(Vector2 a) => new Vector2 { x = -a.x, y = -a.y };
  public static Vector2 operator *(Vector2 a, float s) => new Vector2 { x = a.x * s, y = a.y * s };
  public static Vector2 operator *(float s, Vector2 a) => new Vector2 { x = a.x * s, y = a.y * s };
  public static Vector2 operator /(Vector2 a, float s) => new Vector2 { x = a.x / s, y = a.y / s };
}

partial struct Vector3 {
  public static Vector3 operator +(Vector3 a, Vector3 b) => new Vector3 { x = a.x + b.x, y = a.y + b.y, z = a.z + b.z };
  public static Vector3 operator -(Vector3 a, Vector3 b) => new Vector3 { x = a.x - b.x, y = a.y - b.y, z = a.z - b.z };
  public static Vector3 operator -(Vector3 a) => new Vector3 { x = -a.x, y = -a.y, z = -a.z };
  public static Vector3 operator *(Vector3 a, float s) => new Vector3 { x = a.x * s, y = a.y * s, z = a.z * s };
  public static Vector3 operator *(float s, Vector3 a) => new Vector3 { x = a.x * s, y = a.y * s, z = a.z * s };
  public static Vector3 operator /(Vector3 a, float s) => new Vector3 { x = a.x / s, y = a.y / s, z = a.z / s };
}

partial struct Vector4 {
  public static Vector4 operator +(Vector4 a, Vector4 b) =>
      new Vector4 { x = a.x + b.x, y = a.y + b.y, z = a.z + b.z, w = a.w + b.w };
  public static Vector4 operator -(Vector4 a, Vector4 b) =>
      new Vector4 { x = a.x - b.x, y = a.y - b.y, z = a.z - b.z, w = a.w - b.w };
  public static Vector4 operator *(Vector4 a, float s) =>
      new Vector4 { x = a.x * s, y = a.y * s, z = a.z * s, w = a.w * s };
  public static Vector4 operator *(float s, Vector4 a) =>
      new Vector4 { x = a.x * s, y = a.y * s, z = a.z * s, w = a.w * s };
  public static Vector4 operator /(Vector4 a, float s) =>
      new Vector4 { x = a.x / s, y = a.y / s, z = a.z / s, w = a.w / s };
}

}
