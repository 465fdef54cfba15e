using Engine;
using Lumora.Corla;
using Lumora.Nimbra.Loaders;
using Pivra;

/// A list cell that shows a sticker and plays its sound, and is used again for the next one.
class StickerCell : Component, IDestroyable {
  UrlLoader picture;
  UrlAudioLoader sound;
  public bool Destroyed => !this;
  public void Dispose() => this.Destroy();

  protected override void OnCreate() {
    picture = Owner.AddComponent<UrlLoader>();
    picture.loadType = LoaderUtil.LoadType.Sprite;
    picture.options.fillMode = LoaderUtil.FillMode.Fit;
    picture.options.alignValue = new Vector2(0, 1);
    picture.CachePool = LoaderLiveCache.GetPool("stickers");
    picture.Queue = new BasicLoaderQueue { MaxConcurrentCount = 4, LoadTimeout = 5 };
    picture.loadComplete.AddListener(done => Report(done));
    sound = Owner.AddComponent<UrlAudioLoader>();
    sound.loadType = LoaderUtil.LoadType.Audio;
    sound.channel = Aud.GetChannel("stickers");
    sound.playAfterLoaded = false;
  }

  public async void Show(string url) {
    picture.Reset();
    picture.url = url + ".png";
    picture.LoadCallback(new SafeAction(this, () => Report(picture)));
    picture.LoadCallback(null);
    sound.Reset();
    sound.url = url + ".ogg";
    await sound.LoadAsync();
    if (sound.Exception == null) sound.PlayAudio();
  }

  void Report(LoaderBase loader) {
    if (loader.Exception is LoaderException error) Pivra.Log.Error(error.Message);
  }

  public static void ShowAsset(CatalogAssetLoader loader, string key) {
    loader.SetResourceManager(Res.GetManager("App"));
    loader.locationString = key;
    loader.Load();
  }
  public static void Forget() => LoaderLiveCache.DisposePool(LoaderLiveCache.GetPool("stickers"));
}
