using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Water2D;
using Pivra;

namespace Bath {
  /// <summary>Pours drops, each of which makes a ring on the water. They wash the foam off the wall.</summary>
  public class Shower : Component {
    public List<WaterController> nozzles;
    public Tub tub;
    public Wall wall;

    Aud.IAudioPlaybackInfo _sound;

    public void Open() {
      Close();
      CancelInvokes();
      foreach (WaterController nozzle in nozzles) nozzle.ResetGame();
      _sound = Aud.GetChannel("water").Play("sounds/rain.wav", Aud.PlayPolicy.Multiple, true);
      wall.Wash();
    }

    public void CloseSoon() => InvokeAfter(0.7f, Close);

    void Close() {
      foreach (WaterController nozzle in nozzles) nozzle.StopPourWater();
      _sound?.Stop();
    }

    protected override void OnUpdate() {
      foreach (WaterController nozzle in nozzles) {
        foreach (Water drop in nozzle.waterList) {
          if (!drop.Active || drop.Transform.Position.y > 0) continue;
          tub.Splash(drop.Transform.Position, 0.0008f);
          drop.Active = false;
        }
      }
    }

    protected override void OnDestroy() => _sound?.Stop(true);
  }
}
