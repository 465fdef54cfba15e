using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Pond {
  /// <summary>A pond in the evening. The brush gives it to another pipeline to draw, and the star lets it look
  /// different.</summary>
  public class Evening : Component {
    public SceneObject brush, star, petals;
    public Block water;
    public Volume volume;
    public List<VolumeProfile> looks;

    // The second one is what the app has chosen for this device, since game.json asks for that. None is the built-in one.
    readonly PipelineSettings[] _pipelines = {
      BuiltIn.Load<PipelineSettings>("Packages/com.dunmere.vesko/Pipeline"), PipelineSettings.Active, null
    };
    int _pipeline = -1, _look = -1;

    protected override void OnStart() {
      brush.OnClick(Draw);
      star.OnClick(Look);
      Draw();
      Look();
    }

    void Draw() {
      _pipeline = (_pipeline + 1) % _pipelines.Length;
      PipelineSettings.Active = _pipelines[_pipeline];
      star.SetActive(_pipeline == 0);  // only this one has the effects
      petals.SetActive(_pipeline == 0);
      water.Paint(PipelineSettings.Active == null ? "Lumora/Mirror" : "Standard");  // only the built-in pipeline knows mirrors
    }

    void Look() {
      _look = (_look + 1) % looks.Count;
      volume.profile = looks[_look];
    }

    protected override void OnDestroy() => PipelineSettings.Active = null;
  }
}
