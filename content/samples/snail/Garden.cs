using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;

namespace Snail {
  /// <summary>The story of a snail. After most of its clips there is something to do.</summary>
  public class Garden : SScene {
    protected override void OnAssemble() {
      StoryModel.AddTypeMapping("scenes/rain.scene", typeof(Rain).FullName);
      StoryModel.AddTypeMapping("scenes/book.scene", typeof(Book).FullName);

      // The snail sleeps in its shell until somebody knocks.
      SceneObject shell = SceneObject.Find("Shell");
      var knock = shell.GetComponent<MaskStoryInteractiveBase>();
      knock.OnEnableAc = () => shell.OnClick(StoryEvent.LittleInteractiveComplete);
      knock.OnDisableAc = () => shell.GetComponent<ClickEvent>().Destroy();
    }
  }
}
