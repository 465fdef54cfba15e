using System;
using System.Runtime.CompilerServices;
using System.Threading.Tasks;
using Pivra;

namespace Pivra {

partial class Res {
  /// <summary>An asset that was asked for as a <c>T</c>, loaded or not. Disposing it releases the asset.</summary>
  public interface IRes<T> : IRes {
    /// <summary>None while it isn't loaded.</summary>
    new T Result { get; }
    // Games that were compiled earlier look for these here.
    new event Action OnLoadComplete;
    new string AssetName { get; }
    new bool IsLoaded { get; }
    new Exception Exception { get; }
  }
  partial interface ISceneRes : IRes<Engine.Scene> {}

  internal sealed class Typed<T> : IRes<T> {
    static readonly ConditionalWeakTable<IRes, Typed<T>> all = new ConditionalWeakTable<IRes, Typed<T>>();
    /// <summary>The same one for the same handle.</summary>
    public static Typed<T> Of(IRes handle) => handle == null ? null : all.GetValue(handle, it => new Typed<T>(it));

    public readonly IRes handle;
    Typed(IRes handle) { this.handle = handle; }

    public event Action OnLoadComplete {
      add => handle.OnLoadComplete += value;
      remove => handle.OnLoadComplete -= value;
    }
    public string AssetName => handle.AssetName;
    public bool IsLoaded => handle.IsLoaded;
    public T Result => (T)handle.Result;
    object IRes.Result => handle.Result;
    public Exception Exception => handle.Exception;
    public void Dispose() => handle.Dispose();
  }
}

}

/// <summary>Questions and loads by type.</summary>
public static class ResourceManagerExtensions {
  /// <summary>Whether there is an asset of any type.</summary>
  public static bool HasAsset(this Res.IResourceManager manager, string assetUrl) =>
      manager.HasAsset(typeof(object), assetUrl);
  public static bool HasAsset<T>(this Res.IResourceManager manager, string assetUrl) =>
      manager.HasAsset(typeof(T), assetUrl);
  public static Task<bool> HasAssetAsync(this Res.IResourceManager manager, string assetUrl) =>
      manager.HasAssetAsync(typeof(object), assetUrl);
  public static Task<bool> HasAssetAsync<T>(this Res.IResourceManager manager, string assetUrl) =>
      manager.HasAssetAsync(typeof(T), assetUrl);

  public static Res.IRes<T> Load<T>(this Res.IResourceManager manager, string assetUrl,
      Res.ReleasePolicy releasePolicy = Res.ReleasePolicy.OnSceneChange) =>
      Res.Typed<T>.Of(manager.Load(typeof(T), assetUrl, releasePolicy));
  public static async Task<Res.IRes<T>> LoadAsync<T>(this Res.IResourceManager manager, string assetUrl,
      Res.ReleasePolicy releasePolicy = Res.ReleasePolicy.OnSceneChange) =>
      Res.Typed<T>.Of(await manager.LoadAsync(typeof(T), assetUrl, releasePolicy));

  public static void Unload<T>(this Res.IResourceManager manager, Res.IRes<T> res) => manager.Unload(res?.AssetName);
}
