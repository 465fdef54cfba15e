using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Pivra;

namespace Boat {
  /// <summary>A bedtime story in four clips. The boat's lamp is lit in a small game over the second one, and the stars in a
  /// scene of their own after the third.</summary>
  public class Sea : SScene {
    protected override void OnAssemble() {
      StoryModel.AddTypeMapping("scenes/stars.scene", typeof(Stars).FullName);
      SceneObject.Find("Canvas/Lamp").OnDown(() => Aud.GetChannel("lights").Play("sounds/star.wav"));
    }
  }
}
