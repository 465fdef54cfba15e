using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

namespace Pond {
  /// <summary>A pond in the evening. The brush gives it to another pipeline to draw, and the star lets it look
  /// different.</summary>
  public class Evening : Component {
    public SceneObject things, brush, star;
    public Block water;
    public Volume volume;
    public List<VolumeProfile> looks;

    static readonly string[] Pipelines = { "Packages/com.dunmere.vesko/Pipeline", "Pipeline/Default", null };
    static readonly string[] Shaders = { "Vesko/Lit", "Standard", "Standard" };
    int _pipeline = -1, _look = -1;

    protected override void OnStart() {
      brush.OnClick(Draw);
      star.OnClick(Look);
      Draw();
      Look();
    }

    void Draw() {
      _pipeline = (_pipeline + 1) % Pipelines.Length;
      string path = Pipelines[_pipeline];
      PipelineSettings.Active = path == null ? null : BuiltIn.Load<PipelineSettings>(path);
      foreach (Block block in things.GetComponentsInChildren<Block>()) block.Paint(Shaders[_pipeline]);
      if (path == null) water.Paint("Lumora/Mirror");  // only the built-in pipeline knows mirrors
    }

    void Look() {
      _look = (_look + 1) % looks.Count;
      volume.profile = looks[_look];
    }

    protected override void OnDestroy() => PipelineSettings.Active = null;
  }
}
