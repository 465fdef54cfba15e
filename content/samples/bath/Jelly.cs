using System.Collections.Generic;
using System.Linq;
using Engine;
using Lumora.Nimbra.Softbody;

namespace Bath {
  /// <summary>Cuts a picture into strips, each with a bone, so that the soft body beside it can let it wobble.</summary>
  public class Jelly : Component {
    public Material picture;
    public float width = 1, height = 1, bottom = 0;
    public int strips = 12;

    protected override void OnCreate() {
      var bones = new List<Transform>();
      var poses = new List<Matrix4x4>();
      var corners = new List<Vector3>();
      var uv = new List<Vector2>();
      var triangles = new List<int>();
      var weights = new List<BoneWeight>();
      for (int i = 0; i <= strips; i++) {
        float up = (float)i / strips;
        var middle = new Vector3(0, bottom + up * height, 0);
        SceneObject bone = SceneObject.Create("Bone" + i);
        bone.SetParent(Owner, false);
        bone.Transform.LocalPosition = middle;
        bones.Add(bone.Transform);
        poses.Add(Matrix4x4.Translate(-middle));
        for (int side = 0; side < 2; side++) {
          corners.Add(middle + new Vector3((side - 0.5f) * width, 0, 0));
          uv.Add(new Vector2(side, up));
          weights.Add(new BoneWeight { bone = i, weight = 1 });
        }
        int next = 2 * i;
        if (i < strips) triangles.AddRange(new[] { next, next + 2, next + 1, next + 1, next + 2, next + 3 });
      }

      var mesh = new Mesh {
        Vertices = corners.ToArray(), Uv = uv.ToArray(), Triangles = triangles.ToArray(), BindPoses = poses.ToArray()
      };
      mesh.SetBoneWeights(Enumerable.Repeat((byte)1, corners.Count).ToArray(), weights.ToArray());  // one bone a corner

      var renderer = Owner.AddComponent<SkinnedMeshRenderer>();
      renderer.SharedMesh = mesh;
      renderer.Bones = bones.ToArray();
      renderer.SharedMaterial = picture;
      renderer.sortingOrder = 100;

      var body = Owner.GetComponent<JellySoftbody>();
      body.Renderer = renderer;
      body.Bones = renderer.Bones;
    }
  }
}
