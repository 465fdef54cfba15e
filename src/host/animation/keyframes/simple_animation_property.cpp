/*
 * Turns keyframe texts into values and writes those values to scene objects. A raw text goes
 * through GetValue, which splits it where a property has three parts and hands each part to
 * Evaluate. The result goes to an ApplyTo overload, which interpolates or adds a kept base before
 * the object is touched. ReadFrom goes the other way, and GetRawValue can make a text of what it
 * read. The properties keep no state between calls, but Evaluate reuses one variable table and one
 * evaluator, so its calls must not overlap.
 */
#include "host/animation/keyframes/simple_animation_property.h"

#include <charconv>

#include "engine/drawing/renderer.h"
#include "engine/ui/graphic.h"
#include "host/interaction/math/mathematical_expression.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using namespace Engine;

/// What lies in `val`, without a copy.
template <class T>
const T& Require(const Value& val) {
  // A value of another type, such as a text where a float is needed, throws here. The returned
  // reference points into `val` and is good only as long as `val` is.
  if (!val.Is<T>()) throw ArgumentException(nullptr, "val");
  return *static_cast<const T*>(val.Instance());
}

// With `from` 2, `to` 10 and `t` 0.25 this gives 2 + 8 * 0.25 = 4. As `t` isn't clamped, 1.5 goes
// past the end to 14.
template <class T>
T Between(const T& from, const T& to, float t) {
  return from + (to - from) * t;
}

// Must run before an element is read by index. A null array and a wrong length throw different
// exceptions.
void RequireCount(const Array<Value>& values, size_t count) {
  if (!values) throw ArgumentNullException("values");
  if (values.Length() != count) throw ArgumentOutOfRangeException("values");
}

// Demands exactly two bars. In "1|h*2|0" they are at 1 and 5, so the middle part starts at 2 and
// is 5 - 1 - 1 = 3 long. The parts may be empty, and they are views into `rawValue`, which must
// outlive them.
std::array<std::string_view, 3> SplitVector(std::string_view rawValue) {
  const size_t first = rawValue.find('|'), second = first == rawValue.npos ? first : rawValue.find('|', first + 1);
  if (second == rawValue.npos || rawValue.find('|', second + 1) != rawValue.npos) {
    throw ArgumentOutOfRangeException("rawValue");
  }
  return {rawValue.substr(0, first), rawValue.substr(first + 1, second - first - 1), rawValue.substr(second + 1)};
}

}  // namespace

// One number

Text SimpleAnimationPropertyFloat::GetRawValue(const Array<Value>& values) {
  RequireCount(values, 1);
  return values[0].ToText();
}

// The array has one element in either case, as an empty text is replaced by "0".
Array<Text> SimpleAnimationPropertyFloat::ExtractRawValues(const Text& rawValue) {
  return {rawValue.IsEmpty() ? Text("0") : rawValue};
}

Value SimpleAnimationPropertyFloat::GetValue(const Text& rawValue, const SimpleAnimationVariables& variables) {
  return SimpleAnimationPropertyUtil::Evaluate(rawValue, variables);
}

void SimpleAnimationPropertyFloat::ApplyTo(const Ref<SceneObject>& go, const Value& val) {
  Apply(go, Require<float>(val));
}

void SimpleAnimationPropertyFloat::ApplyTo(const Ref<SceneObject>& go, const Value& val0, const Value& val1, float t) {
  Apply(go, Between(Require<float>(val0), Require<float>(val1), t));
}

void SimpleAnimationPropertyFloat::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val) {
  Apply(go, Require<float>(lockedProp) + Require<float>(val));
}

void SimpleAnimationPropertyFloat::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val0,
                                           const Value& val1, float t) {
  // The base moves both ends. With base 5 and the values 1 and 3, the object goes from 6 to 8 and
  // is at 7 when `t` is 0.5.
  const float base = Require<float>(lockedProp);
  Apply(go, Between(base + Require<float>(val0), base + Require<float>(val1), t));
}

// Three numbers

Text SimpleAnimationPropertyVector3::GetRawValue(const Array<Value>& values) {
  RequireCount(values, 3);
  std::string joined;
  for (const Value& value : values) {
    // Texts pass as well as floats, so a part may be an expression that GetValue evaluates later.
    if (!value.Is<Text>() && !value.Is<float>()) throw ArgumentException(nullptr, "values");
    // The loop refers to the elements in place, so the address tells which is the first, and that
    // one gets no bar before it.
    if (&value != values.begin()) joined += '|';
    joined += value.ToText();
  }
  return joined;
}

Array<Text> SimpleAnimationPropertyVector3::ExtractRawValues(const Text& rawValue) {
  // SplitVector would throw here for want of bars, so an empty text is answered before it.
  if (rawValue.IsEmpty()) return {"", "", ""};
  const auto parts = SplitVector(rawValue);
  return {parts[0], parts[1], parts[2]};
}

Value SimpleAnimationPropertyVector3::GetValue(const Text& rawValue, const SimpleAnimationVariables& variables) {
  if (rawValue.IsEmpty()) return Vector3();
  const auto parts = SplitVector(rawValue);
  // Each part is evaluated alone: a mistake in one makes that part 0 and leaves the other two as
  // they are.
  const auto evaluate = [&](size_t part) { return SimpleAnimationPropertyUtil::Evaluate(parts[part], variables); };
  return Vector3{evaluate(0), evaluate(1), evaluate(2)};
}

void SimpleAnimationPropertyVector3::ApplyTo(const Ref<SceneObject>& go, const Value& val) {
  Apply(go, Require<Vector3>(val));
}

void SimpleAnimationPropertyVector3::ApplyTo(const Ref<SceneObject>& go, const Value& val0, const Value& val1,
                                             float t) {
  Apply(go, Between(Require<Vector3>(val0), Require<Vector3>(val1), t));
}

void SimpleAnimationPropertyVector3::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val) {
  Apply(go, Require<Vector3>(lockedProp) + Require<Vector3>(val));
}

void SimpleAnimationPropertyVector3::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val0,
                                             const Value& val1, float t) {
  const Vector3 base = Require<Vector3>(lockedProp);
  Apply(go, Between(base + Require<Vector3>(val0), base + Require<Vector3>(val1), t));
}

// x, y, z is also the order of the parts in a keyframe text, so GetRawValue can take this array as
// it is.
Array<Value> SimpleAnimationPropertyVector3::GetRawObjects(const Vector3& vector) {
  return {vector.x, vector.y, vector.z};
}

void SimpleAnimationPropertyPosition::Apply(const Ref<SceneObject>& go, const Vector3& val) {
  go->GetTransform()->SetLocalPosition(val);
}

Array<Value> SimpleAnimationPropertyPosition::ReadFrom(const Ref<SceneObject>& go) {
  return GetRawObjects(go->GetTransform()->LocalPosition());
}

void SimpleAnimationPropertyRotation::Apply(const Ref<SceneObject>& go, const Vector3& val) {
  go->GetTransform()->SetLocalEulerAngles(val);
}

void SimpleAnimationPropertyRotation::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val) {
  const Vector3 base = Require<Vector3>(lockedProp), turn = Require<Vector3>(val);
  // Each call starts again from the base. Without this, the turns of successive calls would add
  // up.
  go->GetTransform()->SetEulerAngles(base);
  go->GetTransform()->Turn(turn, Space::Self);
}

void SimpleAnimationPropertyRotation::ApplyTo(const Ref<SceneObject>& go, const Value& lockedProp, const Value& val0,
                                              const Value& val1, float t) {
  // Only the turn is interpolated, and the overload above applies it to the base. Between turns of
  // 0 and 90 about y, a `t` of 0.5 turns the object by 45.
  ApplyTo(go, lockedProp, Between(Require<Vector3>(val0), Require<Vector3>(val1), t));
}

Array<Value> SimpleAnimationPropertyRotation::ReadFrom(const Ref<SceneObject>& go) {
  return GetRawObjects(go->GetTransform()->LocalEulerAngles());
}

void SimpleAnimationPropertyScale::Apply(const Ref<SceneObject>& go, const Vector3& val) {
  go->GetTransform()->SetLocalScale(val);
}

Array<Value> SimpleAnimationPropertyScale::ReadFrom(const Ref<SceneObject>& go) {
  return GetRawObjects(go->GetTransform()->LocalScale());
}

// Opacity

void SimpleAnimationPropertyAlpha::Apply(const Ref<SceneObject>& go, float val) {
  // The first match wins and the rest stay untouched. ReadFrom asks in the same order, so both
  // deal with the same component; change them together.
  if (const auto adaptor = go->GetComponent<ISimpleAnimiationAlphaAdaptor>()) return adaptor->SetAlpha(val);
  // Takes the colour by value and replaces only its alpha, so red, green and blue go back as they
  // were.
  const auto faded = [val](Color color) {
    color.a = val;
    return color;
  };
  if (const auto graphic = go->GetComponent<Graphic>()) return graphic->SetColor(faded(graphic->GetColor()));
  const auto renderer = go->GetComponent<Renderer>();
  const auto material = renderer ? renderer->GetMaterial() : nullptr;
  if (material && material->HasProperty("_Color")) {
    material->SetColor("_Color", faded(material->GetColor("_Color")));
  } else if (material && material->HasProperty("_Alpha")) {
    material->SetFloat("_Alpha", val);
  } else {
    Pivra::Log::Warning("找不到可设置Alpha的组件！");
  }
}

Array<Value> SimpleAnimationPropertyAlpha::ReadFrom(const Ref<SceneObject>& go) {
  // Keep this order the same as in Apply, or a value could be read from one component and written
  // to another.
  if (const auto adaptor = go->GetComponent<ISimpleAnimiationAlphaAdaptor>()) return {adaptor->GetAlpha()};
  if (const auto graphic = go->GetComponent<Graphic>()) return {graphic->GetColor().a};
  const auto renderer = go->GetComponent<Renderer>();
  const auto material = renderer ? renderer->GetMaterial() : nullptr;
  if (material && material->HasProperty("_Color")) return {material->GetColor("_Color").a};
  if (material && material->HasProperty("_Alpha")) return {material->GetFloat("_Alpha")};
  Pivra::Log::Error("找不到可读取Alpha的组件！");
  return {0};
}

const std::shared_ptr<SimpleAnimationPropertyMapping::Map>& SimpleAnimationPropertyMapping::Mappings() {
  // Built at the first call and never freed, so the reference stays valid even while other statics
  // are destroyed at exit. All callers share this map and its property objects.
  static const auto& mappings = *new auto(std::make_shared<Map>(Map{
      {SimpleAnimationProps::Position, std::make_shared<SimpleAnimationPropertyPosition>()},
      {SimpleAnimationProps::Rotation, std::make_shared<SimpleAnimationPropertyRotation>()},
      {SimpleAnimationProps::Scale, std::make_shared<SimpleAnimationPropertyScale>()},
      {SimpleAnimationProps::Alpha, std::make_shared<SimpleAnimationPropertyAlpha>()},
  }));
  return mappings;
}

// Texts

float SimpleAnimationPropertyUtil::Evaluate(const Text& exp, const SimpleAnimationVariables& variables) {
  // Most keyframes hold plain numbers, which need no evaluator.
  const std::string_view text = exp;
  float number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
  // Keeps words that from_chars would accept, such as "inf" and "nan", for the evaluator, where
  // they may be names of variables. "-5" and ".5" pass.
  const bool hasDigitFirst = !text.empty() && (text[0] == '-' ? text.size() > 1 && text[1] <= '9' : text[0] <= '9');
  // The number must fill the whole text. "2*h" stops after the 2, and "1e3" stops at the e because
  // of the fixed format, so both go on to the evaluator.
  if (hasDigitFirst && error == std::errc() && end == text.data() + text.size()) return number;

  static auto& values = *new Dictionary<Text, float>();
  static auto& evaluator = *new Math::MathematicalExpression();
  // The table outlives the call, so names from the previous one must go first.
  values.Clear();
  for (const auto& variable : variables) {
    if (variable && variable->key != nullptr) values.Add(variable->key, variable->value);  // the first of a name counts
  }
  // Whatever the evaluator throws ends here, so a bad expression costs one value and doesn't stop
  // the animation.
  try {
    return evaluator.Evaluate(exp, values);
  } catch (...) {
    Pivra::Log::Exception();
    return 0;
  }
}

bool SimpleAnimationPropertyUtil::IsNumber(const Text& val) {
  // One digit anywhere is enough: "h*2" counts, "h" doesn't.
  return std::ranges::any_of(std::string_view(val), [](char c) { return c >= '0' && c <= '9'; });
}

bool SimpleAnimationPropertyUtil::TryGetVal(const Text& key, const SimpleAnimationVariables& variables, float& val) {
  // Null entries are skipped, and the first entry with the key wins. `val` is written in both
  // cases, with 0 when nothing is found.
  const auto found = std::ranges::find_if(variables, [&](const auto& pair) { return pair && pair->key == key; });
  val = found == variables.end() ? 0 : (*found)->value;
  return found != variables.end();
}

}  // namespace Lumora::Nimbra::SimpleAnim
