using App.Main;
using Engine;

namespace Brannock {
  /// <summary>Makes the widget beside it lead back: to the game's last scene that is marked as a module, or else out of
  /// the game. The device's back key does the same then.</summary>
  public class BackButton : Component, IPointerClickReceiver {
    protected override void OnEnable() => EscapeHandler.RegisterHandler(GoBack);
    protected override void OnDisable() => EscapeHandler.UnRegisterHandler(GoBack);

    public void OnPointerClick(PointerEventData data) => GoBack();

    bool GoBack() {
      HalvTunnel.Bridge.Caster?.Send(MessageNames.Back);
      return true;
    }
  }
}
