/*
 * Loads pictures, templates, films and sounds from a test server and checks what appears below the
 * loader's frame, when it is shared and when it is freed. Loader builds a frame with an address
 * and a kind, Loaded starts the load unless one is running and lets the main thread turn until it
 * is done, and FailureOf turns the outcome into text, with "none" for success. Loaders with the
 * same address share one picture or bundle, which goes a little after its last user, so many tests
 * step frames before they look.
 */
#include "host/assets/loaders/url_loader.h"

#include "engine/content/bundle.h"
#include "engine/scene/frame.h"
#include "engine/ui/graphic.h"
#include "host/assets/loaders/audio_loader.h"
#include "host/audio/bootstrapper.h"
#include "host/net/cache/cache_fixture.h"
#include "support/film.h"
#include "support/heard.h"
#include "support/pixels.h"

namespace Lumora::Nimbra::Loaders {
namespace {

using namespace Engine;
using namespace Pivra;
using LoadType = LoaderUtil::LoadType;
using enum LoaderUtil::FillMode;
using testing::HasSubstr;
using testing::IsEmpty;

Text Png(int32_t width, int32_t height) { return ViewOf(Texture(width, height).ToPng()); }

/// A second of a tone.
Text Wav() {
  // At 8000 samples of 2 bytes, the second takes 16000 bytes, and the size after "RIFF" is 36 +
  // 16000 = 16036.
  constexpr uint32_t kRate = 8000;
  std::string file;
  // Writes the lowest byte first, as the format wants: 8000 in four bytes is 40 1F 00 00 in
  // hexadecimal.
  const auto add = [&file](uint32_t number, int bytes) {
    for (int i = 0; i < bytes; ++i) file += static_cast<char>(number >> (8 * i));
  };
  file += "RIFF";
  add(36 + 2 * kRate, 4);
  file += "WAVEfmt ";
  // The format block: its length of 16, PCM, one channel, samples a second, bytes a second, bytes
  // a sample and bits a sample.
  for (const auto& [number, bytes] :
       {std::pair{16U, 4}, {1U, 2}, {1U, 2}, {kRate, 4}, {2 * kRate, 4}, {2U, 2}, {16U, 2}}) {
    add(number, bytes);
  }
  file += "data";
  add(2 * kRate, 4);
  // The level changes every 10 samples, which makes a square wave of 8000 / 20 = 400 Hz. Read as a
  // signed 16-bit number, 53000 is 53000 - 65536 = -12536, so the wave swings to both sides of
  // zero.
  for (uint32_t i = 0; i < kRate; ++i) add(i / 10 % 2 ? 12000 : 53000, 2);
  return file;
}

struct UrlLoaderTest : Caching::CacheTest {
  UrlLoaderTest() {
    server.Serve("/wide.png", {.body = Png(200, 100)});
    server.Serve("/tall.png", {.body = Png(10, 20)});
    server.Serve("/bad.png", {.body = "no picture"});
    MakeArchive(folder / "toys", {{"bear.template", R"({"objects": [{"name": "Bear", "transform":
        {"type": "UiTransform", "sizeDelta": [30, 60]}}]})"}});
    server.Serve("/toys.bundle", {.body = ViewOf(Files::ReadAll(folder / "toys"))});
  }
  ~UrlLoaderTest() override { server.Release(); }

  template <class T = UrlLoader>
  Ref<T> Loader(std::string_view path, LoadType type) const {
    const Ref<SceneObject> frame = SceneObject::Create("frame");
    // The sizes expected in the tests follow from this frame of 100 by 100.
    frame->AddComponent<UiTransform>()->SetSizeDelta({100, 100});
    const Ref<T> loader = frame->AddComponent<T>();
    loader->url = server.Url(path);
    loader->loadType = type;
    return loader;
  }
  template <class T>
  static const Ref<T>& Loaded(const Ref<T>& loader) {
    // A second Load would be needless while one runs. On a loader that is done it changes nothing,
    // so Loaded can be called again just to read the outcome.
    if (!loader->IsLoading) loader->Load();
    EXPECT_TRUE(RunUntil([&] { return loader->IsDone; }));
    return loader;
  }
  static std::string FailureOf(const Ref<LoaderBase>& loader) {
    return Loaded(loader)->Exception ? loader->Exception->Message().String() : "none";
  }
  static std::shared_ptr<Texture> TextureOf(const Ref<UrlLoader>& loader) {
    // Gives null when no RawImage is below the loader.
    const Ref<RawImage> image = loader->Owner()->GetComponentInChildren<RawImage>();
    return image ? image->GetTexture() : nullptr;
  }

  TemporaryFolder folder;
};

TEST_F(UrlLoaderTest, APictureIsFittedIntoItsFrame) {
  struct Case {
    LoaderUtil::FillMode mode;
    Vector2 scale, size, anchorMin, anchorMax;
  };
  constexpr Vector2 kOnce{1, 1}, kMiddle{0.5f, 0.5f};
  // The picture is 200 by 100, so its sides would need the factors 0.5 and 1 to match the frame.
  // Fill takes the larger and stays at 200 by 100, Fit the smaller and gives 100 by 50. Stretch
  // leaves the size to the anchors, and Align puts both anchors at alignValue. With the scale {1,
  // 2}, Fit ends at 100 by 100; a scale with a zero in it ends at the frame's own size.
  const Case cases[] = {{Fill, kOnce, {200, 100}, kMiddle, kMiddle},   {Fit, kOnce, {100, 50}, kMiddle, kMiddle},
                        {Center, kOnce, {200, 100}, kMiddle, kMiddle}, {Stretch, kOnce, {0, 0}, {0, 0}, {1, 1}},
                        {Align, kOnce, {200, 100}, {0, 1}, {0, 1}},    {Fit, {1, 2}, {100, 100}, kMiddle, kMiddle},
                        {Fill, {1, 0}, {100, 100}, kMiddle, kMiddle},  {Align, {2, 1}, {400, 100}, {0, 1}, {0, 1}}};
  for (const LoadType type : {LoadType::Texture, LoadType::Sprite}) {
    for (const Case& each : cases) {
      const Ref<UrlLoader> loader = Loader("/wide.png", type);
      loader->options->fillMode = each.mode;
      loader->options->sizeScale = each.scale;
      loader->options->alignValue = {0, 1};
      loader->options->imageMaskable = false;
      Loaded(loader);
      ASSERT_EQ(loader->Owner()->ChildCount(), 1);
      const Ref<SceneObject> shown = loader->Owner()->GetChild(0);
      EXPECT_EQ(shown->Name(), type == LoadType::Texture ? "LoadedTexture" : "LoadedSprite");
      const auto rectangle = shown->GetTransform().As<UiTransform>();
      EXPECT_EQ(rectangle->SizeDelta(), each.size) << static_cast<int>(each.mode);
      EXPECT_EQ(rectangle->AnchorMin(), each.anchorMin);
      EXPECT_EQ(rectangle->AnchorMax(), each.anchorMax);
      const auto graphic = shown->GetComponent<Graphic>();
      EXPECT_EQ(graphic->MainTexture()->Width(), 200);
      EXPECT_TRUE(graphic->raycastTarget && !graphic->Maskable());
    }
  }
  // Sixteen loaders have shown the picture after a single request.
  EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(UrlLoaderTest, LoadersShareAPictureUntilTheLastIsReset) {
  const Ref<UrlLoader> a = Loader("/wide.png", LoadType::Texture), b = Loader("/wide.png", LoadType::Texture);
  a->Load();
  b->Load();
  const std::shared_ptr<Texture> texture = TextureOf(Loaded(a));
  EXPECT_EQ(TextureOf(Loaded(b)), texture);
  EXPECT_FALSE(texture->IsReadable());
  // b still shows the texture, so it has to outlive this Reset.
  a->Reset();
  EXPECT_FALSE(texture->IsDestroyed());
  Destroy(b->Owner());
  // The texture isn't freed in the moment its last user goes, which is why frames pass before the
  // check.
  for (int i = 0; i < 2; ++i) Frame::Step(0.02f);
  EXPECT_TRUE(texture->IsDestroyed());
  EXPECT_NE(TextureOf(Loaded(a)), texture);

  const Ref<UrlLoader> pooled = Loader("/tall.png", LoadType::Texture);
  Loaded(pooled)->Reset();  // what it has just shown goes into the pool, too
  pooled->CachePool = LoaderLiveCache::GetPool("pictures");
  const std::shared_ptr<Texture> kept = TextureOf(Loaded(pooled));
  pooled->Reset();
  for (int i = 0; i < 2; ++i) Frame::Step(0.02f);
  // The same texture comes back, although nobody showed it for two frames: the pool has kept it
  // alive.
  EXPECT_EQ(TextureOf(Loaded(pooled)), kept);
  EXPECT_FALSE(kept->IsDestroyed());
  // The pool is the owner, so its end destroys the texture even while a loader shows it.
  LoaderLiveCache::DisposePool(pooled->CachePool);
  EXPECT_TRUE(kept->IsDestroyed());
}

TEST_F(UrlLoaderTest, APictureTakesNoMoreMemoryThanAScreenNeeds) {
  server.Serve("/huge.png", {.body = Png(2100, 2000)});
  // The sides are halved: 2100 / 2 = 1050.
  EXPECT_EQ(TextureOf(Loaded(Loader("/huge.png", LoadType::Texture)))->Width(), 1050);
}

TEST_F(UrlLoaderTest, CellsOfAListHandTheirPicturesOn) {
  const Ref<UrlLoader> a = Loader("/wide.png", LoadType::Texture), b = Loader("/tall.png", LoadType::Texture);
  const std::shared_ptr<Texture> wide = TextureOf(Loaded(a)), tall = TextureOf(Loaded(b));
  // First a lets go of the wide picture and takes the tall one that b still shows. Then b lets go
  // of the tall one and asks for the wide one, which has no user left at that moment. It can be
  // taken over because it isn't destroyed before the next frame.
  for (const auto& [cell, path] : {std::pair{a, "/tall.png"}, {b, "/wide.png"}}) {
    cell->Reset();
    cell->url = server.Url(path);
    cell->Load();
    EXPECT_TRUE(cell->IsDone) << "before the next picture is drawn";
  }
  Frame::Step(0.02f);
  EXPECT_EQ(TextureOf(a), tall);
  EXPECT_EQ(TextureOf(b), wide);
  // Stepping the frame must not destroy a picture that found a new user in the meantime.
  EXPECT_FALSE(tall->IsDestroyed() || wide->IsDestroyed());
}

TEST_F(UrlLoaderTest, AResetLoaderDoesntTakeThePictureFromAnother) {
  server.Serve("/slow.png", {.body = Png(8, 8), .stallAfter = 10});
  const Ref<UrlLoader> a = Loader("/slow.png", LoadType::Texture), b = Loader("/slow.png", LoadType::Texture);
  a->Load();
  b->Load();
  // Both loaders wait for the same stalled transfer before a is reset.
  AwaitRequests(1);
  // Requests from now on get the whole picture, so b can succeed even if its load has to ask
  // again.
  server.Serve("/slow.png", {.body = Png(8, 8)});
  a->Reset();
  a->url = server.Url("/tall.png");
  EXPECT_EQ(TextureOf(Loaded(a))->Height(), 20);
  ASSERT_EQ(FailureOf(b), "none");
  EXPECT_EQ(TextureOf(b)->Height(), 8);
  // The slow picture must not turn up in a, which has moved on to another address.
  EXPECT_EQ(a->Owner()->ChildCount(), 1);
}

TEST_F(UrlLoaderTest, ATransferThatTakesTooLongIsAFailure) {
  server.Serve("/slow.png", {.body = Png(8, 8), .stallAfter = 10});
  const ManualClock clock;
  const Ref<UrlLoader> loader = Loader("/slow.png", LoadType::Texture);
  loader->Load();
  EXPECT_TRUE(Becomes([&] { return loader->IsDone; }));
  EXPECT_TRUE(loader->Exception);
  // The stalled transfer isn't tried a second time.
  EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(UrlLoaderTest, ATemplateComesFromItsBundle) {
  const Ref<UrlLoader> plain = Loader("/toys.bundle", LoadType::Prefab),
                       ui = Loader("/toys.bundle", LoadType::UIPrefab);
  for (const auto& loader : {plain, ui}) {
    loader->locationString = "bear";
    ASSERT_EQ(FailureOf(loader), "none");
    EXPECT_EQ(loader->Owner()->GetChild(0)->Name(), "Bear");
  }
  // The template is 30 by 60. Prefab keeps that size, while UIPrefab fits it to the frame:
  // covering 100 by 100 takes the larger of 100 / 30 and 100 / 60, which gives 100 by 200.
  const auto sizeOf = [](const Ref<UrlLoader>& loader) {
    return loader->Owner()->GetChild(0)->GetTransform().As<UiTransform>()->SizeDelta();
  };
  EXPECT_EQ(sizeOf(plain), Vector2(30, 60));
  EXPECT_EQ(sizeOf(ui), Vector2(100, 200));
  plain->Reset();
  // The two loaders use one open bundle, and ui still needs it.
  EXPECT_EQ(Bundle::AllOpen().size(), 1u);
  ui->Reset();
  Frame::Step(0.02f);
  EXPECT_THAT(Bundle::AllOpen(), IsEmpty());
}

// A device with the same level in each respect, so that one value decides how a film is treated.
struct Performance : Sys::IPerf {
  explicit Performance(Sys::PerfLevel overall) : level(overall) {}
  Sys::PerfLevel Computing() const override { return level; }
  Sys::PerfLevel Graphics() const override { return level; }
  Sys::PerfLevel IO() const override { return level; }
  Sys::PerfLevel Memory() const override { return level; }
  Sys::PerfLevel Overall() const override { return level; }
  void Evaluate() override {}
  const Sys::PerfLevel level;
};

TEST_F(UrlLoaderTest, AVideoPlaysFromItsFirstPictureOnUnlessTheDeviceIsPoor) {
  server.Serve("/film.mp4", {.body = ViewOf(Files::ReadAll(Film()))});  // 160 by 96
  server.Serve("/clear.mp4", {.body = ViewOf(Files::ReadAll(Film("--alpha")))});
  struct Case {
    LoadType type;
    LoaderUtil::FillMode mode;
    Sys::PerfLevel level;
    Vector2Int predefined;
    Vector2 size;
    MediaScaleMode scaling;
  };
  // Without a predefined size the film's own 160 by 96 counts. Otherwise the given one is fitted
  // to the frame: {20, 10} with Fit grows by 100 / 20 = 5 to 100 by 50, and {10, 20} with Fill by
  // 100 / 10 = 10 to 100 by 200. The scaling of the display follows the fill mode.
  const Case cases[] = {
      {LoadType::Video, Center, Sys::PerfLevel::Good, {}, {160, 96}, MediaScaleMode::StretchToFill},
      {LoadType::Video, Fit, Sys::PerfLevel::Average, {20, 10}, {100, 50}, MediaScaleMode::ScaleToFit},
      {LoadType::VideoAlpha, Center, Sys::PerfLevel::Poor, {}, {160, 96}, MediaScaleMode::StretchToFill},
      {LoadType::VideoAlpha, Fill, Sys::PerfLevel::Good, {10, 20}, {100, 200}, MediaScaleMode::ScaleAndCrop}};
  for (const Case& each : cases) {
    Sys::SetInstance(std::make_shared<Performance>(each.level));
    const Ref<UrlLoader> loader = Loader(each.type == LoadType::Video ? "/film.mp4" : "/clear.mp4", each.type);
    loader->options->fillMode = each.mode;
    loader->options->videoOptions->predefinedSize = each.predefined;
    ASSERT_EQ(FailureOf(loader), "none");
    const ManualClock clock;
    const Ref<MediaPlayer> player = loader->Owner()->GetComponentInChildren<MediaPlayer>();
    for (int i = 0; i < 4; ++i) Frame::Step(0.04f);
    EXPECT_EQ(player->IsPlaying(), each.level != Sys::PerfLevel::Poor);
    // Pictures count from 0, so the fourth frame shows number 3 if playing began with the first
    // picture. A poor device stays at picture 0.
    EXPECT_EQ(NumberSeen({0, 0, 160, 96}, std::static_pointer_cast<RenderTexture>(player->Picture())),
              player->IsPlaying() ? 3 : 0);
    EXPECT_TRUE(player->loop);
    EXPECT_EQ(player->volume, 0);
    const Ref<MediaDisplay> display = loader->Owner()->GetComponentInChildren<MediaDisplay>();
    EXPECT_EQ(display->GetRectangle()->SizeDelta(), each.size);
    EXPECT_EQ(display->ScaleMode(), each.scaling);
    // Only a film with transparency needs a material of its own.
    EXPECT_EQ(display->GetMaterial() != nullptr, each.type == LoadType::VideoAlpha);
    loader->Reset();
    Frame::Step(0);
    EXPECT_FALSE(player);
  }
}

TEST_F(UrlLoaderTest, ALoadCanBeResetAtAnyMoment) {
  for (const LoadType type : {LoadType::Texture, LoadType::Prefab}) {
    const char* const path = type == LoadType::Texture ? "/wide.png" : "/toys.bundle";
    bool wasDone = false;
    // Each round uses a new loader and resets it one turn later than the round before, beginning
    // with no turn at all. It goes on until a load finishes within its turns, so the Reset falls
    // into each stage of the load that a turn ends in.
    for (int turns = 0; !wasDone; ++turns) {
      const Ref<UrlLoader> loader = Loader(path, type);
      loader->locationString = "bear";
      loader->Load();
      for (int i = 0; i < turns && !loader->IsDone; ++i) {
        // One turn waits a moment for work sent to the main thread and then runs it.
        MainThread::WaitForPost(0.005);
        MainThread::RunPosted();
      }
      wasDone = loader->IsDone;
      loader->Reset();
      EXPECT_EQ(FailureOf(loader), "none") << turns;
      // Exactly one living child: nothing from the load that was reset may be left beside the new
      // one.
      EXPECT_EQ(
          std::ranges::count_if(loader->Owner()->Children(), [](const auto& it) { return !it->IsDestroyed(); }), 1);
      DestroyNow(loader->Owner());
      // The next round has to begin without an open bundle, or it would skip the stages that open
      // one.
      EXPECT_TRUE(RunUntil([] { return Bundle::AllOpen().empty(); }));
    }
  }
}

TEST_F(UrlLoaderTest, AFailureNamesItsReason) {
  struct Case {
    const char* path;
    LoadType type;
    const char* name;
    const char* told;
  };
  // The text is a part of the message that is expected. The bundle is sound in the third and
  // fourth case, but no template is named or "fox" isn't in it; in the fifth, a file that is no
  // archive is taken for one. A plain UrlLoader refuses Audio, which UrlAudioLoader can load.
  const Case cases[] = {
      {"/bad.png", LoadType::Texture, "", "缓存下载错误或文件不是受支持的图片"},
      {"/missing.png", LoadType::Sprite, "", "HttpError"},
      {"/toys.bundle", LoadType::Prefab, "", "locationString"},
      {"/toys.bundle", LoadType::UIPrefab, "fox", "无法从目标AssetBundle中找到名为:fox的Prefab"},
      {"/bad.png", LoadType::Prefab, "bear", "目标文件可能不是一个有效的AssetBundle:"},
      {"/wide.png", LoadType::Video, "", "无法加载视频at path: "},
      {"/wide.png", LoadType::Audio, "", "Audio"}};
  for (const Case& each : cases) {
    const Ref<UrlLoader> loader = Loader(each.path, each.type);
    loader->locationString = each.name;
    EXPECT_THAT(FailureOf(loader), HasSubstr(each.told));
    loader->Reset();
    Frame::Step(0.02f);
    // A bundle that was opened before the failure must be closed again, too.
    EXPECT_THAT(Bundle::AllOpen(), IsEmpty());
  }
  const Ref<UrlLoader> nameless = Loader("", LoadType::Texture);
  // The server's address was put before the empty path, so the url is emptied here by hand.
  nameless->url = "";
  EXPECT_EQ(FailureOf(nameless), "url");
}

/// A hotel's network answers every request with its login page.
TEST_F(UrlLoaderTest, WhatIsNoneOfItsKindIsFetchedAgain) {
  Bootstrapper::AddBootstrapper("Aud", std::make_shared<Impl::Aud::Bootstrapper>());
  RegisterModule("Res");
  const auto load = [this](const char* path, LoadType type) {
    return type == LoadType::Audio ? FailureOf(Loader<UrlAudioLoader>(path, type)) : FailureOf(Loader(path, type));
  };
  const struct {
    const char* path;
    LoadType type;
    Text content;
  } cases[] = {{"/cover.png", LoadType::Texture, Png(2, 2)}, {"/song.wav", LoadType::Audio, Wav()}};
  for (const auto& [path, type, content] : cases) {
    server.Serve(path, {.body = "<html>Your room number, please.</html>"});
    EXPECT_NE(load(path, type), "none");
    // The address stays the same. Had the login page been kept in the cache, the load below would
    // fail like the first one.
    server.Serve(path, {.body = content});
    EXPECT_EQ(load(path, type), "none") << path;
  }
}

TEST_F(UrlLoaderTest, ASoundPlaysWhenItIsLoaded) {
  Bootstrapper::AddBootstrapper("Aud", std::make_shared<Impl::Aud::Bootstrapper>());
  RegisterModule("Res");
  server.Serve("/tone.wav", {.body = Wav()});
  const auto tone = Loader<UrlAudioLoader>("/tone.wav", LoadType::Audio);
  EXPECT_EQ(FailureOf(tone), "none") << "without a channel it is only loaded";
  // The clip is there, but there is no channel to play it on.
  EXPECT_THROW(tone->PlayAudio(), NullReferenceException);
  Heard heard;
  EXPECT_EQ(heard.Run(0.2).Loudness(), 0);

  tone->Reset();
  tone->channel = Aud::GetChannel("tones");
  // The clip isn't loaded yet after the Reset, so the wish to play has to be remembered until it
  // is.
  tone->PlayAudio();
  EXPECT_EQ(FailureOf(tone), "none");
  EXPECT_GT(heard.Run(0.2).Loudness(), 0.1f);

  std::vector<Ref<UrlAudioLoader>> together;
  // Both loads run at once and end in one pool under one address. If each brought a clip of its
  // own, the pool would destroy the first when the second is added, so they have to share one.
  for (int i = 0; i < 2; ++i) {
    together.push_back(Loader<UrlAudioLoader>("/tone.wav", LoadType::Audio));
    together.back()->CachePool = LoaderLiveCache::GetPool("tones");
    together.back()->Load();
  }
  for (const auto& loader : together) ASSERT_EQ(FailureOf(loader), "none");
  EXPECT_EQ(together[0]->Result->Clip(), together[1]->Result->Clip());
  EXPECT_FALSE(together[0]->Result->Clip()->IsDestroyed());

  // Once the content is no sound, once the kind isn't Audio. Either way PlayAudio reports the
  // failed load instead of keeping silent.
  for (const auto& [path, type] : {std::pair("/bad.png", LoadType::Audio), {"/tone.wav", LoadType::Texture}}) {
    const auto bad = Loader<UrlAudioLoader>(path, type);
    bad->channel = tone->channel;
    EXPECT_NE(FailureOf(bad), "none");
    EXPECT_THROW(bad->PlayAudio(), LoaderException);
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Loaders
