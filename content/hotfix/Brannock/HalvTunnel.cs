using System;
using Brannock.Bridging;

namespace Brannock {
  /// <summary>The way to the host. It is there before any other code of the game runs.</summary>
  public static class HalvTunnel {
    public static HalvBridge Bridge { get; private set; }
    static void SetBridge(HalvBridge bridge) => Bridge = bridge;
  }

  /// <summary>Tells the host which contract a game was compiled with.</summary>
  public static class HalvC {
    public static Version Version { get; } = new Version(1, 0, 0, 0);
  }
}
