/*
 * Writes the engine's maths types as JSON objects. An overload of `PartsOf` splits each type into
 * named parts, and a macro defines both methods of each serializer: one tells which type it
 * serves, the other unpacks the value and passes its parts to `LMJson::Serialize`. That call gets
 * no options, so a caller's settings aren't handed on.
 */
#include "host/base/json/lm_json_custom_serializers.h"

#include "engine/core/numbers.h"
#include "engine/math/color.h"
#include "engine/math/shapes.h"
#include "engine/math/vector.h"
#include "host/base/json/lm_json.h"

namespace Lumora::Corla::LMJsonCustomSerializers {

using namespace Engine;

using Parts = Dictionary<Text, Value>;

// The keys become the names in the JSON, so renaming one changes the output.
static Parts PartsOf(const Quaternion& q) { return {{"x", q.x}, {"y", q.y}, {"z", q.z}, {"w", q.w}}; }
static Parts PartsOf(const Vector4& v) { return {{"x", v.x}, {"y", v.y}, {"z", v.z}, {"w", v.w}}; }
static Parts PartsOf(const Vector3& v) { return {{"x", v.x}, {"y", v.y}, {"z", v.z}}; }
static Parts PartsOf(const Vector3Int& v) { return {{"x", v.x}, {"y", v.y}, {"z", v.z}}; }
static Parts PartsOf(const Vector2& v) { return {{"x", v.x}, {"y", v.y}}; }
static Parts PartsOf(const Vector2Int& v) { return {{"x", v.x}, {"y", v.y}}; }
static Parts PartsOf(const Rect& r) { return {{"x", r.x}, {"y", r.y}, {"width", r.width}, {"height", r.height}}; }
static Parts PartsOf(const RectInt& r) { return {{"x", r.x}, {"y", r.y}, {"width", r.width}, {"height", r.height}}; }
// Both parts are vectors, which have to be serialized in their turn.
static Parts PartsOf(const Bounds& b) { return {{"center", b.center}, {"size", b.size}}; }
static Parts PartsOf(const BoundsInt& b) { return {{"position", b.position}, {"size", b.size}}; }
static Parts PartsOf(const Color& c) {
  // A part of 0.5 becomes the text "0.500", whereas `Color32` hands over its parts as they are.
  auto text = [](float part) { return Numbers::Fixed(part, 3); };
  return {{"r", text(c.r)}, {"g", text(c.g)}, {"b", text(c.b)}, {"a", text(c.a)}};
}
static Parts PartsOf(const Color32& c) { return {{"r", c.r}, {"g", c.g}, {"b", c.b}, {"a", c.a}}; }

// `Type` also forms the class name: `Rect` defines the methods of `RectSerializer`, which the
// header must declare.
#define JSON_VALUE_SERIALIZER(Type)                                                \
  const TypeInfo* Type##Serializer::TargetType() const { return &TypeOf<Type>(); } \
  Text Type##Serializer::Serialize(const Value& obj) { return LMJson::Serialize(PartsOf(obj.As<Type>())); }

// Another type needs a `PartsOf` overload, a class in the header and a line here.
JSON_VALUE_SERIALIZER(Quaternion)
JSON_VALUE_SERIALIZER(Vector4)
JSON_VALUE_SERIALIZER(Vector3)
JSON_VALUE_SERIALIZER(Vector3Int)
JSON_VALUE_SERIALIZER(Vector2)
JSON_VALUE_SERIALIZER(Vector2Int)
JSON_VALUE_SERIALIZER(Rect)
JSON_VALUE_SERIALIZER(RectInt)
JSON_VALUE_SERIALIZER(Bounds)
JSON_VALUE_SERIALIZER(BoundsInt)
JSON_VALUE_SERIALIZER(Color)
JSON_VALUE_SERIALIZER(Color32)

#undef JSON_VALUE_SERIALIZER

}  // namespace Lumora::Corla::LMJsonCustomSerializers
