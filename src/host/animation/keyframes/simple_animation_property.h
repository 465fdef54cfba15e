#pragma once

#include "engine/core/array.h"
#include "engine/core/dictionary.h"
#include "engine/scene/scene_object.h"
#include "host/animation/keyframes/simple_animation_data.h"

namespace Lumora::Nimbra::SimpleAnim {

enum class SimpleAnimationPropValType { Vector3, Float, Int, String };

/// Reads the values of one property from keyframes, and gives them to scene objects. Values are floats or vectors.
///
///     auto position = SimpleAnimationPropertyMapping::Mappings().Get(SimpleAnimationProps::Position);
///     position->ApplyTo(ball, position->GetValue("0|h*2|0", variables));
class ISimpleAnimationProperty {
  REFLECT(interface)
 public:
  virtual ~ISimpleAnimationProperty() = default;
  virtual Engine::Text GetRawValue(const Engine::Array<Engine::Value>& values) = 0;  ///< The values as keyframe text.
  virtual Engine::Array<Engine::Text> ExtractRawValues(
      const Engine::Text& rawValue) = 0;  ///< The parts of such a text.
  virtual Engine::Value GetValue(const Engine::Text& rawValue, const SimpleAnimationVariables& variables) = 0;
  PROPERTY virtual SimpleAnimationPropValType ValueType() const = 0;
  virtual void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val) = 0;
  /// Goes the part `t` of the way from one value to the other. `t` isn't limited to 0 to 1.
  virtual void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val0, const Engine::Value& val1,
                       float t) = 0;
  // The same, counted from a value that the object had before.
  virtual void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp,
                       const Engine::Value& val) = 0;
  virtual void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp,
                       const Engine::Value& val0, const Engine::Value& val1, float t) = 0;
  virtual Engine::Array<Engine::Value> ReadFrom(
      const Engine::Ref<Engine::SceneObject>& go) = 0;  ///< What the object has now.
};

/// Base of the properties that are one number.
class SimpleAnimationPropertyFloat : public ISimpleAnimationProperty {
  REFLECT()
 public:
  Engine::Text GetRawValue(const Engine::Array<Engine::Value>& values) override;
  Engine::Array<Engine::Text> ExtractRawValues(const Engine::Text& rawValue) override;
  Engine::Value GetValue(const Engine::Text& rawValue, const SimpleAnimationVariables& variables) override;
  PROPERTY SimpleAnimationPropValType ValueType() const override { return SimpleAnimationPropValType::Float; }
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val0, const Engine::Value& val1,
               float t) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp,
               const Engine::Value& val) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp, const Engine::Value& val0,
               const Engine::Value& val1, float t) override;

 protected:
  MARK(name("ApplyTo")) virtual void Apply(const Engine::Ref<Engine::SceneObject>& go, float val) = 0;
};

/// Base of the properties that have three parts.
class SimpleAnimationPropertyVector3 : public ISimpleAnimationProperty {
  REFLECT()
 public:
  Engine::Text GetRawValue(const Engine::Array<Engine::Value>& values) override;
  Engine::Array<Engine::Text> ExtractRawValues(const Engine::Text& rawValue) override;
  Engine::Value GetValue(const Engine::Text& rawValue, const SimpleAnimationVariables& variables) override;
  PROPERTY SimpleAnimationPropValType ValueType() const override { return SimpleAnimationPropValType::Vector3; }
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& val0, const Engine::Value& val1,
               float t) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp,
               const Engine::Value& val) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp, const Engine::Value& val0,
               const Engine::Value& val1, float t) override;
  static Engine::Array<Engine::Value> GetRawObjects(const Engine::Vector3& vector);

 protected:
  MARK(name("ApplyTo")) virtual void Apply(const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& val) = 0;
};

/// The place beside the parent.
class SimpleAnimationPropertyPosition : public SimpleAnimationPropertyVector3 {
  REFLECT()
 public:
  Engine::Array<Engine::Value> ReadFrom(const Engine::Ref<Engine::SceneObject>& go) override;

 protected:
  MARK(name("ApplyTo")) void Apply(const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& val) override;
};

/// The angles beside the parent, in degrees. From a kept value on, the object turns about its own axes.
class SimpleAnimationPropertyRotation : public SimpleAnimationPropertyVector3 {
  REFLECT()
 public:
  using SimpleAnimationPropertyVector3::ApplyTo;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp,
               const Engine::Value& val) override;
  void ApplyTo(const Engine::Ref<Engine::SceneObject>& go, const Engine::Value& lockedProp, const Engine::Value& val0,
               const Engine::Value& val1, float t) override;
  Engine::Array<Engine::Value> ReadFrom(const Engine::Ref<Engine::SceneObject>& go) override;

 protected:
  MARK(name("ApplyTo")) void Apply(const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& val) override;
};

/// The size beside the parent.
class SimpleAnimationPropertyScale : public SimpleAnimationPropertyVector3 {
  REFLECT()
 public:
  Engine::Array<Engine::Value> ReadFrom(const Engine::Ref<Engine::SceneObject>& go) override;

 protected:
  MARK(name("ApplyTo")) void Apply(const Engine::Ref<Engine::SceneObject>& go, const Engine::Vector3& val) override;
};

/// A component implements this to show its object's opacity in its own way.
class ISimpleAnimiationAlphaAdaptor {
  REFLECT(interface)
 public:
  virtual ~ISimpleAnimiationAlphaAdaptor() = default;
  virtual float GetAlpha() = 0;
  virtual void SetAlpha(float alpha) = 0;
};

/// The opacity: of an adaptor, else of a widget's colour, else of a renderer's material, which has "_Color" or "_Alpha".
class SimpleAnimationPropertyAlpha : public SimpleAnimationPropertyFloat {
  REFLECT()
 public:
  Engine::Array<Engine::Value> ReadFrom(const Engine::Ref<Engine::SceneObject>& go) override;

 protected:
  MARK(name("ApplyTo")) void Apply(const Engine::Ref<Engine::SceneObject>& go, float val) override;
};

class SimpleAnimationPropertyMapping {
  REFLECT()
 public:
  using Map = Engine::Dictionary<SimpleAnimationProps, std::shared_ptr<ISimpleAnimationProperty>>;
  PROPERTY static const std::shared_ptr<Map>& Mappings();
};

/// The texts in keyframes.
class SimpleAnimationPropertyUtil {
  REFLECT()
 public:
  /// The value of an expression such as "h*2+1". A mistake in it is logged and gives 0.
  static float Evaluate(const Engine::Text& exp, const SimpleAnimationVariables& variables = {});
  static bool IsNumber(const Engine::Text& val);  ///< Whether there is any digit in the text.
  static bool TryGetVal(const Engine::Text& key, const SimpleAnimationVariables& variables, MARK(Out) float& val);
};

}  // namespace Lumora::Nimbra::SimpleAnim
