using App.Main;
using Engine;
using Scene = Pivra.Scene;

namespace Brannock {
  /// <summary>Makes the widget beside it lead back: to the game's last scene that is marked as a module, or else out of
  /// the game. The device's back key does the same then.</summary>
  public class BackButton : Component, IPointerClickReceiver {
    protected override void OnEnable() => EscapeHandler.RegisterHandler(GoBack);
    protected override void OnDisable() => EscapeHandler.UnRegisterHandler(GoBack);

    bool _isPressed;

    public void OnPointerClick(PointerEventData data) => GoBack();
    bool GoBack() => _isPressed = true;

    /// <summary>The host ignores the message while the scene is still being shown, so it waits for that.</summary>
    protected override void OnUpdate() {
      if (!_isPressed || Scene.HasSession) return;
      _isPressed = false;
      HalvTunnel.Bridge.Caster?.Send(MessageNames.Back);
    }
  }
}
