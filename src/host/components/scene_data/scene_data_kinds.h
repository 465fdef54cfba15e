/*
 * Ties each kind of value to a number, a name and a C++ type. SceneDataType gives the number and
 * the name; the SCENE_DATA_KINDS table repeats the name beside the type and hands both to the
 * macro that it is given. With SCENE_DATA_MEMBERS, each row becomes an entry class, a list and two
 * getters. Look-ups build the name of the list from the enumerator's name, so a kind has to be
 * renamed in the enum and in the table together.
 */
#pragma once

#include "engine/animator/animator.h"
#include "engine/audio/audio_clip.h"
#include "engine/content/data_asset.h"
#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/math/gradient.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/label.h"

namespace Lumora::CodingTools {

/// The kinds of values in a `SceneData`. The numbers never change.
enum class SceneDataType {
  // Has no row in the table, so no list NullDatas is made and a look-up of this kind finds
  // nothing.
  Null = 0,
  Int = 1,
  Float = 2,
  // The numbers have to be written out, as the order here doesn't follow them: 6 stands before 3.
  // All from 0 to 33 are taken, so a new kind needs another one, and a row in the table.
  String = 6,
  SceneObject = 3,
  Transform = 4,
  // Its values are references to a UiTransform: the kind and the engine's class differ in name.
  RectTransform = 5,
  Bool = 7,
  Vector2 = 8,
  Vector3 = 9,
  Vector4 = 10,
  Texture = 11,
  // Has the same C++ type as Texture but a list of its own, so a key stored under one of the two
  // isn't found under the other.
  Texture2D = 12,
  Material = 31,
  Sprite = 13,
  Image = 14,
  // Its values are references to a Label.
  StyledText = 15,
  Color = 16,
  Animator = 17,
  // Its values are shared pointers to an AnimatorController, while those of Animator are
  // references to a component.
  RuntimeAnimatorController = 33,
  AudioClip = 18,
  AnimationCurve = 19,
  Camera = 20,
  Canvas = 21,
  MeshRenderer = 22,
  SkinnedMeshRenderer = 23,
  Long = 24,
  Double = 25,
  Gradient = 26,
  // The kind that Contain looks for when it is called without one.
  Object = 27,
  TextAsset = 28,
  // An entry holds this by shared pointer, so a missing value is a null pointer and not a
  // reference with an empty key.
  CatalogAssetRef = 29,
  CatalogTemplateRef = 30,
  Shader = 32
};

/// Names an asset that is only loaded when it is needed: `Res.GetManager("App").Load<Sprite>(cover.key).Result`.
class CatalogAssetRef {
  REFLECT()
 public:
  Engine::Text key;
};
/// Names a template of scene objects in the same way, with the ending of its file: "templates/boat.template".
class CatalogTemplateRef : public CatalogAssetRef {
  REFLECT()
};

}  // namespace Lumora::CodingTools

/// Every kind with the type of its values, in the order in which they are stored. All that exists once for each kind is
/// made from this table.
#define SCENE_DATA_KINDS(KIND)                                               \
  KIND(Object, std::shared_ptr<Engine::Object>)                              \
  KIND(Int, int32_t)                                                         \
  KIND(Long, int64_t)                                                        \
  KIND(Float, float)                                                         \
  KIND(Double, double)                                                       \
  KIND(String, Engine::Text)                                                 \
  KIND(Bool, bool)                                                           \
  KIND(Vector2, Engine::Vector2)                                             \
  KIND(Vector3, Engine::Vector3)                                             \
  KIND(Vector4, Engine::Vector4)                                             \
  KIND(Gradient, std::shared_ptr<Engine::Gradient>)                          \
  KIND(SceneObject, Engine::Ref<Engine::SceneObject>)                        \
  KIND(Transform, Engine::Ref<Engine::Transform>)                            \
  KIND(Texture, std::shared_ptr<Engine::Texture>)                            \
  KIND(Texture2D, std::shared_ptr<Engine::Texture>)                          \
  KIND(Sprite, std::shared_ptr<Engine::Sprite>)                              \
  KIND(Color, Engine::Color)                                                 \
  KIND(AudioClip, std::shared_ptr<Engine::AudioClip>)                        \
  KIND(AnimationCurve, std::shared_ptr<Engine::AnimationCurve>)              \
  KIND(Camera, Engine::Ref<Engine::Camera>)                                  \
  KIND(Canvas, Engine::Ref<Engine::Canvas>)                                  \
  KIND(RectTransform, Engine::Ref<Engine::UiTransform>)                      \
  KIND(MeshRenderer, Engine::Ref<Engine::MeshRenderer>)                      \
  KIND(SkinnedMeshRenderer, Engine::Ref<Engine::SkinnedMeshRenderer>)        \
  KIND(Image, Engine::Ref<Engine::Image>)                                    \
  KIND(StyledText, Engine::Ref<Engine::Label>)                               \
  KIND(Animator, Engine::Ref<Engine::Animator>)                              \
  KIND(TextAsset, std::shared_ptr<Engine::TextAsset>)                        \
  KIND(CatalogAssetRef, std::shared_ptr<CodingTools::CatalogAssetRef>)       \
  KIND(CatalogTemplateRef, std::shared_ptr<CodingTools::CatalogTemplateRef>) \
  KIND(Material, std::shared_ptr<Engine::Material>)                          \
  KIND(Shader, std::shared_ptr<Engine::Shader>)                              \
  KIND(RuntimeAnimatorController, std::shared_ptr<Engine::AnimatorController>)
