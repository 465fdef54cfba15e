using Engine;
using Vesko;

/// How games give their cameras effects.
static class Looks {
  public static void EffectsTakeValuesWithinTheirLimits() {
    var look = new VolumeProfile();
    look.Add(new BloomVolume());
    BloomVolume bloom = look.Get<BloomVolume>();
    bloom.Mode.Value = BloomMode.Additive;
    bloom.Intensity.Value = 7;
    bloom.Intensity.overrides = true;
    Check.Equal(2f, look.Get<BloomVolume>().Intensity.Value);
    Check.Equal(BloomMode.Additive, look.Get<BloomVolume>().Mode.Value);
    Check.True(look.Get<BlurVolume>() == null);
  }
}
