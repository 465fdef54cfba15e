using System;
using Engine;

namespace Lumora.GamePlay {

/// <summary>A value for a cell and for each of its eight neighbours: north is y + 1, east is x + 1.</summary>
public struct NodeKernel3x3<T> {
  public T m, n, e, s, w, ne, es, sw, wn;
}

public struct Kernel3x3Float {
  public NodeKernel3x3<float> kernel;

  public static implicit operator Kernel3x3Float(NodeKernel3x3<float> kernel) => new Kernel3x3Float {kernel = kernel};
  public static implicit operator NodeKernel3x3<float>(Kernel3x3Float kernel) => kernel.kernel;
  /// <summary>The sum of the products of matching values.</summary>
  public static float operator *(Kernel3x3Float a, Kernel3x3Float b) {
    NodeKernel3x3<float> x = a.kernel, y = b.kernel;
    return x.m * y.m + x.n * y.n + x.e * y.e + x.s * y.s + x.w * y.w + x.ne * y.ne + x.es * y.es + x.sw * y.sw +
           x.wn * y.wn;
  }
}

/// <summary>Finds the cells of a grid that lies in an array, row by row.
/// <code>
/// heights[MappingTool.TwoToOne(x, y, width, height, MappingTool.BoundsMode.Clamp)] += 1;
/// </code>
/// The cell (-1, -1) and the index -1 stand for none. A place in a texture goes from 0 to 1 on both axes.</summary>
public static class MappingTool {
  /// <summary>What a cell beyond the grid stands for: for none, for the nearest one, or for one on the other side, as if
  /// the grid went on and on.</summary>
  public enum BoundsMode { Default, Clamp, Repeat }

  static readonly Vector2Int None = new Vector2Int(-1, -1);

  /// <summary>The index of a cell.</summary>
  public static int TwoToOne(Vector2Int cell, int width, int height, BoundsMode mode) {
    Vector2Int inside = ApplyUVMode(cell, width, height, mode);
    return inside == None ? -1 : inside.x + width * inside.y;
  }
  public static int TwoToOne(int x, int y, int width, int height, BoundsMode mode) =>
      TwoToOne(new Vector2Int(x, y), width, height, mode);

  /// <summary>The cell with this index.</summary>
  public static Vector2Int OneToTwo(int index, int width) {
    Divide(index, width, out int row, out int rest);
    return new Vector2Int(rest, row);
  }
  /// <summary>The same in a grid that lies in the array column by column.</summary>
  public static Vector2Int OneToTwoByHeight(int index, int height) {
    Divide(index, height, out int column, out int rest);
    return new Vector2Int(column, rest);
  }

  /// <summary>The place in the texture, or (-1, -1).</summary>
  public static Vector2 ApplyUVMode(Vector2 uv, BoundsMode mode) {
    switch (mode) {
      case BoundsMode.Repeat: return new Vector2(Fraction(uv.x), Fraction(uv.y));
      case BoundsMode.Clamp: return new Vector2(Clamp01(uv.x), Clamp01(uv.y));
      default: return Clamp01(uv.x) == uv.x && Clamp01(uv.y) == uv.y ? uv : new Vector2(-1, -1);
    }
  }
  public static Vector2 ApplyUVMode(float u, float v, BoundsMode mode) => ApplyUVMode(new Vector2(u, v), mode);
  /// <summary>The cell in the grid, or (-1, -1).</summary>
  public static Vector2Int ApplyUVMode(Vector2Int cell, int width, int height, BoundsMode mode) {
    switch (mode) {
      case BoundsMode.Repeat: return new Vector2Int(Modulo(cell.x, width), Modulo(cell.y, height));
      case BoundsMode.Clamp: return new Vector2Int(ClampTo(cell.x, width), ClampTo(cell.y, height));
      default: return cell.x >= 0 && cell.x < width && cell.y >= 0 && cell.y < height ? cell : None;
    }
  }
  public static Vector2Int ApplyUVMode(int x, int y, int width, int height, BoundsMode mode) =>
      ApplyUVMode(new Vector2Int(x, y), width, height, mode);

  /// <summary>The cell at a place of the texture.</summary>
  public static Vector2Int UVMapping(Vector2 uv, int width, int height, BoundsMode mode) {
    Vector2 inside = ApplyUVMode(uv, mode);
    return inside.x >= 0 ? new Vector2Int(CellAt(inside.x, width), CellAt(inside.y, height)) : None;
  }
  public static Vector2Int UVMapping(float u, float v, int width, int height, BoundsMode mode) =>
      UVMapping(new Vector2(u, v), width, height, mode);

  /// <summary>The cell with its neighbours. For a cell beyond the grid, this form finds the corners from the neighbours
  /// beside them, and the one with two numbers from the cell itself.</summary>
  public static NodeKernel3x3<Vector2Int> GetKernelIndex3(Vector2Int cell, int width, int height, BoundsMode mode) {
    NodeKernel3x3<Vector2Int> found = Cross(cell.x, cell.y, width, height, mode);
    found.ne = ApplyUVMode(found.n.x + 1, found.n.y, width, height, mode);
    found.es = ApplyUVMode(found.e.x, found.e.y - 1, width, height, mode);
    found.sw = ApplyUVMode(found.s.x - 1, found.s.y, width, height, mode);
    found.wn = ApplyUVMode(found.w.x, found.w.y + 1, width, height, mode);
    return found;
  }
  public static NodeKernel3x3<Vector2Int> GetKernelIndex3(int x, int y, int width, int height, BoundsMode mode) {
    NodeKernel3x3<Vector2Int> found = Cross(x, y, width, height, mode);
    found.ne = ApplyUVMode(x + 1, y + 1, width, height, mode);
    found.es = ApplyUVMode(x + 1, y - 1, width, height, mode);
    found.sw = ApplyUVMode(x - 1, y - 1, width, height, mode);
    found.wn = ApplyUVMode(x - 1, y + 1, width, height, mode);
    return found;
  }
  /// <summary>The cell at a place of the texture, with its neighbours.</summary>
  public static NodeKernel3x3<Vector2Int> GetKernelIndex(Vector2 uv, int width, int height, BoundsMode mode) =>
      GetKernelIndex3(UVMapping(uv, width, height, mode), width, height, mode);
  public static NodeKernel3x3<Vector2Int> GetKernelIndex(float u, float v, int width, int height, BoundsMode mode) =>
      GetKernelIndex(new Vector2(u, v), width, height, mode);

  static NodeKernel3x3<Vector2Int> Cross(int x, int y, int width, int height, BoundsMode mode) =>
      new NodeKernel3x3<Vector2Int> {
          m = ApplyUVMode(x, y, width, height, mode), n = ApplyUVMode(x, y + 1, width, height, mode),
          e = ApplyUVMode(x + 1, y, width, height, mode), s = ApplyUVMode(x, y - 1, width, height, mode),
          w = ApplyUVMode(x - 1, y, width, height, mode)};

  static void Divide(int index, int size, out int whole, out int rest) {
    whole = size == 0 ? 0 : size == -1 ? unchecked(-index) : index / size;
    rest = size == 0 ? index : size == -1 ? 0 : index % size;
  }
  static int Modulo(int a, int size) {
    if (size == 0) return 0;
    long rest = (long)a % size;
    return (int)(rest != 0 && rest < 0 != size < 0 ? rest + size : rest);
  }
  static int ClampTo(int a, int size) => Math.Max(0, Math.Min(a, size - 1));
  static float Clamp01(float value) => value > 1 ? 1 : value > 0 ? value : 0;
  static float Fraction(float value) => value > 1 || value < 0 ? value - (float)Math.Floor(value) : value;
  static int CellAt(float place, int size) => place == 1 ? size - 1 : (int)Math.Floor(place * size);
}

}
