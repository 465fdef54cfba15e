#include "host/hotcode/designer_data/secs_data_item.h"

#include <algorithm>
#include <cmath>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/scene/scene_object.h"

namespace Brannock {

using namespace Engine;

namespace {

/// What is no number, or no such number.
struct Unreadable {};

double ToNumber(std::string_view text) {
  if (const std::optional<double> number = Numbers::TryDouble(text)) return *number;
  throw Unreadable();
}

int64_t ToWhole(std::string_view text, int64_t least, int64_t most) {
  const double number = ToNumber(text);
  if (number != std::floor(number) || number < static_cast<double>(least) || number > static_cast<double>(most))
    throw Unreadable();
  return static_cast<int64_t>(number);
}

/// The parts of a text between its commas, without empty ones.
template <class Read>
auto Split(std::string_view text, size_t least, const Read& read) {
  std::vector<decltype(read(text))> parts;
  while (!text.empty()) {
    const size_t end = std::min(text.find(','), text.size());
    if (end > 0) parts.push_back(read(text.substr(0, end)));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  if (parts.size() < least) throw Unreadable();
  return parts;
}

template <class T>
T Read(std::string_view text);

template <>
int32_t Read(std::string_view text) {
  return static_cast<int32_t>(ToWhole(text, INT32_MIN, INT32_MAX));
}
template <>
float Read(std::string_view text) {
  ToNumber(text);
  return Numbers::ParseFloat(text);
}
template <>
Vector2 Read(std::string_view text) {
  const auto parts = Split(text, 2, Read<float>);
  return {parts[0], parts[1]};
}
template <>
Vector3 Read(std::string_view text) {
  const auto parts = Split(text, 3, Read<float>);
  return {parts[0], parts[1], parts[2]};
}
template <>
Vector4 Read(std::string_view text) {
  const auto parts = Split(text, 4, Read<float>);
  return {parts[0], parts[1], parts[2], parts[3]};
}
template <>
Color Read(std::string_view text) {
  const auto parts =
      Split(text, 4, [](std::string_view part) { return static_cast<float>(ToWhole(part, 0, 255)) / 255; });
  return {parts[0], parts[1], parts[2], parts[3]};
}

/// Blank texts are zero.
template <class T>
T Convert(const Text& text, const Text& fieldName) {
  if (Unicode::Trim(text).empty()) return T();
  try {
    return Read<T>(text);
  } catch (const Unreadable&) {
    Console::Error("在转换名为：" + fieldName + " 的字段时遇到非法的数值：" + text);
    return T();
  }
}
template <>
bool Convert(const Text& text, const Text&) {
  return text == "1" || Unicode::EqualsIgnoreCase(text, "true");
}

template <class T>
Value ConvertAll(const SECSDataItemField& field) {
  Array<T> all(field.valueArr ? field.valueArr.Length() : 0);
  std::ranges::transform(
      field.valueArr.Span(), all.begin(), [&](const Text& text) { return Convert<T>(text, field.fieldName); });
  return all;
}

/// Does nothing for an object in a scene, because the scene ends it.
std::shared_ptr<Object> AssetIn(const Ref<Object>& object) {
  if (!object || object.As<SceneObject>() || object.As<Component>()) return nullptr;
  return object->weak_from_this().lock();
}

}  // namespace

void SECSDataItemField::SetObjRef(Ref<Object> object) {
  _assets.push_back(AssetIn(object));
  _objRef = std::move(object);
}

void SECSDataItemField::SetObjRefArr(Array<Ref<Object>> objects) {
  for (const Ref<Object>& object : objects) _assets.push_back(AssetIn(object));
  _objRefArr = std::move(objects);
}

int32_t SECSDataItemField::ConvertToInt(const Text& text, const Text& fieldName) {
  return Convert<int32_t>(text, fieldName);
}
float SECSDataItemField::ConvertToFloat(const Text& text, const Text& fieldName) {
  return Convert<float>(text, fieldName);
}
Vector2 SECSDataItemField::ConvertToVector2(const Text& text, const Text& fieldName) {
  return Convert<Vector2>(text, fieldName);
}
Vector3 SECSDataItemField::ConvertToVector3(const Text& text, const Text& fieldName) {
  return Convert<Vector3>(text, fieldName);
}
Vector4 SECSDataItemField::ConvertToVector4(const Text& text, const Text& fieldName) {
  return Convert<Vector4>(text, fieldName);
}
Color SECSDataItemField::ConvertToColor(const Text& text, const Text& fieldName) {
  return Convert<Color>(text, fieldName);
}

bool SECSDataItemField::FloatSplit(const Text& text, Array<float>& values) {
  try {
    values = Array<float>(std::span<const float>(Split(text, 0, Read<float>)));
    return true;
  } catch (const Unreadable&) {
    return false;
  }
}

Value SECSDataItemField::ConvertVal(const SECSDataItemField& field) {
  const auto& [value, name] = std::tie(field.value, field.fieldName);
  switch (field.type) {
    case FieldType::Int: return Convert<int32_t>(value, name);
    case FieldType::Float: return Convert<float>(value, name);
    case FieldType::Bool: return Convert<bool>(value, name);
    case FieldType::String: return value;
    case FieldType::Vector2: return Convert<Vector2>(value, name);
    case FieldType::Vector3: return Convert<Vector3>(value, name);
    case FieldType::Vector4: return Convert<Vector4>(value, name);
    case FieldType::Object: return field.ObjRef();
    case FieldType::IntArray: return ConvertAll<int32_t>(field);
    case FieldType::FloatArray: return ConvertAll<float>(field);
    case FieldType::BoolArray: return ConvertAll<bool>(field);
    case FieldType::StringArray: return field.valueArr;
    case FieldType::Vector2Array: return ConvertAll<Vector2>(field);
    case FieldType::Vector3Array: return ConvertAll<Vector3>(field);
    case FieldType::Vector4Array: return ConvertAll<Vector4>(field);
    case FieldType::ObjectArray: return field.ObjRefArr();
    case FieldType::Color: return Convert<Color>(value, name);
    case FieldType::ColorArray: return ConvertAll<Color>(field);
  }
  throw IndexOutOfRangeException();
}

void AddFieldValue(FieldValues& values, const SECSDataItemField& field) {
  if (values.Has(field.fieldName)) Console::Error("SECSData中包含重复的fieldName：" + field.fieldName);
  else values.Set(field.fieldName, SECSDataItemField::ConvertVal(field));
}

void SECSDataItem::InitCache() {
  if (std::exchange(_inited, true)) return;
  for (const auto& field : fields) {
    if (field) InitCache(*field);
  }
}

void SECSDataItem::InitCache(const SECSDataItemField& field) { AddFieldValue(*_fieldCache, field); }

void SECSDataItem::CheckFieldNames(const std::vector<Text>& fieldNames) const {
  for (const auto& field : fields) {
    if (field && std::ranges::find(fieldNames, field->fieldName) == fieldNames.end())
      Console::Error("名为：" + typeName + "的SECSData包含了目标类型不存在的字段名：" + field->fieldName);
  }
}

}  // namespace Brannock
