#pragma once

#include <memory>
#include <vector>

#include "engine/core/value.h"

namespace Lumora::Corla {

/// One member of a class as JSON knows it: a field or a property.
struct RecordMember {
  Engine::Text name;
  Engine::Text lowerName;  ///< Properties also listen to this key. Absent for fields.
  const Engine::Storage* storage;
  const Engine::FieldInfo* field;
  const Engine::PropertyInfo* property;
  const Engine::TypeInfo* declaringType;
  void* (*address)(void* instance);  ///< Where the value lies; null when only `Get` and `Set` reach it.
  bool isRepeated = false;           ///< An earlier member has the same name.

  Engine::Value Get(const Engine::Value& instance) const {
    return field ? field->Get(instance) : property->Get(instance);
  }
  void Set(const Engine::Value& instance, const Engine::Value& value) const {
    field ? field->Set(instance, value) : property->Set(instance, value);
  }
};

/// The members of a class that are written and read: public fields that can change, then public properties with both
/// accessors, those of the class itself before inherited ones. Looked up once a class.
struct Record {
  explicit Record(const Engine::TypeInfo& type);
  static std::shared_ptr<const Record> Of(const Engine::TypeInfo& type);

  std::vector<RecordMember> members;
  const Engine::PropertyInfo* contents = nullptr;  ///< What a list or a dictionary of hot code is written as.
  bool isAdHoc;  ///< Made on the spot for a few named values: all of them are written, whatever the options say.
};

}  // namespace Lumora::Corla
