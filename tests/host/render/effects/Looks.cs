using Engine;
using Vesko;
using Vesko.Shaders.PostProcessing;

/// How games give their cameras effects.
static class Looks {
  public static void EffectsTakeValuesWithinTheirLimits() {
    var look = new VolumeProfile();
    look.Add(new BloomVolume());
    BloomVolume bloom = look.Get<BloomVolume>();
    bloom.Mode.Value = BloomVolume.BloomMode.Additive;
    bloom.Intensity.Value = 7;
    bloom.Intensity.overrides = true;
    Check.Equal(2f, look.Get<BloomVolume>().Intensity.Value);
    Check.Equal(BloomVolume.BloomMode.Additive, look.Get<BloomVolume>().Mode.Value);
    Check.True(look.Get<BlurVolume>() == null);
  }

  public static void EffectsHaveTheirChoices() {
    var blur = new BlurVolume();
    blur.Mode.Value = BlurVolume.BlurMode.Bokeh;
    blur.Final = new BlurVolume.FinalModeParameter(BlurVolume.FinalMode.Iris, true);
    var tones = new ToneMappingVolume();
    tones.Mode.Value = ToneMappingVolume.ToneMappingMode.ACES;
    tones.LUT.Value = ToneMappingVolume.ColorLUTResolution._64;
    var glitch = new GlitchVolume();
    glitch.Mode = new GlitchVolume.PassParameter(Glitch.Pass.Block, true);
    glitch.DirectionMode.Value = GlitchVolume.Direction.Vertical;
    new UberDebugVolume().debugPass.Value = UberDebugVolume.DebugPass.Normal;
    new FogVolume().NoiseTexture = new Texture2DParameter(Texture.White(), true);
    var camera = SceneObject.Create("Camera").AddComponent<Camera>().Owner.AddComponent<VeskoAdditionalCamera>();
    camera.FXAAConfig = new FXAA.FXAAConfig { fxaaQuality = FXAA.Quality.High };
    camera.GTAOConfig.quality = GTAOConfig.Quality.Low;
    Check.Equal(FXAA.Quality.High, camera.FXAAConfig.fxaaQuality);
    Check.Equal(GTAOConfig.Quality.Low, camera.GTAOConfig.quality);
  }
}
