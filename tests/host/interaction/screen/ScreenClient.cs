using Engine;
using Lumora.Nimbra.Interaction;

static class ScreenClient {
  class TitleAdapter : BaseScreenAdapter {
    protected override void CheckScale(float width, float height) => Transform.LocalScale = Vector3.One * (width / 1366);
  }

  static void Adapt(SceneObject camera, SceneObject canvas) {
    camera.AddComponent<CameraScreenAdapterV2>().ApplyFOV(CameraScreenAdapterV2.CalFOV(60));
    canvas.AddComponent<CanvasScreenAdapter>().ScreenAdapterType = ScreenAdapterType.Adapter4x3;
    canvas.AddComponent<TitleAdapter>().CheckScreen();
    SafeAreaContainer content = canvas.GetChild(0).AddComponent<SafeAreaContainer>();
    content.fitMode = SafeAreaContainer.FitMode.Width;
    content.OnSafeAreaChange += () => canvas.SetActive(true);
  }
}
