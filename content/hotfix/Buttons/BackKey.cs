using App.Main;
using Brannock;
using Engine;
using Lumora.Nimbra.UEToolkit;
using Scene = Pivra.Scene;

namespace Brannock {
  /// <summary>Lets the device's back key lead back: to the game's last scene that is marked as a module, or else out of the
  /// game. It's for scenes without a <c>BackButton</c>, such as stories, whose own button does more.</summary>
  public class BackKey : Component {
    bool _isPressed;

    protected override void OnEnable() => EscapeHandler.RegisterHandler(HearKey);
    protected override void OnDisable() => EscapeHandler.UnRegisterHandler(HearKey);

    protected void GoBack() => _isPressed = true;

    /// <summary>Where nothing lies behind, the host asks whether to leave the app.</summary>
    bool HearKey() => _isPressed = !HotfixStartup.IsFirst || Scene.GoBackManager?.Peek(Scene.Tag.Normal) != null;

    /// <summary>The host ignores the message while the scene is still being shown, so it waits for that.</summary>
    protected override void OnUpdate() {
      if (!_isPressed || Scene.HasSession) return;
      _isPressed = false;
      HalvTunnel.Bridge.Caster?.Send(MessageNames.Back);
    }
  }
}

static partial class HotfixStartup {
  /// <summary>Whether the app begins with this game.</summary>
  internal static bool IsFirst => AppGlobal.IsRootSubApp || SubAppSystem.CurrentSubApp?.Id == UE.SUBAPP_ID;

  /// <summary>The key leads out of every game, but where the app begins the host asks whether to leave it, also while another
  /// game still runs.</summary>
  static partial void SetBackKey() {
    if (IsFirst) EscapeHandler.SetDefaultHandler(null);
    else EscapeHandler.SetDefaultHandler(() => HalvTunnel.Bridge.Caster.Send(MessageNames.Back));
  }
}
