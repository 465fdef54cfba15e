using Engine;
using Lumora.GamePlay;

namespace Storybook {
  /// <summary>Turns the leaves of the book beside it. A tap on the right page leads on, one on the left page back.</summary>
  public class Reader : Component, IPointerClickReceiver {
    BookMgr _book;

    protected override void OnStart() {
      _book = Owner.GetComponent<BookMgr>();
      _book.CreatePaperX();  // the scene has only the right page
    }

    public void OnPointerClick(PointerEventData data) {
      float middle = Camera.Main.WorldToScreen(Transform.Position).x;
      if (data.position.x > middle) _book.Filp();
      else _book.InvFlip();
    }
  }
}
