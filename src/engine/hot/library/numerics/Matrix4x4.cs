namespace System.Numerics {
  /// Vectors are rows: `a * b` is first `a`, then `b`. Angles are in radians.
  public struct Matrix4x4 : IEquatable<Matrix4x4> {
    public float M11, M12, M13, M14, M21, M22, M23, M24, M31, M32, M33, M34, M41, M42, M43, M44;

    public Matrix4x4(float m11, float m12, float m13, float m14, float m21, float m22, float m23, float m24, float m31,
                     float m32, float m33, float m34, float m41, float m42, float m43, float m44)
        : this(new Vector4(m11, m12, m13, m14), new Vector4(m21, m22, m23, m24), new Vector4(m31, m32, m33, m34),
               new Vector4(m41, m42, m43, m44)) {}

    Matrix4x4(Vector4 row1, Vector4 row2, Vector4 row3, Vector4 row4) {
      M11 = row1.X; M12 = row1.Y; M13 = row1.Z; M14 = row1.W;
      M21 = row2.X; M22 = row2.Y; M23 = row2.Z; M24 = row2.W;
      M31 = row3.X; M32 = row3.Y; M33 = row3.Z; M34 = row3.W;
      M41 = row4.X; M42 = row4.Y; M43 = row4.Z; M44 = row4.W;
    }

    Matrix4x4(Vector3 row1, Vector3 row2, Vector3 row3, Vector3 row4)
        : this(new Vector4(row1, 0), new Vector4(row2, 0), new Vector4(row3, 0), new Vector4(row4, 1)) {}

    public static Matrix4x4 Identity => CreateScale(1);
    public bool IsIdentity => this == Identity;
    public Vector3 Translation {
      get => new Vector3(M41, M42, M43);
      set {
        M41 = value.X;
        M42 = value.Y;
        M43 = value.Z;
      }
    }

    internal Vector4 Row(int index) =>
        index == 0 ? new Vector4(M11, M12, M13, M14) : index == 1 ? new Vector4(M21, M22, M23, M24) :
        index == 2 ? new Vector4(M31, M32, M33, M34) : new Vector4(M41, M42, M43, M44);

    public static Matrix4x4 CreateTranslation(float xPosition, float yPosition, float zPosition) =>
        CreateTranslation(new Vector3(xPosition, yPosition, zPosition));
    public static Matrix4x4 CreateTranslation(Vector3 position) =>
        new Matrix4x4(Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ, position);
    public static Matrix4x4 CreateScale(float scale) => CreateScale(new Vector3(scale));
    public static Matrix4x4 CreateScale(float xScale, float yScale, float zScale) =>
        CreateScale(new Vector3(xScale, yScale, zScale));
    public static Matrix4x4 CreateScale(Vector3 scales) =>
        new Matrix4x4(scales * Vector3.UnitX, scales * Vector3.UnitY, scales * Vector3.UnitZ, Vector3.Zero);
    public static Matrix4x4 CreateRotationX(float radians) => CreateFromAxisAngle(Vector3.UnitX, radians);
    public static Matrix4x4 CreateRotationY(float radians) => CreateFromAxisAngle(Vector3.UnitY, radians);
    public static Matrix4x4 CreateRotationZ(float radians) => CreateFromAxisAngle(Vector3.UnitZ, radians);
    public static Matrix4x4 CreateFromYawPitchRoll(float yaw, float pitch, float roll) =>
        CreateFromQuaternion(Quaternion.CreateFromYawPitchRoll(yaw, pitch, roll));

    public static Matrix4x4 CreateFromAxisAngle(Vector3 axis, float angle) {
      float sine = (float)Math.Sin(angle), cosine = (float)Math.Cos(angle);
      Func<Vector3, Vector3> turn =
          of => of * cosine + Vector3.Cross(axis, of) * sine + axis * (Vector3.Dot(axis, of) * (1 - cosine));
      return new Matrix4x4(turn(Vector3.UnitX), turn(Vector3.UnitY), turn(Vector3.UnitZ), Vector3.Zero);
    }

    public static Matrix4x4 CreateFromQuaternion(Quaternion quaternion) =>
        new Matrix4x4(Vector3.Transform(Vector3.UnitX, quaternion), Vector3.Transform(Vector3.UnitY, quaternion),
                      Vector3.Transform(Vector3.UnitZ, quaternion), Vector3.Zero);

    public static Matrix4x4 CreateLookAt(Vector3 cameraPosition, Vector3 cameraTarget, Vector3 cameraUpVector) {
      Vector3 back = Vector3.Normalize(cameraPosition - cameraTarget);
      Vector3 right = Vector3.Normalize(Vector3.Cross(cameraUpVector, back));
      Vector3 up = Vector3.Cross(back, right);
      return CreateTranslation(-cameraPosition) * Transpose(new Matrix4x4(right, up, back, Vector3.Zero));
    }

    public static Matrix4x4 CreatePerspectiveFieldOfView(float fieldOfView, float aspectRatio, float nearPlaneDistance,
                                                         float farPlaneDistance) {
      float height = 1 / (float)Math.Tan(fieldOfView * 0.5f);
      float depth = farPlaneDistance / (nearPlaneDistance - farPlaneDistance);
      return new Matrix4x4(height / aspectRatio, 0, 0, 0, 0, height, 0, 0, 0, 0, depth, -1, 0, 0,
                           nearPlaneDistance * depth, 0);
    }

    public static Matrix4x4 Transpose(Matrix4x4 matrix) =>
        new Matrix4x4(matrix.M11, matrix.M21, matrix.M31, matrix.M41, matrix.M12, matrix.M22, matrix.M32, matrix.M42,
                      matrix.M13, matrix.M23, matrix.M33, matrix.M43, matrix.M14, matrix.M24, matrix.M34, matrix.M44);
    public static Matrix4x4 Multiply(Matrix4x4 value1, Matrix4x4 value2) => value1 * value2;

    public static Matrix4x4 operator *(Matrix4x4 value1, Matrix4x4 value2) =>
        new Matrix4x4(Vector4.Transform(value1.Row(0), value2), Vector4.Transform(value1.Row(1), value2),
                      Vector4.Transform(value1.Row(2), value2), Vector4.Transform(value1.Row(3), value2));
    public static Matrix4x4 operator *(Matrix4x4 value1, float value2) =>
        new Matrix4x4(value1.Row(0) * value2, value1.Row(1) * value2, value1.Row(2) * value2, value1.Row(3) * value2);
    public static Matrix4x4 operator +(Matrix4x4 value1, Matrix4x4 value2) =>
        new Matrix4x4(value1.Row(0) + value2.Row(0), value1.Row(1) + value2.Row(1), value1.Row(2) + value2.Row(2),
                      value1.Row(3) + value2.Row(3));
    public static bool operator ==(Matrix4x4 value1, Matrix4x4 value2) =>
        value1.Row(0) == value2.Row(0) && value1.Row(1) == value2.Row(1) && value1.Row(2) == value2.Row(2) &&
        value1.Row(3) == value2.Row(3);
    public static bool operator !=(Matrix4x4 value1, Matrix4x4 value2) => !(value1 == value2);

    /// By the parts that are left without a row and a column.
    public static bool Invert(Matrix4x4 matrix, out Matrix4x4 result) {
      Matrix4x4 m = matrix;
      float a = m.M11 * m.M22 - m.M12 * m.M21, b = m.M11 * m.M23 - m.M13 * m.M21, c = m.M11 * m.M24 - m.M14 * m.M21;
      float d = m.M12 * m.M23 - m.M13 * m.M22, e = m.M12 * m.M24 - m.M14 * m.M22, f = m.M13 * m.M24 - m.M14 * m.M23;
      float g = m.M31 * m.M42 - m.M32 * m.M41, h = m.M31 * m.M43 - m.M33 * m.M41, i = m.M31 * m.M44 - m.M34 * m.M41;
      float j = m.M32 * m.M43 - m.M33 * m.M42, k = m.M32 * m.M44 - m.M34 * m.M42, l = m.M33 * m.M44 - m.M34 * m.M43;
      float determinant = a * l - b * k + c * j + d * i - e * h + f * g;
      bool hasInverse = Math.Abs(determinant) >= float.Epsilon;
      result = new Matrix4x4(
          m.M22 * l - m.M23 * k + m.M24 * j, -m.M12 * l + m.M13 * k - m.M14 * j, m.M42 * f - m.M43 * e + m.M44 * d,
          -m.M32 * f + m.M33 * e - m.M34 * d, -m.M21 * l + m.M23 * i - m.M24 * h, m.M11 * l - m.M13 * i + m.M14 * h,
          -m.M41 * f + m.M43 * c - m.M44 * b, m.M31 * f - m.M33 * c + m.M34 * b, m.M21 * k - m.M22 * i + m.M24 * g,
          -m.M11 * k + m.M12 * i - m.M14 * g, m.M41 * e - m.M42 * c + m.M44 * a, -m.M31 * e + m.M32 * c - m.M34 * a,
          -m.M21 * j + m.M22 * h - m.M23 * g, m.M11 * j - m.M12 * h + m.M13 * g, -m.M41 * d + m.M42 * b - m.M43 * a,
          m.M31 * d - m.M32 * b + m.M33 * a) * (hasInverse ? 1 / determinant : float.NaN);
      return hasInverse;
    }

    public float GetDeterminant() =>
        (M11 * M22 - M12 * M21) * (M33 * M44 - M34 * M43) - (M11 * M23 - M13 * M21) * (M32 * M44 - M34 * M42) +
        (M11 * M24 - M14 * M21) * (M32 * M43 - M33 * M42) + (M12 * M23 - M13 * M22) * (M31 * M44 - M34 * M41) -
        (M12 * M24 - M14 * M22) * (M31 * M43 - M33 * M41) + (M13 * M24 - M14 * M23) * (M31 * M42 - M32 * M41);

    public bool Equals(Matrix4x4 other) => this == other;
    public override bool Equals(object obj) => obj is Matrix4x4 && Equals((Matrix4x4)obj);
    public override int GetHashCode() => HashCode.Combine(Row(0), Row(1), Row(2), Row(3));
    public override string ToString() =>
        $"{{ {{M11:{M11} M12:{M12} M13:{M13} M14:{M14}}} {{M21:{M21} M22:{M22} M23:{M23} M24:{M24}}} " +
        $"{{M31:{M31} M32:{M32} M33:{M33} M34:{M34}}} {{M41:{M41} M42:{M42} M43:{M43} M44:{M44}}} }}";
  }
}
