using System;
using System.Runtime.CompilerServices;
using System.Threading.Tasks;
using Pivra;

namespace Lumora.Nimbra.Assets {

partial class AssetKit {
  public BundleAsset<T> LoadAsset<T>(string key, LoadType loadType) =>
      BundleAsset<T>.Of(LoadAsset(typeof(T), key, loadType));
  public async Task<BundleAsset<T>> LoadAssetAsync<T>(string key, LoadType loadType) =>
      BundleAsset<T>.Of(await LoadAssetAsync(typeof(T), key, loadType));
}

/// <summary>An asset that a kit has loaded as a <c>T</c>. All who load the same one share the handle, and whoever releases
/// it releases it for all.</summary>
public sealed class BundleAsset<T> : IAsset, Res.IRes<T> {
  static readonly ConditionalWeakTable<BundleAsset, BundleAsset<T>> all =
      new ConditionalWeakTable<BundleAsset, BundleAsset<T>>();
  internal static BundleAsset<T> Of(BundleAsset handle) => all.GetValue(handle, it => new BundleAsset<T>(it));

  readonly BundleAsset handle;
  BundleAsset(BundleAsset handle) { this.handle = handle; }

  public T Asset => Result;
  public T Result => (T)handle.Result;
  object Res.IRes.Result => handle.Result;
  public bool IsLoaded => handle.IsLoaded;
  public string AssetName => handle.AssetName;
  public Exception Exception => handle.Exception;
  public event Action OnLoadComplete {
    add => handle.OnLoadComplete += value;
    remove => handle.OnLoadComplete -= value;
  }
  public void Dispose() => handle.Dispose();

  public string abName => handle.abName;
  public string scenePath => handle.scenePath;
  public bool isDone => handle.isDone;
  public bool isReleased => handle.isReleased;
  public LoadType loadType {
    get => handle.loadType;
    set => handle.loadType = value;
  }
  public void Cleanup() => handle.Cleanup();
  public void Release() => handle.Release();
  public Exception GetException() => handle.GetException();
}

}
