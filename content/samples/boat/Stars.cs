using App.Main;
using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;

namespace Boat {
  /// <summary>The night sky. Each star that is touched shines, and with the last one the story goes on.</summary>
  public class Stars : SSubScene {
    int _dark;

    protected override void OnAssemble() {
      SceneObject stars = SceneObject.Find("Stars");
      _dark = stars.ChildCount;
      for (int i = 0; i < stars.ChildCount; i++) stars.GetChild(i).OnClick(Light);
    }

    void Light(ClickEvent star) {
      star.Enabled = false;
      star.Owner.GetComponent<Image>().Color = Color.White;
      star.Owner.PlayScale();
      if (--_dark == 0) DeLayWantToExtenSion.InvokeWaitForSeconds(1, StoryEvent.BigInteractiveBack);
    }
  }
}
