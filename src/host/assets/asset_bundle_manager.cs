using System.Threading.Tasks;

namespace Lumora.Nimbra.Assets {

partial class AssetBundleManager {
  /// <summary>The asset <c>bundleName</c> of the bundle <c>groupName</c>, or none.</summary>
  public static async Task<T> LoadAssetAsync<T>(string bundleName, string groupName) =>
      (T)await LoadAssetAsync(typeof(T), bundleName, groupName);
}

}
