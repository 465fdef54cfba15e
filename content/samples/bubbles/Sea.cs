using System.Threading.Tasks;
using Brannock;
using Engine;
using Pivra;

namespace Bubbles {
  /// <summary>Fills the sea with bubbles, and writes its name in the child's language.</summary>
  public class Sea : SScene {
    protected override async Task OnAssembleAsync() {
      SceneObject bubble = SceneObject.Find("Bubble");
      for (int i = 0; i < 11; ++i) bubble.Copy(bubble.Parent).Name = "Bubble" + i;

      Res.IRes<Sprite> title = await Res.GetManager("App").LoadAsync<Sprite>("$title.png");
      SceneObject.Find("Title").GetComponent<Image>().Sprite = title.Result;
    }
  }
}
