using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Lumora.GamePlay {

/// <summary>A part of a mesh, and where it is to be put.</summary>
public struct SubmeshInfo {
  public int meshIndex;
  public int submeshIndex;
  public Matrix4x4 Transform;

  public SubmeshInfo(int meshIndex, int submeshIndex, Matrix4x4 transform) {
    this.meshIndex = meshIndex;
    this.submeshIndex = submeshIndex;
    Transform = transform;
  }
}

/// <summary>Something in the scene that shows a mesh.</summary>
public interface IMeshEntity {
  Transform Transform { get; }
  /// <summary>Reading it copies the mesh, and setting it makes a new one.</summary>
  PMeshData SharedMesh { get; set; }
  /// <summary>Whether both are drawn with the same materials, in the same order.</summary>
  bool SameMaterial(IMeshEntity other);
  Renderer Renderer { get; }
}

public struct PStaticMeshEntity : IMeshEntity {
  public MeshFilter filter;
  public MeshRenderer renderer;

  public Transform Transform => filter.Transform;
  public PMeshData SharedMesh {
    get => filter.SharedMesh;
    set => filter.SharedMesh = value;
  }
  public Renderer Renderer => renderer;
  public bool SameMaterial(IMeshEntity other) => PMeshTool.HaveSameMaterials(renderer, other.Renderer);
}

/// <summary>A mesh with bones. The blend shapes of its <c>SharedMesh</c> are turned and scaled as it stands in the world,
/// unlike the vertices.</summary>
public struct PSkinnedMeshEntity : IMeshEntity {
  public SkinnedMeshRenderer skinnedMeshRenderer;

  public Transform Transform => skinnedMeshRenderer.Transform;
  public PMeshData SharedMesh {
    get {
      PMeshData data = skinnedMeshRenderer.SharedMesh;
      data.SetBlendsShapeInfoes(skinnedMeshRenderer.SharedMesh, Transform.ToWorld);
      return data;
    }
    set => skinnedMeshRenderer.SharedMesh = value;
  }
  public Renderer Renderer => skinnedMeshRenderer;
  public bool SameMaterial(IMeshEntity other) => PMeshTool.HaveSameMaterials(skinnedMeshRenderer, other.Renderer);

  public static Matrix4x4[][] GetBindPoses(PSkinnedMeshEntity[] entitys) =>
      entitys.Select(entity => entity.SharedMesh.bindposes).ToArray();
  public static Transform[][] GetBones(PSkinnedMeshEntity[] entitys) =>
      entitys.Select(entity => entity.skinnedMeshRenderer.Bones).ToArray();
}

partial class PMeshTool {
  /// <summary>Joins the parts of a renderer's mesh that are drawn with the same material. <c>uv2</c> isn't
  /// used.</summary>
  public static void CombineSubMeshAndMaterial(PStaticMeshEntity entity, bool uv2 = false) =>
      entity.filter.SharedMesh = CombineByMaterial(entity.filter.SharedMesh, entity.renderer);
  public static void CombineSubMeshAndMaterial(PSkinnedMeshEntity entity, bool uv2 = false) =>
      entity.skinnedMeshRenderer.SharedMesh =
          CombineByMaterial(entity.skinnedMeshRenderer.SharedMesh, entity.skinnedMeshRenderer);

  /// <summary>Makes one mesh of several with bones. Parts with the same number become one. With <c>uv2</c> the result has
  /// the places in the light map, too.</summary>
  public static SkinnedMeshInfo SkinnedCombine(PSkinnedMeshEntity[] entitys, bool uv2) {
    Matrix4x4[] bindPoses = CombineBonesTransforms(entitys, out Transform[] bones, out int[] countPerMesh);
    SkinnedMeshInfo info =
        SkinnedCombine(entitys.Select(entity => entity.SharedMesh).ToArray(), null, bindPoses, countPerMesh, uv2,
                       entitys.Select(entity => entity.skinnedMeshRenderer.lightmapScaleOffset).ToArray());
    info.bones = bones;
    return info;
  }
  public static Matrix4x4[] CombineBonesTransforms(PSkinnedMeshEntity[] entitys, out Transform[] newBones,
                                                   out int[] countPerMesh) =>
      CombineBonesTransforms(PSkinnedMeshEntity.GetBindPoses(entitys), PSkinnedMeshEntity.GetBones(entitys),
                             out newBones, out countPerMesh);

  /// <summary>The number of items in all arrays together.</summary>
  public static int Count<T>(T[][] arrays) => arrays.Sum(items => items.Length);

  internal static bool HaveSameMaterials(Renderer a, Renderer b) {
    Material[] first = a.SharedMaterials, second = b.SharedMaterials;
    return first.Length == second.Length && !first.Where((material, i) => material != second[i]).Any();
  }

  static Mesh CombineByMaterial(Mesh mesh, Renderer renderer) {
    var materials = new List<Material>();
    var parts = new List<List<int>>();
    Material[] slots = renderer.SharedMaterials;
    for (int slot = 0; slot < slots.Length; ++slot) {
      int group = materials.FindIndex(material => material == slots[slot]);
      if (group < 0) {
        group = materials.Count;
        materials.Add(slots[slot]);
        parts.Add(new List<int>());
      }
      parts[group].Add(slot);
    }
    Mesh combined = CombineSubmesh(mesh, false, parts.Select(group => group.ToArray()).ToArray());
    combined.Name = mesh.Name;
    renderer.SharedMaterials = materials.ToArray();
    return combined;
  }
}

}
