using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;
using Pivra;

namespace Snail {
  /// <summary>The story of a snail. After most of its clips there is something to do.</summary>
  public class Garden : SScene {
    protected override void OnAssemble() {
      StoryModel.AddTypeMapping("scenes/rain.scene", typeof(Rain).FullName);
      StoryModel.AddTypeMapping("scenes/book.scene", typeof(Book).FullName);

      // The snail sleeps in its shell until somebody knocks.
      SceneObject shell = SceneObject.Find("Garden/Shell");
      shell.OnClick(Wake);
      var sleep = shell.GetComponent<MaskStoryInteractiveBase>();
      sleep.OnEnableAc = () => shell.SetActive(true);
      sleep.OnDisableAc = () => shell.SetActive(false);
    }

    static void Wake() {
      Aud.GetChannel("garden").Play("sounds/knock.wav");
      StoryEvent.LittleInteractiveComplete();
    }
  }
}
