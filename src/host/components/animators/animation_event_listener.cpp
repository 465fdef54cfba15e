/*
 * Keeps callbacks for animation clips under numbers and runs the one whose number `DoAction` is
 * given. Removing a clip's name drops its callbacks and also takes the subscription off the clip
 * in the animator's controller; destruction does this for all names. `Play` is a path of its own:
 * it reads its arguments from a text, loads an effect under a child node or this object, and
 * places it by a named position.
 */
#include "host/components/animators/animation_event_listener.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/scene_object.h"
#include "host/assets/effects/effect_manager.h"
#include "host/components/animators/animator_extension.h"
#include "host/services/log/log.h"

namespace App::Main {

using namespace Engine;
using Lumora::Nimbra::Effects::EffectIdentity;
using Lumora::Nimbra::Effects::EffectManager;

void AnimationEventListener::OnCreate() {
  if (const Ref<Animator> animator = Owner()->GetComponent<Animator>()) {
    // The shared pointer keeps the animator's memory valid until `OnDestroy` has used it. Without
    // an animator it stays as it was, and `RemoveEventsOf` checks for null.
    _animator = std::static_pointer_cast<const Animator>(animator->shared_from_this());
  }
}
void AnimationEventListener::OnDestroy() { RemoveAllEvent(); }

int32_t AnimationEventListener::AddAction(const Text& clipName, Action<> action) {
  // Numbers go up by one with each addition, and removal doesn't give them back, so `DoAction`
  // finds nothing for the number of a removed action.
  _actionOptions.push_back({.Index = ++_index, .ClipName = clipName, .Action = std::move(action)});
  return _index;
}
int32_t AnimationEventListener::AddStringAction(const Text& clipName, const Text& stringParameter,
                                                Action<Text> stringAction) {
  _actionOptions.push_back({.Index = ++_index,
                            .ClipName = clipName,
                            .StringParameter = stringParameter,
                            .StringAction = std::move(stringAction)});
  return _index;
}

void AnimationEventListener::DoAction(int32_t index) {
  const auto found = std::ranges::find(_actionOptions, index, &ActionOptions::Index);
  if (found == _actionOptions.end()) return;
  const ActionOptions options = *found;  // the action may change the list
  // The parameter decides which kind of action this is; `AddAction` leaves it unset.
  if (options.StringParameter.IsEmpty()) {
    if (options.Action) options.Action();
  } else if (options.StringAction) {
    options.StringAction(options.StringParameter);
  }
  CheckTimes();
}

// Below 1 there is no limit. With `Times` at 2, the first action leaves 1, and the second brings
// it to 0 and destroys this component.
void AnimationEventListener::CheckTimes() {
  if (Times < 1) return;
  --Times;
  if (Times == 0) Destroy(this);
}

void AnimationEventListener::RemoveEvent(const Text& clipName) {
  // A name that isn't in `ClipNames` changes nothing, and its actions stay as well.
  if (std::erase(*ClipNames, clipName) == 0) return;
  RemoveEventsOf(clipName);
  std::erase_if(_actionOptions, [&](const ActionOptions& options) { return options.ClipName == clipName; });
}

void AnimationEventListener::RemoveAllEvent() {
  // The exchange empties the member before the first removal, and the old list lives until the
  // loop ends.
  for (const Text& clipName : std::exchange(*ClipNames, {})) RemoveEventsOf(clipName);
  _actionOptions.clear();
}

void AnimationEventListener::RemoveEventsOf(const Text& clipName) {
  if (!_animator || !_animator->Controller()) return;
  for (const auto& clip : _animator->Controller()->Clips()) {
    // The search ends at the first clip of that name.
    if (clip && clip->Name() == clipName) return AnimatorExtension::UnSubscription(clip);
  }
}

Dictionary<Text, Text> AnimationEventListener::ParseArgs(const Text& args) {
  Dictionary<Text, Text> map;
  if (args.IsBlank()) {
    Pivra::Log::Warning("参数列表为空");
    return map;
  }
  for (std::string_view rest = args; !rest.empty();) {
    // Without another `&`, `find` gives `npos` and the piece is all that is left.
    const std::string_view piece = rest.substr(0, rest.find('&'));
    // The added 1 skips the `&`. The last piece has none, and `remove_prefix` must not go beyond
    // the end, hence the minimum.
    rest.remove_prefix(std::min(piece.size() + 1, rest.size()));
    // The first `=` splits the piece: "a=1&b=2=3&c" gives 1 for a and "2=3" for b. The piece "c"
    // has no `=`, so its value is empty and it is left out.
    const size_t equals = std::min(piece.find('='), piece.size());
    const Text key = piece.substr(0, equals), value = piece.substr(std::min(equals + 1, piece.size()));
    if (!key.IsBlank() && !value.IsBlank()) map.Set(key, value);
  }
  return map;
}

Ref<Transform> AnimationEventListener::FindChildNode(const Text& name) const {
  if (name.IsBlank()) return nullptr;
  for (const auto& child : Owner()->Children()) {
    if (!child->IsDestroyed() && child->Name() == name) return child->GetTransform();
  }
  return nullptr;
}

void AnimationEventListener::Play(const Text& args) {
  const Dictionary<Text, Text> map = ParseArgs(args);
  if (map.IsEmpty()) return;
  const Ref<Transform> node = FindChildNode(map.Get(NODE));
  const Text path = map.Get(AB_PATH);
  if (path == nullptr) return Console::Error("特效的内容目录地址无效");
  // When no child has the name, the effect goes under this object itself.
  const Ref<Transform> effect = EffectManager::Load(path, node ? node : GetTransform());
  const Ref<EffectIdentity> identity = effect ? effect->Owner()->GetComponent<EffectIdentity>() : nullptr;
  const auto place = identity && map.Has(POS) ? identity->GetTransformInfo(map.Get(POS)) : nullptr;
  // Without an identity on the effect, a position in the arguments or an entry for that position,
  // a loaded effect stays where loading has put it.
  if (!place) return;
  effect->SetLocalPosition(place->localPosition);
  effect->SetLocalEulerAngles(place->eulerAngles);
  effect->SetLocalScale(place->localScale);
}

}  // namespace App::Main
