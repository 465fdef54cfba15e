using Lumora.Corla;

namespace Lumora.Nimbra.Loaders {

public static class LoaderExtensions {
  /// <summary>Loads, and calls back when the loader is done, unless the callback's owner has gone.</summary>
  public static void LoadCallback(this LoaderBase loader, SafeAction onComplete) => loader.LoadCallback(onComplete.Invoke);
}

}
