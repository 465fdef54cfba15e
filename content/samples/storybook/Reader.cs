using Engine;
using Lumora.GamePlay;
using Pivra;

namespace Storybook {
  /// <summary>Turns the leaves of the book beside it. A finger on the right page leads on, one on the left page back, whether it
  /// taps or swipes. From the back cover, the book begins again.</summary>
  public class Reader : Component, IPointerUpReceiver {
    BookMgr _book;

    protected override void OnStart() {
      _book = Owner.GetComponent<BookMgr>();
      _book.CreatePaperX();  // the scene has only the right page
    }

    public void OnPointerUp(PointerEventData data) {
      if (_book.Flipping) return;
      Aud.GetChannel("book").Play("sounds/page.wav");
      if (_book.Index == _book.Papers.Length / 2) {
        while (_book.Index > 0) _book.Last();
      } else if (data.pressPosition.x > Camera.Main.WorldToScreen(Transform.Position).x) {
        _book.Filp();
      } else {
        _book.InvFlip();
      }
    }
  }
}
