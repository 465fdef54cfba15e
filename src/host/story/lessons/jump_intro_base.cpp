/*
 * Holds what lesson intros share: Reset restores the scene objects that an animation has moved,
 * scaled or hidden, and Enter starts the animation and stores the action that lets the story go
 * on. IntroAdaptor forwards the pure virtual calls by name through Ask, for intros that a game
 * derives itself.
 */
#include "host/story/lessons/jump_intro_base.h"

#include "engine/hot/scene_adaptors.h"
#include "host/story/lessons/language.h"
#include "host/story/lessons/places.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

void JumpIntroBase::Reset() {
  RectangleOf(naozhongwai)->SetAnchoredPosition(RectangleOf(naozhongInitPos)->AnchoredPosition());
  Pointer->GetTransform()->SetRotation(Quaternion());
  SetActive(yellow, false);
  SetActive(AllUI, true);
  RectangleOf(LearnChoose)->SetAnchoredPosition(RectangleOf(learnChooseInitPos)->AnchoredPosition());
  LearnChoose->GetTransform()->SetLocalScale(learnChooseInitPos->GetTransform()->LocalScale());
  for (const Object& each : {xue, xi, shi, jian, yuyin}) SetActive(each, false);
  SetActive(naozhongwai, true);
  if (CanvasGroup) CanvasGroup->SetAlpha(1);
  if (IsChinese() || !_internationalShowingLabel) return;
  SetActive(_internationalShowingLabel, false);
  if (_internationalEffectLabel1.size() > 1) SetActive(_internationalEffectLabel1[1], false);
}

void JumpIntroBase::Enter(const Text& key, const Text& value, bool send, Action<> exit) {
  EnterJumpIntro(key, value, send);
  // Stored only now, so EnterJumpIntro must not raise ExitAc before it returns; until then the
  // field holds what an earlier run left there.
  ExitAc = std::move(exit);
}

namespace {

class IntroAdaptor : public Hot::ComponentAdaptor<JumpIntroBase> {
 public:
  void EnterJumpIntro(const Text& key, const Text& value, bool send) override {
    Ask("EnterJumpIntro", key, value, send);
  }
  void ExitJumpIntro() override { Ask("ExitJumpIntro"); }
};

const Hot::CommonAdaptor intro(Hot::AdaptorKind::Of<IntroAdaptor, JumpIntroBase>());

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
