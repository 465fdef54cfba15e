using System;
using Brannock.Bridging;

namespace Brannock {
  /// <summary>Holds the bridge to the host. It is set before any other code of the game runs.</summary>
  public static class HalvTunnel {
    public static HalvBridge Bridge { get; private set; }
    static void SetBridge(HalvBridge bridge) => Bridge = bridge;
  }

  /// <summary>Tells the host with which version of these files a game was compiled.</summary>
  public static class HalvC {
    public static Version Version { get; } = new Version(1, 0, 0, 0);
  }
}
