using Engine;

namespace Brannock {
  /// <summary>Makes the widget beside it lead back, as the device's back key does then, too.</summary>
  public class BackButton : BackKey, IPointerClickReceiver {
    public void OnPointerClick(PointerEventData data) => GoBack();
  }
}
