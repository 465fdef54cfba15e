using Engine;
using Vesko;

/// How games have themselves drawn by the kit.
static class Settings {
  public static void ThePipelineTakesSettings() {
    var asset = (VeskoRenderPipelineAsset)PipelineSettings.Active;
    asset.Lighting.SoftShadow = true;
    asset.Lighting.CascadeCount = 9;
    asset.Lighting.MaxShadowDistance = -3;
    asset.Drawing.UseDepthPrepass = false;
    Check.True(asset.Lighting.SoftShadow);
    Check.Equal(4, asset.Lighting.CascadeCount);
    Check.Equal(0f, asset.Lighting.MaxShadowDistance);
    LightingConfig changed = asset.Lighting;
    changed.CascadeCount = 3;
    Check.Equal(4, asset.Lighting.CascadeCount);
    asset.Lighting = changed;
    Check.Equal(new Vector3(0.1f, 0.2f, 0), asset.Lighting.CascadeSplits);
    LightingConfig usual = LightingConfig.Default;
    usual.SoftShadow = true;
    asset.Lighting = usual;
    Check.Equal(TextureResolution._2048, asset.Lighting.CascadeResolution);
    Check.True(DrawingConfig.Default.UseDepthPrepass);
  }

  public static void CamerasTakeSettings() {
    Camera camera = SceneObject.Create("Camera").AddComponent<Camera>();
    var extra = camera.Owner.AddComponent<VeskoAdditionalCamera>();
    extra.RenderScale = 3;
    extra.SSAOConfig.radius = 2;
    extra.RequireCameraTextures = GenerateCameraTexture.Depth | GenerateCameraTexture.Velocity;
    extra.AAMode = AntiAliasing.FXAA;
    Check.Equal(2f, extra.RenderScale);
    Check.Equal(2f, extra.SSAOConfig.radius);
    Check.Equal(1f, SSAOConfig.Identity.intensity);
    Check.Equal(10, (int)extra.RequireCameraTextures);
    Check.Equal(AntiAliasing.None, extra.AAMode);
    Camera overlay = SceneObject.Create("Overlay").AddComponent<Camera>();
    overlay.Owner.AddComponent<VeskoAdditionalCamera>().RenderType = RenderType.Overlay;
    Check.Equal(CameraClear.Depth, overlay.clear);
    extra.Stacks.Add(overlay);
    extra.Stacks.Add(null);
    Check.Equal(2, extra.Stacks.Count);
    extra.RenderType = RenderType.Overlay;
    Check.Equal(0, extra.Stacks.Count);
  }

  public static void GamesCanTellLampsThatAPictureHasChanged() {
    VeskoLights.UpdateCookieAtlas();
  }

  public static void TheMathsOfTheKitIsThereForGames() {
    Check.Equal(9, MathUtils.Cycled(0, 10, -1));
    Check.Equal(0.25f, MathUtils.HaltonSeq(1, 4));
    MathUtils.HermiteInterpolation(new Vector3(0, 0, 0), new Vector3(0, 0, 0), new Vector3(2, 0, 0), new Vector3(0, 0, 0),
      out Vector3 place, out Vector3 speed, 0.5f);
    Check.Equal(new Vector3(1, 0, 0), place);
    Check.Equal(1 << 5, MathUtils.Constants.Layer5);
    uint first = SXXHash.Seed(7).Eat(1), again = SXXHash.Seed(7).Eat(1);
    Check.Equal(first, again);
  }
}
