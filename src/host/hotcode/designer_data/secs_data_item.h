#pragma once

#include "engine/core/dictionary.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/scene/component.h"

namespace Brannock {

/// How a designer's text is read, and what it becomes.
enum class FieldType {
  Int,
  Float,
  Bool,  ///< "true" in any letter case, or "1".
  String,
  Vector2,  ///< "1, 2"
  Vector3,
  Vector4,
  Object,
  IntArray,
  FloatArray,
  BoolArray,
  StringArray,
  Vector2Array,
  Vector3Array,
  Vector4Array,
  ObjectArray,
  Color,  ///< "255, 128, 0, 255"
  ColorArray,
};

/// One named value, as a designer has entered it. Texts that can't be read are logged and count as zero.
class SECSDataItemField {
  REFLECT()
 public:
  Engine::Text fieldName;
  FieldType type = FieldType::Int;
  Engine::Text value;
  Engine::Array<Engine::Text> valueArr;  ///< For arrays.
  // An asset is kept from its end; a scene object isn't.
  MARK(Stored) MARK(name("objRef")) PROPERTY const Engine::Ref<Engine::Object>& ObjRef() const { return _objRef; }
  void SetObjRef(Engine::Ref<Engine::Object> object);
  MARK(Stored) MARK(name("objRefArr")) PROPERTY Engine::Array<Engine::Ref<Engine::Object>> ObjRefArr() const {
    return _objRefArr;
  }
  void SetObjRefArr(Engine::Array<Engine::Ref<Engine::Object>> objects);

  static Engine::Value ConvertVal(const SECSDataItemField& field);
  static int32_t ConvertToInt(const Engine::Text& text, const Engine::Text& fieldName);
  static float ConvertToFloat(const Engine::Text& text, const Engine::Text& fieldName);
  static Engine::Vector2 ConvertToVector2(const Engine::Text& text, const Engine::Text& fieldName);
  static Engine::Vector3 ConvertToVector3(const Engine::Text& text, const Engine::Text& fieldName);
  static Engine::Vector4 ConvertToVector4(const Engine::Text& text, const Engine::Text& fieldName);
  static Engine::Color ConvertToColor(const Engine::Text& text, const Engine::Text& fieldName);
  /// The numbers between commas. False when one of them is none.
  static bool FloatSplit(const Engine::Text& text, MARK(Out) Engine::Array<float>& values);

 private:
  MARK(Unsaved) Engine::Ref<Engine::Object> _objRef;
  MARK(Unsaved) Engine::Array<Engine::Ref<Engine::Object>> _objRefArr;
  std::vector<std::shared_ptr<Engine::Object>> _assets HIDDEN;
};
using SECSDataItemFields = Engine::Array<std::shared_ptr<SECSDataItemField>>;

using FieldValues = Engine::Dictionary<Engine::Text, Engine::Value>;
/// Puts the field's value under its name. Of two with one name the first counts, and the other is logged.
void AddFieldValue(FieldValues& values, const SECSDataItemField& field);

/// A record for one hot class.
class SECSDataItem {
  REFLECT()
 public:
  Engine::Text typeName;  ///< With or without its namespace.
  Engine::Text compName;  ///< Tells several records of one class apart.
  SECSDataItemFields fields;

  PROPERTY const std::shared_ptr<FieldValues>& FieldCache() const { return _fieldCache; }
  void InitCache();  ///< Reads the values. `SECSData` calls this once.
  void InitCache(const SECSDataItemField& field);
  /// Logs the fields that the class doesn't have.
  void CheckFieldNames(const std::vector<Engine::Text>& fieldNames) const;

 private:
  const std::shared_ptr<FieldValues> _fieldCache HIDDEN = std::make_shared<FieldValues>();
  bool _inited = false;
};

}  // namespace Brannock
