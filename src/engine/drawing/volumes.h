#pragma once

#include <algorithm>
#include <map>

#include "engine/content/data_asset.h"
#include "engine/core/dictionary.h"
#include "engine/gpu/texture.h"
#include "engine/math/color.h"
#include "engine/scene/transform.h"

namespace Engine {

/// One value of an effect.
class VolumeParameter {
  REFLECT()
 public:
  virtual ~VolumeParameter() = default;
  PROPERTY bool overrides = false;  ///< Whether the value counts. A profile switches this on for what it sets.

  /// Moves this value towards another one of the same kind: not at all at 0, all the way at 1.
  HIDDEN virtual void Blend(const VolumeParameter& towards, float part) = 0;
  HIDDEN virtual bool Read(const Value& stored) = 0;  ///< Takes what a file says; false when it has another kind.
};

/// A parameter with a value of type `T`.
template <class T>
class VolumeParameterOf : public VolumeParameter {
 public:
  HIDDEN explicit VolumeParameterOf(T value = {}, bool isOverriding = false) : _value(std::move(value)) {
    overrides = isOverriding;
  }
  PROPERTY const T& GetValue() const { return _value; }
  void SetValue(T value) { _value = Accept(std::move(value)); }
  HIDDEN void Blend(const VolumeParameter& towards, float part) override {
    _value = Between(_value, static_cast<const VolumeParameterOf&>(towards)._value, part);
  }

 protected:
  virtual T Accept(T value) const { return value; }  ///< What is kept of a value that somebody sets.

 private:
  static T Between(const T& a, const T& b, float part) {
    if constexpr (std::is_same_v<T, int32_t>) return part > 0 ? b : a;
    else if constexpr (requires { a + (b - a) * part; }) return a + (b - a) * part;
    else return part > 0 ? b : a;
  }
  T _value;
};

class FloatParameter : public VolumeParameterOf<float> {
  REFLECT()
 public:
  explicit FloatParameter(float value = 0, bool isOverriding = false) : VolumeParameterOf(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;
};

/// A number within limits. A value that is set beyond them is moved to the nearer one.
class ClampedFloatParameter : public FloatParameter {
  REFLECT()
 public:
  ClampedFloatParameter(float value, float min, float max, bool isOverriding = false)
      : FloatParameter(value, isOverriding), _min(min), _max(max) {}

 protected:
  float Accept(float value) const override { return std::max(_min, std::min(value, _max)); }

 private:
  float _min, _max;
};

class ClampedIntParameter : public VolumeParameterOf<int32_t> {
  REFLECT()
 public:
  ClampedIntParameter(int32_t value, int32_t min, int32_t max, bool isOverriding = false)
      : VolumeParameterOf(value, isOverriding), _min(min), _max(max) {}
  HIDDEN bool Read(const Value& stored) override;

 protected:
  int32_t Accept(int32_t value) const override { return std::max(_min, std::min(value, _max)); }

 private:
  int32_t _min, _max;
};

class BoolParameter : public VolumeParameterOf<bool> {
  REFLECT()
 public:
  explicit BoolParameter(bool value = false, bool isOverriding = false) : VolumeParameterOf(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;
};

class ColorParameter : public VolumeParameterOf<Color> {
  REFLECT()
 public:
  explicit ColorParameter(const Color& value = {}, bool isOverriding = false)
      : VolumeParameterOf(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;  ///< Files say it as HTML does: "#ffeecc".
};

class Vector2Parameter : public VolumeParameterOf<Vector2> {
  REFLECT()
 public:
  explicit Vector2Parameter(const Vector2& value = {}, bool isOverriding = false)
      : VolumeParameterOf(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;  ///< Files say it as a text: "1 0.5".
};

class Vector3Parameter : public VolumeParameterOf<Vector3> {
  REFLECT()
 public:
  explicit Vector3Parameter(const Vector3& value = {}, bool isOverriding = false)
      : VolumeParameterOf(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;
};

class TextureParameter : public VolumeParameterOf<std::shared_ptr<Texture>> {
  REFLECT()
 public:
  explicit TextureParameter(std::shared_ptr<Texture> value = nullptr, bool isOverriding = false)
      : VolumeParameterOf(std::move(value), isOverriding) {}
  HIDDEN bool Read(const Value& stored) override;
};

/// One of an enumeration's values. Derive a class for each enumeration, so that code can name it.
template <class E>
class EnumParameter : public VolumeParameterOf<E> {
 public:
  HIDDEN explicit EnumParameter(E value = {}, bool isOverriding = false) : VolumeParameterOf<E>(value, isOverriding) {}
  HIDDEN bool Read(const Value& stored) override {
    const std::optional<int64_t> number =
        stored.Is<Text>()      ? TypeOf<E>().ParseMember(stored.As<Text>())
        : stored.Is<int32_t>() ? std::optional<int64_t>(stored.As<int32_t>())
                               : std::nullopt;
    if (number) this->SetValue(static_cast<E>(*number));
    return number.has_value();
  }
};

/// Base of what volumes switch on for a camera. Its public fields are the parameters:
///
///     class Glow : public VolumeEffect {
///       REFLECT()
///      public:
///       std::shared_ptr<ClampedFloatParameter> strength = std::make_shared<ClampedFloatParameter>(0.5f, 0.f, 1.f);
///     };
class VolumeEffect : public Object {
  REFLECT()
 public:
  PROPERTY bool active = true;
  virtual void OnEnable() {}
  virtual void OnDisable() {}
  /// Moves this effect's parameters towards those that another one of the same type overrides.
  HIDDEN virtual void Override(const VolumeEffect& other, float part);
  /// All of them, in the same order for each effect of a class. One that somebody has removed is null.
  HIDDEN std::vector<std::pair<Text, std::shared_ptr<VolumeParameter>>> Parameters() const;
  HIDDEN const TypeInfo& GetType() const;  ///< The effect's own class.
};
using VolumeEffectPtr = std::shared_ptr<VolumeEffect>;

/// A set of effects, in a file that ends in `.asset`:
///
///     {"type": "VolumeProfile", "effects": {"Vesko.BloomVolume": {"Intensity": 0.8, "Mode": "Additive"}},
///      "textures": {"Vesko.FogVolume.NoiseTexture": "noise.png"}}
class VolumeProfile : public DataAsset {
  REFLECT()
 public:
  PROPERTY const std::vector<VolumeEffectPtr>& Effects() const { return _all; }
  void Add(VolumeEffectPtr effect);
  VolumeEffectPtr Get(const TypeInfo& type) const;  ///< The effect of this class, or none.
  template <class T>
  std::shared_ptr<T> Get() const {
    return std::static_pointer_cast<T>(Get(TypeOf<T>()));
  }
  void OnLoad() override;

 private:
  MARK(Stored) Dictionary<Text, Dictionary<Text, Value>> _effects;
  MARK(Stored) Dictionary<Text, std::shared_ptr<Texture>> _textures;
  std::vector<VolumeEffectPtr> _all;
};

/// Gives effects to the cameras inside its box, which is one unit wide in its object's own space, or to all.
class Volume : public Component {
  REFLECT()
 public:
  PROPERTY bool isGlobal = true;
  PROPERTY float priority = 0;       ///< What a higher volume sets covers what lower ones set.
  PROPERTY float weight = 1;         ///< How strongly the volume counts, from 0 to 1.
  PROPERTY float blendDistance = 0;  ///< How far around the box the effects fade out.
  PROPERTY std::shared_ptr<VolumeProfile> profile;

 protected:
  void OnEnable() override;
  void OnDisable() override;
};

/// The effects as one camera has them: one of each type, with the parameters of all volumes that reach the camera.
class VolumeStack {
 public:
  static VolumeStack& Current();

  /// Works the effects out for a camera at this place, from the volumes on these layers.
  void Update(const Ref<Transform>& place, int32_t layers);

  /// An effect that no volume sets has its standard values, and overrides none.
  VolumeEffectPtr Find(const TypeInfo& type);
  template <class T>
  std::shared_ptr<T> Get() {
    return std::static_pointer_cast<T>(Find(TypeOf<T>()));
  }
  void Clear() { _entries.clear(); }

 private:
  struct Entry {
    VolumeEffectPtr effect;
    VolumeEffectPtr standard;  // with the values that its constructor gives
  };
  static void Reset(const Entry& entry);
  std::map<const TypeInfo*, Entry> _entries;
};

}  // namespace Engine
