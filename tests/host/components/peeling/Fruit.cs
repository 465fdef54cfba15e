using System;
using App.Main.TinyModule.Peel;
using Engine;

/// What games peel.
static class Fruit {
  public static void ItsSkinComesOff() {
    SceneObject fruit = SceneObject.Create("Fruit");
    fruit.AddComponent<MeshFilter>().SharedMesh = Mesh.Quad();
    var peel = new PeelComponent(fruit, 4, 0);
    var config = new PeelComponent.Config {Center = new Vector3 {x = -0.3f}, Radius = 0.2f};
    var payload = new PeelComponent.Payload();
    MeshFilter strip = null;
    peel.OnDetach = filter => strip = filter;
    peel.Cull(config, payload);
    Check.True(!payload.Valid);
    config.Center = new Vector3();
    peel.Cull(config, payload);
    Check.True(payload.Valid && peel.Precent > 0.05f && peel.Precent < 0.126f);
    peel.SetSubPosition(new Vector3 {y = 5});
    peel.Detach();
    Check.Equal(5f, strip.Transform.Position.y);
    Check.True(strip.SharedMesh.VertexCount > 0);
    peel.Dispose();
    Check.Throws<NullReferenceException>(() => Check.Equal(0f, peel.Precent));
  }

  public static void PiecesAreCutByCode() {
    var skin = new SourcePeel();
    skin.Read(Mesh.Quad());
    skin.Cull(new Vector3(), 1, 1, out SourcePeel.VertexData[] piece);
    Check.Equal(24, piece.Length);
    Check.Equal(-1f, piece[0].Normal.z);
    Check.Equal(0f, skin.MeshArea);
    var strip = new SubPeel();
    strip.Append(piece, new Vector3(), Vector3.Right, piece[0].Normal, 0);
    Check.Equal(1f, strip.MeshArea);
    Check.Throws<NullReferenceException>(() => skin.Read(null));
  }
}
