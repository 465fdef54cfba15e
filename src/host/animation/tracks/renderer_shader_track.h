/*
 * Declares a timeline track that changes material properties, from the stored clip settings to the
 * mixer. A behaviour holds one property's name, its type and two value records; the clip picks the
 * material from the bound renderer and passes it on. The mixer reads the behaviours and writes to
 * a single material. A start that isn't to be the stored one is read from the material when the
 * clip is first blended, and kept from then on.
 */
#pragma once

#include <optional>

#include "engine/drawing/renderer.h"
#include "host/animation/tracks/tween_track.h"
#include "host/animation/tracks/value_mixers.h"

namespace Lumora::Nimbra::Timeline {

/// Changes one property of a renderer's material.
class RendererShaderBehaviour : public TweenBehaviour {
  REFLECT()
 public:
  // Chooses the field of both records, and the material's getter and setter that go with it.
  enum class PropertyType { Int, Float, Texture, Color, Vector };

  /// The value of a property: that of its type counts.
  class ShaderValue {
    REFLECT()
   public:
    PROPERTY int32_t IntValue() const { return _intValue; }
    PROPERTY float FloatValue() const { return _floatValue; }
    PROPERTY const Engine::Color& ColorValue() const { return _colorValue; }
    PROPERTY const Engine::Vector4& Vector4Value() const { return _vector4Value; }
    PROPERTY const Engine::Vector2& TilingValue() const { return _tilingValue; }
    PROPERTY const Engine::Vector2& OffsetValue() const { return _offsetValue; }
    PROPERTY const std::shared_ptr<Engine::Texture>& TextureValue() const { return _textureValue; }
    // The argument's type picks the field: 1 goes to the int, 1.0f to the float, and a plain 1.0
    // doesn't compile, as it fits both equally.
    void SetValue(int32_t value) { _intValue = value; }
    void SetValue(float value) { _floatValue = value; }
    void SetValue(const Engine::Color& value) { _colorValue = value; }
    void SetValue(const Engine::Vector4& value) { _vector4Value = value; }
    void SetValue(std::shared_ptr<Engine::Texture> value) { _textureValue = std::move(value); }
    // Named apart from SetValue, because tiling and offset have the same type.
    MARK(Method) void SetTilingValue(const Engine::Vector2& value) { _tilingValue = value; }
    MARK(Method) void SetOffsetValue(const Engine::Vector2& value) { _offsetValue = value; }

   private:
    MARK(Stored) int32_t _intValue = 0;
    MARK(Stored) float _floatValue = 0;
    MARK(Stored) Engine::Color _colorValue;
    MARK(Stored) Engine::Vector4 _vector4Value;
    MARK(Stored) Engine::Vector2 _tilingValue;
    MARK(Stored) Engine::Vector2 _offsetValue;
    MARK(Stored) std::shared_ptr<Engine::Texture> _textureValue;
  };
  using ShaderValuePtr = std::shared_ptr<ShaderValue>;

  PROPERTY PropertyType ClipPropertyType() const { return _propertyType; }
  PROPERTY const Engine::Text& PropertyName() const { return _propertyName; }
  PROPERTY int32_t PropertyID();  ///< The property's number in materials; -1 without a name.
  PROPERTY bool UpdateTiling() const { return _updateTiling; }
  PROPERTY bool UpdateOffset() const { return _updateOffset; }
  PROPERTY bool UpdateTexture() const { return _updateTexture; }
  PROPERTY const ShaderValuePtr& StartValue() const { return _startValue; }
  PROPERTY const ShaderValuePtr& EndValue() const { return _endValue; }
  PROPERTY bool UseStartLocation() const { return _useStartLocation; }
  PROPERTY bool IsInitStartLocation = false;  ///< Whether the start was taken from the material.
  PROPERTY const std::shared_ptr<Engine::Material>& CurMaterial() const { return _material; }
  void SetMaterial(std::shared_ptr<Engine::Material> material) { _material = std::move(material); }

  void InitValue();  ///< Takes the start from the material, if the clip wants that and it hasn't happened yet.
  void OnFrame(const Engine::TimelineNodePtr& node, Engine::TimelineFrame frame,
               const Engine::Ref<Engine::Object>& bound) override;

 private:
  MARK(Stored) PropertyType _propertyType = PropertyType::Int;
  // These three matter only with PropertyType::Texture, and each works without the others.
  MARK(Stored) bool _updateTiling = false;
  MARK(Stored) bool _updateOffset = false;
  MARK(Stored) bool _updateTexture = false;
  MARK(Stored) Engine::Text _propertyName;
  // Empty until the first lookup by name; the -1 for a missing name isn't kept.
  std::optional<int32_t> _propertyID;
  // InitValue writes into this record, so with _useStartLocation off the stored start is replaced.
  MARK(Stored) ShaderValuePtr _startValue = std::make_shared<ShaderValue>();
  MARK(Stored) ShaderValuePtr _endValue = std::make_shared<ShaderValue>();
  MARK(Stored) bool _useStartLocation = true;
  std::shared_ptr<Engine::Material> _material;
};

class RendererShaderClip : public TweenClip<RendererShaderBehaviour> {
  REFLECT()
 public:
  // A number past the last material means the first one. Below -1, SetTarget throws if the
  // renderer has materials.
  int32_t MaterialsIndex = -1;  ///< One of the renderer's materials; the main one with -1.
  MARK(Method) void SetTarget(Engine::Ref<Engine::Renderer> renderer);
  HIDDEN void Resolve(const Engine::Ref<Engine::Renderer>& renderer) { SetTarget(renderer); }
};

/// Writes to the material of the first clip. Clips that change values of one type at the same time are summed, whatever
/// their properties are.
class RendererShaderMixerBehaviour : public TweenMixerBehaviour<Engine::Renderer, RendererShaderBehaviour> {
  REFLECT()
 public:
  void OnGraphStart(const Engine::TimelineNodePtr& node) override;

 protected:
  // Blend relies on this having emptied the list of the frame before, and ApplyFrame writes only
  // what Blend has listed.
  HIDDEN void SetupFrame() override;
  HIDDEN void Blend(RendererShaderBehaviour& behaviour, float progress, float weight) override;
  HIDDEN void ApplyFrame() override;

 private:
  // One mixer for each type, not for each property: two float properties that change at once are
  // both written from this one sum.
  IntMixer _intMixer;
  FloatMixer _floatMixer;
  ColorMixer _colorMixer;
  // Two mixers, so that a clip can change tiling and offset without one adding to the other.
  Vector2Mixer _tilingMixer, _offsetMixer;
  Vector4Mixer _vector4Mixer;
  std::vector<std::pair<int32_t, RendererShaderBehaviour::PropertyType>> _conditions HIDDEN;  // changed in this frame
  std::shared_ptr<Engine::Material> _material;
};

class RendererShaderTrack
    : public TweenTrack<Engine::Renderer, RendererShaderMixerBehaviour, RendererShaderBehaviour, RendererShaderClip> {
  REFLECT(Menu("BlendTween/RendererShaderTrack"))
};

}  // namespace Lumora::Nimbra::Timeline
