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
}
