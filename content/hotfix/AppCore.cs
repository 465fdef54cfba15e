namespace Hotfix {
  /// <summary>What components of the host ask the code of a game for.</summary>
  public static partial class AppCore {
    /// <summary>A <c>CatalogAssetLoader</c> loads from this manager, unless it was given another one.</summary>
    public static Pivra.Res.IResourceManager Res { get; set; } = Pivra.Res.GetManager("App");
  }
}
