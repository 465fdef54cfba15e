/*
 * Moves the renderers of a copied piece of clothing to a character and ties them to the
 * character's bones by name. `PartCloth::ChangeCloth` first has `ClothInfo::Init` find the paths
 * to the root bones, then lets one `ClothBinder` treat the renderers in turn. Bones that the
 * character lacks are moved over from the copy, and what is left of the copy is destroyed at the
 * end.
 */
#include "host/gameplay/clothes/part_cloth.h"

#include "engine/core/console.h"
#include "engine/core/enum.h"
#include "host/gameplay/clothes/change_clothes_role.h"

namespace Lumora::Nimbra::ChangeCloth {

using namespace Engine;

Text KeyOf(BodyPart part) { return Enum(part).Name(); }

void ClothInfo::Init(Ref<Transform> transform, bool refresh) {
  // Only the counts are compared. After exchanging a renderer for another one, `refresh` is needed
  // to get its path.
  if (!refresh && _clothDecorationRootBonePaths.size() == _clothDecorations.size()) return;
  _clothDecorationRootBonePaths.clear();
  const Ref<SceneObject> pelvis = transform->Owner()->FindChild("pelvis");
  if (!pelvis) Console::Warning("换装：未找到当前服装的骨骼根节点！！！");
  for (const auto& decoration : _clothDecorations) {
    std::string path;
    if (pelvis && decoration && decoration->rootBone) {
      // Goes up from the root bone and puts names in front. For pelvis, spine, chest this gives
      // "chest", then "spine/chest". The pelvis itself is left out, as `Bind` searches from the
      // character's root bone.
      for (Ref<SceneObject> bone = decoration->rootBone->Owner(); bone && bone != pelvis; bone = bone->Parent())
        path = std::string(bone->Name().View()) + (path.empty() ? "" : "/") + path;
    }
    // A missing renderer gets an empty path too, since both lists are read with the same index.
    _clothDecorationRootBonePaths.push_back(path);
  }
}

namespace {

/// Ties clothes to the bones of a character.
class ClothBinder {
 public:
  ClothBinder(Ref<SceneObject> cloth, Ref<SceneObject> rootBone)
      : _cloth(std::move(cloth)), _root(std::move(rootBone)) {
    Collect(_root);
  }

  void Bind(const Ref<SkinnedMeshRenderer>& decoration, const Text& rootBonePath) {
    _bones.Clear();
    // Starts again from the character's own bones for each renderer. A bone moved over for an
    // earlier renderer is found through its new parent and stays where it is.
    for (const Ref<Transform>& bone : _own) _bones.Set(bone->Name(), bone);
    const Array<Ref<Transform>> bones = decoration->Bones();
    for (const Ref<Transform>& bone : bones) {
      if (bone && !_bones.Has(bone->Name())) Graft(bone);
    }
    std::vector<Ref<Transform>> bound;
    // The new list keeps the order and length of the old one, because a skinned mesh refers to its
    // bones by index.
    for (const Ref<Transform>& bone : bones) {
      const Text name = bone ? bone->Name() : "";
      if (!bound.emplace_back(_bones.Get(name))) Complain(name);
    }
    decoration->SetBones(Array<Ref<Transform>>(bound));
    const Ref<SceneObject> root = rootBonePath.IsEmpty() ? nullptr : _root->FindChild(rootBonePath);
    decoration->rootBone = (root ? root : _root)->GetTransform();
  }

 private:
  /// The bones that are shown, whether the whole character is or not.
  void Collect(const Ref<SceneObject>& bone) {
    _own.push_back(bone->GetTransform());
    for (const auto& child : bone->Children()) {
      if (!child->IsDestroyed() && child->ActiveSelf()) Collect(child.get());
    }
  }

  /// Adds a bone that the character lacks, below the same bone as in the cloth.
  Ref<Transform> Graft(const Ref<Transform>& bone) {
    const Ref<Transform> above = bone->Parent();
    Ref<Transform> target;
    // Ends the way up at the copy itself. Otherwise the search would go on into the character's
    // object.
    if (!above || above->Owner() == _cloth) {
      Complain(bone->Name());  // no bone above it is one of the character's
      target = _root->GetTransform();
    } else {
      target = _bones.Get(above->Name());
      // If ribbon2 hangs on ribbon1 and the character lacks both, ribbon1 is moved first and
      // ribbon2 then follows below it.
      if (!target) target = Graft(above);
    }
    bone->SetParent(target, false);
    _bones.Set(bone->Name(), bone);
    return bone;
  }

  static void Complain(const Text& bone) {
    Console::Error(fmt::format("换装：无法绑定指定骨骼: [{}] 到当前角色骨骼上。", bone));
  }

  const Ref<SceneObject> _cloth, _root;
  std::vector<Ref<Transform>> _own;
  Dictionary<Text, Ref<Transform>> _bones;
};

}  // namespace

void PartCloth::ChangeCloth(Ref<ChangeClothesRole> clothesRole) {
  _clothInfo->Init(GetTransform(), false);
  ClothBinder binder(Owner(), clothesRole->RootBone()->Owner());
  for (size_t i = 0; i < _clothInfo->ClothDecorations().size(); ++i) {
    const Ref<SkinnedMeshRenderer> decoration = _clothInfo->ClothDecorations()[i];
    if (!decoration) continue;
    // Takes the renderer out of the copy, so that it outlives the `Destroy` below.
    decoration->Owner()->SetParent(Owner()->Parent());
    binder.Bind(decoration, _clothInfo->ClothDecorationRootBonePaths()[i]);
    clothesRole->AddClothDecoration(this, decoration->Owner());
  }
  Destroy(Owner());
}

}  // namespace Lumora::Nimbra::ChangeCloth
