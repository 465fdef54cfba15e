using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.StoryPlus;
using Pivra;

namespace Snail {
  /// <summary>Clouds over the garden. A touch blows one away, and after the last one the story goes on.</summary>
  public class Rain : SSubScene {
    int _clouds;

    protected override void OnAssemble() {
      SceneObject clouds = SceneObject.Find("Sky/Clouds");
      _clouds = clouds.ChildCount;
      for (int i = 0; i < _clouds; i++) clouds.GetChild(i).OnClick(Blow);
      clouds.SetActive(true);
    }

    void Blow(ClickEvent cloud) {
      cloud.Enabled = false;
      Aud.GetChannel("garden").Play("sounds/whoosh.wav", Aud.PlayPolicy.Multiple);
      Tweens.MoveLocal(cloud.Transform, cloud.Transform.LocalPosition + new Vector3(1400, 100, 0), 1);
      if (--_clouds == 0) MaskStoryEvent.MaskInteractiveBack(1);  // the last cloud is still on its way
    }
  }
}
