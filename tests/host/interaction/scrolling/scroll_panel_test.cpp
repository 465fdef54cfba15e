/*
 * Checks how a panel turns the place of its container into data indexes, and which controller may
 * be in charge of it. A panel keeps just enough objects to fill its window and gives them other
 * indexes as it moves, so the cases compare Indexes, anchored positions and the limits of the
 * scroll value. The songs of ScrollPanelTest are C# objects, so filling an item crosses into the
 * game. Cases that need callbacks of their own build a native source and go through OpenWith. The
 * last case needs no world and lets controllers compete for one manager.
 */
#include "host/interaction/scrolling/scroll_panel.h"

#include "engine/content/hot_classes.h"
#include "host/interaction/scrolling/scroll_fixture.h"

namespace Lumora::Nimbra::Interaction {
namespace {

using testing::HasSubstr;

/// Its data comes from C#.
class ScrollPanelTest : public ScrollFixture {
 protected:
  std::shared_ptr<ScrollDataSourceBase> MakeSongs(int32_t count, float itemSize) override {
    return Ask("Make", {count, itemSize}).As<std::shared_ptr<ScrollDataSourceBase>>();
  }
};

// With items of 100 a window of 250 can touch four at once, as from 60 to 310, so four objects are
// enough. The scroll value ends at 10 * 100 - 250 = 750.
TEST_F(ScrollPanelTest, ShowsWhatIsInItsWindow) {
  Open(250, R"("scrollMode": "Vertical")");
  const auto children = panel->Container()->Owner()->GetComponentsInChildren<ScrollPanelItem>(true);
  ASSERT_EQ(children.size(), 4u);
  EXPECT_EQ(children[3]->Name(), Text("ScrollItem3"));
  EXPECT_EQ(panel->Container()->ChildCount(), 4) << "what the designer left there is gone";
  EXPECT_EQ(panel->MinScrollVal(), 0);
  EXPECT_EQ(panel->MaxScrollVal(), 750);
  // Drops the indexes that were shown at the start.
  Ask("Shown");

  // 130 / 100 makes item 1 the first. Its centre lies 1 * 100 + 50 below the top, that of item 4
  // at 450.
  MoveTo(130);
  EXPECT_THAT(Indexes(), ElementsAre(1, 2, 3, 4));
  EXPECT_EQ(ItemAt(0)->AnchoredPosition(), (Vector2{0, -150}));
  EXPECT_EQ(ItemAt(3)->AnchoredPosition(), (Vector2{0, -450}));
  EXPECT_EQ(panel->ItemIndex(), 1);
  EXPECT_EQ(Ask("Shown"), Value("1 2 3 4"));
  Frame::Step(0.02f);
  EXPECT_EQ(Ask("Shown"), Value("")) << "nothing has moved";

  MoveTo(-30);
  EXPECT_THAT(Indexes(), ElementsAre(0, 1, 2)) << "there is nothing before the first";
  // Now the place before the first item counts as well, and its index wraps round from -1 to 9.
  panel->SetIsInfiniteScroll(true);
  panel->ForceUpdate();
  EXPECT_THAT(Indexes(), ElementsAre(9, 0, 1, 2));
}

TEST_F(ScrollPanelTest, ADataSourceMayAskForAnUpdate) {
  const auto source = std::make_shared<ScrollDataSource>();
  int filled = 0;
  source->itemSize = 100;
  source->SetScrollData([] { return 10; },
                        [&](const Ref<SceneObject>&, int32_t) {
                          ++filled;
                          // A request made while items are being filled starts no new pass at
                          // once, or the two would call each other without end. It holds for the
                          // next frame, though nothing has moved.
                          panel->ForceUpdate();
                        });
  source->templatePrefab = Load("item", TypeOf<SceneObject>(), "").As<std::shared_ptr<SceneObject>>();
  OpenWith(source, 250, R"("scrollMode": "Vertical")", "");
  // Opening has filled the items once already; only the next frame is to be counted.
  filled = 0;
  Frame::Step(0.02f);
  EXPECT_EQ(filled, 4) << "each item once a frame";
}

// The middle of 1000 units is the edge between two items, and index 5 is expected there in both
// orders.
TEST_F(ScrollPanelTest, StartsAtItsPivot) {
  for (const std::string mode : {"Vertical", "Horizontal"}) {
    for (const auto& [pivot, ascending, descending] :
         {std::tuple("TopOrLeft", 0, 9), std::tuple("Center", 5, 5), std::tuple("BottomOrRight", 9, 0)}) {
      for (const std::string order : {"Ascend", "Descend"}) {
        SCOPED_TRACE(fmt::format("{} {} {}", mode, pivot, order));
        Open(250, fmt::format(
                      R"("scrollMode": "{}", "scrollPivotMode": "{}", "dataArrangeMode": "{}")", mode, pivot, order));
        const int32_t expected = order == "Ascend" ? ascending : descending;
        EXPECT_EQ(panel->ItemIndex(), expected);
        // It lies in the window, too.
        bool isShown = false;
        for (const auto& item : panel->Container()->Owner()->GetComponentsInChildren<ScrollPanelItem>()) {
          const Vector3 center = item->GetTransform()->Position();
          // The window begins at 100 on both axes and is 250 long in its direction, hence the
          // range from 100 to 350.
          const float place = mode == "Vertical" ? center.y : center.x;
          isShown |= item->DataIndex == expected && place >= 100 && place <= 350;
        }
        EXPECT_TRUE(isShown);
        // OpenWith finds its list by name, so an old one left here could be found in place of the
        // next.
        DestroyNow(panel->Owner());
      }
    }
  }
}

TEST_F(ScrollPanelTest, FollowsItsData) {
  Open(250, R"("scrollMode": "Vertical")", "", 2);
  // Two items fill 200 of 250 units, so the limit is 200 - 250.
  EXPECT_EQ(panel->MinScrollVal(), -50) << "a short list is pushed to the other end";
  Ask("Resize", {songs, 5});
  Frame::Step(0.02f);
  EXPECT_THAT(Indexes(), ElementsAre(0, 1, 2, 3));
  EXPECT_EQ(panel->MaxScrollVal(), 250);
  // A new size is noticed without a call to the panel: the centre of item 1 now lies at 50 + 25.
  songs->itemSize = 50;
  Frame::Step(0.02f);
  EXPECT_EQ(ItemAt(1)->AnchoredPosition().y, -75);
  // An endless list wraps its indexes round the length, which can't work for a length of 0.
  panel->SetIsInfiniteScroll(true);
  Ask("Shown");
  Ask("Resize", {songs, 0});
  Frame::Step(0.02f);
  EXPECT_THAT(Indexes(), IsEmpty());
  EXPECT_EQ(Ask("Shown"), Value("")) << "no index exists";
  // The panel still holds a source whose C# side has ended, and has to get through a frame in
  // which its place has changed.
  Game().Dispose();
  MoveTo(30);
  EXPECT_THAT(console.Take(), IsEmpty()) << "the game is over";
}

// A height of 600 needs 600 / 100 + 1 = 7 objects, and the last scroll value sinks to 1000 - 600.
TEST_F(ScrollPanelTest, FillsItsWindowWhenTheScreenTurns) {
  Open(250, R"("scrollMode": "Vertical")");
  panel->GetTransform().As<UiTransform>()->SetSizeDelta({250, 600});
  Frame::Step(0.02f);
  EXPECT_THAT(Indexes(), ElementsAre(0, 1, 2, 3, 4, 5, 6));
  EXPECT_EQ(panel->MaxScrollVal(), 400);
}

TEST_F(ScrollPanelTest, NeedsNoMoreObjectsForALongList) {
  Open(250, R"("scrollMode": "Vertical")", "", 100'000);
  // The last place is 100,000 * 100 - 250. It is below 2^24, so a float still holds it exactly,
  // and dividing it by 100 gives 99,997 as the first item.
  for (const float place : {0.f, 5e5f, 9'999'750.f}) MoveTo(place);
  EXPECT_EQ(panel->Container()->ChildCount(), 4);
  EXPECT_EQ(Indexes().front(), 99'997);
}

TEST_F(ScrollPanelTest, SnapsToEdgesOfItems) {
  Open(250, R"("scrollMode": "Vertical")");
  // Halves go to the even item: 1.5 becomes 2, and so does 2.5. Values outside 0 to 750 come back
  // as they are.
  for (const auto& [value, snapped] : {std::pair(149, 100), {150, 200}, {250, 200}, {-20, -20}, {800, 800}})
    EXPECT_EQ(panel->GetSnappedUIValue(static_cast<float>(value)), static_cast<float>(snapped));
  panel->SetScrollPivotValue(ScrollPanel::ScrollPivot::BottomOrRight);
  // Here the far edge of the window is snapped: 260 + 250 = 510 goes to 500, which leaves 250.
  EXPECT_EQ(panel->GetSnappedUIValue(260), 250) << "so that an item ends at the bottom";
}

TEST_F(ScrollPanelTest, TellsWhatItsDesignerForgot) {
  Open(250, R"("scrollMode": "Vertical")", "", 10, 0);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("positive item size")));
  EXPECT_EQ(panel->Container()->ChildCount(), 0);
  // Without an item size there are no edges to snap to, so the value comes back unchanged.
  EXPECT_EQ(panel->GetSnappedUIValue(30), 30);
  // Neither this change nor later frames of the first panel may write to the console, for the
  // check below expects a single line.
  panel->SetDataArrangeModeValue(ScrollPanel::DataArrangeMode::Descend);
  Open(250, R"("scrollMode": "Vertical", "itemSelectionMode": "Custom")");
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("不能单独设置ItemSelectionMode为Custom模式")));
  // Custom needs a selector class beside it, as in ChangeItemSelectionMode<LongPress> in the C#
  // half.
  EXPECT_THROW(panel->ChangeItemSelectionMode(ScrollPanel::ItemSelectionMode::Custom), InvalidOperationException);
}

TEST_F(ScrollPanelTest, AnItemThatFailsLeavesTheOthers) {
  const auto source = std::make_shared<ScrollDataSource>();
  Open(250, "");  // for its template
  source->itemSize = 100;
  source->templatePrefab = songs->templatePrefab;
  source->SetScrollData([] { return 10; },
                        [](const Ref<SceneObject>&, int32_t index) {
                          // The item keeps its index although filling it has failed, so the row
                          // below has no gap.
                          if (index == 1) throw InvalidOperationException("boom");
                        });
  DestroyNow(panel->Owner());
  OpenWith(source, 250, R"("scrollMode": "Vertical")", "");
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("boom")));
  EXPECT_THAT(Indexes(), ElementsAre(0, 1, 2, 3));
  // The settings name no selection mode, and the panel has brought the selector for clicks itself.
  EXPECT_TRUE(panel->Owner()->GetComponent<ScrollPanelItemSelectorClick>());
}

TEST_F(ScrollPanelTest, ADataSourceOfAGameIsAnAsset) {
  // Lets the asset below find its class in the game by name. The function refers to this test, so
  // it has to be removed before the test ends.
  HotClasses::Add(this, [&](std::string_view name) { return Game().GetType(name); });
  const StoredDocument file(
      R"({"type": "Songs", "itemSize": 100, "templatePrefab": "item", "count": 2})", "songs.asset");
  const Value asset = file.MakeObject(TypeOf<DataAsset>(), *this);
  OpenWith(asset.As<std::shared_ptr<ScrollDataSourceBase>>(), 250, R"("scrollMode": "Vertical")", "");
  EXPECT_THAT(Indexes(), ElementsAre(0, 1));
  EXPECT_EQ(Ask("Shown"), Value("0 1"));
  HotClasses::Remove(this);
}

TEST_F(ScrollPanelTest, AnAdapterMakesADataSourceOfTwoCallbacks) {
  const auto source = std::make_shared<ScrollDataSource>();
  Open(250, "");  // for its template
  source->itemSize = 100;
  source->templatePrefab = songs->templatePrefab;
  DestroyNow(panel->Owner());
  OpenWith(source, 250, R"("scrollMode": "Vertical")", R"({"type": "Lumora.Nimbra.Interaction.ScrollAdapter"})");
  // Without callbacks the source shows a single item.
  EXPECT_THAT(Indexes(), ElementsAre(0));
  Ask("Shown");
  Ask("Adapt", {panel});
  Frame::Step(0.02f);
  EXPECT_EQ(Ask("Shown"), Value("item 0 item 1 item 2"));

  const Ref<ScrollAdapter> alone = SceneObject::Create("Alone")->AddComponent<ScrollAdapter>();
  alone->SetScrollData(nullptr, nullptr);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("ScrollAdapter对应游戏物体上没有ScrollPanel组件！！Alone")));
}

/// One that only has a priority.
template <int>
class Claimant : public CustomControllerBase {};

TEST(ScrollContrllerManager, PutsTheStrongestInCharge) {
  ScrollContrllerManager manager;
  // a and b share a class and c has another, because the rules below name classes and not objects.
  const auto a = std::make_shared<Claimant<0>>(), b = std::make_shared<Claimant<0>>();
  const auto c = std::make_shared<Claimant<1>>();
  a->priority = b->priority = 100;
  EXPECT_TRUE(manager.TryTakeControll(a));
  EXPECT_TRUE(manager.TryTakeControll(b)) << "equals follow one another";
  EXPECT_FALSE(manager.IsInCharge(a));
  EXPECT_TRUE(manager.TryTakeControll(c)) << "0 is stronger";
  EXPECT_FALSE(manager.TryTakeControll(a));
  EXPECT_EQ(manager.CurrentControllerCount(), 1);
  manager.EndControll(c);
  EXPECT_TRUE(manager.TryTakeControll(a));

  // With this rule c joins a; without it, c would replace a as it did above.
  manager.CompatibleRules->push_back({&Types::Of(*a), &Types::Of(*c)});
  EXPECT_TRUE(manager.TryTakeControll(c));
  EXPECT_EQ(manager.CurrentControllerCount(), 2);
  manager.EndControll(a);
  // This rule names the class of a but not that of c, which is in charge. It therefore bars a,
  // although the first rule allows the pair.
  manager.CompatibleRules->push_back({&Types::Of(*a), &TypeOf<ScrollPanelGlideController>()});
  EXPECT_FALSE(manager.IsCompatibleWithCurrent(a)) << "every rule that names a class has to name the others";
  // c goes without EndControll, so the manager has to notice by itself that it no longer exists.
  Destroy(Ref<Component>(c.get()));
  EXPECT_TRUE(manager.TryTakeControll(a)) << "nobody waits for what is gone";
}

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
