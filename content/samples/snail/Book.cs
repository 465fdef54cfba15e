using Brannock;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Lumora.Nimbra.StoryPlus;

namespace Snail {
  /// <summary>The snail's picture book. A touch turns the page, and after the last one the story goes on.</summary>
  public class Book : SSubScene {
    MaskStoryPictureBookTool _book;
    bool _isTurning;

    protected override void OnAssemble() {
      SceneObject page = SceneObject.Find("Page");
      page.GetComponent<MeshFilter>().SharedMesh = Mesh.Quad();
      _book = page.GetComponent<MaskStoryPictureBookTool>();
      _book.PageChangeNext();
      SceneObject.Find("Touch").OnClick(Turn);
    }

    void Turn() {
      if (_isTurning) return;
      _isTurning = true;
      if (_book.InteractIndex < _book.pictureBookInteracts.Count) _book.PageChangeNext(() => _isTurning = false);
      else StoryEvent.BigInteractiveBack();
    }
  }
}
