using System;

interface IShape { double Area(); }
interface ISource<out T> { T Get(); }

abstract class Shape : IShape {
  public static int made = 1;
  public string name = "shape";
  protected Shape() { made++; }
  public abstract double Area();
  public virtual Shape Grown(int by) => this;
}

class Square : Shape, ISource<string> {
  readonly long _side;
  public Square(long side) { _side = side; }
  public override double Area() => _side * _side;
  public override Shape Grown(int by) => new Square(_side + by) { name = base.Grown(by).name };
  string ISource<string>.Get() => name;
}

sealed class Ring : Shape {
  public Shape inner;
  public float width;
  public event Action<Shape> Changed;
  public override double Area() {
    Changed?.Invoke(inner);
    return inner.Area() * width;
  }
}

delegate int Measure(IShape shape, ref int count);

static class Classes {
  static int Count(IShape shape, ref int count) => count += (int)shape.Area();

  static int Main() {
    var ring = new Ring { inner = new Square(2).Grown(1), width = 0.5f };
    int count = 0;
    ring.Changed += shape => count += shape.name.Length;
    Func<double> area = ring.Area;
    Measure measure = Count;
    measure += Count;
    object[] all = new Shape[] { ring, ring.inner };
    foreach (object one in all) {
      if (one is ISource<object> source) count += source.Get().ToString().Length;
      measure((IShape)one, ref count);
    }
    all[0] = all[1];
    return count + (int)area() + Shape.made;
  }
}
