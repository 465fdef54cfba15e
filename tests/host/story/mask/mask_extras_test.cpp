/*
 * Runs the helpers around a mask story on frames that the tests step by hand. The first two tests
 * play a whole story and look at the further clips that a segment asks for; the others destroy the
 * story and build one component each from bare scene objects. Callbacks push words into the log of
 * the fixture, and Log() empties it, so each expectation sees what happened since the last call
 * and its order. Times are chosen just before and just after a change is due, which makes them
 * sensitive to the length of a frame.
 */
#include "engine/tweens/tween.h"
#include "host/story/mask/mask_qipao_trans.h"
#include "host/story/mask/mask_story.h"
#include "host/story/mask/mask_story_answer_tool.h"
#include "host/story/mask/mask_story_micophone.h"
#include "host/story/mask/mask_story_picture_book_tool.h"
#include "host/story/mask/mask_video_load_active.h"
#include "support/drawn.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

/// The scene of an interaction shows the clip that the story has prepared, or loads one of its own.
TEST_F(MaskStoryTest, LendsItsFurtherClipsToTheInteraction) {
  const auto pond = Add(Kind::遮罩互动, 10, "Map");
  pond->IsNeedDownLoadVideo = true;
  pond->NeedDownLoadVideoList = {"bee.mp4"};
  Add(Kind::播视频, 50);
  PutClip("bee.mp4", 10);
  // No segment lists this clip, so its screen has to play it with its own player, while "bee.mp4"
  // can be lent by the story.
  PutClip("fly.mp4", 10);
  Begin();
  ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
  const auto bee =
      pond->NeedDownLoadVideoList.empty() ? nullptr : (*videos->currentVideoData->interactiveVideoDataList)[0];

  // "bee" comes without the extension that the list of the segment has, and must be found all the
  // same.
  for (const char* name : {"bee", "fly.mp4"}) {
    const Ref<SceneObject> object = SceneObject::Create("Screen");
    // The object stays inactive until its fields are set, so the component wakes up with its
    // VideoName and its target in place.
    object->SetActive(false);
    const auto own = object->AddComponent<VideoPlayer>();
    own->playOnCreate = false;
    own->target = VideoTarget::Texture;
    const auto screen = object->AddComponent<MaskVideoLoadActive>();
    screen->VideoName = name;
    object->SetActive(true);
    // Drops the notes of the story, so that the check at the end of the round finds "begin" and
    // "end" alone.
    Log();
    screen->play([this] { log.push_back("begin"); }, [this] { log.push_back("end"); });
    ASSERT_TRUE(PlayUntilNoted("begin")) << name;
    EXPECT_EQ(screen->UseOtherVideoData, name == std::string("bee"));
    EXPECT_THAT(NumberSeen({}, own->TargetTexture()), AllOf(Ge(0), Lt(4))) << name;
    const auto picture = std::make_shared<RenderTexture>(160, 96);
    // The target changes while the clip runs. After 0.2 s, which are 5 pictures, the new texture
    // must show a number above 4, whether the clip is lent or loaded.
    own->SetTargetTexture(picture);
    Play(0.2);
    EXPECT_GT(NumberSeen({}, picture), 4) << name;
    // The clip lasts 10 / 25 = 0.4 s, so 0.2 + 0.5 s lead past its end.
    Play(0.5);
    EXPECT_THAT(Log(), ElementsAre("begin", "end"));
    DestroyNow(object);
  }
  EXPECT_FALSE(bee->videoPlayer->IsPlaying());
  MaskStoryEvent::MaskInteractiveBack();
  ASSERT_TRUE(PlayUntilNoted("+1"));
  EXPECT_FALSE(bee->videoPlayer) << "only the present segment has them";
}

TEST_F(MaskStoryTest, JumpsWhenTheFurtherClipsAreReady) {
  // This is the entry that WasSaved("Map") reads, so the interaction counts as completed before
  // the story begins.
  StoryModel::Data()->BoolValue()["storyMap"] = true;
  // "missing.mp4" is never put into the folder. The second interaction must open without it.
  for (const char* clip : {"bee.mp4", "missing.mp4"}) {
    const auto pond = Add(Kind::遮罩互动, 5, "Map");
    pond->IsNeedDownLoadVideo = true;
    pond->NeedDownLoadVideoList = {clip};
  }
  // 1000 pictures last 40 s, so this clip is still running whenever the test jumps away from it.
  Add(Kind::播视频, 1000);
  PutClip("bee.mp4", 10);
  Begin();
  for (int i = 0; i < 2; ++i) {
    ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
    MaskStoryEvent::MaskInteractiveBack();
    Diary();
  }
  ASSERT_TRUE(PlayUntilNoted("+2"));
  // Both rounds start from clip 2. A jump to 0 leads through "+1" and the second pond back to
  // "+2"; a jump to 1 leads to "+2" directly.
  for (const int target : {0, 1}) {
    ui->switchVideoData(videos->VideoDataList[static_cast<size_t>(target)]);
    EXPECT_FALSE(story->Ininteraction);
    ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; })) << "also when a clip is missing";
    Play(0.6);
    EXPECT_FALSE(ui->OnclickImage);
    if (target == 0) ui->OnclickImage = false;
    MaskStoryEvent::MaskInteractiveBack();
    Diary();
    // PlayUntilNoted searches the whole log, so an old "+1" or "+2" would end the wait at once.
    Log();
    ASSERT_TRUE(PlayUntilNoted(fmt::format("+{}", target + 1)));
    if (target == 0) {
      ASSERT_TRUE(PlayUntil([&] { return Diary() == "pond;"; }));
      MaskStoryEvent::MaskInteractiveBack();
      Diary();
      ASSERT_TRUE(PlayUntilNoted("+2"));
    }
  }
}

struct MaskExtrasTest : MaskStoryTest {
  // The base class has built a whole story. Without its manager no segment runs beside the
  // component under test, but the scene, the log and the clean-up stay.
  MaskExtrasTest() { DestroyNow(story->Owner()); }
};

TEST_F(MaskExtrasTest, TurnsThePagesOfABook) {
  const auto book = SceneObject::Create("Book")->AddComponent<MaskStoryPictureBookTool>();
  book->pictureBookMeshRender = book->Owner()->AddComponent<MeshRenderer>();
  book->pictureBookMeshRender->SetSharedMaterial(std::make_shared<Material>());
  book->PictureAnimator = book->Owner()->AddComponent<Animator>();
  // Switched off here so that the end of the test can see the book switch it on when it closes.
  book->PictureAnimator->SetEnabled(false);
  book->bookChunse = std::make_shared<Texture>(1, 1);
  book->InteractIndex = 0;
  for (const char* name : {"cover", "frog", "stork"}) {
    const auto page = std::make_shared<PictureBookInteract>();
    page->Interact = SceneObject::Create(name);
    page->Interact->SetActive(false);
    page->InteractTexture = std::make_shared<Texture>(1, 1);
    // The size is read before the page is added, so this holds for the second page, "frog", alone:
    // it opens as a copy of its object.
    page->NeedInstantiate = book->pictureBookInteracts.size() == 1;
    page->StartAc = [this, name] { log.push_back(fmt::format("open {}", name)); };
    page->EndAc = [this, name] { log.push_back(fmt::format("leave {}", name)); };
    book->pictureBookInteracts.push_back(page);
  }
  const auto material = [&] { return book->pictureBookMeshRender->GetMaterial(); };
  const auto& pages = book->pictureBookInteracts;

  // InteractIndex is the page to open next. The first call has no page to leave, so the cover
  // opens within the call and the index becomes 1.
  book->PageChangeNext();
  EXPECT_THAT(Log(), ElementsAre("open cover")) << "without a turn";
  EXPECT_TRUE(pages[0]->Interact->ActiveInHierarchy());
  book->PageChangeNext([this] { log.push_back("turned"); });
  // 0.52 s are 13 frames, about the middle of a turn of one second. The page that is left is still
  // on the sheet, with bookChunse as the second texture.
  Play(0.52);
  EXPECT_NEAR(material()->GetFloat("_PageAngle"), 0.5f, 0.05f);
  EXPECT_EQ(material()->GetTexture("_MainPage1"), pages[0]->InteractTexture);
  EXPECT_EQ(material()->GetTexture("_MainPage2"), book->bookChunse);
  Play(0.6);
  EXPECT_EQ(material()->GetFloat("_PageAngle"), 0);
  EXPECT_EQ(material()->GetTexture("_MainPage1"), pages[1]->InteractTexture);
  // Leaving a page destroys its object, so the reference turns false.
  EXPECT_FALSE(pages[0]->Interact);
  EXPECT_THAT(Log(), ElementsAre("leave cover", "open frog", "turned"));

  pages[2]->NeedLoadAddressable = true;  // there is nothing to load
  book->ActiveNextPage();
  Step();
  // A page that fails to load isn't counted as opened, and the next call tries the same page
  // again.
  EXPECT_EQ(book->InteractIndex, 2);
  pages[2]->NeedLoadAddressable = false;
  pages[2]->NeedInstantiate = true;
  pages[2]->Interact = nullptr;
  Complaints();
  book->ActiveNextPage();
  EXPECT_EQ(book->InteractIndex, 3) << "a page without an object to copy opens, too";
  EXPECT_THAT(Complaints(), ElementsAre(HasSubstr("Page 2 of the picture book has no object")));
  // The index equals the number of pages now. Instead of a turn to a fourth page, the book closes
  // and its object becomes inactive.
  book->PageChangeNext();
  Play(1.1);
  EXPECT_FALSE(book->Owner()->ActiveSelf());
  EXPECT_TRUE(book->PictureAnimator->Enabled());
  EXPECT_THAT(Complaints(), Contains("Warning: 警告--绘本翻页请求超出上限"));
}

TEST_F(MaskExtrasTest, CoversAChangeOfScenesWithBubbles) {
  const auto model = SceneObject::Create("Bubbles")->AddComponent<MaskQipaoTrans>();
  // The model is only a pattern. CreatTransiction hands a copy to the first action, and the test
  // follows that copy.
  model->Owner()->SetActive(false);
  model->xunhuanParticles = {model->Owner()->AddComponent<ParticleSystem>()};
  const Ref<SceneObject> still = SceneObject::Create("Still");
  still->SetParent(model->Owner());
  model->pauseParticles = {still->AddComponent<ParticleSystem>()};
  Ref<SceneObject> cover;
  model->CreatTransiction([&](Ref<SceneObject> copy) { cover = copy; }, [this] { log.push_back("shown"); });
  EXPECT_THAT(Log(), ElementsAre("shown"));
  const auto bubbles = cover->GetComponent<MaskQipaoTrans>();
  Play(0.9);
  EXPECT_TRUE(bubbles->pauseParticles[0]->IsPlaying());
  // The cover has to outlive the scene it was made in, and to run on while the scaled time stands
  // still. Its second group of particles plays at 0.9 s and is paused at 1.1 s.
  Scene::Unload(scene);
  Time::SetScale(0);
  Frame::Step(0.2f);
  ASSERT_TRUE(cover);
  EXPECT_TRUE(bubbles->pauseParticles[0]->IsPaused());
  bubbles->DestoryTransiction();
  EXPECT_FALSE(bubbles->xunhuanParticles[0]->looping);
  EXPECT_TRUE(bubbles->pauseParticles[0]->IsPlaying());
  // The cover is still there after 1.9 s and gone after 2.1 s, so the bubbles get about two
  // seconds to drift away.
  Frame::Step(1.9f);
  EXPECT_TRUE(cover);
  Frame::Step(0.2f);
  EXPECT_FALSE(cover);
  // The scale is shared by everything that runs in the process, so it is set back for the tests
  // that follow.
  Time::SetScale(1);
}

TEST_F(MaskExtrasTest, ListensForAWhile) {
  StoryEvent::StoryCaster()->Add(StoryEvent::LITTLE_INTERACTIVE_COMPLETE, [this] { log.push_back("next"); });
  // For a wait of 5 s the first look is at 5.8 s and the second at 5.8 + 0.7 + 0.5 = 7 s; for no
  // wait they are at 0.7 s and 1.4 s.
  for (const auto& [waits, told] : {std::pair{5.f, 5.9}, {0.f, 0.8}}) {
    const Ref<SceneObject> object = SceneObject::Create("Microphone");
    const auto microphone = object->AddComponent<MaskStoryMicophone>();
    const auto ear = object->AddComponent<MaskStoryMicUnRealFunction>();
    ear->waitTime = waits;
    microphone->maskStoryMicFunctionBase = ear;
    microphone->MicStartEvent->AddListener(Action<>([this] { log.push_back("speak"); }));
    microphone->MicCompleteEvent->AddListener(Action<>([this] { log.push_back("heard"); }));
    const auto run = [](double seconds) {
      // Steps of 0.01 s are finer than those of Play. Rounding keeps a product such as 69.999 from
      // losing a frame.
      for (int i = 0; i < std::lround(seconds * 100); ++i) Frame::Step(0.01f);
    };
    run(told - 0.1);
    EXPECT_THAT(Log(), ElementsAre("speak"));
    run(0.7 + waits * 0.1);  // each look at the time is late by a part of a frame
    EXPECT_THAT(Log(), ElementsAre("heard", "next"));
    DestroyNow(object);
  }
}

TEST_F(MaskExtrasTest, MovesQuestionsAndAnswers) {
  const Ref<Transform> front = SceneObject::Create("Front")->GetTransform();
  const Ref<Transform> back = SceneObject::Create("Back")->GetTransform();
  MaskStoryAnswerTool::PictureOverTurn(front, back, [this] { log.push_back("turned"); });
  // The front turns away first. Until that is done the back stands at 90 degrees, edge on, and
  // can't be seen.
  Play(0.12);
  EXPECT_GT(front->EulerAngles().y, 30);
  EXPECT_NEAR(back->EulerAngles().y, 90, 0.1);
  Play(0.36);
  EXPECT_NEAR(back->EulerAngles().y, 0, 0.1);
  // A wrong answer moves the front while the back is hidden; 0.8 s later the back is active again
  // and the action has been called.
  MaskStoryAnswerTool::ErrorPictureOverTurn(front, back, [this] { log.push_back("wrong"); }, 0.4f, 0.2f);
  const Drawn drawn(front);
  Play(0.2);
  EXPECT_NE(drawn.position, Vector3());
  EXPECT_FALSE(back->Owner()->ActiveSelf());
  Play(0.6);
  EXPECT_TRUE(back->Owner()->ActiveSelf());
  EXPECT_THAT(Log(), ElementsAre("turned", "wrong"));
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
