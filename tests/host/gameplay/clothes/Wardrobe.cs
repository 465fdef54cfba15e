using Engine;
using Lumora.Nimbra.ChangeCloth;
using Lumora.NonHotfix.Tovrenna;

class Sparkle : IChangeClothesOption {
  public int count;
  public void UpdateOption() => ++count;
}

static class Wardrobe {
  public static void ClothesHaveKeysAndParts(SceneObject fox) {
    var role = fox.GetComponent<ChangeClothesRole>();
    var sparkle = new Sparkle();
    role.ChangeCloth("Winter", BodyPart.身体, new ChangeClothesOption {Option = sparkle});
    Check.Equal(1, sparkle.count);
    Check.Equal("Wool", role.GetCurClothObjects("Winter", "身体", false)[0].Name);
    role.ClearCloth(BodyPart.身体);
    Check.True(fox.FindChild("Fur").ActiveSelf);
    Check.Equal(0, (int)BodyPart.NULL);
    Check.Equal(20, (int)BodyPart.装饰9);
    role.RemoveCloth("hat");
    role.AddCloth(SceneObject.Find("Crown"));
    role.AddCloth(SceneObject.Find("Crown").GetComponent<PartCloth>());
    role.RemoveCloth(SceneObject.Find("Crown").GetComponent<PartCloth>());
    role.ChangeCloth("Princess", "hat", null);
    Check.True(role.GetCurClothObjects("Princess", "hat", false) == null);
  }

  public static void HairGrowsInSharedArrays(SceneObject fox) {
    var strand = new TovrennaCalculate();
    strand.InitData(10, new float[10][]);
    strand.ResetControlPoints(1, 2);
    strand.controlPoints[3] += new Vector2(1, 0);
    Check.Equal(new Vector2(1, 2), strand.controlPoints[3]);
    Check.Equal(1f, strand.lagrange[0][0]);
    var vertices = new Vector3[30];
    var uvs = new Vector2[30];
    var colors = new Color[30];
    var colours = new Gradient();
    strand.InitColors(false, Color.White, colours);
    strand.UpdatePositions(vertices, uvs, 2, 10, 20, 33, false, false, 0.1f);
    strand.UpdateColors(colors, false, colours, Color.White, 0, 10, 20, false);
    Check.Equal(new Vector3(0, 0, 0), vertices[19]);
    Check.True(vertices[29].y > 0.5f);
    Check.Equal(Color.White, colors[20]);
    Check.Throws<System.IndexOutOfRangeException>(
        () => strand.UpdatePositions(vertices, uvs, 2, 10, 21, 33, false, false, 0.1f));
    var head = fox.FindChild("Fur").GetComponent<SkinnedMeshRenderer>();
    head.SharedMesh = new Mesh();
    new HeadCalculate().UpdateMeshValues(head, colors, vertices, uvs);
    Check.Equal(vertices[29], head.SharedMesh.Vertices[29]);
    Check.Equal(uvs[29], head.SharedMesh.Uv[29]);
  }
}
