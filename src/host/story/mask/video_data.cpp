/*
 * Gives a segment its parameters and its place in the story, and lists the further clips of its
 * interaction by name and path, still without players.
 */
#include "host/story/mask/video_data.h"

#include "host/story/common/story_model.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

CameraData::CameraData(const Ref<Camera>& camera) : SelfCamera(camera) { camera->Owner()->SetActive(false); }

void VideoData::Init(const MaskVideoParameterPtr& maskVideoParameter,
                     const MaskInteractiveParameterPtr& maskInteractiveParameter, int32_t index) {
  MaskVideoParameter = maskVideoParameter;
  MaskInteractiveParameter = maskInteractiveParameter;
  Index = index;
  const std::vector<Text>& names = Given(maskInteractiveParameter).NeedDownLoadVideoList;
  // No list is made here, not even an empty one; names without the flag count for nothing.
  if (!maskInteractiveParameter->IsNeedDownLoadVideo || names.empty()) return;
  interactiveVideoDataList = std::make_shared<std::vector<InteractiveVideoDataPtr>>();
  for (const Text& name : names) {
    interactiveVideoDataList->push_back(
        std::make_shared<InteractiveVideoData>(name, Story::StoryModel::GetVideoPath(name)));
  }
}

}  // namespace Lumora::Nimbra::StoryPlus
