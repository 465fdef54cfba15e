/*
 * Wraps single values in small reflected structs, each with a public Value field. KvDataBase
 * supplies the storage, and KV_DATA_BOX puts a named struct with reflection and constructors on
 * top of it. KvObjectDataTwo keeps such boxes by shared pointer, so a box that is absent can be
 * told from one that holds a default.
 */
#pragma once

#include "engine/animator/animator.h"
#include "engine/audio/audio_clip.h"
#include "engine/content/data_asset.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/renderer.h"
#include "engine/math/animation_curve.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/label.h"

namespace Lumora::Nimbra::StoryPlus {

/// Holds a value of one type.
template <class T>
struct KvDataBase {
  KvDataBase() = default;
  HIDDEN explicit KvDataBase(T value) : Value(std::move(value)) {}
  // The braces value-initialise, so numbers begin at 0 and a bool at false instead of an
  // indeterminate value.
  T Value{};
};

// Each use makes a type of its own, so KvTextureData and KvTexture2DData stay distinct although
// both hold a shared Engine::Texture. The constructors are written out because a derived struct
// doesn't inherit those of its base by itself.
#define KV_DATA_BOX(Name, Type)                                       \
  struct Name : KvDataBase<Type> {                                    \
    REFLECT(class)                                                    \
    Name() = default;                                                 \
    explicit Name(Type value) : KvDataBase<Type>(std::move(value)) {} \
  };
KV_DATA_BOX(KvIntData, int32_t)
KV_DATA_BOX(KvLongData, int64_t)
KV_DATA_BOX(KvFloatData, float)
KV_DATA_BOX(KvDoubleData, double)
KV_DATA_BOX(KvStringData, Engine::Text)
KV_DATA_BOX(KvBoolData, bool)
KV_DATA_BOX(KvVector2Data, Engine::Vector2)
KV_DATA_BOX(KvVector3Data, Engine::Vector3)
KV_DATA_BOX(KvColorData, Engine::Color)
KV_DATA_BOX(KvGameObjectData, Engine::Ref<Engine::SceneObject>)
KV_DATA_BOX(KvTransformData, Engine::Ref<Engine::Transform>)
KV_DATA_BOX(KvRectTransformData, Engine::Ref<Engine::UiTransform>)
KV_DATA_BOX(KvTextureData, std::shared_ptr<Engine::Texture>)
KV_DATA_BOX(KvTexture2DData, std::shared_ptr<Engine::Texture>)
KV_DATA_BOX(KvSpriteData, std::shared_ptr<Engine::Sprite>)
KV_DATA_BOX(KvImageData, Engine::Ref<Engine::Image>)
KV_DATA_BOX(KvTMP_TextData, Engine::Ref<Engine::Label>)
KV_DATA_BOX(KvAnimatorData, Engine::Ref<Engine::Animator>)
KV_DATA_BOX(KvAudioClipData, std::shared_ptr<Engine::AudioClip>)
KV_DATA_BOX(KvAnimationCurveData, std::shared_ptr<Engine::AnimationCurve>)
KV_DATA_BOX(KvCameraData, Engine::Ref<Engine::Camera>)
KV_DATA_BOX(KvCanvasData, Engine::Ref<Engine::Canvas>)
KV_DATA_BOX(KvMeshRendererData, Engine::Ref<Engine::MeshRenderer>)
KV_DATA_BOX(KvSkinnedMeshRendererData, Engine::Ref<Engine::SkinnedMeshRenderer>)
KV_DATA_BOX(KvTextAssetData, std::shared_ptr<Engine::TextAsset>)
KV_DATA_BOX(KvMaterialData, std::shared_ptr<Engine::Material>)
KV_DATA_BOX(KvShaderData, std::shared_ptr<Engine::Shader>)
#undef KV_DATA_BOX

}  // namespace Lumora::Nimbra::StoryPlus
