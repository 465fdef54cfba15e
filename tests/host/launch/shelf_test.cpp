/*
 * Plays with the cards of the shelf by touch and checks which copy of a game opens, when it is
 * downloaded and how a card looks afterwards. The first test passes through several states in a
 * fixed order: Offer changes what the catalog says, a tap opens the game, and the number of
 * finished downloads tells what the host tried. The steps build on each other, so a new one in the
 * middle shifts the later counts.
 */
#include "engine/gpu/screen.h"
#include "engine/ui/ui_transform.h"
#include "host/launch/samples_app.h"
#include "host/net/cache/url_caching.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/sub_app_data_helper.h"

namespace App::Launcher {
namespace {

using Lumora::Nimbra::Caching::UrlCaching;
using Lumora::Nimbra::Loaders::UrlLoader;
using Model = BundleSubAppDataModel;

void Press(const char* card) {
  const Array<Vector3> corners = SceneObject::Find(card)->GetTransform().As<UiTransform>()->WorldCorners();
  // Corners 0 and 2 lie opposite each other, so their mean is the middle of the card. The finger
  // stays down until Hands::Lift.
  Hands::Touch(0, ((corners[0] + corners[2]) / 2).XY());
  Frame::Step(0.1f);
}
void Tap(const char* card) {
  Press(card);
  Hands::Lift(0);
  for (int i = 0; i < 5; ++i) Frame::Step(0.1f);
}

/// What the server says, by the shelf's next look at it. There is also an entry with a mistake, from an earlier app.
void Offer(const Model::SubAppModelPtr& game) {
  const auto catalog = std::make_shared<Model>();
  catalog->SubApps = {std::make_shared<Model::SubAppModel>(), game};
  // The data is saved before the cache is dropped and the shelf told to look again; otherwise it
  // would read the old catalog.
  SubAppDataHelper::SaveServerData(Value(catalog));
  std::dynamic_pointer_cast<ISubAppInfoCaching>(SubAppSystem::Manager())->InvalidateCache();
  SubAppDataService::OnServiceStopped().Trigger(true);
}

TEST(Shelf, OpensTheGameThatIsThereUntilABetterOneHasCome) {
  Screen::SetSize(320, 180);
  SamplesApp app({"apples"});
  int downloads = 0;
  // Added after SamplesApp has installed the game, so that first download isn't counted.
  SubAppSystem::Manager()->DownloadManager()->OnDone().AddListener([&](const auto&) { ++downloads; });
  const auto opens = [&] {
    Tap("apples");
    return StartingApp::Plays("apples");
  };
  const auto leave = [] {
    StartingApp::Press(Key::Escape);
    ASSERT_TRUE(StartingApp::Plays("main"));
  };

  // The next version has languages, which the game on the device lacks. The server has gone.
  const auto offer = SubAppDataService::Current()->GetData("apples");
  offer->VersionCode = "9.0.0";
  offer->CodeResource->FileHash = "new";
  offer->LangResources = {Model::KeyResourceModel::From(Pivra::Device::Language(), offer->CodeResource)};
  Offer(offer);
  EXPECT_TRUE(opens());
  // The host tried to fetch the new version once, though the server has gone, and the game on the
  // device opened all the same.
  EXPECT_EQ(downloads, 1);

  // A tablet that has just woken up has the shelf before it has a network.
  const Text copy = UrlCaching::GetCachePath(offer->CoverImageUrl);
  const Bytes picture = Files::ReadAll(copy);
  // Done while the game covers the shelf, so that the shelf finds no copy on the way back and its
  // loader fails. The picture is kept to be put back below.
  UrlCaching::Discard(offer->CoverImageUrl);
  leave();
  const auto covers = Engine::Scene::FindComponents<UrlLoader>();
  ASSERT_EQ(covers.size(), 1u);
  const Ref<UrlLoader> cover = covers.front();
  EXPECT_TRUE(StartingApp::FramesUntil([&] { return cover->Exception != nullptr; }));
  Files::WriteAll(copy, picture.Span());
  Offer(offer);
  // The same loader must recover by itself at the shelf's next look, without the card being made
  // anew.
  EXPECT_TRUE(StartingApp::FramesUntil([&] { return cover->IsDone && !cover->Exception; }));

  // The offer now asks for a newer app than this one, so a tap must open the old copy without
  // trying a download: the count stays at 1.
  offer->LowestMainVersion = "9.0.0";
  Offer(offer);
  EXPECT_TRUE(opens());
  EXPECT_EQ(downloads, 1) << "this shelf couldn't run the next version";
  leave();

  const Text folder = SubAppSystem::Manager()->GetSubAppResourceRoot("apples");
  // The catalog is overwritten with 100 bytes that can't be read as one, though the game still
  // counts as installed.
  Files::WriteAll(folder + "/catalog.json", Bytes(size_t{100}).Span());
  Tap("apples");
  Tap("apples");
  EXPECT_TRUE(StartingApp::FramesUntil([&] { return downloads == 2; })) << "a spoilt game has to come once more";
}

TEST(Shelf, ACardThatIsPressedAndScrolledAwayComesBackInItsSize) {
  const SamplesApp app({"hello"});
  const Ref<SceneObject> card = SceneObject::Find("hello");
  Press("hello");
  Frame::Step(0.1f);
  // Proves that the press has made the card smaller; without it the last check would hold for a
  // card that never changed.
  EXPECT_LT(card->GetTransform()->LocalScale().x, 1);
  // The card is hidden before the finger is lifted, so the release happens while it is inactive.
  // It has to get its size back in another way.
  card->SetActive(false);
  Hands::Lift(0);
  Frame::Step(0.1f);
  card->SetActive(true);
  Frame::Step(0.1f);
  EXPECT_EQ(card->GetTransform()->LocalScale().x, 1);
}

}  // namespace
}  // namespace App::Launcher
