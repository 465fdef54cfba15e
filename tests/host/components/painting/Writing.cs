using System.Collections.Generic;
using ChineseCharacters;
using Engine;

/// How games work with strokes.
static class Writing {
  class Dots : IWordMesh {
    public Material ink;
    public override void InitMaterial(Material material) => ink = material;
  }

  public static void StrokesCanBeOfAnotherKind() {
    var dots = SceneObject.Create("dots").AddComponent<Dots>();
    IWordMesh stroke = dots;
    var ink = new Material(Shader.Find("Unlit"));
    stroke.InitMaterial(ink);
    Check.Equal(ink, dots.ink);
    var path = new[] {new Vector3(1, 2, 3)};
    stroke.CopyPoints(path);
    path[0].x = 5;
    Check.Equal(5f, stroke.PathPoints[0].x);
  }

  public static void StrokesKeepWhatTheGameNotes() {
    var stroke = SceneObject.Create("stroke").AddComponent<WordMesh>();
    stroke.PathPointDatas = new List<WordPointData>();
    stroke.PathPointDatas.Add(new WordPointData {Index = 3});
    Check.Equal(3, stroke.PathPointDatas[0].Index);

    var whole = SceneObject.Create("whole").AddComponent<WordMeshMuti>();
    whole.SubStrokes = new List<WordMesh> {stroke};
    whole.SubStrokesWriteEnd = new bool[1];
    whole.SubStrokesWriteEnd[0] = true;
    Check.True(whole.SubStrokesWriteEnd[0]);
  }
}
