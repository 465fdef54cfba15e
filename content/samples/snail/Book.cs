using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;
using Pivra;

namespace Snail {
  /// <summary>The snail's picture book. An arrow turns the page, and after the last one the story goes on.</summary>
  public class Book : SSubScene {
    MaskStoryPictureBookTool _book;
    SceneObject _arrow;

    protected override void OnAssemble() {
      SceneObject page = SceneObject.Find("Page");
      page.GetComponent<MeshFilter>().SharedMesh = Mesh.Quad();
      _book = page.GetComponent<MaskStoryPictureBookTool>();
      _book.PageChangeNext();
      _arrow = SceneObject.Find("Table/Arrow");
      _arrow.OnClick(Turn);
      _arrow.SetActive(true);
    }

    void Turn() {
      _arrow.SetActive(false);
      Aud.GetChannel("garden").Play("sounds/page.wav");
      if (_book.InteractIndex < _book.pictureBookInteracts.Count) _book.PageChangeNext(() => _arrow.SetActive(true));
      else StoryEvent.BigInteractiveBack();
    }
  }
}
