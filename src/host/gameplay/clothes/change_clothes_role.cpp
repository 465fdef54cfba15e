/*
 * Dresses a character by showing and hiding groups of scene objects for the parts of its body. A
 * piece worn for the first time is copied from its template and taken apart by
 * `PartCloth::ChangeCloth`, which reports its renderers through `AddClothDecoration`. They stay in
 * `_clothItems` by name and part, so that later changes only switch them on and off. `ClearCloth`
 * learns from `_roleClothes` what to hide, so it has to run before a new name is written there.
 */
#include "host/gameplay/clothes/change_clothes_role.h"

#include "engine/core/console.h"

namespace Lumora::Nimbra::ChangeCloth {

using namespace Engine;

// The state is read before `Rebind`, which resets the animator. During a transition the state
// being entered counts: on the way from walking to running, running goes on from the time it had
// reached.
void ChangeClothesOption::UpdateOption() {
  if (Option) return Option->UpdateOption();
  if (!Ani) return;
  const AnimatorStateInfo playing =
      Ani->IsInTransition(LayerIndex) ? Ani->NextState(LayerIndex) : Ani->CurrentState(LayerIndex);
  Ani->Rebind();
  const bool wasPlaying = playing.fullPathHash != 0;  // not before its first frame
  if (IsReplay && wasPlaying) Ani->Play(playing.fullPathHash, LayerIndex, playing.normalizedTime);
}

namespace {

void SetActive(const ChangeClothesRole::Objects& objects, bool active) {
  for (const Ref<SceneObject>& object : *objects) {
    if (object) object->SetActive(active);
  }
}

bool IsSame(const Ref<PartCloth>& cloth, const Text& name, const Text& bodyKey) {
  return cloth && cloth->ClothName() == name && cloth->BodyKey() == bodyKey;
}

}  // namespace

void ChangeClothesRole::OnCreate() {
  // The character's own parts are noted before a first piece goes on, since `ChangeCloth` looks
  // them up to hide them.
  for (const auto& own : _curClothInfos) _curOwnClothInfos.Set(own->BodyKey(), own->ClothDecorations());
  if (!IsInitClothByIndex || ClothIndex < 0 || static_cast<size_t>(ClothIndex) >= _partClothes.size()) return;
  const Ref<PartCloth> first = _partClothes[static_cast<size_t>(ClothIndex)];
  ChangeCloth(first->ClothName(), first->BodyKey(), DefaultClothesOption);
}

void ChangeClothesRole::ChangeCloth(const Text& clothName, const Text& bodyKey, const OptionPtr& option) {
  if (const Objects kept = GetCurClothObjects(clothName, bodyKey, false)) {
    // Hide first, show after. If this very piece is worn already, the other order would leave it
    // hidden.
    ClearCloth(bodyKey);
    SetActive(kept, true);
  } else {
    const auto found = std::ranges::find_if(
        _partClothes, [&](const Ref<PartCloth>& cloth) { return IsSame(cloth, clothName, bodyKey); });
    // This check and the next come before `ClearCloth`, so that a call that fails leaves the old
    // clothes on.
    if (found == _partClothes.end())
      return Console::Error(fmt::format("换装：指定服装: [{}] 不存在部位: [{}]", clothName, bodyKey));
    if (!_rootBone) throw InvalidOperationException("The character has no root bone.");
    // The template may carry several pieces. Its copy has them in the same order.
    const std::vector<Ref<PartCloth>> pieces = (*found)->Owner()->GetComponents<PartCloth>();
    // If the template holds a piece for the hair and one for the body, and the second is wanted,
    // `place` is 1 and the copy's second component is used.
    const auto place = static_cast<size_t>(std::ranges::find(pieces, *found) - pieces.begin());
    ClearCloth(bodyKey);
    const Ref<SceneObject> copy = (*found)->Owner()->Copy(Owner());
    // The layer is set while the copy is whole, so that renderers and bones that move to the
    // character have it too.
    SetLayer(copy, Owner()->layer, true);
    copy->GetComponents<PartCloth>().at(place)->ChangeCloth(this);
  }
  if (option) option->UpdateOption();
  _roleClothes[bodyKey] = clothName;
  // `ClearCloth` may just have shown the character's own part again, so it is hidden last.
  ShowOwn(bodyKey, false);
}

void ChangeClothesRole::ChangeCloth(const Text& clothName, const OptionPtr& option) {
  std::vector<Text> bodyKeys;
  for (const Ref<PartCloth>& cloth : _partClothes) {
    if (cloth && cloth->ClothName() == clothName) bodyKeys.push_back(cloth->BodyKey());
  }
  // Only the last piece gets the option, so an animator is rebound once and not for every piece.
  // Without a match, nothing happens and the option isn't run.
  for (size_t i = 0; i < bodyKeys.size(); ++i)
    ChangeCloth(clothName, bodyKeys[i], i + 1 == bodyKeys.size() ? option : nullptr);
}

void ChangeClothesRole::AddCloth(Ref<PartCloth> partCloth) {
  if (!partCloth) return Console::Error("换装：传入服装为空!");
  const Text name = partCloth->ClothName(), bodyKey = partCloth->BodyKey();
  const auto isThere = [&](const Ref<PartCloth>& cloth) { return IsSame(cloth, name, bodyKey); };
  if (std::ranges::none_of(_partClothes, isThere)) _partClothes.push_back(partCloth);
}

void ChangeClothesRole::AddCloth(Ref<SceneObject> partClothObj) {
  if (!partClothObj) return Console::Error("换装：传入服装为空!");
  for (const Ref<PartCloth>& added : partClothObj->GetComponents<PartCloth>()) {
    const auto old = std::ranges::find_if(
        _partClothes, [&](const Ref<PartCloth>& cloth) { return IsSame(cloth, added->ClothName(), added->BodyKey()); });
    if (old == _partClothes.end()) _partClothes.push_back(added);
    else *old = added;
  }
}

template <class F>
void ChangeClothesRole::RemoveIf(const F& matches) {
  // Empty entries stay in the list, as `matches` needs a piece to look at.
  std::erase_if(_partClothes, [&](const Ref<PartCloth>& cloth) { return cloth && matches(*cloth); });
}
void ChangeClothesRole::RemoveClothByName(const Text& clothName) {
  RemoveIf([&](const PartCloth& cloth) { return cloth.ClothName() == clothName; });
}
void ChangeClothesRole::RemoveCloth(const Text& bodyKey) {
  RemoveIf([&](const PartCloth& cloth) { return cloth.BodyKey() == bodyKey; });
}
void ChangeClothesRole::RemoveCloth(const Text& clothName, const Text& bodyKey) {
  RemoveIf([&](const PartCloth& cloth) { return cloth.ClothName() == clothName && cloth.BodyKey() == bodyKey; });
}
void ChangeClothesRole::RemoveCloth(Ref<PartCloth> partCloth) {
  const auto found = std::ranges::find(_partClothes, partCloth);
  if (found != _partClothes.end()) _partClothes.erase(found);
}

// The entry in `_roleClothes` stays, so it names the piece put on last, whether that is still
// visible or not.
void ChangeClothesRole::ClearCloth(const Text& bodyKey) {
  const Text* worn = _roleClothes.Find(bodyKey);
  const Objects objects = worn ? GetCurClothObjects(*worn, bodyKey, false) : nullptr;
  if (!objects) return;
  SetActive(objects, false);
  ShowOwn(bodyKey, true);
}

void ChangeClothesRole::ClearClothByName(const Text& clothName) {
  const ClothItemData* item = _clothItems.Find(clothName);
  if (!item) return;
  for (const auto& [bodyKey, objects] : Dictionary(item->Decorations)) {
    ShowOwn(bodyKey, true);
    SetActive(objects, false);
  }
}

void ChangeClothesRole::ClearAllCloth() {
  for (const Text& bodyKey : _roleClothes.Keys()) ClearCloth(bodyKey);
}

// A copy is a new list of the same objects. Changing that list leaves the character's own alone,
// but hiding an object in it hides the real one.
ChangeClothesRole::Objects ChangeClothesRole::GetCurClothObjects(const Text& clothName, const Text& bodyKey,
                                                                 bool isCopy) const {
  const ClothItemData* item = _clothItems.Find(clothName);
  const Objects kept = item ? item->Decorations.Get(bodyKey) : nullptr;
  return kept && isCopy ? std::make_shared<Objects::element_type>(*kept) : kept;
}

void ChangeClothesRole::SetLayer(Ref<SceneObject> obj, int32_t layer, bool includeChild) {
  obj->layer = layer;
  if (!includeChild) return;
  for (const auto& child : obj->Children()) {
    if (!child->IsDestroyed()) SetLayer(child.get(), layer, true);
  }
}

// The first object of a piece creates its list and the others join it. Once the list exists,
// `ChangeCloth` shows these objects instead of copying the template again.
void ChangeClothesRole::AddClothDecoration(Ref<PartCloth> partCloth, Ref<SceneObject> decoration) {
  Objects& objects = _clothItems[partCloth->ClothName()].Decorations[partCloth->BodyKey()];
  if (!objects) objects = std::make_shared<Objects::element_type>();
  objects->push_back(std::move(decoration));
}

void ChangeClothesRole::ShowOwn(const Text& bodyKey, bool visible) const {
  const auto* own = _curOwnClothInfos.Find(bodyKey);
  if (!own) return;
  // The loop runs over a copy, so it doesn't depend on the stored list while objects are switched.
  for (const Ref<SkinnedMeshRenderer>& renderer : std::vector(*own)) {
    if (renderer) renderer->Owner()->SetActive(visible);
  }
}

}  // namespace Lumora::Nimbra::ChangeCloth
