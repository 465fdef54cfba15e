/*
 * Pairs each clip that has a big interaction with a node and an image, in order, and lights those
 * that the child may choose. The object of a node is named after its clip's index, and later
 * refreshes read the index back from that name. The furthest clip is kept in the story model's
 * data, and a clip that starts can only raise it.
 */
#include "host/story/video/story_progress_bar.h"

#include "engine/core/numbers.h"
#include "engine/ui/graphic.h"
#include "host/interaction/gestures/gestures_extension.h"
#include "host/services/log/log.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_video_player_event.h"
#include "host/story/video/story_video_player_manager.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;

namespace {

Ref<SceneObject> Below(const Ref<SceneObject>& object, std::string_view path) {
  return object ? object->FindChild(path) : nullptr;
}

}  // namespace

void StoryInteractiveNode::OnStart() {
  for (const char* part : {"BackGround", "Icon"}) SetActive(Below(Grey, part), false);
}

void StoryInteractiveNode::SetSprite(std::shared_ptr<Sprite> sprite) {
  for (const auto& icon : {Below(Light, "Icon"), Below(Chosed, "Scale/Icon")}) {
    const auto image = icon ? icon->GetComponent<Image>() : nullptr;
    if (!image) continue;
    image->SetSprite(sprite);
    image->SetNativeSize();
  }
}

void StoryInteractiveNode::SetState(int32_t state) {
  SetActive(Grey, state == 0);
  SetActive(Light, state == 1);
  SetActive(Chosed, state == 2);
}

int32_t StoryProgressBar::Progress() { return StoryModel::Data()->IntValue()[StoryModel::PROGRESS_KEY]; }

void StoryProgressBar::OnStart() {
  const Ref<StoryProgressBar> self = this;
  StoryVideoPlayerEvent::Ins()->VideoStartPlayEvent += {self, &StoryProgressBar::SetProgress};
  const auto nodes = Owner()->FindChild("InteractiveNodes");
  const auto all = nodes ? nodes->GetComponentsInChildren<StoryInteractiveNode>() : decltype(_nodes)();

  const int32_t progress = Progress();
  StoryModel::HasUnlock = false;
  const auto& clips = StoryVideoPlayerManager::Ins()->InteractiveParameters;
  for (size_t clip = 0; clip < clips.size(); ++clip) {
    if (clips[clip]->BigInteractiveName.IsEmpty()) continue;
    // A clip is unlocked once a later one has started: with progress 3, clips 0 to 2 are lit and
    // clip 3 is still grey.
    const bool isUnlocked = static_cast<int32_t>(clip) < progress;
    StoryModel::HasUnlock |= isUnlocked;
    // Each interaction overwrites this, so the last one decides. Since unlocked clips come first,
    // its answer holds for all of them.
    StoryModel::IsCompleteAllInteractive = isUnlocked;

    // The place doesn't grow on a skip, so once nodes or images run out, all later interactions
    // are skipped too. The flags above still count them.
    const size_t place = _nodes.size();
    if (place == all.size() || place == InteractiveLightSprites.size()) {
      Pivra::Log::Warning(
          fmt::format("The progress bar has no node or no image for {}.", clips[clip]->BigInteractiveName));
      continue;
    }
    const auto& node = _nodes.emplace_back(all[place]);
    const Ref<SceneObject> object = node->Owner();
    // SetProgress parses this name. A name that isn't a number would count as clip 0.
    object->SetName(Text(fmt::format("{}", clip)));
    node->SetSprite(InteractiveLightSprites[place]);
    node->SetState(isUnlocked ? 1 : 0);
    Interaction::GesturesExtension::OnDown(
        object, Action<>([self, object] { self->DownInteractiveNodeEvent(object); }));
  }
  Owner()->SetActive(StoryModel::HasUnlock);
}

void StoryProgressBar::SetProgress(int32_t value) {
  // Progress never falls: when clip 2 starts again after clip 5, the maximum stays 5 and nothing
  // is written.
  const int32_t progress = std::max(Progress(), value);
  if (progress == value) StoryModel::Data()->IntValue()[StoryModel::PROGRESS_KEY] = value;
  for (const auto& node : _nodes) {
    if (node) node->SetState(Numbers::TryInt64(node->Name()).value_or(0) < progress ? 1 : 0);
  }
}
// Nodes of clips 0 to 99 light up, and the value stays in the story's data.
void StoryProgressBar::Unlock() { SetProgress(100); }

}  // namespace Lumora::Nimbra::Story
