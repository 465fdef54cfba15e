namespace System.Numerics {
  public partial struct Vector2 {
    public static Vector2 Reflect(Vector2 vector, Vector2 normal) => vector - 2 * Dot(vector, normal) * normal;
    public static Vector2 Transform(Vector2 position, Matrix4x4 matrix) {
      Vector3 moved = Vector3.Transform(new Vector3(position, 0), matrix);
      return new Vector2(moved.X, moved.Y);
    }
    public static Vector2 Transform(Vector2 value, Quaternion rotation) {
      Vector3 turned = Vector3.Transform(new Vector3(value, 0), rotation);
      return new Vector2(turned.X, turned.Y);
    }
  }

  public partial struct Vector3 {
    public Vector3(Vector2 value, float z) : this(value.X, value.Y, z) {}

    public static Vector3 Reflect(Vector3 vector, Vector3 normal) => vector - 2 * Dot(vector, normal) * normal;
    public static Vector3 Cross(Vector3 vector1, Vector3 vector2) =>
        new Vector3(vector1.Y * vector2.Z - vector1.Z * vector2.Y, vector1.Z * vector2.X - vector1.X * vector2.Z,
                    vector1.X * vector2.Y - vector1.Y * vector2.X);
    public static Vector3 Transform(Vector3 position, Matrix4x4 matrix) =>
        TransformNormal(position, matrix) + matrix.Translation;
    public static Vector3 TransformNormal(Vector3 normal, Matrix4x4 matrix) =>
        new Vector3(normal.X * matrix.M11 + normal.Y * matrix.M21 + normal.Z * matrix.M31,
                    normal.X * matrix.M12 + normal.Y * matrix.M22 + normal.Z * matrix.M32,
                    normal.X * matrix.M13 + normal.Y * matrix.M23 + normal.Z * matrix.M33);
    public static Vector3 Transform(Vector3 value, Quaternion rotation) {
      var axis = new Vector3(rotation.X, rotation.Y, rotation.Z);
      Vector3 across = 2 * Cross(axis, value);
      return value + rotation.W * across + Cross(axis, across);
    }
  }

  public partial struct Vector4 {
    public Vector4(Vector2 value, float z, float w) : this(value.X, value.Y, z, w) {}
    public Vector4(Vector3 value, float w) : this(value.X, value.Y, value.Z, w) {}

    public static Vector4 Transform(Vector4 vector, Matrix4x4 matrix) =>
        vector.X * matrix.Row(0) + vector.Y * matrix.Row(1) + vector.Z * matrix.Row(2) + vector.W * matrix.Row(3);
    public static Vector4 Transform(Vector3 position, Matrix4x4 matrix) => Transform(new Vector4(position, 1), matrix);
  }
}
