#pragma once

#include "engine/animator/animator.h"
#include "host/gameplay/clothes/part_cloth.h"

namespace Lumora::Nimbra::ChangeCloth {

/// What a game wants done after a change of clothes.
class IChangeClothesOption {
  REFLECT(interface)
 public:
  virtual ~IChangeClothesOption() = default;
  virtual void UpdateOption() = 0;
};

/// Lets a character's animator know the new bones after a change of clothes.
class ChangeClothesOption {
  REFLECT()
 public:
  Engine::Ref<Engine::Animator> Ani;
  int32_t LayerIndex = 0;
  bool IsReplay =
      true;  ///< Goes on with the movement that was playing. Otherwise the animator begins with its first one.
  MARK(Unsaved) std::shared_ptr<IChangeClothesOption> Option;  ///< Done in place of all that.

  void UpdateOption();
};

/// A character that can be dressed.
///
///     role.ChangeCloth("Princess", BodyPart.身体, new ChangeClothesOption {Ani = animator});
///     role.ClearCloth(BodyPart.身体);                     // as it was before
///
/// What is worn on a part of the body, by its name or by a key of the designer's own, takes the place of what the character
/// has there itself. A piece that was worn once is kept, so wearing it again costs nothing.
class ChangeClothesRole : public Engine::Component {
  REFLECT()
 public:
  using Objects = std::shared_ptr<std::vector<Engine::Ref<Engine::SceneObject>>>;
  using OptionPtr = std::shared_ptr<ChangeClothesOption>;

  bool IsInitClothByIndex = false;  ///< Wears the piece number `ClothIndex` from the beginning.
  int32_t ClothIndex = -1;
  OptionPtr DefaultClothesOption = std::make_shared<ChangeClothesOption>();

  PROPERTY Engine::Ref<Engine::Transform> RootBone() const {
    return _rootBone;
  }  ///< The first bone of the character's skeleton.

  /// Puts a piece on. Without such a piece, everything stays as it is and an error is logged.
  void ChangeCloth(const Engine::Text& clothName, const Engine::Text& bodyKey, const OptionPtr& option);
  void ChangeCloth(const Engine::Text& clothName, BodyPart bodyPart, const OptionPtr& option) {
    ChangeCloth(clothName, KeyOf(bodyPart), option);
  }
  /// Puts on all pieces with this name.
  void ChangeCloth(const Engine::Text& clothName, const OptionPtr& option);

  /// Adds a piece to those that can be worn, unless there is one with this name for this part of the body.
  void AddCloth(Engine::Ref<PartCloth> partCloth);
  /// Adds all pieces on an object. They replace those with the same name for the same part of the body.
  void AddCloth(Engine::Ref<Engine::SceneObject> partClothObj);
  // Removed pieces can't be put on for the first time any more. Those that were worn stay.
  void RemoveClothByName(const Engine::Text& clothName);
  void RemoveCloth(Engine::Ref<PartCloth> partCloth);
  void RemoveCloth(const Engine::Text& bodyKey);
  void RemoveCloth(BodyPart bodyPart) { RemoveCloth(KeyOf(bodyPart)); }
  void RemoveCloth(const Engine::Text& clothName, const Engine::Text& bodyKey);
  void RemoveCloth(const Engine::Text& clothName, BodyPart bodyPart) { RemoveCloth(clothName, KeyOf(bodyPart)); }

  /// Takes off what is worn on a part of the body.
  void ClearCloth(const Engine::Text& bodyKey);
  void ClearCloth(BodyPart bodyPart) { ClearCloth(KeyOf(bodyPart)); }
  /// Takes all pieces with this name off, and shows what the character has there itself.
  void ClearClothByName(const Engine::Text& clothName);
  void ClearAllCloth();

  /// The objects of a piece that was put on before, or none. Without `isCopy` it is the character's own list.
  Objects GetCurClothObjects(const Engine::Text& clothName, const Engine::Text& bodyKey, bool isCopy) const;
  Objects GetCurClothObjects(const Engine::Text& clothName, BodyPart bodyPart, bool isCopy) const {
    return GetCurClothObjects(clothName, KeyOf(bodyPart), isCopy);
  }
  void SetLayer(Engine::Ref<Engine::SceneObject> obj, int32_t layer, bool includeChild);
  /// Notes an object that belongs to a piece, so that it is shown and hidden along with it.
  void AddClothDecoration(Engine::Ref<PartCloth> partCloth, Engine::Ref<Engine::SceneObject> decoration);

 protected:
  void OnCreate() override;

 private:
  struct ClothItemData {
    Engine::Dictionary<Engine::Text, Objects> Decorations;  // by the part of the body
  };
  void ShowOwn(const Engine::Text& bodyKey, bool visible) const;
  template <class F>
  void RemoveIf(const F& matches);

  MARK(Stored) Engine::Ref<Engine::Transform> _rootBone;
  MARK(Stored) std::vector<std::shared_ptr<ClothInfo>> _curClothInfos;  // what the character has itself
  MARK(Stored) std::vector<Engine::Ref<PartCloth>> _partClothes;        // what can be put on
  HIDDEN Engine::Dictionary<Engine::Text, std::vector<Engine::Ref<Engine::SkinnedMeshRenderer>>> _curOwnClothInfos;
  HIDDEN Engine::Dictionary<Engine::Text, ClothItemData> _clothItems;  // what was put on before, by its name
  HIDDEN Engine::Dictionary<Engine::Text, Engine::Text> _roleClothes;  // by the part of the body, what was put on last
};

}  // namespace Lumora::Nimbra::ChangeCloth
