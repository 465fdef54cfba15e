using System;
using Engine;
using Lumora.GamePlay;
using Mode = Lumora.GamePlay.MappingTool.BoundsMode;

/// Grids, curves and the marks of fields.
static class Basics {
  static string Text(Vector2Int cell) => cell.x + "/" + cell.y;
  static string Text(NodeKernel3x3<Vector2Int> k) =>
      $"{Text(k.n)} {Text(k.e)} {Text(k.s)} {Text(k.w)} {Text(k.ne)} {Text(k.es)} {Text(k.sw)} {Text(k.wn)}";

  public static void CellsHaveAnIndex() {
    Check.Equal(-1, MappingTool.TwoToOne(3, 0, 3, 3, Mode.Default));
    Check.Equal(-1, MappingTool.TwoToOne(0, 0, 0, 0, Mode.Default));
    Check.Equal(2, MappingTool.TwoToOne(3, 0, 3, 3, Mode.Clamp));
    Check.Equal(0, MappingTool.TwoToOne(new Vector2Int(3, 0), 3, 3, Mode.Repeat));
    Check.Equal(3, MappingTool.TwoToOne(-1, 0, 4, 4, Mode.Repeat));
    Check.Equal(2, MappingTool.TwoToOne(2, 5, 4, 0, Mode.Repeat));
    Check.Equal(11, MappingTool.TwoToOne(-1, -2, 4, 4, Mode.Repeat));
    Check.Equal("1/2", Text(MappingTool.OneToTwo(7, 3)));
    Check.Equal("2/1", Text(MappingTool.OneToTwoByHeight(7, 3)));
    Check.Equal("7/0", Text(MappingTool.OneToTwo(7, 0)));
    Check.Equal("0/-7", Text(MappingTool.OneToTwo(7, -1)));
    Check.Equal("0/7", Text(MappingTool.OneToTwoByHeight(7, 0)));
    Check.Equal("-7/0", Text(MappingTool.OneToTwoByHeight(7, -1)));
  }

  public static void TexturesLieOverGrids() {
    Check.Equal("9/9", Text(MappingTool.UVMapping(1, 1, 10, 10, Mode.Default)));
    Check.Equal("9/0", Text(MappingTool.UVMapping(0.999f, 0, 10, 10, Mode.Default)));
    Check.Equal("-1/-1", Text(MappingTool.UVMapping(1.5f, 0, 10, 10, Mode.Default)));
    Check.Equal("5/0", Text(MappingTool.UVMapping(1.5f, 0, 10, 10, Mode.Repeat)));
    Check.Equal("9/0", Text(MappingTool.UVMapping(new Vector2(1.5f, -3), 10, 10, Mode.Clamp)));
    Check.Equal(new Vector2(1, 0.75f), MappingTool.ApplyUVMode(1, -0.25f, Mode.Repeat));
    Check.Equal("-1/-1", Text(MappingTool.UVMapping(float.NaN, 0, 10, 10, Mode.Default)));
  }

  public static void CellsHaveNeighbours() {
    Check.Equal("0/1 1/0 -1/-1 -1/-1 1/1 -1/-1 -1/-1 -1/-1",
                Text(MappingTool.GetKernelIndex3(0, 0, 4, 4, Mode.Default)));
    Check.Equal("0/1 1/0 0/3 3/0 1/1 1/3 3/3 3/1", Text(MappingTool.GetKernelIndex3(0, 0, 4, 4, Mode.Repeat)));
    Check.Equal("2/3 3/2 2/1 1/2 3/3 3/1 1/1 1/3", Text(MappingTool.GetKernelIndex(0.5f, 0.5f, 4, 4, Mode.Default)));
    Check.Equal("0/1", Text(MappingTool.GetKernelIndex3(-1, 0, 4, 4, Mode.Default).ne));
    Check.Equal("-1/-1", Text(MappingTool.GetKernelIndex3(new Vector2Int(-1, 0), 4, 4, Mode.Default).ne));

    Kernel3x3Float a = new NodeKernel3x3<float> {m = 1, n = 2, wn = 3}, b = new NodeKernel3x3<float> {m = 5, e = 9, wn = 2};
    Check.Equal(11f, a * b);
  }

  public static void CurvesAreSampled() {
    var points = new[] {new Vector3(0, 0, 0), new Vector3(1, 0, 0), new Vector3(9, 9, 9)};
    CurveUtils.SampleCurve(0.5f, points, 2, out Vector3 place, out Vector3 velocity);
    Check.Equal(new Vector3(0.5f, 0, 0), place);
    Check.Equal(1.5f, velocity.x);
    Check.Throws<ArgumentOutOfRangeException>(() => CurveUtils.SampleCurve(0, points, 4, out place, out velocity));
  }

  enum Size {
    [EnumName("大小", "小", "大")] Any
  }
  class Brush {
    [PRange(3, 17, 4, true, "size")] public float size = 8;
  }

  public static void MarksPutTheirNumbersRight() {
    var range = (PRangeAttribute)typeof(Brush).GetField("size").GetCustomAttributes(false)[0];
    Check.Items("4, 16", new[] {range.Min, range.Max});
    range = new PRangeAttribute(5, 6, 8, false, "");
    Check.Items("0, 0", new[] {range.Min, range.Max});
    range = new PRangeAttribute(-1.5f, 7, 0, false, "");
    Check.Items("7, 7, 1", new[] {range.Min, range.Max, range.Align});
    range = new PRangeAttribute(1.5f, 7, "");
    Check.Items("1.5, 7, 0", new[] {range.Min, range.Max, range.Align});
    Check.Equal(1u, new AlignAttribute(0, true, "").Align);
    var slider = new FloatRangeSliderAttribute(5, 2, "");
    Check.Items("5, 5", new[] {slider.Min, slider.Max});

    var named = (EnumNameAttribute)typeof(Size).GetField("Any").GetCustomAttributes(false)[0];
    Check.Equal("大小", named.Label);
    Check.Equal("大", named.GetNames()[1].text);
    Check.Equal(0, new EnumNameAttribute().GetNames().Length);
    Check.True(DefaultPropertyName.IsIntLike("bool") && !DefaultPropertyName.IsIntLike("char"));
    Check.True(!DefaultPropertyName.IsIntLike("Int") && DefaultPropertyName.IsDefaultProperty("char"));
    Check.True(DefaultPropertyName.IsCommonNumberProperty("double"));
    Check.True(!DefaultPropertyName.IsCommonNumberProperty("Enum"));
  }
}
