#pragma once

#include "engine/drawing/renderer.h"
#include "engine/scene/scene_object.h"

/// Clothes, hair and jewellery for characters.
namespace Lumora::Nimbra::ChangeCloth {

/// The usual parts of a character. Their names are the keys by which clothes are worn.
enum class BodyPart {
  NULL_ MARK(name("NULL")),
  头部,   ///< Head.
  眉毛,   ///< Eyebrows.
  眼睛,   ///< Eyes.
  耳朵,   ///< Ears.
  鼻子,   ///< Nose.
  面纹,   ///< Patterns on the face.
  嘴巴,   ///< Mouth.
  双手,   ///< Hands.
  身体,   ///< Body.
  双脚,   ///< Feet.
  装饰0,  ///< Decorations, from here on.
  装饰1,
  装饰2,
  装饰3,
  装饰4,
  装饰5,
  装饰6,
  装饰7,
  装饰8,
  装饰9,
};

Engine::Text KeyOf(BodyPart part);

/// What is shown on one part of a body.
class ClothInfo {
  REFLECT()
 public:
  /// The part's name, or a name of the designer's own.
  PROPERTY Engine::Text BodyKey() const { return _isCustom ? _bodyKey : KeyOf(_bodyPart); }
  PROPERTY const std::vector<Engine::Ref<Engine::SkinnedMeshRenderer>>& ClothDecorations() const {
    return _clothDecorations;
  }
  /// For each decoration, the way from the skeleton's root to the decoration's own root bone.
  PROPERTY const std::vector<Engine::Text>& ClothDecorationRootBonePaths() const {
    return _clothDecorationRootBonePaths;
  }

  /// Finds these ways. The skeleton's root is called "pelvis" and lies directly below `transform`. Without `refresh`, ways
  /// that are known already are kept.
  void Init(Engine::Ref<Engine::Transform> transform, bool refresh);

 private:
  MARK(Stored) BodyPart _bodyPart = BodyPart::NULL_;
  MARK(Stored) Engine::Text _bodyKey = "";
  MARK(Stored) bool _isCustom = false;
  MARK(Stored) std::vector<Engine::Ref<Engine::SkinnedMeshRenderer>> _clothDecorations;
  MARK(Stored) std::vector<Engine::Text> _clothDecorationRootBonePaths;
};

class ChangeClothesRole;

/// A piece of clothing, on an object with a skeleton like the character's. Characters wear copies of it.
///
///     Dress                   PartCloth
///       Skirt, Ribbon         SkinnedMeshRenderer, listed as _clothDecorations
///       pelvis                the bones
///         spine
class PartCloth : public Engine::Component {
  REFLECT()
 public:
  PROPERTY const Engine::Text& ClothName() const { return _clothName; }
  PROPERTY Engine::Text BodyKey() const { return _clothInfo->BodyKey(); }
  /// Hands all that is seen of this object over to the character above it, and destroys the rest. `ChangeClothesRole` calls
  /// this for its copies.
  void ChangeCloth(Engine::Ref<ChangeClothesRole> clothesRole);

 private:
  MARK(Stored) Engine::Text _clothName = "";
  MARK(Stored) std::shared_ptr<ClothInfo> _clothInfo = std::make_shared<ClothInfo>();
};

}  // namespace Lumora::Nimbra::ChangeCloth
