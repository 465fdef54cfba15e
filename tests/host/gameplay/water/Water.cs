using System;
using Engine;
using Lumora.GamePlay;

/// What games do with water.
static class Water {
  static PWaterSolver NewPond(int size) {
    SceneObject pond = SceneObject.Create("pond");
    pond.SetActive(false);
    var water = pond.AddComponent<PWaterSolver>();
    water.Size = size;
    pond.SetActive(true);
    return water;
  }

  public static void ThingsFallIntoIt() {
    PWaterSolver water = NewPond(8);
    string heard = "";
    water.RegistUpdateCallBack((impacts, vertices) => heard += impacts + "/" + vertices + " ");
    water.InputImpact(new ImpactInfo {radius = 0.1f, power = 0.2f, weights = new Vector2(4, 0)});
    water._core._impactBuffer.Add(water._core._impactBuffer[0]);
    water.Step(0);
    water.Step(0);
    Check.Equal("2/81 0/81 ", heard);
    Mesh mesh = water.Owner.GetComponent<MeshFilter>().Mesh;
    Check.Equal(81, mesh.VertexCount);
    Check.True(mesh.Bounds.size.y > 0);
  }

  public static void ListenersMayEndIt() {
    PWaterSolver water = NewPond(8);
    water.RegistUpdateVertice((mesh, isLive) => water._core.Dispose());
    water.Step(0);
    water = NewPond(8);
    water.RegistUpdateCallBack((impacts, vertices) => water._core.Create());
    water.InputImpact(new ImpactInfo {radius = 0.1f, power = 0.2f});
    water.Step(0);
    water._core.GenerateMatrix();
    water.Step(0);
  }

  public static void PlanesAreMade() {
    var plane = new StandardPlane {Width = 3};
    plane.Width = 1;
    plane.Create();
    Check.Equal(9, plane.CurMesh.VertexCount);
    Check.Equal(new Vector3(0.5f, 0, -0.5f), plane.Identity.Vertices[2].pos);
    Check.Throws<IndexOutOfRangeException>(
        () => new PlaneMesh(9, 9, new StandardVertexAttributes[3], new ushort[3]).CreateVertex());
  }
}
