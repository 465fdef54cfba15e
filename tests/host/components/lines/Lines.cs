using System;
using App.Main;
using Engine;
using Lumora.GamePlay;

/// Drawing lines from C#.
static class Lines {
  public static void SauceIsPoured() {
    SceneObject sauce = SceneObject.Create("sauce"), mouth = SceneObject.Create("mouth");
    var controller = new DrawLineController();
    controller.Setup(sauce, mouth.Transform, drawStep: 0.5f);
    Check.Throws<InvalidOperationException>(() => controller.Draw(Vector3.Zero));
    Check.Equal(0, controller.TotalLines.Count);
    sauce.AddComponent<LineRenderer>();
    controller.Draw(Vector3.Zero);
    controller.Draw(new Vector3(2, 0, 0));
    controller.Tick();
    Check.Equal(5, controller.CurLineRenderer.PointCount);
    PMeshData[] lines = controller.GetTotalMeshList();
    Check.Equal(1, lines.Length);
    controller.Clear();
    Check.True(!controller.CurLineRenderer);
  }
}
