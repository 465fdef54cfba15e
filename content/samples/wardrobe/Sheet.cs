using System.Collections.Generic;
using System.Linq;
using Engine;

namespace Wardrobe {
  /// <summary>A picture on paper that bends with the bones beside it. The bear and its clothes are drawn on sheets of the same
  /// size, so whatever fits in the pictures also fits on the bear.</summary>
  public class Sheet : Component {
    public Texture picture;

    const float Size = 5.6f;
    const int Cells = 12;

    /// <summary>The place in the picture, from (0, 0) to (1, 1), that lies at a point of the world when nothing is bent.</summary>
    public Vector2 PlaceAt(Vector3 point) => Transform.PointToLocal(point).XY / Size + new Vector2(0.5f, 0);

    protected override void OnCreate() {
      List<Bone> bones = Owner.Parent.FindChild("pelvis").GetComponentsInChildren<Bone>();
      var renderer = Owner.GetComponent<SkinnedMeshRenderer>();
      renderer.SharedMesh = Cut(bones);
      renderer.Bones = bones.Select(bone => bone.Transform).ToArray();
      renderer.SharedMaterial = new Material(Shader.Find("Wardrobe/Cloth")) { MainTexture = picture };
    }

    Mesh Cut(List<Bone> bones) {
      var corners = new List<Vector3>();
      var places = new List<Vector2>();
      var triangles = new List<int>();
      var pulls = new List<BoneWeight>();
      for (int y = 0; y <= Cells; y++) {
        for (int x = 0; x <= Cells; x++) {
          int corner = corners.Count;
          var place = new Vector2((float)x / Cells, (float)y / Cells);
          places.Add(place);
          corners.Add(new Vector3(place.x - 0.5f, place.y, 0) * Size);
          Vector3 point = Transform.PointToWorld(corners[corner]);
          float[] near = bones.Select(bone => bone.PullAt(point)).ToArray();
          float all = near.Sum();
          for (int i = 0; i < near.Length; i++) pulls.Add(new BoneWeight { bone = i, weight = near[i] / all });
          if (x == Cells || y == Cells) continue;
          triangles.AddRange(new[] { corner, corner + Cells + 1, corner + 1 });
          triangles.AddRange(new[] { corner + 1, corner + Cells + 1, corner + Cells + 2 });
        }
      }
      var paper = new Mesh { Vertices = corners.ToArray(), Uv = places.ToArray(), Triangles = triangles.ToArray() };
      paper.BindPoses = bones.Select(bone => bone.Transform.ToLocal * Transform.ToWorld).ToArray();
      paper.SetBoneWeights(corners.Select(corner => (byte)bones.Count).ToArray(), pulls.ToArray());
      return paper;
    }
  }
}
