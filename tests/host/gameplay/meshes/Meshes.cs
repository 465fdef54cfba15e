using System;
using System.Linq;
using Engine;
using Lumora.GamePlay;

/// Joining meshes from C#.
static class Meshes {
  static string Indices(Mesh mesh, int part) => string.Join(" ", mesh.GetIndices(part));
  static Mesh ThreeParts() {
    var mesh = new Mesh {Name = "cake", Vertices = new Vector3[9], SubMeshCount = 3};
    for (int part = 0; part < 3; ++part) mesh.SetTriangles(new[] {3 * part, 3 * part + 1, 3 * part + 2}, part);
    return mesh;
  }
  static PSkinnedMeshEntity Fish(string name, int bones) {
    SceneObject fish = SceneObject.Create(name);
    var mesh = new Mesh {Vertices = new[] {Vector3.Zero, Vector3.Up, Vector3.Right}, BindPoses = new Matrix4x4[bones]};
    mesh.Triangles = new[] {0, 1, 2};
    mesh.SetBoneWeights(new byte[] {1, 1, 1}, Enumerable.Repeat(new BoneWeight {bone = 1, weight = 1}, 3).ToArray());
    mesh.AddBlendShapeFrame("smile", 100, new[] {Vector3.Up, Vector3.Up, Vector3.Up});
    var renderer = fish.AddComponent<SkinnedMeshRenderer>();
    renderer.SharedMesh = mesh;
    renderer.Bones = Enumerable.Range(0, bones).Select(i => SceneObject.Create(name + i).Transform).ToArray();
    return new PSkinnedMeshEntity {skinnedMeshRenderer = renderer};
  }

  public static void ValuesBecomeMeshes() {
    PMeshData data = Mesh.Quad();
    data.vertices[0] = new Vector3(7, 0, 0);
    Check.Equal(2, data.TriangleCount);
    Mesh mesh = data;
    Check.Equal(7f, mesh.Vertices[0].x);
    Check.Equal(-0.5f, new PMeshData(Mesh.Quad()).vertices[0].x);
    data.SubMeshCount = 3;
    Check.Items("6, 0, 0", data.subMeshes.Select(part => part.indexCount));
    data.triangles[2] = 99;
    Check.Throws<ArgumentException>(() => mesh = data);
    mesh = PMeshTool.Combine(new PMeshData[0]);
    Check.Equal(0, mesh.VertexCount);
  }

  public static void PartsWithOneMaterialBecomeOne() {
    SceneObject cake = SceneObject.Create("cake");
    var entity = new PStaticMeshEntity {filter = cake.AddComponent<MeshFilter>(), renderer = cake.AddComponent<MeshRenderer>()};
    entity.filter.SharedMesh = ThreeParts();
    Material cream = null, berry = new Material(Shader.Find("Nimbra/Unlit"));
    entity.renderer.SharedMaterials = new[] {cream, berry, cream};
    Check.True(entity.SameMaterial(entity));
    PMeshTool.CombineSubMeshAndMaterial(entity);
    Mesh mesh = entity.filter.SharedMesh;
    Check.Equal("cake", mesh.Name);
    Check.Equal("0 1 2 6 7 8", Indices(mesh, 0));
    Check.Equal("3 4 5", Indices(mesh, 1));
    Check.Equal(2, entity.renderer.SharedMaterials.Length);
    Check.True(entity.renderer.SharedMaterials[1] == berry);
  }

  public static void BonesAreJoined() {
    PSkinnedMeshEntity small = Fish("small", 2), large = Fish("large", 3);
    large.Transform.LocalScale = new Vector3(1, 5, 1);
    large.Transform.Position = new Vector3(9, 9, 9);
    SkinnedMeshInfo info = PMeshTool.SkinnedCombine(new[] {small, large}, true);
    Check.Items("small0, small1, large0, large1, large2", info.bones.Select(bone => bone.Name));
    Check.Equal(5, info.mesh.bindposes.Length);
    Check.Items("1, 1, 1, 3, 3, 3", info.mesh.newBoneWeights.Select(weight => weight.bone));
    Check.Equal(Vector3.Up, info.mesh.vertices[4]);
    Check.Equal(new Vector3(0, 5, 0), info.blendShape[1].deltaVertices[0][4]);
    Mesh mesh = info.mesh;
    Check.Equal(2, mesh.BlendShapeCount);
    Check.Equal(3, PMeshTool.Count(new[] {new[] {1, 2}, new[] {3}}));
  }
}
