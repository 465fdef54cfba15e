namespace System.Numerics {
  public struct Complex : IEquatable<Complex>, IFormattable {
    public static readonly Complex Zero = 0, One = 1, ImaginaryOne = new Complex(0, 1);

    public Complex(double real, double imaginary) {
      Real = real;
      Imaginary = imaginary;
    }

    public double Real { get; }
    public double Imaginary { get; }
    public double Magnitude => Abs(this);
    public double Phase => Math.Atan2(Imaginary, Real);

    public static Complex FromPolarCoordinates(double magnitude, double phase) =>
        new Complex(magnitude * Math.Cos(phase), magnitude * Math.Sin(phase));

    public static implicit operator Complex(sbyte value) => new Complex(value, 0);
    public static implicit operator Complex(byte value) => new Complex(value, 0);
    public static implicit operator Complex(short value) => new Complex(value, 0);
    public static implicit operator Complex(ushort value) => new Complex(value, 0);
    public static implicit operator Complex(int value) => new Complex(value, 0);
    public static implicit operator Complex(uint value) => new Complex(value, 0);
    public static implicit operator Complex(long value) => new Complex(value, 0);
    public static implicit operator Complex(ulong value) => new Complex(value, 0);
    public static implicit operator Complex(float value) => new Complex(value, 0);
    public static implicit operator Complex(double value) => new Complex(value, 0);
    public static explicit operator Complex(decimal value) => new Complex((double)value, 0);
    public static explicit operator Complex(BigInteger value) => new Complex((double)value, 0);

    public static Complex operator -(Complex value) => new Complex(-value.Real, -value.Imaginary);
    public static Complex operator +(Complex left, Complex right) =>
        new Complex(left.Real + right.Real, left.Imaginary + right.Imaginary);
    public static Complex operator -(Complex left, Complex right) =>
        new Complex(left.Real - right.Real, left.Imaginary - right.Imaginary);
    public static Complex operator *(Complex left, Complex right) => new Complex(
        left.Real * right.Real - left.Imaginary * right.Imaginary,
        left.Imaginary * right.Real + left.Real * right.Imaginary);

    /// By Smith's method, which keeps the squares from overflowing.
    public static Complex operator /(Complex left, Complex right) {
      double a = left.Real, b = left.Imaginary, c = right.Real, d = right.Imaginary;
      bool isFlat = Math.Abs(d) < Math.Abs(c);
      double ratio = isFlat ? d / c : c / d, scale = isFlat ? c + d * ratio : d + c * ratio;
      return isFlat ? new Complex((a + b * ratio) / scale, (b - a * ratio) / scale)
                    : new Complex((b + a * ratio) / scale, (b * ratio - a) / scale);
    }

    public static Complex Negate(Complex value) => -value;
    public static Complex Add(Complex left, Complex right) => left + right;
    public static Complex Subtract(Complex left, Complex right) => left - right;
    public static Complex Multiply(Complex left, Complex right) => left * right;
    public static Complex Divide(Complex dividend, Complex divisor) => dividend / divisor;
    public static Complex Conjugate(Complex value) => new Complex(value.Real, -value.Imaginary);
    public static Complex Reciprocal(Complex value) => value == Zero ? Zero : One / value;

    public static double Abs(Complex value) {
      double a = Math.Abs(value.Real), b = Math.Abs(value.Imaginary);
      if (double.IsInfinity(a) || double.IsInfinity(b)) return double.PositiveInfinity;
      double larger = a > b ? a : b, smaller = a > b ? b : a, ratio = smaller / larger;
      return larger == 0 ? smaller : larger * Math.Sqrt(1 + ratio * ratio);
    }

    public static Complex Sqrt(Complex value) => FromPolarCoordinates(Math.Sqrt(value.Magnitude), value.Phase / 2);
    public static Complex Exp(Complex value) => FromPolarCoordinates(Math.Exp(value.Real), value.Imaginary);
    public static Complex Log(Complex value) => new Complex(Math.Log(value.Magnitude), value.Phase);
    public static Complex Log(Complex value, double baseValue) => Log(value) / Log(baseValue);
    public static Complex Log10(Complex value) => Log(value, 10);
    public static Complex Pow(Complex value, double power) => Pow(value, new Complex(power, 0));

    public static Complex Pow(Complex value, Complex power) {
      if (power == Zero || value == Zero) return power == Zero ? One : Zero;
      double size = value.Magnitude, phase = value.Phase;
      return FromPolarCoordinates(Math.Pow(size, power.Real) * Math.Exp(-power.Imaginary * phase),
                                  power.Real * phase + power.Imaginary * Math.Log(size));
    }

    public static Complex Sin(Complex value) => new Complex(
        Math.Sin(value.Real) * Math.Cosh(value.Imaginary), Math.Cos(value.Real) * Math.Sinh(value.Imaginary));
    public static Complex Cos(Complex value) => new Complex(
        Math.Cos(value.Real) * Math.Cosh(value.Imaginary), -Math.Sin(value.Real) * Math.Sinh(value.Imaginary));
    public static Complex Tan(Complex value) => Sin(value) / Cos(value);
    public static Complex Sinh(Complex value) => -ImaginaryOne * Sin(ImaginaryOne * value);
    public static Complex Cosh(Complex value) => Cos(ImaginaryOne * value);
    public static Complex Tanh(Complex value) => Sinh(value) / Cosh(value);
    public static Complex Asin(Complex value) => -ImaginaryOne * Log(ImaginaryOne * value + Sqrt(One - value * value));
    public static Complex Acos(Complex value) => Math.PI / 2 - Asin(value);
    public static Complex Atan(Complex value) =>
        ImaginaryOne / 2 * (Log(One - ImaginaryOne * value) - Log(One + ImaginaryOne * value));

    public static bool operator ==(Complex left, Complex right) =>
        left.Real == right.Real && left.Imaginary == right.Imaginary;
    public static bool operator !=(Complex left, Complex right) => !(left == right);
    public bool Equals(Complex value) => Real.Equals(value.Real) && Imaginary.Equals(value.Imaginary);
    public override bool Equals(object obj) => obj is Complex && Equals((Complex)obj);
    public override int GetHashCode() => Real.GetHashCode() * 31 + Imaginary.GetHashCode();

    public override string ToString() => ToString(null, null);
    public string ToString(string format) => ToString(format, null);
    public string ToString(IFormatProvider provider) => ToString(null, provider);
    public string ToString(string format, IFormatProvider provider) =>
        "(" + Real.ToString(format, provider) + ", " + Imaginary.ToString(format, provider) + ")";
  }
}
