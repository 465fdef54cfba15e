namespace System.Numerics {
  /// Angles are in radians.
  public struct Quaternion : IEquatable<Quaternion> {
    public float X, Y, Z, W;

    public Quaternion(float x, float y, float z, float w) {
      X = x;
      Y = y;
      Z = z;
      W = w;
    }
    public Quaternion(Vector3 vectorPart, float scalarPart)
        : this(vectorPart.X, vectorPart.Y, vectorPart.Z, scalarPart) {}
    Quaternion(Vector4 parts) : this(parts.X, parts.Y, parts.Z, parts.W) {}

    public static Quaternion Identity => new Quaternion(0, 0, 0, 1);
    public bool IsIdentity => this == Identity;
    Vector4 Parts => new Vector4(X, Y, Z, W);
    Vector3 Axis => new Vector3(X, Y, Z);

    public static Quaternion CreateFromAxisAngle(Vector3 axis, float angle) =>
        new Quaternion(axis * (float)Math.Sin(angle * 0.5f), (float)Math.Cos(angle * 0.5f));
    public static Quaternion CreateFromYawPitchRoll(float yaw, float pitch, float roll) =>
        CreateFromAxisAngle(Vector3.UnitY, yaw) * CreateFromAxisAngle(Vector3.UnitX, pitch) *
        CreateFromAxisAngle(Vector3.UnitZ, roll);

    public float Length() => Parts.Length();
    public float LengthSquared() => Parts.LengthSquared();
    public static float Dot(Quaternion quaternion1, Quaternion quaternion2) =>
        Vector4.Dot(quaternion1.Parts, quaternion2.Parts);
    public static Quaternion Normalize(Quaternion value) => new Quaternion(Vector4.Normalize(value.Parts));
    public static Quaternion Conjugate(Quaternion value) => new Quaternion(-value.Axis, value.W);
    public static Quaternion Inverse(Quaternion value) => Conjugate(value) * (1 / value.LengthSquared());
    /// First `value1`, then `value2`.
    public static Quaternion Concatenate(Quaternion value1, Quaternion value2) => value2 * value1;

    public static Quaternion Lerp(Quaternion quaternion1, Quaternion quaternion2, float amount) {
      float sign = Dot(quaternion1, quaternion2) >= 0 ? 1 : -1;
      return Normalize(quaternion1 * (1 - amount) + quaternion2 * (amount * sign));
    }

    public static Quaternion Slerp(Quaternion quaternion1, Quaternion quaternion2, float amount) {
      float cosine = Dot(quaternion1, quaternion2), sign = cosine >= 0 ? 1 : -1;
      if (cosine * sign > 1 - 1e-6f) return quaternion1 * (1 - amount) + quaternion2 * (amount * sign);
      double angle = Math.Acos(cosine * sign), sine = Math.Sin(angle);
      return quaternion1 * (float)(Math.Sin((1 - amount) * angle) / sine) +
             quaternion2 * (float)(Math.Sin(amount * angle) / sine * sign);
    }

    public static Quaternion operator *(Quaternion value1, Quaternion value2) =>
        new Quaternion(value1.Axis * value2.W + value2.Axis * value1.W + Vector3.Cross(value1.Axis, value2.Axis),
                       value1.W * value2.W - Vector3.Dot(value1.Axis, value2.Axis));
    public static Quaternion operator /(Quaternion value1, Quaternion value2) => value1 * Inverse(value2);
    public static Quaternion operator *(Quaternion value1, float value2) => new Quaternion(value1.Parts * value2);
    public static Quaternion operator +(Quaternion value1, Quaternion value2) =>
        new Quaternion(value1.Parts + value2.Parts);
    public static Quaternion operator -(Quaternion value1, Quaternion value2) =>
        new Quaternion(value1.Parts - value2.Parts);
    public static Quaternion operator -(Quaternion value) => new Quaternion(-value.Parts);
    public static bool operator ==(Quaternion value1, Quaternion value2) => value1.Parts == value2.Parts;
    public static bool operator !=(Quaternion value1, Quaternion value2) => !(value1 == value2);

    public bool Equals(Quaternion other) => this == other;
    public override bool Equals(object obj) => obj is Quaternion && Equals((Quaternion)obj);
    public override int GetHashCode() => Parts.GetHashCode();
    public override string ToString() => "{X:" + X + " Y:" + Y + " Z:" + Z + " W:" + W + "}";
  }
}
